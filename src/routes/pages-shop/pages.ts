// Selvane, the mall for farm inputs: the mall itself, and the farmer's points, orders and pickups.
import { internalOnly, page, redBar, subPackage, untitledPage, whiteBar } from '@/navigation/pageOptions'

export default subPackage('pages-shop', 'shop', [
  page('index', 'Selvane', redBar, { triggerParams: ['payDataStr'], allowedInLinks: ['url'] }),
  page('toLogin', 'Selvane', redBar),
  page('home', '农资订单'),
  page('pointsHistory', '积分变更记录', whiteBar),
  page('order/index', '农资订单', { triggerParams: ['sendPickupConfirmationLetterId'] }),
  untitledPage('order/esign-view', '签署提货通知函', internalOnly),
])
