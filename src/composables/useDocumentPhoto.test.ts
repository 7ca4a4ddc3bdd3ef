import { expect, it } from 'vitest'
import { fieldsFrom, formmatDate } from './useDocumentPhoto'

it.each([
  ['20190412', '2019-04-12'],
  ['2019年4月2日', '2019-04-02'],
  ['2019.04.12', '2019-04-12'],
  ['长期', '长期'],
  [undefined, ''],
])('reads the date %s', (text, date) => expect(formmatDate(text)).toBe(date))

it('empties what a card side doesn’t tell, for whomever the card is', () => {
  expect(fieldsFrom('back', { signDate: '20200101', expirationDate: '长期' })).toEqual({
    idCardEffectiveDate: '2020-01-01',
    idCardExpiringDate: '长期',
    issuingAuthority: '',
  })
  expect(fieldsFrom('front', { name: '王海' }, true)).toMatchObject({ legalName: '王海', legalIdCardNum: '', legalBirthday: '' })
})
