import { expect, test } from 'vitest'
import type { SubscribeDetail } from '@/api/kestrova'
import { createLockLines, createRenewalLines, createSettlementLines, createSubscriptionLines } from './detailLines'

const names = (lines: { name: string }[]) => lines.map(({ name }) => name)
const futures: SubscribeDetail = {
  mode: 1,
  contractNumber: 'c2703',
  subscribeAreaName: '北林',
  lockPrice: 2250,
  spreadsPrice: 7.5,
  margin: 0,
}
const spot: SubscribeDetail = { ...futures, mode: 2 }

test('futures subscriptions show the contract, spot subscriptions the region', () => {
  expect(createSubscriptionLines(futures)[6]).toEqual({ name: '合约编码', value: 'c2703' })
  expect(createSubscriptionLines(spot)[6]).toEqual({ name: '申购地区', value: '北林' })
  expect([createLockLines(futures).length, createLockLines(spot).length]).toEqual([11, 10])
})

test('formats amounts with two decimals, and leaves zero and missing amounts empty', () => {
  expect(createLockLines(futures).find(({ name }) => name.startsWith('锁价价格'))?.value).toBe('2,250.00')
  expect(createSubscriptionLines(futures).find(({ name }) => name.startsWith('保证金('))?.value).toBe('')
  const spread = (detail: SubscribeDetail) => createRenewalLines(detail, true).find(({ name }) => name.startsWith('价差('))?.value
  expect([spread(futures), spread({ ...futures, isSpreads: 1 })]).toEqual(['0.00', '7.50'])
})

test.each([
  ['purchase', { tradeContractType: 2, settlementType: 2 }, ['期初暂定价格(元/吨)']],
  ['sale', { tradeContractType: 1, settlementType: 2, mode: 2 }, ['当期现货价格(元/吨)']],
  [
    'exercise of a sale at the spot price',
    { tradeContractType: 1, settlementType: 1, mode: 2 },
    ['现货约定价格(元/吨)', '当期现货价格(元/吨)'],
  ],
  ['exercise of a sale at a futures price', { tradeContractType: 1, settlementType: 1, mode: 1 }, ['当期现货价格(元/吨)']],
] as const)('prices shown for the settlement: %s', (_, detail, prices) => {
  expect(names(createSettlementLines(detail as SubscribeDetail)).slice(6, -6)).toEqual(prices)
})
