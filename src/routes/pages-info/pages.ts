// Grain that has been sold, for its sellers: weighing, assay and payment, what may still be delivered, and coupons.
import { forPersons, page, subPackage } from '@/navigation/pages'

export default subPackage('pages-info', 'info', [
  page('index', '售粮详情', forPersons),
  page('upperLimit', '可回粮数量'),
  page('detail', '售粮详情'),
  page('coupon', '回粮优惠券', forPersons),
])
