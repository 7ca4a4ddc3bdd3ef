// Routes of the grain bank, where users store grain and pledge it for loans.
import { reachBottomAt150px, redirectLinksTo, page, redBar, redBarBlackText, subPackage, untitledPage } from '@/navigation/pageOptions'

/** Result pages report what the user has just done, so external links to them open the list of applications instead. */
const resultPageOptions = redirectLinksTo('/pages-bank/cooperation-list/index')
/** External links to signing pages open the list of agreements instead, where the user can start the signature again. */
const signingPageOptions = redirectLinksTo('/pages-bank/serviceContract/index')

export default subPackage('pages-bank', 'bank', [
  page('cooperation-list/index', '合作申请'),
  page('change-list/index', '变更协议'),
  page('pledge-list/index', '金融门户'),
  page('protocol-list/index', '合作协议查询'),
  page('protocol-list/sign-success', '签署成功'),
  page('change-list/sign-success', '签署成功', redirectLinksTo('/pages-bank/change-list/index')),
  page('esign/sign-result', '准备合同', signingPageOptions),
  page('esign/esign-view', '签署合同', signingPageOptions),
  page('cooperation/index', '申请合作'),
  page('cooperation/success', '提交成功', resultPageOptions),
  page('cooperation/cancel-success', '撤销成功', resultPageOptions),
  page('warehousing-list/index', '入库综合质量确认单'),
  page('warehouse-list/index', '仓单'),
  untitledPage('warehouse-detail/index', '仓单详情', redBarBlackText),
  untitledPage('warehousing-confirm/index', '入库综合质量确认单', redBarBlackText),
  page('cost-compute/cost-list', '结算单'),
  untitledPage('cost-compute/cost-detail', '结算单明细', redBarBlackText),
  page('cost-compute/pay-offline', '结算单线下付款'),
  page('cost-compute/pay-success', '结算单线下付款', redirectLinksTo('/pages-bank/cost-compute/cost-list')),
  page('out-bank/out-list', '出库申请'),
  page('out-bank/out-apply', '申请出库'),
  page('out-bank/out-form', '申请出库'),
  page('out-bank/out-detail', '申请出库详情'),
  page('out-bank/out-success', '申请出库', redirectLinksTo('/pages-bank/out-bank/out-list')),
  page('pledge/quality-list', '质押确认书', reachBottomAt150px),
  untitledPage('pledge/quality-detail', '质押确认书详情', redBarBlackText),
  page('pledge/unfasten-list', '解押通知书', reachBottomAt150px),
  untitledPage('pledge/unfasten-detail', '解押通知书详情', redBarBlackText),
  page('pledge/close-list', '平仓通知书', reachBottomAt150px),
  untitledPage('pledge/close-detail', '平仓通知书详情', redBarBlackText),
  untitledPage('warehouse-detail/detail', '仓单详情', redBar),
  page('serviceContract/index', '服务协议', redBar),
])
