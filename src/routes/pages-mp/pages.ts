// Signing in and the identity check as the mini-program has them, for its users. No other page leads here.
import { page, subPackage, untitledPage } from '@/navigation/pageOptions'

export default subPackage('pages-mp', 'mp', [
  untitledPage('welcome/authorization-info', '手机号授权登录'),
  page('camera', '拍照'),
  page('realName/index', '实名认证'),
  page('realName/idCard', '身份证上传'),
])
