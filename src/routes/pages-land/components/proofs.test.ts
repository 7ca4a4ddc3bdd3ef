import { expect, it } from 'vitest'
import { proofsOnOffer, usualArea } from './proofs'

const materials = {
  circulationContracts: [
    { id: '11', contractName: '孙-赵', area: 86.5, remainArea: 0.1 },
    { id: '12', contractName: '村-赵', area: 120, remainArea: 120 },
  ],
  subsidyDetail: { id: '21', subsidyArea: 64.2, remainArea: 64.2 },
  assetBuyProof: null,
}
const usage = (fields: object) => ({ proofMaterialType: '1', contractName: '孙-赵', usageArea: 30.2, ...fields })

it('knows what is left of each proof, also after what a record had of it was taken out', () => {
  const left = (...changes: Parameters<typeof proofsOnOffer> extends [unknown, ...infer Rest] ? Rest : never) =>
    proofsOnOffer(materials, ...changes).map(({ remainArea }) => remainArea)
  expect(left()).toEqual([0.1, 120, 64.2])
  // A stored part names its contract, not its id.
  expect(left([usage({ id: '1' })])).toEqual([30.3, 120, 64.2])
  expect(left([usage({ id: '1' })], [usage({ proofMaterialId: '11', usageArea: 10 })])).toEqual([20.3, 120, 64.2])
  expect(left([usage({ proofMaterialType: '2', contractName: '' })])).toEqual([0.1, 120, 94.4])
})

it('proposes what the land needs, and no more than is left', () => {
  const [first, second] = proofsOnOffer(materials)
  expect([usualArea(first, '30'), usualArea(second, '30.5'), usualArea(second, '')]).toEqual(['0.1', '30.5', '0'])
})
