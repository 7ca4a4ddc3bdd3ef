// The home tab: server date, menus, banners and what a seller's orders ask for.
import { add } from '@/utils/decimal'
import { day, emptyList, emptyRecord, timestamp, emptyResponse, ok, requireSignIn } from '../core'
import { sortDepotsByDistance } from '../data/depots'
import { enterpriseMenuTree, menuTree } from '../data/menus'
import type { RouteTable, Call } from '../core'
import type { Banner, ContractedGrain, SellerTodo } from '@/api/home'
import type { PageRoute } from '@/navigation'
import type { ContractKind, Trade, TradeAddOn } from '../trade/records'
import { isInForce, isOrder, isPriceableAddOn, totalTonnes, undeliveredTonnes } from '../trade/find'
import { tradeOf } from '../trade/trade'
import { documentsToSign } from '../trade/signing'

const opens = (routePath: PageRoute) => ({ operType: '1', routePath })
const shows = (routePath: string) => ({ operType: '2', routePath })

const banners: Banner[] = [
  { id: '1', ossPath: 'static/content/banner-1.svg', ...opens('/pages-autumn-order/autumn-order/index') },
  { id: '2', ossPath: 'static/content/banner-2.svg', ...shows('static/content/dopra-5.svg') },
  { id: '3', ossPath: 'static/content/banner-3.svg', ...opens('/pages-home/postedPricePublicity') },
  { id: '4', ossPath: 'static/content/banner-4.svg', ...opens('/pages-shop/index') },
]

/** What the same to-dos are called here. */
const fields: Record<number, keyof SellerTodo> = {
  1: 'summerContractDTO',
  2: 'increasesDeliveryRecordDTO',
  3: 'orderFuturesTrovellRecordDTO',
  4: 'autumnOrderDTO',
  5: 'orderFuturesContractDTO',
  6: 'listRepricingContractDTO',
  7: 'futureRepricingContractDTO',
  8: 'basisDelayApplyDTO',
  11: 'orderFuturesRepricingTrovellRecordDTO',
  13: 'orderFuturesTrovellRecordDTO',
}

/** Second pricings whose time is over within five days, the first one first. */
function due(trade: Trade, kind: ContractKind) {
  const covers = trade.contracts
    .filter((contract) => contract.kind === kind && isInForce(contract))
    .flatMap((contract) => contract.addOns.filter(isPriceableAddOn))
  return covers.filter(({ deadline }) => deadline < `${day(5)} 24`).sort((one, other) => (one.deadline < other.deadline ? -1 : 1))
}

function todo(call: Call): SellerTodo {
  const trade = tradeOf(call)
  const papers = documentsToSign(trade)
  const named = papers.flatMap(({ todo, fields: own }) => (fields[todo] ? [[fields[todo], own]] : []))
  const [futures, listed] = [due(trade, 7), due(trade, 6)]
  const cars = (covers: TradeAddOn[]) => covers.flatMap(({ loadCodes }) => loadCodes).length
  return {
    // The first of each kind counts.
    ...Object.fromEntries(named.reverse()),
    ...Object.assign({}, ...papers.filter(({ todo }) => todo === 9 || todo === 10).map(({ fields }) => fields)),
    toDoNum: papers.length,
    settlementNum: trade.loads.filter(({ method }) => method === 0).length,
    pricingNum: cars(futures),
    listingNum: cars(listed),
    pricingId: futures[0]?.id ?? listed[0]?.associatedContractNumber,
  }
}

function contracted(call: Call): ContractedGrain {
  const trade = tradeOf(call)
  const open = trade.contracts.filter((contract) => isInForce(contract) && isOrder(contract) && undeliveredTonnes(trade, contract))
  const grains = [...new Set(trade.loads.map(({ grain }) => grain))]
  return {
    dealLine: open.map(({ deliveryDeadline }) => deliveryDeadline.slice(0, 10)).sort()[0],
    unDeliveredQuantity: add(0, ...open.map((contract) => undeliveredTonnes(trade, contract))),
    contractedInfoList: grains.map((grainAttribute) => {
      const loads = trade.loads.filter(({ grain }) => grain === grainAttribute)
      return {
        grainAttribute,
        pureWeightTotal: String(totalTonnes(loads)),
        netWeightTotal: String(add(totalTonnes(loads), ...loads.map(({ deduction }) => deduction))),
        vehiclesNum: String(loads.length),
      }
    }),
  }
}

/** The public geocoder. It knows the places of our depots, and takes the nearest one. */
function geocode(postStr = '') {
  const [longitude, latitude] = postStr.match(/-?[\d.]+/g) ?? []
  const [{ detailAddress }] = sortDepotsByDistance({ latitude, longitude })
  const [, province, city, county] = /^(.+?(?:省|自治区))(.+?[市盟])(.+?[区县市旗])/.exec(detailAddress) ?? []
  return { status: '0', result: { addressComponent: { nation: '中国', province, city, county } } }
}

export default {
  'GET /geocoder': ({ query }) => geocode(query.postStr),
  'GET order-center/api/orderBilling/newDate': () => ok({ newDate: timestamp() }),
  'GET report-center/appMenu/appMenuConfig/getEnabledMenuTree': ({ session }) => ok(session?.type === 2 ? enterpriseMenuTree : menuTree),
  'POST report-center/appMenu/appMenuConfig/getListApp': emptyList,
  'GET user-center/api/banner/enabled': ok(banners),
  'POST user-center/api/appMenu/findByMenuType/INSURANCE': ok([{ linkUrl: '/insurance/index.html' }]),
  'POST user-center/api/appMenuVisit/saveAppMenuVisit': emptyResponse,
  'POST user-center/api/sys/config/queryEasyVersionOrder': emptyList,
  'POST bff-farmer/api/promotion/list': emptyList,
  'POST bff-farmer/weChat/gennerateOpenlinkByPath': emptyRecord,

  ...requireSignIn({
    'POST order-center/api/grain/personalSale/queryOrderContractExist': (call) => ok(tradeOf(call).contracts.length > 0),
    'POST order-center/api/grain/personalSale/queryContractedInfo': (call) => ok(contracted(call)),
    'POST order-center/api/grain/personalSale/queryTodo': (call) => ok(todo(call)),
    'GET user-center/api/dopraInfoReplenish/getDopraInfoReplenishTip': emptyRecord,
  }),
} satisfies RouteTable
