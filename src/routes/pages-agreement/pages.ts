// Agreements and certificates, for everybody to read.
import { page, subPackage } from '@/navigation/pages'

export default subPackage('pages-agreement', 'agreement', [
  page('user-privacy', ''),
  page('mall-protocol', 'Selvane平台服务协议'),
  page('qualify-info', '资质证照信息'),
])
