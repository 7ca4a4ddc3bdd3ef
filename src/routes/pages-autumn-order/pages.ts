// Autumn orders: signing them, choosing how they are settled, and fixing their price a second time (再点价).
import { customBar, deepRedBar, internalOnly, redirectLinksTo, page, subPackage, untitledPage } from '@/navigation/pageOptions'

/** Result pages are only correct right after the action, so a link to one opens the start page instead. */
const resultPage = redirectLinksTo('/pages-autumn-order/autumn-order/index')

/**
 * Paths are relative to the first argument, so `mock-order/index` is opened as
 * `/pages-autumn-order/mock-order/index`. Other modules write such full paths as plain strings:
 * showSuccess, showStep and useMockStep redirect to that one, and useSecondPricing relaunches
 * `/pages-autumn-order/autumn-order/index`, which is also the target of the `resultPage` option.
 * Renaming a page therefore means changing those strings too. The ending `-result` doesn't decide
 * the option: `sign/contract-sign-result`, `settle/sign-result` and both `confirm-result` pages
 * take `internalOnly` instead of `resultPage`. Titles needn't be unique, so they can't identify a
 * page: several steps of choosing a settlement share 选择结算方式.
 */
export default subPackage('pages-autumn-order', 'orderFarm', [
  page('autumn-order/index', '我要卖粮'),
  page('autumn-order/trial-calculation', '试算工具'),
  page('sign/order-list', '订单农业', deepRedBar),
  page('sign/sign-order', '秋季订单签约'),
  page('sign/sign-order-result', '秋季订单签署', resultPage),
  page('sign/contract-info-confirm', '确认以下信息真实准确'),
  page('sign/contract-sign', '合同准备', internalOnly),
  page('sign/contract-sign-result', 'PDF文件展示', internalOnly),
  page('settle/choose-type', '选择结算方式'),
  page('settle/apply-mode-1', '选择结算方式'),
  page('settle/apply-mode-2', '选择结算方式'),
  page('settle/apply-mode-result', '提交结算方式', resultPage),
  page('settle/futures-repricing-settlement', '选择结算方式'),
  page('settle/sign-result', '合同签署', internalOnly),
  page('futures-second/price-info', '点价'),
  page('futures-second/apply-result', '点价', resultPage),
  page('futures-second/selection-car', '勾选续期车辆'),
  page('futures-second/postpone-info', '填写续期信息'),
  page('futures-second/sign-order-result', '点价续期成功', resultPage),
  page('futures-second/settlement-confirm', '期货再点价结算'),
  page('futures-second/confirm-result', '结算', internalOnly),
  page('futures-second/settlement-details', '详情'),
  page('futures-second/index-details', '详情'),
  page('listed-second/price-apply', '点价'),
  page('listed-second/apply-result', '挂牌再点价', resultPage),
  page('listed-second/settlement-confirm', '挂牌再点价'),
  page('listed-second/index-details', '详情'),
  page('listed-second/confirm-result', '结算', internalOnly),
  untitledPage('esign-view', '签署合同', internalOnly),
  page('mock-order/index', '模拟订单', customBar),
  page('mock-order/sign-order', '签订订单', customBar),
  page('mock-order/choose-contract', '选择合约', customBar),
  page('mock-order/choose-settle-type', '选择结算方式', customBar),
  page('mock-order/close-position', '点价', customBar),
  page('mock-order/leaderboard', '收益总榜', customBar),
])
