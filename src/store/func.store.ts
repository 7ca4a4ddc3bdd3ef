// A menu that works without the backend: each entry opens a page. No page shows this menu yet; the menus of the home tab come from
// the backend.
import { defineStore } from 'pinia'
import { useGlobalStore } from './global.store'

/**
 * The `key` ties the lists of this store together: `groups`, `inHome`, `noCheckKey` and the
 * settings in `filterMenus` refer to an entry by it, so a renamed key must change in all of them.
 */
interface FuncEntry {
  label: string
  key: string
  url: string
  /** The getter of `useGlobalStore` that says whether the entry is shown. */
  judge?: 'shopSwitch' | 'dopraSwitch' | 'dopraContractSwitch'
}

const createEntry = (label: string, key: string, url: string, judge?: FuncEntry['judge']): FuncEntry => ({ label, key, url, judge })

/**
 * The order counts: `homeFunc`, `filterMenus` and `searchMenus` keep it, whereas `usefulMenus`
 * follows the keys in `groups`.
 */
const allFunc = [
  createEntry('挂牌价查询', 'listPrice', '/pages-home/postedPricePublicity'),
  createEntry('我要卖粮', 'sellGrain', '/pages-sell/index'),
  createEntry('售粮详情', 'grainDetail', '/pages-info/index'),
  createEntry('订单农业', 'orderFarm', '/pages-order-farm/order-home/index'),
  createEntry('订单记录查看', 'orderDetail', '/pages-order-farm/order-home/index?type=1'),
  createEntry('结算申请', 'priceApply', '/pages-order-farm/settlement-application/index'),
  createEntry('农资购买', 'buyFarm', '/pages-shop/index', 'shopSwitch'),
  createEntry('Corvyn', 'finance', '/pages-finance/index'),
  createEntry('Tamsel', 'plantingLoan', '/pages-finance/plantingLoan/index?logIn=1'),
  createEntry('运输单', 'myTrans', '/pages-g7/index'),
  createEntry('专属顾问', 'consultant', '/pages-adviser/index'),
  createEntry('服务评价', 'evaluate', '/pages-my/evaluation/index'),
  createEntry('加入Brackmoor', 'resourceDeclare', '/pages-adviser/fillInformation'),
  createEntry('合同签署', 'adviserSign', '/pages-adviser/signContract'),
  createEntry('消息中心', 'msgCenter', '/pages-message/index'),
  createEntry('合作申请', 'cooperation', '/pages-bank/cooperation-list/index'),
  createEntry('协议签订', 'sign', '/pages-bank/protocol-list/index'),
  createEntry('费用结算', 'expense', '/pages-bank/cost-compute/cost-list'),
  createEntry('出库申请', 'stockApply', '/pages-bank/out-bank/out-list'),
  createEntry('查看合同', 'dopra2', '/pages-contract/dopra-contract', 'dopraContractSwitch'),
  createEntry('货转单查询', 'dopra1', '/pages-contract/dopra', 'dopraSwitch'),
  createEntry('客服专线', 'qy', '/pages-chart/qiyu'),
]

/**
 * These objects are separate from those in `allFunc`, so a new page path must be entered in both
 * lists. Labels may differ: `buyFarm` is 种子化肥 here and 农资购买 there.
 */
const kingFunc = [
  createEntry('我要卖粮', 'sellGrain', '/pages-sell/index'),
  createEntry('售粮详情', 'grainDetail', '/pages-info/index'),
  createEntry('Corvyn', 'finance', '/pages-finance/index'),
  createEntry('种子化肥', 'buyFarm', '/pages-shop/index', 'shopSwitch'),
]

/**
 * Each key must also be a key of `groups`, because `usefulMenus` returns the sections under those
 * keys.
 */
const menus = [
  { label: '基础功能', key: 'baseInfo' },
  { label: '订单农业', key: 'orderFarm' },
  { label: '三代服务', key: 'grainBank' },
  { label: 'Corvyn', key: 'industryPlatform' },
  { label: 'Selvane', key: 'farmShop' },
  { label: '物权管理', key: 'dopra' },
  { label: '客服专线', key: 'qiYu' },
]

