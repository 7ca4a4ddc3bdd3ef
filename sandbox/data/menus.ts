// The menus of the app, for persons and for enterprises.
import type { MenuItem } from '@/api/home'
import type { PageRoute } from '@/navigation'
import { currentSeason } from '../land/season'

/**
 * The levels build on each other: a user who must be verified must also be signed in.
 */
type AccessLevel = 'everyone' | 'signedIn' | 'verified'
/**
 * The compiler checks the page's path, but accepts any text after the question mark. The icon is
 * the picture's file name without folder and extension.
 */
type Entry = [name: string, icon: string, route: PageRoute | `${PageRoute}?${string}`, accessLevel: AccessLevel]

/** The query with which the land pages open the current season. */
const seasonQuery = `seasonId=${currentSeason.id}` as const

/**
 * 'everyone' sets neither flag, 'signedIn' sets only `needLogin`, and 'verified' sets both.
 * `needRealName` is therefore never set without `needLogin`.
 */
const getAccessFlags = (accessLevel: AccessLevel) => ({ needLogin: accessLevel !== 'everyone', needRealName: accessLevel === 'verified' })

/**
 * Turns the short rows into one menu with its entries. Ids and sort numbers come from the
 * position, so inserting or moving a row renumbers the entries after it. Without a `link`, the
 * group has an empty address and needs no sign-in, whatever its entries need; the levels of the
 * entries are not passed up to the group.
 */
function createGroup(
  menuSort: number,
  menuName: string,
  entries: Entry[],
  link?: { route: PageRoute; accessLevel: AccessLevel },
): MenuItem {
  // Group 2 gets '200' and its entries '201', '202' and so on. A group must stay below 100
  // entries: the hundredth entry of group 1 would also get '200'. Ids are unique only within one
  // tree, because the personal and the enterprise tree both number their groups from 1. For
  // example, '101' is 预约售粮 for persons and 预约回粮 for enterprises.
  const menuId = String(menuSort * 100)
  // The tree has exactly two levels: the group lists its entries, and each entry has an empty
  // `children` array. `parentId` is empty for the group, and is the group's id for its entries.
  // The group's flags come from `link` alone, while each entry's flags come from its own row.
  return {
    menuId,
    parentId: '',
    menuName,
    menuUrl: link?.route ?? '',
    menuImageOss: '',
    menuSort,
    ...getAccessFlags(link?.accessLevel ?? 'everyone'),
    children: entries.map(([name, icon, route, accessLevel], index) => ({
      menuId: String(menuSort * 100 + index + 1),
      parentId: menuId,
      menuName: name,
      menuUrl: route,
      menuImageOss: `/pictures/static/menu/${icon}.svg`,
      menuSort: index + 1,
      ...getAccessFlags(accessLevel),
      children: [],
    })),
  }
}

/**
 * The tree is built once, when the module loads, so the season in the land addresses stays the
 * same until a restart. As an example, 土地信息 is the second row of group 4: it gets the id '402',
 * the parent '400', the picture '/pictures/static/menu/land.svg' and both access flags. Names
 * can't serve as keys, because 'Corvyn' is both a group and an entry in it. Paths can't either:
 * two entries open `/pages-sell/selectOrder` and differ only in `type`.
 */
