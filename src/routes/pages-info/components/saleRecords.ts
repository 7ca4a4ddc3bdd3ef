// What a record of a sale says of itself, the same in the list and on its own page.
import type { Coupon, CouponCampaign, SaleRecord, SettlementConfirmation } from '@/api/sellInfo'
import { readMoment } from '@/utils/format'
import { picUrl } from '@/utils/environment'

/** With the season in which it was found. */
export interface ListedSale extends SaleRecord {
  seasonId: string
  seasonName: string
}

/** A settlement that the depot has worked out: the first one, and the one after the pricing. */
const FIRST_READY = 17
const isSecondReady = ({ secondSettlementDocstate }: SaleRecord) => [7, 17].includes(Number(secondSettlementDocstate))

export const awaitsConfirmation = (sale: SaleRecord): boolean =>
  sale.settlementtype
    ? isSecondReady(sale) && !sale.secondSettlementFlag && Number(sale.checkState) === 1
    : Number(sale.settlementDocstate) === FIRST_READY && !sale.settlementFlag

/** The amount may still be on its way when everything else is there. */
export const canBeConfirmed = (sale: SaleRecord): boolean => awaitsConfirmation(sale) && Number(sale.moneySfkje) > 0

export function confirmationOf(sale: SaleRecord, seasonName: string): SettlementConfirmation {
  const first = Number(sale.settlementDocstate) === FIRST_READY
  const second = !first && isSecondReady(sale)
  return {
    code: sale.code,
    settlementNum: first ? '1' : second ? '2' : null,
    settlementCode: (first ? sale.checkPersonnel : second ? sale.secondCode : null) ?? null,
    identityCardNo: sale.salePersonnelSfzh,
    grainCollectionTime: seasonName.replace('产季', ''),
    settlementType: sale.settlementtype ? '1' : '0',
  }
}

export const ORDER_SALE = '10001036'
const CORVYN_SALE = '10001031'
export const isCorvyn = ({ purchasetypecode }: SaleRecord): boolean => String(purchasetypecode) === CORVYN_SALE

export const kindOf = ({ purchasetypecode }: SaleRecord): string =>
  ({ [ORDER_SALE]: '订单回粮', [CORVYN_SALE]: 'Corvyn' })[purchasetypecode] ?? '普通回粮'

const pictures: Record<string, string> = { S: 'shuidao', Y: 'yumi' }
export const pictureOf = ({ goodsType }: SaleRecord): string => `${picUrl}/static/grain/${pictures[goodsType] ?? 'dadou'}.svg`

// ---- coupons ----

const time = (text?: string) => (text ? readMoment(text).getTime() : 0)

/** The campaign under which a load earns a coupon, the last one where there are several. */
export function campaignFor(sale: SaleRecord, campaigns: CouponCampaign[]): CouponCampaign | undefined {
  const paid = time(sale.settlementtypePaymentDate || sale.dateFkrq)
  const fits = ({ startTime, endTime }: CouponCampaign) => paid > time(startTime) && time(sale.settlementtypePaymentDate) < time(endTime)
  return paid ? campaigns.filter(fits).at(-1) : undefined
}

/** Coupons are for corn that is paid. */
export function couponState(sale: SaleRecord, campaigns: CouponCampaign[], coupons: Coupon[]): 'none' | 'open' | 'taken' {
  if (sale.goodsType !== 'Y' || Number(sale.statusFlag) !== 3) return 'none'
  if (coupons.some(({ code }) => code === sale.code)) return 'taken'
  return campaignFor(sale, campaigns) ? 'open' : 'none'
}
