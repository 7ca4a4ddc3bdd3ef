/*
 * Checks how stored text is decoded, where values go if localStorage is full, when a draft expires
 * and which keys a new booking removes. Each test starts with an empty localStorage, but the
 * module's map of values that didn't fit isn't cleared, so a test that fills it must also empty
 * it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { clearAppointmentStorage, getItem, getStorage, setItem, setStorage, setStorageExpansion } from './storage'

beforeEach(() => localStorage.clear())

test('returns values with the type they had', () => {
  // The token is stored with JSON quotes, so it comes back as the string 123456 and not as a
  // number.
  const values = { card: { id: '7' }, list: [1], token: '123456', type: 2, used: null, flag: false }
  setStorageExpansion(values)
  expect(Object.keys(values).map((key) => getStorage(key))).toEqual(Object.values(values))
  expect(getStorage('never written')).toBe('')
})

test.each([
  ['{"sellerName":"李明"}', { sellerName: '李明' }],
  ['2', 2],
  ['Bearer 12.ab', 'Bearer 12.ab'],
])('reads the text %s that other code stored', (text, value) => {
  localStorage.setItem('key', text)
  expect(getStorage('key')).toEqual(value)
  // Some callers store an object as JSON text.
  setStorage('key', text)
  // Here the text 2 was stored with quotes, so it stays a string, while the bare 2 above was read
  // as a number.
  expect(getStorage('key')).toEqual(typeof value === 'object' ? value : text)
})

test('if the storage is full, values last until the app is closed, and the outdated one is removed', () => {
  setStorage('token', 'old')
  const realStorage = localStorage
  const setItem = () => {
    throw new DOMException('full', 'QuotaExceededError')
  }
  const getItem = (key: string) => realStorage.getItem(key)
  const removeItem = (key: string) => realStorage.removeItem(key)
  vi.stubGlobal('localStorage', { getItem, removeItem, setItem })
  // Both values go to memory because setItem throws, but removeItem still reaches the real storage
  // and deletes the old token.
  setStorageExpansion({ token: 'new', appointment_seller_context: {} })
  expect([getStorage('token'), realStorage.getItem('token')]).toEqual(['new', null])
  clearAppointmentStorage()
  expect(getStorage('appointment_seller_context')).toBe('')

  vi.unstubAllGlobals()
  // This also deletes the token's copy in memory, which getStorage would otherwise prefer.
  setStorage('token', 'newer')
  expect([getStorage('token'), realStorage.getItem('token')]).toEqual(['newer', '"newer"'])
})

test('a draft expires', () => {
  setItem('draft', { weight: 20 }, Date.now() + 1000)
  expect(getItem('draft')).toMatchObject({ weight: 20 })
  setItem('draft', { weight: 20 }, Date.now() - 1)
  expect([getItem('draft'), getItem('never written')]).toEqual([{}, {}])
})

test('clearAppointmentStorage only removes the data of the previous booking', () => {
  setStorageExpansion({ appointment_seller_context: {}, appointment_contract_select_context: {}, token: 'a' })
  clearAppointmentStorage()
  expect(Object.keys(localStorage)).toEqual(['token'])
})
