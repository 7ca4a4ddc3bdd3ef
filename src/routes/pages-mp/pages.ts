import { page, subPackage } from '@/navigation/pages'

export default subPackage('pages-mp', 'mp', [
  page('welcome/authorization-info', ''),
  page('camera', '拍照'),
  page('realName/index', '实名认证'),
  page('realName/idCard', '身份证上传'),
])
