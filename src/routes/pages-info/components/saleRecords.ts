// What a sale's record says about its settlement, shared by the list and the detail page.
import type { Coupon, CouponCampaign, SaleRecord, SettlementConfirmation } from '@/api/sellInfo'
import { readMoment } from '@/utils/format'
import { picUrl } from '@/utils/environment'
import { hasValue } from '@/utils/hasValue'

/** A sale, with the season to which it belongs. */
export interface ListedSale extends SaleRecord {
  seasonId: string
  seasonName: string
}

/**
 * How far the settlement of a sale is. Most sales are settled once. A sale with a `settlementtype` is settled twice: an advance
 * first, and the rest after its price is fixed.
 */
export function getSettlementStage(sale: SaleRecord) {
  const { settlementtype, settlementDocstate, secondSettlementDocstate, checkState } = sale
  // State 17: the depot has prepared the settlement. State 7 means the same, but only for the second settlement.
  const isFirstReady = Number(settlementDocstate) === 17
  const isSecondReady = [7, 17].includes(Number(secondSettlementDocstate))
  const isSecondSettlementOpen = isSecondReady && !sale.secondSettlementFlag
  return {
    hasSettlementState: hasValue(settlementtype ? secondSettlementDocstate : settlementDocstate),
    /** The settlement that the seller confirms: "1" the first, "2" the second. */
    settlementNum: isFirstReady ? '1' : isSecondReady ? '2' : null,
    isSecondSettlementOpen,
    canApplyForPrice: !Number(checkState) && (isFirstReady || Number(secondSettlementDocstate) === 7),
    awaitsConfirmation: settlementtype ? isSecondSettlementOpen && Number(checkState) === 1 : isFirstReady && !sale.settlementFlag,
  }
}

/** Whether the seller can confirm the settlement. That isn't possible while the backend hasn't calculated the amount. */
export const canBeConfirmed = (sale: SaleRecord): boolean => getSettlementStage(sale).awaitsConfirmation && Number(sale.moneySfkje) > 0

export function createConfirmation(sale: SaleRecord, seasonName: string): SettlementConfirmation {
  const { settlementNum } = getSettlementStage(sale)
  return {
    code: sale.code,
    settlementNum,
    settlementCode: (settlementNum && (settlementNum === '1' ? sale.checkPersonnel : sale.secondCode)) ?? null,
    identityCardNo: sale.salePersonnelSfzh,
    grainCollectionTime: seasonName.replace('产季', ''),
    settlementType: sale.settlementtype ? '1' : '0',
  }
}

export const ORDER_SALE = '10001036'
const CORVYN_SALE = '10001031'
export const isCorvyn = ({ purchasetypecode }: SaleRecord): boolean => String(purchasetypecode) === CORVYN_SALE

export const getSaleKindName = ({ purchasetypecode }: SaleRecord): string =>
  ({ [ORDER_SALE]: '订单回粮', [CORVYN_SALE]: 'Corvyn' })[purchasetypecode] ?? '普通回粮'

const pictures: Record<string, string> = { S: 'shuidao', Y: 'yumi' }
export const getGrainPicture = ({ goodsType }: SaleRecord): string => `${picUrl}/static/grain/${pictures[goodsType] ?? 'dadou'}.svg`

// ---- coupons ----

const toTimestamp = (text?: string) => (text ? readMoment(text).getTime() : 0)

/** The campaign under which a load earns a coupon; the last one if there are several. */
export function findCampaign(sale: SaleRecord, campaigns: CouponCampaign[]): CouponCampaign | undefined {
  const paidAt = toTimestamp(sale.settlementtypePaymentDate || sale.dateFkrq)
  const includesPayment = ({ startTime, endTime }: CouponCampaign) =>
    paidAt > toTimestamp(startTime) && toTimestamp(sale.settlementtypePaymentDate) < toTimestamp(endTime)
  return paidAt ? campaigns.filter(includesPayment).at(-1) : undefined
}

/** Whether the seller can claim a coupon for the load ("claimable") or has claimed it. Only paid corn earns coupons. */
export function findCouponState(sale: SaleRecord, campaigns: CouponCampaign[], coupons: Coupon[]): 'none' | 'claimable' | 'claimed' {
  if (sale.goodsType !== 'Y' || Number(sale.statusFlag) !== 3) return 'none'
  if (coupons.some(({ code }) => code === sale.code)) return 'claimed'
  return findCampaign(sale, campaigns) ? 'claimable' : 'none'
}
