// Grain that the user has sold: weighing, quality test, payment, remaining quantities and coupons.
import { page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-info', 'info', [
  page('index', '售粮详情'),
  page('upperLimit', '可回粮数量'),
  page('detail', '售粮详情'),
  page('coupon', '回粮优惠券'),
])
