/*
 * These tests cover the rounding of weights, the choice among the four document ids of a record,
 * and the search for an application by its id.
 */
import { expect, it } from 'vitest'
import { getDocumentId, findApplication, kgToTons } from './protocols'

it('rounds kilograms down to hundredths of a tonne', () => {
  // For 2345 kg, 234.5 is cut to 234, which gives 2.34. Less than 10 kg and a missing weight both
  // give 0.
  expect([1150, 1234, 2345, 2000, 9, undefined].map(kgToTons)).toEqual([1.15, 1.23, 2.34, 2, 0, 0])
})

it.each([
  ['CC-2026-00101', 7, 'first'],
  ['CC-2026-00101', 8, 'latest'],
  ['CC-2026-00101-1', 7, 'firstChange'],
  ['CC-2026-00101-1', 10, 'latestChange'],
])('agreement %s with status %s opens the right file', (protocolCode, contractStatus, file) => {
  // Each field has a different id, so a mix-up of code type or of the boundary between status 7
  // and 8 shows.
  const fileIds = { originalOssId: 'first', latestOssId: 'latest', originalModifyOssId: 'firstChange', latestModifyOssId: 'latestChange' }
  expect(getDocumentId({ id: '1', protocolCode, contractStatus, ...fileIds })).toBe(file)
})

it('finds an application, not a change with the same id', () => {
  // The change stands first in the list, so a search by id alone would return it.
  const change = { id: '7', protocolCode: 'CC-2026-00101-1', contractStatus: 3 }
  const application = { id: '7', protocolCode: 'CC-2026-00102', contractStatus: 0 }
  expect(findApplication([change, application], '7')).toBe(application)
  expect(findApplication([change], '7')).toBeUndefined()
})
