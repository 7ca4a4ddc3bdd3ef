// Summer orders: signing them, buying the income add-on Plumyr, and confirming their settlement.
import { customBar, deepRedBar, internalOnly, redirectLinksTo, page, subPackage, untitledPage } from '@/navigation/pageOptions'

/** Result pages are only correct right after the action, so a link to one opens the start page instead. */
const resultPage = redirectLinksTo('/pages-autumn-order/autumn-order/index')

export default subPackage('pages-summer-order', 'summer-order', [
  untitledPage('esign-view', '签署合同', deepRedBar, internalOnly),
  page('home/index', '我要卖粮', customBar),
  page('order-sign/order/index', '订单签约', deepRedBar),
  page('order-sign/sign/index', '一口价签约', deepRedBar),
  page('order-sign/sign/detail', '一口价合同详情', deepRedBar),
  page('order-sign/sign/sign-confirm', '一口价产品确认', deepRedBar),
  page('order-sign/sign/sign-confirm-futures', '期货点价产品确认', deepRedBar),
  page('order-sign/sign/sign-result', '一口价合同申请', deepRedBar),
  page('order-sign/sign/sign-result-futures', '期货点价合同申请', customBar, deepRedBar),
  page('order-sign/sign/contract-confirm', '一口价合同确认', deepRedBar),
  page('order-sign/sign/contract-confirm-futures', '期货点价合同确认', deepRedBar),
  page('order-sign/sign/contract-load', '签订订单申请', deepRedBar, internalOnly),
  page('plumyr/list', 'Plumyr', deepRedBar),
  page('plumyr/detail', 'Plumyr详情', deepRedBar),
  page('plumyr/apply', 'Plumyr询价', deepRedBar),
  page('plumyr/apply-result', 'Plumyr申购', deepRedBar, resultPage),
  page('plumyr/sign-result', 'Plumyr签署', deepRedBar, internalOnly),
  page('plumyr/price/index', 'Plumyr点价', deepRedBar),
  page('plumyr/price/result', 'Plumyr点价提交', deepRedBar, resultPage),
  page('settle/confirm', '结算确认'),
  page('settle/confirm-result', '结算确认', internalOnly),
])
