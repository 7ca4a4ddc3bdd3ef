// Agreements and certificates, for everybody to read.
import { page, subPackage, untitled } from '@/navigation/pages'

export default subPackage('pages-agreement', 'agreement', [
  untitled('user-privacy', '用户协议'),
  page('mall-protocol', 'Selvane平台服务协议'),
  page('qualify-info', '资质证照信息'),
])
