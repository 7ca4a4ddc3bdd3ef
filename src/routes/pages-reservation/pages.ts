// Reservations for selling grain, with the farmer's request for help, pickup address and bank card.
import { redirectLinksTo, page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-reservation', 'reservation', [
  page('index', '我要卖粮'),
  page('reservation-create', '创建预约单'),
  page('reservation-detail', '预约详情清单'),
  page('success', '预约单提交成功', redirectLinksTo('/pages-reservation/index')),
  page('reservation-coupon', '活动详情'),
])
