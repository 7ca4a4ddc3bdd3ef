import { expect, test } from 'vitest'
import type { CouponCampaign, SaleRecord } from '@/api/sellInfo'
import { getPossibleAction } from './saleDetail'
import { canBeConfirmed, createConfirmation, findCouponState, getSettlementStage } from './saleRecords'

const sale = (fields: Partial<SaleRecord>): SaleRecord => ({
  code: 'RC1',
  purchasetypecode: '10001036',
  salePersonnelCph: '黑L90F35',
  salePersonnelSfzh: '230126',
  goodsname: '玉米',
  goodsType: 'Y',
  weightJz: 30_000,
  moneySfkje: 66_000,
  checkPersonnel: 'JS1',
  secondCode: 'DJ1',
  ...fields,
})
const priced = { settlementtype: '1', secondSettlementDocstate: 7, checkState: 1 }

test.each<[string, Partial<SaleRecord>, boolean, string | null]>([
  ['the first settlement is ready', { settlementDocstate: 17 }, true, '1'],
  ['its state is a string', { settlementDocstate: '17' as unknown as number }, true, '1'],
  ['it was confirmed', { settlementDocstate: 17, settlementFlag: true }, false, '1'],
  ['the depot hasn’t finished it', { settlementDocstate: 3 }, false, null],
  ['the price was fixed', priced, true, '2'],
  ['the price is still open', { ...priced, checkState: 0 }, false, '2'],
  ['the price was fixed and confirmed', { ...priced, secondSettlementFlag: true }, false, '2'],
])('%s', (_, fields, awaitsConfirmation, settlementNum) => {
  expect(getSettlementStage(sale(fields)).awaitsConfirmation).toBe(awaitsConfirmation)
  const settlementCode = { 1: 'JS1', 2: 'DJ1' }[Number(settlementNum)] ?? null
  expect(createConfirmation(sale(fields), '2026年产季')).toEqual({
    code: 'RC1',
    settlementNum,
    settlementCode,
    identityCardNo: '230126',
    grainCollectionTime: '2026年',
    settlementType: fields.settlementtype ? '1' : '0',
  })
})

test('a sale without an amount can’t be confirmed', () => {
  expect(canBeConfirmed(sale({ settlementDocstate: 17, moneySfkje: 0 }))).toBe(false)
})

test('in price mode, the seller first applies for a price, then confirms the settlement', () => {
  expect([
    getPossibleAction('price', sale({ settlementDocstate: 17 })),
    getPossibleAction('price', sale(priced)),
    getPossibleAction('price', sale({ ...priced, secondSettlementFlag: true })),
    getPossibleAction(undefined, sale(priced)),
  ]).toEqual(['price', 'settle', 'none', 'none'])
})

test('each load of corn that was paid during a campaign earns one coupon', () => {
  const campaigns = [{ id: '1', startTime: '2026-10-01 00:00:00', endTime: '2026-12-31 23:59:59' }] as CouponCampaign[]
  const paid = { statusFlag: 3, settlementtypePaymentDate: '2026-11-02 10:00:00' }
  const state = (fields: Partial<SaleRecord>, coupons: string[] = []) =>
    findCouponState(
      sale({ ...paid, ...fields }),
      campaigns,
      coupons.map((code) => ({ code, campaignName: '', discount: 1, startDate: '', endDate: '' })),
    )
  expect([
    state({}),
    state({}, ['RC1']),
    state({ goodsType: 'D' }),
    state({ statusFlag: 2 }),
    state({ settlementtypePaymentDate: '2026-09-30 23:00:00' }),
    state({ settlementtypePaymentDate: '' }),
  ]).toEqual(['claimable', 'claimed', 'none', 'none', 'none', 'none'])
})
