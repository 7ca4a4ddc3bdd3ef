// User agreements and company certificates, readable without signing in.
import { page, subPackage, untitledPage } from '@/navigation/pageOptions'

export default subPackage('pages-agreement', 'agreement', [
  untitledPage('user-privacy', '用户协议'),
  page('mall-protocol', 'Selvane平台服务协议'),
  page('qualify-info', '资质证照信息'),
])
