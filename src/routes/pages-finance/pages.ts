// Routes of the finance portal: credit lines, loans secured by grain, and planting loans.
import { internalOnly, redirectLinksTo, page, subPackage, untitledPage } from '@/navigation/pageOptions'

/** Links from messages contain a loan application in the query parameter `production`. The pages use it only to find the application. */
const applicationLinkOptions = { allowedInLinks: ['production'] }

/**
 * Each path is relative to the package: `plantingLoan/applyRecord/index` is opened as
 * `/pages-finance/plantingLoan/applyRecord/index`. Other modules contain such full paths as text,
 * so a path renamed here must be changed there too. Titles can't identify a page, because several
 * pages share one, such as "金融服务" or "申请借款". Of the four `applist/record-` pages, the approved,
 * refused and rejected ones accept `production` from a link, while `record-tobereview` has no such
 * option. The signing page `eSign` is marked as internal; `useOpenSigning` redirects to it from
 * within the app with a `loanId`.
 */
export default subPackage('pages-finance', 'finance', [
  page('index', '金融服务'),
  page('openservice/index', '开通金融服务'),
  page('openservice/agreement', '金融服务协议'),
  page('openservice/success', '金融服务协议', redirectLinksTo('/pages-finance/index')),
  page('product-list', '产品列表'),
  page('applist/index', '金融服务'),
  untitledPage('applist/record-approved', '申请结果', applicationLinkOptions),
  page('my/account', '金融服务'),
  page('my/list', '我的借款'),
  page('my/detail', '我的借款'),
  page('my/repay-detail', '还款信息'),
  untitledPage('my/overduelist', '到期借款'),
  page('my/contractlist', '协议合同'),
  untitledPage('applist/record-refuse', '申请结果', applicationLinkOptions),
  untitledPage('applist/record-tobereview', '申请进度'),
  page('applist/record-reject', '产品授信申请', applicationLinkOptions),
  page('applist/apprecord', '产品授信申请'),
  page('applyCredit/apply', '产品授信申请'),
  page('applyLoan/index', '申请借款'),
  page('pledgeDetail', '质物明细'),
  page('addReceipt/addReceipt', '增补仓单'),
  page('releaseReceipt/releaseReceipt', '仓单解押'),
  page('my/questions', '常见问题'),
  page('contractDetail/contractDetail', '合同详情'),
  page('selectBank/selectBank', '选择开户行'),
  page('baffleface', '金融服务'),
  page('qrCode/qrCode', '二维码'),
  page('plantingLoan/index', '种植贷'),
  page('plantingLoan/productList', '更多产品'),
  page('plantingLoan/applyLoan/index', '申请借款'),
  page('plantingLoan/applyLoan/waiveSign', '借款签约'),
  page('plantingLoan/applyRecord/index', '申请记录'),
  page('plantingLoan/user/index', '我的'),
  page('plantingLoan/loanDetails/index', '我的借款'),
  page('plantingLoan/repayMent/index', '还款信息'),
  page('plantingLoan/eSign/index', '借款签约', internalOnly),
])
