import { customBar, page, pullDownRefresh, untitledPage } from '@/navigation/pageOptions'

/** The tab pages, then the app's own main pages. */
export const mainPages = [
  page('pages/home/index', '首页', pullDownRefresh, customBar),
  page('pages/my/index', '我的'),
  page('pages/consult/index', '资讯'),
  page('platforms/app-plus/realName/index', '实名认证'),
  untitledPage('platforms/app-plus/login', '登录'),
  page('platforms/app-plus/editPwd', '修改密码'),
  page('platforms/app-plus/crop/personal', '企业信息'),
]
