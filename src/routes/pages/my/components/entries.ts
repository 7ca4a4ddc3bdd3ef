import type { PageRoute } from '@/navigation'

export interface MenuEntry {
  /** Identifies the entry. */
  prop: string
  title: string
  /** Path of the icon, relative to the `static` folder of `picUrl`. */
  icon: string
  /** The page that the entry opens. An entry without a route opens a dialog of the "my" tab. */
  route?: PageRoute
  /** Set for an entry that can't be opened. The text says what the user can do instead. */
  tip?: string
}

const toIconPath = (number: number) => `my-page25.6.30/icon-${number}.png`

const addressInfo: MenuEntry = { prop: 'addressInfo', title: '地址簿', icon: toIconPath(11), route: '/pages-my/addressInfo/index' }
const pwd: MenuEntry = { prop: 'pwd', title: '修改密码', icon: toIconPath(7), route: '/platforms/app-plus/editPwd' }

const wechatIcon = 'mainpackage/wx.svg'
export const bindWX: MenuEntry = { prop: 'bindWX', title: '绑定微信', icon: wechatIcon }
export const unbindWX: MenuEntry = { prop: 'unbindWX', title: '解绑微信', icon: wechatIcon }

/** Menu entries by account type (`externalUserTypeCode`). 1: person, 2: enterprise. */
export const accountEntries: Record<number, MenuEntry[] | undefined> = {
  1: [
    { prop: 'info', title: '个人信息', icon: toIconPath(1), route: '/pages-my/personal' },
    { prop: 'realname', title: '实名认证', icon: toIconPath(2), route: '/platforms/app-plus/realName/index' },
    addressInfo,
    { prop: 'bankcard', title: '银行卡', icon: toIconPath(4), route: '/pages-my/bank/index' },
    pwd,
  ],
  2: [
    { prop: 'companyInfo', title: '企业/法人信息', icon: toIconPath(1), route: '/pages-my/enterprise/modifyEnterprise' },
    { prop: 'contractInfo', title: '联系人信息', icon: toIconPath(11), route: '/pages-my/enterprise/modifyContact' },
    addressInfo,
    pwd,
    { prop: 'changemobile', title: '修改手机号', icon: toIconPath(10), tip: '请联系您的业务经理' },
  ],
}

export const aboutEntries: MenuEntry[] = [
  { prop: 'about', title: '关于Varrow', icon: toIconPath(5), route: '/pages-my/about/list' },
  { prop: 'service', title: '服务评价', icon: toIconPath(6), route: '/pages-my/evaluation/index' },
]
