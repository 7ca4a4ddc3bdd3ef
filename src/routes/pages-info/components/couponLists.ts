import { getCoupon, queryCouponList } from '@/api/sellInfo'
import { usePagedList } from '@/composables/usePagedList'

const couponList = (queryFunc: typeof getCoupon) =>
  usePagedList({
    queryFunc: () => queryFunc({}),
    dataMap: (coupons) => coupons,
    // All coupons come at once.
    pageSize: Infinity,
  })

export const useCouponTabs = () => [
  { name: '未使用', list: couponList(() => queryCouponList({ enable: 0 })) },
  { name: '已使用', list: couponList(() => queryCouponList({ enable: 1 })) },
  { name: '已失效', list: couponList(getCoupon) },
]
