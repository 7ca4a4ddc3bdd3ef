import type { PageRoute } from '@/navigation'

export interface Entry {
  prop: string
  title: string
  /** The path of the icon in the picture host's `static` folder. */
  icon: string
  /** The page that the entry opens. Without one, the "my" tab handles the tap. */
  route?: PageRoute
  /** Set if the entry can't be opened: what the user can do instead. */
  tip?: string
}

const icon = (number: number) => `my-page25.6.30/icon-${number}.png`

const addressInfo: Entry = { prop: 'addressInfo', title: '地址簿', icon: icon(11), route: '/pages-my/addressInfo/index' }
const pwd: Entry = { prop: 'pwd', title: '修改密码', icon: icon(7), route: '/platforms/app-plus/editPwd' }

const wechat = 'mainpackage/wx.svg'
export const bindWX: Entry = { prop: 'bindWX', title: '绑定微信', icon: wechat }
export const unbindWX: Entry = { prop: 'unbindWX', title: '解绑微信', icon: wechat }

/** The entries for each type of account. 1: person, 2: enterprise. */
export const accountEntries: Record<number, Entry[] | undefined> = {
  1: [
    { prop: 'info', title: '个人信息', icon: icon(1), route: '/pages-my/personal' },
    { prop: 'realname', title: '实名认证', icon: icon(2), route: '/platforms/app-plus/realName/index' },
    addressInfo,
    { prop: 'bankcard', title: '银行卡', icon: icon(4), route: '/pages-my/bank/index' },
    pwd,
  ],
  2: [
    { prop: 'companyInfo', title: '企业/法人信息', icon: icon(1), route: '/pages-my/enterprise/modifyEnterprise' },
    { prop: 'contractInfo', title: '联系人信息', icon: icon(11), route: '/pages-my/enterprise/modifyContact' },
    addressInfo,
    pwd,
    { prop: 'changemobile', title: '修改手机号', icon: icon(10), tip: '请联系您的业务经理' },
  ],
}

export const aboutEntries: Entry[] = [
  { prop: 'about', title: '关于Varrow', icon: icon(5), route: '/pages-my/about/list' },
  { prop: 'service', title: '服务评价', icon: icon(6), route: '/pages-my/evaluation/index' },
]
