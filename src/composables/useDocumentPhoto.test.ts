/*
 * Follows a document photo from upload through text recognition to the form values, with the
 * upload and recognition requests replaced by spies. The tests separate three outcomes: a failed
 * upload rejects, unusable text gives an empty record, and a recognition request without a
 * response gives undefined. In the last two cases the file id has already been handed over.
 */
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import request from '@/api/common/request'
import * as api from '@/api/user'
import { formmatDate, toFormValues, uploadAndReadPhoto, useDocumentPhoto } from './useDocumentPhoto'

const reply = <T>(data: T, code = '10000') => ({ code, message: code === '10000' ? '' : '图片太大', data })

// Separators are optional, and one-digit months and days are padded. Text that doesn't match the
// date pattern comes back as it is.
it.each([
  ['20190412', '2019-04-12'],
  ['2019年4月2日', '2019-04-02'],
  ['2019.04.12', '2019-04-12'],
  ['长期', '长期'],
  [undefined, ''],
])('formats the date %s', (text, date) => expect(formmatDate(text)).toBe(date))

it('returns empty values for unrecognised fields, for the contact and the legal representative', () => {
  expect(toFormValues('back', { signDate: '20200101', expirationDate: '长期' })).toEqual({
    idCardEffectiveDate: '2020-01-01',
    idCardExpiringDate: '长期',
    issuingAuthority: '',
  })
  expect(toFormValues('front', { name: '王海' }, true)).toMatchObject({ legalName: '王海', legalIdCardNum: '', legalBirthday: '' })
})

// The code 912301009 has 9 characters, one below the minimum of 10, so the unit name is dropped
// too. The fourth element of the last row is the expected result; rows without it expect an empty
// record.
it.each([
  ['a licence with an incomplete credit code', 'licence', async () => reply({ unitName: '新禾合作社', socialCode: '912301009' })],
  ['a card whose text isn’t recognised', 'front', async () => reply(null, '500')],
  ['a card if the recognition request gets no response', 'back', () => Promise.reject(new Error('offline')), undefined],
] as const)('uploads %s, and returns no values', async (_case, kind, recognise, ...result) => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(request, 'upload').mockResolvedValue(reply({ id: 'F1' }))
  vi.spyOn(api, 'ocrRecognize').mockImplementation(recognise)
  const onUploaded = vi.fn()
  expect(await uploadAndReadPhoto(kind, 'blob:1', onUploaded)).toEqual(result.length ? result[0] : {})
  expect(onUploaded).toHaveBeenCalledExactlyOnceWith('F1')
})

it('blocks the form during the upload, and changes nothing if the upload fails', async () => {
  const isFormBlocked = () => !!document.querySelector('.spinner--mask')
  // Keeps the upload pending until the test responds, so that the spinner can be observed.
  let respond!: (response: ReturnType<typeof reply<{ id: string }>>) => void
  vi.spyOn(request, 'upload').mockReturnValue(new Promise((resolve) => (respond = resolve)))
  const onUploaded = vi.fn()
  const photo = uploadAndReadPhoto('back', 'blob:1', onUploaded)
  expect(isFormBlocked()).toBe(true)
  respond(reply({ id: '' }, '500'))
  await expect(photo).rejects.toThrow('图片太大')
  await vi.waitFor(() => expect(isFormBlocked()).toBe(false))
  expect(onUploaded).not.toHaveBeenCalled()
})

it('clears the values of the previous photo if the new one isn’t recognised, but keeps edited fields', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(request, 'upload').mockResolvedValue(reply({ id: 'F2' }))
  const licence = { unitName: '新禾合作社', socialCode: '912301009999', legalPerson: '王海' }
  vi.spyOn(api, 'ocrRecognize').mockResolvedValueOnce(reply(licence)).mockRejectedValue(new Error('offline'))
  const form = ref<Record<string, string>>({ residence: '二道街' })
  const { fillFromPhoto } = useDocumentPhoto(form)
  await fillFromPhoto('licence', 'blob:1', () => {})
  // The licence has no address, so a recognised photo empties even the residence that was there
  // before.
  expect(form.value).toMatchObject({ companyName: '新禾合作社', residence: '' })
  form.value.legalName = '李江'
  await fillFromPhoto('licence', 'blob:2', () => {})
  // The company name still equals what the first photo filled in, so it is cleared. The legal name
  // differs from it, so it counts as edited and stays.
  expect(form.value).toMatchObject({ companyName: '', socialCreditCode: '', legalName: '李江' })
  form.value.companyName = '绿野合作社'
  vi.mocked(api.ocrRecognize).mockResolvedValue(reply(null, '500'))
  await fillFromPhoto('licence', 'blob:3', () => {})
  // The second photo reset the remembered values to empty, so both names now differ from them and
  // are kept.
  expect(form.value).toMatchObject({ companyName: '绿野合作社', legalName: '李江' })
})
