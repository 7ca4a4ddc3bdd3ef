import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import request from '@/api/common/request'
import * as api from '@/api/user'
import { documentFields, formmatDate, storeAndReadPhoto, useDocumentPhoto } from './useDocumentPhoto'

const reply = <T>(data: T, code = '10000') => ({ code, message: code === '10000' ? '' : '图片太大', data })

it.each([
  ['20190412', '2019-04-12'],
  ['2019年4月2日', '2019-04-02'],
  ['2019.04.12', '2019-04-12'],
  ['长期', '长期'],
  [undefined, ''],
])('reads the date %s', (text, date) => expect(formmatDate(text)).toBe(date))

it('empties what a card side doesn’t tell, for whomever the card is', () => {
  expect(documentFields('back', { signDate: '20200101', expirationDate: '长期' })).toEqual({
    idCardEffectiveDate: '2020-01-01',
    idCardExpiringDate: '长期',
    issuingAuthority: '',
  })
  expect(documentFields('front', { name: '王海' }, true)).toMatchObject({ legalName: '王海', legalIdCardNum: '', legalBirthday: '' })
})

it.each([
  ['a licence with half a credit code', 'licence', async () => reply({ unitName: '新禾合作社', socialCode: '912301009' })],
  ['a card that the backend can’t read', 'front', async () => reply(null, '500')],
  // A lost answer says nothing of the card, and what was typed stays.
  ['a card whose reading got no answer', 'back', () => Promise.reject(new Error('offline')), undefined],
] as const)('stores %s, and takes nothing from it', async (_case, kind, answer, ...read) => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(request, 'upload').mockResolvedValue(reply({ id: 'F1' }))
  vi.spyOn(api, 'ocrRecognize').mockImplementation(answer)
  const stored = vi.fn()
  expect(await storeAndReadPhoto(kind, 'blob:1', stored)).toEqual(read.length ? read[0] : {})
  expect(stored).toHaveBeenCalledExactlyOnceWith('F1')
})

it('holds the form while a photo is sent, and leaves it as it was if that fails', async () => {
  const isHeld = () => !!document.querySelector('.loading-mark--mask')
  let answer!: (answer: ReturnType<typeof reply<{ id: string }>>) => void
  vi.spyOn(request, 'upload').mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const stored = vi.fn()
  const photo = storeAndReadPhoto('back', 'blob:1', stored)
  expect(isHeld()).toBe(true)
  answer(reply({ id: '' }, '500'))
  await expect(photo).rejects.toThrow('图片太大')
  await vi.waitFor(() => expect(isHeld()).toBe(false))
  expect(stored).not.toHaveBeenCalled()
})

it('leaves nothing of the photo before beside a new one that can’t be read, and what was typed since then', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(request, 'upload').mockResolvedValue(reply({ id: 'F2' }))
  const licence = { unitName: '新禾合作社', socialCode: '912301009999', legalPerson: '王海' }
  vi.spyOn(api, 'ocrRecognize').mockResolvedValueOnce(reply(licence)).mockRejectedValue(new Error('offline'))
  const form = ref<Record<string, string>>({ residence: '二道街' })
  const { fill } = useDocumentPhoto(form)
  await fill('licence', 'blob:1', () => {})
  expect(form.value).toMatchObject({ companyName: '新禾合作社', residence: '' })
  form.value.legalName = '李江'
  await fill('licence', 'blob:2', () => {})
  expect(form.value).toMatchObject({ companyName: '', socialCreditCode: '', legalName: '李江' })
  form.value.companyName = '绿野合作社'
  vi.mocked(api.ocrRecognize).mockResolvedValue(reply(null, '500'))
  await fill('licence', 'blob:3', () => {})
  expect(form.value).toMatchObject({ companyName: '绿野合作社', legalName: '李江' })
})