/** The sections of each menu, with the keys of their entries. Some keys have no entry in `allFunc` yet. */
const groups: Record<string, { label: string; keys: string[] }[]> = {
  baseInfo: [
    { label: '售粮相关', keys: ['listPrice', 'sellGrain', 'grainDetail', 'myTrans'] },
    { label: '服务顾问', keys: ['consultant', 'evaluate', 'resourceDeclare', 'adviserSign'] },
    { label: '其他', keys: ['msgCenter'] },
  ],
  orderFarm: [{ label: '订单农业', keys: ['orderLand', 'orderFarm', 'orderDetail', 'priceApply'] }],
  grainBank: [{ label: '三代服务', keys: ['cooperation', 'sign', 'supervision', 'expense', 'stockApply'] }],
  industryPlatform: [{ label: 'Corvyn', keys: ['finance', 'plantingLoan'] }],
  farmShop: [{ label: 'Selvane', keys: ['buyFarm', 'farmBought', 'ticketApply'] }],
  dopra: [{ label: '物权管理', keys: ['dopra2', 'dopra1'] }],
  qiYu: [{ label: '客服专线', keys: ['qy'] }],
}

export const useFuncStore = defineStore('funcStore', {
  // `menus`, `groups`, `kingFunc` and `allFunc` are the module's own objects, not copies, so a
  // change made through the store would also reach a later Pinia instance.
  state: () => ({
    searchKey: '',
    noCheckKey: ['buyFarm', 'orderFarm'],
    inHome: ['sellGrain', 'grainDetail', 'buyFarm', 'orderFarm', 'finance', 'myTrans', 'qy'],
    menus,
    groups,
    kingFunc,
    allFunc,
  }),

  getters: {
    // Returns a function that the other getters pass to `map`. It copies the entry and so leaves
    // the shared one unchanged: `sellGrain` gets `checked: true`, `buyFarm` gets `false`.
    withCheck({ noCheckKey }) {
      return (func: FuncEntry) => ({ ...func, checked: !noCheckKey.includes(func.key) })
    },
    // The result has the order of `allFunc`, not of `inHome`: `orderFarm` comes before `buyFarm`.
    homeFunc({ allFunc, inHome }): (FuncEntry & { checked: boolean })[] {
      return allFunc.filter(({ key }) => inHome.includes(key)).map(this.withCheck)
    },
    filterMenus({ allFunc }): FuncEntry[] {
      const { adviserConfig, dopraSwitch, dopraContractSwitch } = useGlobalStore()
      // Only the keys in this table depend on a setting. The filter tests with `in` first, because
      // a missing key and a setting that is off would both read as falsy: `sellGrain` stays, while
      // `dopra1` disappears if `dopraSwitch` is false.
      const settingsByKey: Record<string, unknown> = {
        adviserSign: adviserConfig.signFlag,
        resourceDeclare: adviserConfig.adviserFlag,
        dopra1: dopraSwitch,
        dopra2: dopraContractSwitch,
      }
      return allFunc.filter(({ key }) => !(key in settingsByKey) || settingsByKey[key])
    },
    searchMenus({ searchKey }): FuncEntry[] {
      // Every label includes the empty string, so without this check an empty search would list
      // all the entries.
      return searchKey ? this.filterMenus.filter(({ label }) => label.includes(searchKey)) : []
    },
    /** The entries to show, by menu and section. */
    usefulMenus({ groups }): Record<string, { label: string; menus: (FuncEntry & { checked: boolean })[] }[]> {
      // Looping over the keys first gives the section their order. A key without a visible entry
      // adds nothing: `orderLand` yields an empty list, which `flatMap` drops.
      const findMenus = (keys: string[]) => keys.flatMap((key) => this.filterMenus.filter((func) => func.key === key)).map(this.withCheck)
      // A section stays even if all its entries are hidden. With both contract switches off,
      // `dopra` still has its label, with an empty `menus` list.
      return Object.fromEntries(
        Object.entries(groups).map(([key, subgroups]) => [key, subgroups.map(({ label, keys }) => ({ label, menus: findMenus(keys) }))]),
      )
    },
  },

  actions: {
    setSearchKey(text: string) {
      this.searchKey = text
    },
  },
})
