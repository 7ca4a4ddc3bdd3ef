/*
 * Checks the area left on each proof after attachments are removed or added in the form, and the
 * area suggested from it. Results list contracts first, then the subsidy; the null proof adds no
 * entry.
 */
import { expect, it } from 'vitest'
import { getAvailableProofs, suggestArea } from './proofs'

const materials = {
  circulationContracts: [
    { id: '11', contractName: '孙-赵', area: 86.5, remainArea: 0.1 },
    { id: '12', contractName: '村-赵', area: 120, remainArea: 120 },
  ],
  subsidyDetail: { id: '21', subsidyArea: 64.2, remainArea: 64.2 },
  assetBuyProof: null,
}
/**
 * Without a `proofMaterialId`, a usage is matched by its type and, for contracts, by name.
 */
const usage = (fields: object) => ({ proofMaterialType: '1', contractName: '孙-赵', usageArea: 30.2, ...fields })

it('returns the remaining area of each proof, including the area of removed attachments', () => {
  const remainingAreas = (...changes: Parameters<typeof getAvailableProofs> extends [unknown, ...infer Rest] ? Rest : never) =>
    getAvailableProofs(materials, ...changes).map(({ remainArea }) => remainArea)
  expect(remainingAreas()).toEqual([0.1, 120, 64.2])
  // The backend sends the contract's name (`contractName`) of a stored attachment, but not the contract's id.
  expect(remainingAreas([usage({ id: '1' })])).toEqual([30.3, 120, 64.2])
  // The removed usage matches by name and the unsaved one by id: 0.1 + 30.2 - 10 = 20.3.
  expect(remainingAreas([usage({ id: '1' })], [usage({ proofMaterialId: '11', usageArea: 10 })])).toEqual([20.3, 120, 64.2])
  // A subsidy matches by type alone: 64.2 + 30.2 = 94.4.
  expect(remainingAreas([usage({ proofMaterialType: '2', contractName: '' })])).toEqual([0.1, 120, 94.4])
})

it('suggests the area of the land, but no more than the remaining area of the proof', () => {
  const [first, second] = getAvailableProofs(materials)
  // An empty land area counts as 0.
  expect([suggestArea(first, '30'), suggestArea(second, '30.5'), suggestArea(second, '')]).toEqual(['0.1', '30.5', '0'])
})
