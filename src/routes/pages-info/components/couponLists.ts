import { getCoupon, queryCouponList } from '@/api/sellInfo'
import { usePagedList } from '@/composables/usePagedList'

const createCouponList = (queryFunc: typeof getCoupon) =>
  usePagedList({
    queryFunc: () => queryFunc({}),
    dataMap: (coupons) => coupons,
    // The backend returns all coupons at once.
    pageSize: Infinity,
  })

export const useCouponTabs = () => [
  { name: '未使用', list: createCouponList(() => queryCouponList({ enable: 0 })) },
  { name: '已使用', list: createCouponList(() => queryCouponList({ enable: 1 })) },
  { name: '已失效', list: createCouponList(getCoupon) },
]
