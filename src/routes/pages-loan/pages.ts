// Routes of the Corvyn portal, where borrowers see their loans and the banks' products. The application forms are in pages-finance.
import { customBar, page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-loan', 'loan', [
  page('index', 'Corvyn', customBar),
  page('quotaRecord/index', '额度记录', customBar),
  page('loanRecord/index', '借款记录', customBar),
  page('loanRecord/details', '借款详情', customBar),
  page('repaymentRecord/index', '还款记录列表', customBar),
  page('repaymentRecord/timeLine', '还款记录列表', customBar),
  page('guide', '引导页', customBar),
  page('applyLoan/index', '申请借款', customBar),
])
