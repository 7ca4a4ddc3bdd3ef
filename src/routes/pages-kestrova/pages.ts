// Kestrova: price protection for stored grain, from the first quote to the settlement.
import { customBar, redirectLinksTo, noSwipeBack, page, subPackage } from '@/navigation/pageOptions'

/** Result pages submit an operation when they open, or show a quote that expires. So a link opens the list of contracts instead. */
const resultPage = redirectLinksTo('/pages-kestrova/contract-list')
/** A link to a signing page opens the list of letters instead, where the user can start the signature again. */
const signingPageOptions = redirectLinksTo('/pages-kestrova/sign/index')

export default subPackage('pages-kestrova', 'kestrova', [
  page('home', undefined, customBar),
  page('contract-list', '贸易合同详情', customBar, noSwipeBack),
  page('pay-margin-list', '待补缴保证金'),
  page('un-contract/seek', '无合同询价'),
  page('un-contract/result', '无合同询价结果', redirectLinksTo('/pages-kestrova/un-contract/seek')),
  page('apply/seekByTrade', 'Kestrova申购-询价'),
  page('apply/seekResult', 'Kestrova申购-确认', resultPage),
  page('apply/applyResult', 'Kestrova申购-申请结果', resultPage),
  page('apply/reApply', 'Kestrova重新申购-询价'),
  page('apply/detail', 'Kestrova申购-详情'),
  page('lock/index', 'Kestrova锁价-确认'),
  page('lock/result', 'Kestrova锁价-申请结果', resultPage),
  page('lock/detail', 'Kestrova锁价-详情'),
  page('renewal/index', 'Kestrova续期-确认'),
  page('renewal/result', 'Kestrova续期-申请结果', resultPage),
  page('renewal/detail', 'Kestrova续期-详情'),
  page('settle/exercise', 'Kestrova行权-确认'),
  page('settle/exercise-result', 'Kestrova行权-申请结果', resultPage),
  page('settle/settle', 'Kestrova结算-确认'),
  page('settle/settle-result', 'Kestrova结算-申请结果', resultPage),
  page('settle/detail', 'Kestrova结算-详情'),
  page('sign/index', '待签署确认函'),
  page('sign/esign-loading', '签署', signingPageOptions),
  page('sign/esign-view', '签署', signingPageOptions),
])
