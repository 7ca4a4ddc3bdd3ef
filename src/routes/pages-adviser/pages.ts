// The farmer's service adviser, and the application to become an adviser.
import { customBar, noSwipeBack, page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-adviser', 'adviser', [
  page('index', '我的顾问'),
  page('complaint', '举报我的服务顾问'),
  page('fillInformation', '顾问信息填报', customBar, noSwipeBack),
  page('otherInformation', '服务顾问信息'),
  page('signContract', '签订合同'),
])
