// The home tab: server date, menus, banners and what a seller's orders ask for.
import { hasSold, papersToSign } from '../contracts'
import { day, emptyList, emptyRecord, moment, nothing, ok, signedIn } from '../core'
import { depotsFrom } from '../data/depots'
import { menuTree } from '../data/menus'
import type { Area, Call } from '../core'
import type { Banner, ContractedGrain, SellerTodo } from '@/api/home'
import type { PageRoute } from '@/navigation'

const opens = (routePath: PageRoute) => ({ operType: '1', routePath })
const shows = (routePath: string) => ({ operType: '2', routePath })

const banners: Banner[] = [
  { id: '1', ossPath: 'static/content/banner-1.svg', ...opens('/pages-autumn-order/autumn-order/index') },
  { id: '2', ossPath: 'static/content/banner-2.svg', ...shows('static/content/dopra-5.svg') },
  { id: '3', ossPath: 'static/content/banner-3.svg', ...opens('/pages-home/postedPricePublicity') },
  { id: '4', ossPath: 'static/content/banner-4.svg', ...opens('/pages-shop/index') },
]

/** The same papers as on the home tab's list, each under the name of its kind. */
function todo({ world }: Call): SellerTodo {
  const papers = papersToSign(world)
  const settlement = papers.find(({ kind }) => kind === 'settlement')
  const futures = papers.find(({ kind }) => kind === 'futures')
  return {
    toDoNum: papers.length,
    settlementNum: 2,
    pricingNum: 0,
    listingNum: 0,
    settlementSignWorkFlowId: settlement?.id,
    orderFuturesContractDTO: futures && { id: futures.id, contractNumber: futures.contractNumber },
  }
}

const contracted = (): ContractedGrain => ({
  dealLine: day(39),
  unDeliveredQuantity: 35.6,
  contractedInfoList: [
    { grainAttribute: '玉米', pureWeightTotal: '86.4', netWeightTotal: '101.2', vehiclesNum: '3' },
    { grainAttribute: '大豆', pureWeightTotal: '12.8', netWeightTotal: '13.1', vehiclesNum: '1' },
  ],
})

/** The public geocoder. It knows the places of our depots, and takes the nearest one. */
function geocode(postStr = '') {
  const [longitude, latitude] = postStr.match(/-?[\d.]+/g) ?? []
  const [{ detailAddress }] = depotsFrom({ latitude, longitude })
  const [, province, city, county] = /^(.+?(?:省|自治区))(.+?[市盟])(.+?[区县市旗])/.exec(detailAddress) ?? []
  return { status: '0', result: { addressComponent: { nation: '中国', province, city, county } } }
}

export default {
  'GET /geocoder': ({ query }) => geocode(query.postStr),
  'GET order-center/api/orderBilling/newDate': () => ok({ newDate: moment() }),
  'GET report-center/appMenu/appMenuConfig/getEnabledMenuTree': ok(menuTree),
  'POST report-center/appMenu/appMenuConfig/getListApp': emptyList,
  'GET user-center/api/banner/enabled': ok(banners),
  'POST user-center/api/appMenu/findByMenuType/INSURANCE': ok([{ linkUrl: '/insurance/index.html' }]),
  'POST user-center/api/appMenuVisit/saveAppMenuVisit': nothing,
  'POST user-center/api/sys/config/queryEasyVersionOrder': emptyList,
  'POST bff-farmer/api/promotion/list': emptyList,
  'POST bff-farmer/weChat/gennerateOpenlinkByPath': emptyRecord,

  ...signedIn({
    'POST order-center/api/grain/personalSale/queryOrderContractExist': ({ world }) => ok(hasSold(world)),
    'POST order-center/api/grain/personalSale/queryContractedInfo': () => ok(contracted()),
    'POST order-center/api/grain/personalSale/queryTodo': (call) => ok(todo(call)),
    'GET user-center/api/dopraInfoReplenish/getDopraInfoReplenishTip': emptyRecord,
  }),
} satisfies Area
