// Sale bookings for farmers: which grain they bring to which depot, and when.
import { deepRedBar, redirectLinksTo, page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-sell', 'sell', [
  page('index', '预约售粮', deepRedBar),
  page('selectOrder', '选择品种'),
  page('selectPoint', '填写吨数'),
  page('inputTon', '输入信息'),
  page('approvalFailed', '审核失败', redirectLinksTo('/pages-sell/selectOrder')),
  page('subscribeSuccess', '预约成功', redirectLinksTo('/pages-sell/allOrder')),
  page('allOrder', '全部订单'),
  page('selectOrderNew', '输入信息'),
  page('selectPointNew', '填写吨数'),
  page('historyOrder', '历史预约单'),
])
