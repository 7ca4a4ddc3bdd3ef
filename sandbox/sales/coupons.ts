// Coupons for farm inputs. The seller can claim one for each paid load of corn during the campaign.
import type { Coupon, CouponCampaign, CouponClaim } from '@/api/sellInfo'
import { getDateFromToday, createId, ok, refuse } from '../core'
import type { Caller, ApiRequest } from '../core'
import type { SalesData } from '../trade/records'
import { getSalesData, salesDataCreatedListeners } from '../trade/salesData'

const FEN_PER_TONNE = 500

export const createCampaigns = (): CouponCampaign[] => [
  {
    id: '1786600000000000001',
    name: '秋季回粮优惠券',
    startTime: `${getDateFromToday(-40)} 00:00:00`,
    endTime: `${getDateFromToday(50)} 23:59:59`,
    conditionRule: { grainreduce: FEN_PER_TONNE },
    discountRule: { man: 0 },
    promTargetType: 1,
    details: [{ itemId: '1' }],
  },
]

interface StoredCoupon extends Coupon {
  state: 'open' | 'used' | 'expired'
}

/**
 * Keyed by the SalesData object itself, so a seller's coupons last as long as that object does.
 * The non-null assertion in getCoupons relies on the listener below having stored an array when
 * the sales data was created.
 */
const coupons = new WeakMap<SalesData, StoredCoupon[]>()
const getCoupons = (salesData: SalesData): StoredCoupon[] => coupons.get(salesData)!

/**
 * The state is passed in and not derived from the dates, so the two must be kept in step by hand.
 * With daysAgo 20 the coupon ends in 70 days, and with 200 it ended 110 days ago, which fits
 * 'expired'. Amounts are in fen: findBestCoupon multiplies yuan by 100, so 20,000 needs an order
 * of at least 200 yuan.
 */
const createEarlierCoupon = (state: StoredCoupon['state'], discount: number, daysAgo: number): StoredCoupon => ({
  code: createId(),
  campaignName: '春耕回粮优惠券',
  discount,
  fullDecrement: 20_000,
  startDate: `${getDateFromToday(-daysAgo)} 00:00:00`,
  endDate: `${getDateFromToday(90 - daysAgo)} 23:59:59`,
  state,
})

/** Creates sample coupons for existing sellers. Newcomers have no loads yet. */
salesDataCreatedListeners.push((salesData) => {
  const createSampleCoupons = () => [
    createEarlierCoupon('open', 16_000, 20),
    createEarlierCoupon('used', 15_500, 70),
    createEarlierCoupon('expired', 14_000, 200),
  ]
  coupons.set(salesData, salesData.loads.length ? createSampleCoupons() : [])
})

const listCouponsByState = (request: ApiRequest, ...states: StoredCoupon['state'][]) =>
  ok(getCoupons(getSalesData(request)).filter(({ state }) => states.includes(state)))

/** The most valuable coupon that can be used for an order of this amount. */
export const findBestCoupon = (salesData: SalesData, yuan: number) =>
  getCoupons(salesData)
    .filter(({ state, fullDecrement }) => state === 'open' && yuan * 100 >= Number(fullDecrement))
    .sort((first, second) => Number(second.discount) - Number(first.discount))
    .at(0)

export const listExpiredCoupons = (request: ApiRequest) => listCouponsByState(request, 'expired')
export const listCoupons = (request: ApiRequest) => {
  const { enable } = request.body
  // Without `enable` both open and used coupons are returned, but not expired ones. Number() makes
  // the string '0' mean open, where plain truthiness would read it as used.
  return enable === undefined ? listCouponsByState(request, 'open', 'used') : listCouponsByState(request, Number(enable) ? 'used' : 'open')
}

export function claimCoupon(caller: Caller & { body: CouponClaim }) {
  const salesData = getSalesData(caller)
  const { code, campaignName, discount, fullDecrement, startDate, endDate } = caller.body
  // The coupon takes over the code of its load, which limits each load to one coupon. This check
  // comes first because a claimed load is still settled and would pass the next one.
  if (getCoupons(salesData).some((coupon) => coupon.code === code)) return refuse('这车粮的优惠券已经领过了')
  if (!salesData.loads.some((load) => load.code === code && load.state === 'settled')) return refuse('这车粮还不能领取优惠券')
  // New coupons go to the front. The sort in findBestCoupon works on a filtered copy and is
  // stable, so among equal discounts the newest coupon wins.
  getCoupons(salesData).unshift({ code, campaignName, discount, fullDecrement, startDate, endDate, state: 'open' })
  return ok(createId())
}
