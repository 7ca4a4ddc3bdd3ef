import { expect, it } from 'vitest'
import { toPurchaseRecord, createPurchaseForm, getTotalWeight } from './farmInputs'

const purchase = (fgType: number, totalWeight: number) => ({ ...createPurchaseForm(), fgType, totalWeight, fgChannelFactory: '' })

it('adds up seed in units of 10,000 grains and fertiliser in tonnes', () => {
  const purchases = [purchase(1, 125_000), purchase(1, 1000), purchase(2, 2500), purchase(3, 999)]
  expect([getTotalWeight(purchases, 1), getTotalWeight(purchases, 2)]).toEqual([12.6, 2.5])
})

it('sends no crop for fertiliser, but keeps the crop that was chosen for seed', () => {
  const form = { ...createPurchaseForm(), fgType: 2, seedType: 3, fgChannelDealer: '兴农' }
  expect(toPurchaseRecord(form, ['7', '8'])).toMatchObject({ seedType: 0, fgBuyVoucher: '7,8', fgChannel: 1, fgChannelDealer: '兴农' })
  expect(toPurchaseRecord({ ...form, fgType: 1 }, []).seedType).toBe(3)
})