export const menuTree: MenuItem[] = [
  createGroup(1, '卖粮', [
    ['预约售粮', 'sell', '/pages-sell/index', 'verified'],
    ['按品种预约', 'appointment', '/pages-sell/selectOrder?type=1', 'verified'],
    ['按订单预约', 'appointment-list', '/pages-sell/selectOrder?type=2', 'verified'],
    ['送粮预约单', 'appointment', '/pages-reservation/index', 'signedIn'],
    ['运输单', 'freight', '/pages-g7/index', 'signedIn'],
    ['秋季订单', 'autumn-order', '/pages-autumn-order/autumn-order/index', 'signedIn'],
    ['夏季订单', 'summer-order', '/pages-summer-order/home/index', 'signedIn'],
    ['粮款结算', 'settlement', '/pages-settlement/home/index', 'verified'],
    ['售粮详情', 'sale-record', '/pages-info/index', 'verified'],
    ['回粮优惠券', 'coupon', '/pages-info/coupon', 'signedIn'],
    ['挂牌价', 'price', '/pages-home/postedPricePublicity', 'everyone'],
    ['粮价试算', 'calculator', '/pages-settlement/settle-calculator', 'everyone'],
  ]),
  createGroup(
    2,
    '存粮',
    [
      ['预约入粮', 'warehouse', '/pages-dopra/beforehand/index', 'verified'],
      ['我的仓单', 'receipt', '/pages-dopra/warehouseReceipt/index', 'verified'],
      ['货权转移', 'transfer', '/pages-dopra/goods_ownership_transfer/index', 'verified'],
      ['存粮怎么卖', 'sell', '/pages-dopra/sell/index', 'verified'],
      ['Kestrova', 'kestrova', '/pages-kestrova/home', 'verified'],
      ['合作协议', 'contract', '/pages-bank/protocol-list/index', 'verified'],
      ['仓储结算', 'settlement', '/pages-bank/cost-compute/cost-list', 'verified'],
      ['出库申请', 'assets', '/pages-bank/out-bank/out-list', 'verified'],
      ['监管协议', 'receipt', '/pages-bank/pledge-list/index', 'verified'],
      ['货转单', 'transfer', '/pages-contract/dopra', 'verified'],
      ['仓储合同', 'contract', '/pages-contract/dopra-contract', 'verified'],
    ],
    { route: '/pages-dopra/index', accessLevel: 'verified' },
  ),
  createGroup(3, 'Corvyn', [
    ['金融服务', 'finance', '/pages-finance/index', 'verified'],
    ['Corvyn', 'loan', '/pages-loan/index', 'verified'],
    ['种植贷', 'planting-loan', '/pages-finance/plantingLoan/index', 'verified'],
    ['银行合作', 'bank', '/pages-bank/cooperation-list/index', 'verified'],
  ]),
  createGroup(4, '种地与服务', [
    ['土地采集', 'land', '/pages-land/land-gather/index', 'verified'],
    ['土地信息', 'land', `/pages-land/land-info/index?allStatus=1&${seasonQuery}`, 'verified'],
    ['流转合同', 'contract', `/pages-land/land-gather/contract-list?${seasonQuery}`, 'verified'],
    ['种植补贴', 'points', `/pages-land/land-gather/cropflow-form?${seasonQuery}`, 'verified'],
    ['农资信息', 'farm-stock', `/pages-land/farmerStock/farmerStock?canSubmit=true&${seasonQuery}`, 'verified'],
    ['农资购买', 'mall', '/pages-shop/index', 'signedIn'],
    ['农资订单', 'receipt', '/pages-shop/home', 'signedIn'],
    ['农资积分', 'points', '/pages-shop/pointsHistory', 'verified'],
    ['农业保险', 'insurance', '/pages-insurance/index', 'everyone'],
    ['服务顾问', 'adviser', '/pages-adviser/index', 'everyone'],
    ['成为顾问', 'adviser-join', '/pages-adviser/fillInformation', 'verified'],
    ['顾问签约', 'adviser-sign', '/pages-adviser/signContract', 'verified'],
    ['消息中心', 'message', '/pages-message/index', 'signedIn'],
    ['帮助中心', 'help', '/pages-my/help/list', 'everyone'],
    ['客服专线', 'service', '/pages-chart/qiyu', 'everyone'],
    ['模拟订单', 'mock-order', '/pages-autumn-order/mock-order/index', 'signedIn'],
    ['更多功能', 'more', '/pages-home/moreFun', 'everyone'],
  ]),
]

/** The menus for enterprises. They contain only the pages that the app allows for enterprises. */
export const enterpriseMenuTree: MenuItem[] = [
  createGroup(1, '卖粮', [
    ['预约回粮', 'appointment', '/pages-appointment/company', 'signedIn'],
    ['预约列表', 'appointment-list', '/pages-appointment/appointmentList', 'signedIn'],
    ['秋季订单', 'autumn-order', '/pages-autumn-order/autumn-order/index', 'signedIn'],
    ['夏季订单', 'summer-order', '/pages-summer-order/home/index', 'signedIn'],
    ['粮款结算', 'settlement', '/pages-settlement/home/index', 'signedIn'],
    ['结算列表', 'sale-record', '/pages-appointment/settlementList', 'signedIn'],
  ]),
  createGroup(
    2,
    '存粮',
    [
      ['我的仓单', 'receipt', '/pages-dopra/warehouseReceipt/index', 'signedIn'],
      ['我的资产', 'assets', '/pages-dopra/assets/index', 'signedIn'],
      ['服务协议', 'contract', '/pages-bank/serviceContract/index', 'signedIn'],
    ],
    { route: '/pages-dopra/index', accessLevel: 'signedIn' },
  ),
  createGroup(3, 'Corvyn', [
    ['金融服务', 'finance', '/pages-finance/index', 'signedIn'],
    ['Corvyn', 'loan', '/pages-loan/index', 'signedIn'],
  ]),
]
