/*
 * Checks the totals per kind of farm input and the conversion of the purchase form to the
 * backend's record.
 */
import { expect, it } from 'vitest'
import { toPurchaseRecord, createPurchaseForm, getTotalWeight } from './farmInputs'

const farmInput = (fgType: number, totalWeight: number) => ({ ...createPurchaseForm(), fgType, totalWeight, fgChannelFactory: '' })

it('adds up seed in units of 10,000 grains and fertiliser in tonnes', () => {
  // Seed gives 125,000 / 10,000 + 1000 / 10,000 = 12.6, and fertiliser 2500 / 1000 = 2.5. The
  // entry of kind 3 must not count in either total.
  const farmInputs = [farmInput(1, 125_000), farmInput(1, 1000), farmInput(2, 2500), farmInput(3, 999)]
  expect([getTotalWeight(farmInputs, 1), getTotalWeight(farmInputs, 2)]).toEqual([12.6, 2.5])
})

it('sends no crop for fertiliser, but keeps the crop that was chosen for seed', () => {
  const form = { ...createPurchaseForm(), fgType: 2, seedType: 3, fgChannelDealer: '兴农' }
  expect(toPurchaseRecord(form, ['7', '8'])).toMatchObject({ seedType: 0, fgBuyVoucher: '7,8', fgChannel: 1, fgChannelDealer: '兴农' })
  expect(toPurchaseRecord({ ...form, fgType: 1 }, []).seedType).toBe(3)
})
