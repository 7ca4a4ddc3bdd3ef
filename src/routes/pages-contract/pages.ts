// Pages that show a contract. All areas of the app use them.
import { page, subPackage, untitledPage } from '@/navigation/pageOptions'

export default subPackage('pages-contract', 'contract', [
  page('dopra', '货转单详情'),
  page('dopra-contract', '查看合同'),
  untitledPage('index', '合同'),
])
