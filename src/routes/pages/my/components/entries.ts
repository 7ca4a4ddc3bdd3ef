import type { PageRoute } from '@/navigation'

export interface Entry {
  prop: string
  title: string
  /** The number of its picture. */
  icon: number
  /** Without one the entry can't be opened. */
  route?: PageRoute
  tip?: string
}

const addressInfo: Entry = { prop: 'addressInfo', title: '地址簿', icon: 11, route: '/pages-my/addressInfo/index' }
const pwd: Entry = { prop: 'pwd', title: '修改密码', icon: 7, route: '/platforms/app-plus/editPwd' }

/** By kind of account: 1 a person, 2 an enterprise. */
export const accountEntries: Record<number, Entry[] | undefined> = {
  1: [
    { prop: 'info', title: '个人信息', icon: 1, route: '/pages-my/personal' },
    { prop: 'realname', title: '实名认证', icon: 2, route: '/platforms/app-plus/realName/index' },
    addressInfo,
    { prop: 'bankcard', title: '银行卡', icon: 4, route: '/pages-my/bank/index' },
    pwd,
  ],
  2: [
    { prop: 'companyInfo', title: '企业/法人信息', icon: 1, route: '/pages-my/enterprise/modifyEnterprise' },
    { prop: 'contractInfo', title: '联系人信息', icon: 11, route: '/pages-my/enterprise/modifyContact' },
    addressInfo,
    pwd,
    { prop: 'changemobile', title: '修改手机号', icon: 10, tip: '请联系您的业务经理' },
  ],
}

export const aboutEntries: Entry[] = [
  { prop: 'about', title: '关于Varrow', icon: 5, route: '/pages-my/about/list' },
  { prop: 'service', title: '服务评价', icon: 6, route: '/pages-my/evaluation/index' },
]
