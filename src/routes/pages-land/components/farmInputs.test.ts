import { expect, it } from 'vitest'
import { inputToSend, newInput, sumOf } from './farmInputs'

const stock = (fgType: number, totalWeight: number) => ({ ...newInput(), fgType, totalWeight, fgChannelFactory: '' })

it('counts seed in ten thousand grains and fertiliser in tonnes', () => {
  const stocks = [stock(1, 125_000), stock(1, 1000), stock(2, 2500), stock(3, 999)]
  expect([sumOf(stocks, 1), sumOf(stocks, 2)]).toEqual([12.6, 2.5])
})

it('sends no crop for fertiliser, and keeps the one that was chosen for seed', () => {
  const form = { ...newInput(), fgType: 2, seedType: 3, fgChannelDealer: '兴农' }
  expect(inputToSend(form, ['7', '8'])).toMatchObject({ seedType: 0, fgBuyVoucher: '7,8', fgChannel: 1, fgChannelDealer: '兴农' })
  expect(inputToSend({ ...form, fgType: 1 }, []).seedType).toBe(3)
})
