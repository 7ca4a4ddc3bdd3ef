// Vouchers for farm inputs: one for each load of corn that was paid while the campaign ran.
import type { Coupon, CouponCampaign, CouponClaim } from '@/api/sellInfo'
import { day, newId, ok, refuse } from '../core'
import type { Call } from '../core'
import type { Trade } from '../trade/records'
import { tradeOf } from '../trade/trade'

const PER_TONNE = 500

export const campaigns = (): CouponCampaign[] => [
  {
    id: '1786600000000000001',
    name: '秋季回粮优惠券',
    startTime: `${day(-40)} 00:00:00`,
    endTime: `${day(50)} 23:59:59`,
    conditionRule: { grainreduce: PER_TONNE },
    discountRule: { man: 0 },
    promTargetType: 1,
    details: [{ itemId: '1' }],
  },
]

interface Held extends Coupon {
  state: 'open' | 'used' | 'expired'
}

const coupons = new WeakMap<Trade, Held[]>()

function couponsOf(trade: Trade): Held[] {
  let own = coupons.get(trade)
  const earlier = (state: Held['state'], discount: number, daysAgo: number): Held => ({
    code: newId(),
    campaignName: '春耕回粮优惠券',
    discount,
    fullDecrement: 20_000,
    startDate: `${day(-daysAgo)} 00:00:00`,
    endDate: `${day(90 - daysAgo)} 23:59:59`,
    state,
  })
  if (!own)
    coupons.set(
      trade,
      (own = trade.loads.length ? [earlier('open', 16_000, 20), earlier('used', 15_500, 70), earlier('expired', 14_000, 200)] : []),
    )
  return own
}

const inState = (call: Call, ...states: Held['state'][]) => ok(couponsOf(tradeOf(call)).filter(({ state }) => states.includes(state)))

/** The most valuable one that an order of so many yuan may be paid with. */
export const findBestCoupon = (trade: Trade, yuan: number) =>
  couponsOf(trade)
    .filter(({ state, fullDecrement }) => state === 'open' && yuan * 100 >= Number(fullDecrement))
    .sort((one, other) => Number(other.discount) - Number(one.discount))
    .at(0)

export const listExpiredCoupons = (call: Call) => inState(call, 'expired')
export const listCoupons = (call: Call) => {
  const { enable } = call.body
  return enable === undefined ? inState(call, 'open', 'used') : inState(call, Number(enable) ? 'used' : 'open')
}

export function claimCoupon(call: Pick<Call, 'world' | 'session'> & { body: CouponClaim }) {
  const trade = tradeOf(call)
  const { code, campaignName, discount, fullDecrement, startDate, endDate } = call.body
  if (couponsOf(trade).some((coupon) => coupon.code === code)) return refuse('这车粮的优惠券已经领过了')
  if (!trade.loads.some((load) => load.code === code && load.state === 'settled')) return refuse('这车粮还不能领取优惠券')
  couponsOf(trade).unshift({ code, campaignName, discount, fullDecrement, startDate, endDate, state: 'open' })
  return ok(newId())
}
