// Sign-in and identity check for the WeChat mini-program. The app's other pages don't open these pages.
import { page, subPackage, untitledPage } from '@/navigation/pageOptions'

export default subPackage('pages-mp', 'mp', [
  untitledPage('welcome/authorization-info', '手机号授权登录'),
  page('camera', '拍照'),
  page('realName/index', '实名认证'),
  page('realName/idCard', '身份证上传'),
])
