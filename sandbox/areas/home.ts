// The home page: server time, menus, banners and the seller's to-dos.
import { add } from '@/utils/decimal'
import { getDateFromToday, emptyList, emptyRecord, getTimestamp, emptyResponse, ok, requireSignIn } from '../core'
import { sortDepotsByDistance } from '../data/depots'
import { enterpriseMenuTree, menuTree } from '../data/menus'
import type { RouteTable, ApiRequest } from '../core'
import type { Banner, ContractedGrain, SellerTodo } from '@/api/home'
import type { PageRoute } from '@/navigation'
import type { ContractKind, SalesData, ContractAddOn } from '../trade/records'
import { isInForce, isOrder, isPriceableAddOn, sumTonnes, calculateUndeliveredTonnes } from '../trade/find'
import { getSalesData } from '../trade/salesData'
import { listDocumentsToSign } from '../trade/signing'

const createPageLink = (routePath: PageRoute) => ({ operType: '1', routePath })
const createPictureLink = (routePath: string) => ({ operType: '2', routePath })

/**
 * The spread link helper sets operType and routePath together: '1' goes with a page of the app and
 * '2' with the path of a picture.
 */
const banners: Banner[] = [
  { id: '1', ossPath: 'static/content/banner-1.svg', ...createPageLink('/pages-autumn-order/autumn-order/index') },
  { id: '2', ossPath: 'static/content/banner-2.svg', ...createPictureLink('static/content/dopra-5.svg') },
  { id: '3', ossPath: 'static/content/banner-3.svg', ...createPageLink('/pages-home/postedPricePublicity') },
  { id: '4', ossPath: 'static/content/banner-4.svg', ...createPageLink('/pages-shop/index') },
]

/** The response field for each type of document to sign. */
const todoFieldNames: Record<number, keyof SellerTodo> = {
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

/** Lists the add-ons of second pricings (再点价) whose deadline is within five days, the most urgent first. */
function listExpiringAddOns(salesData: SalesData, kind: ContractKind) {
  const addOns = salesData.contracts
    .filter((contract) => contract.kind === kind && isInForce(contract))
    .flatMap((contract) => contract.addOns.filter(isPriceableAddOn))
  // Deadlines are compared as text. The suffix ' 24' sorts after each hour of the fifth day, so a
  // deadline at 23:59:59 on that day is still included, while one at 00:00:00 on the sixth is not.
  return addOns
    .filter(({ deadline }) => deadline < `${getDateFromToday(5)} 24`)
    .sort((first, second) => (first.deadline < second.deadline ? -1 : 1))
}

function createTodo(request: ApiRequest): SellerTodo {
  const salesData = getSalesData(request)
  const documents = listDocumentsToSign(salesData)
  // Pairs each document's fields with its response field name. The double brackets are needed
  // because flatMap removes one level, which leaves the pair whole for Object.fromEntries. Codes
  // without a field name, such as 9 and 10, give nothing here; those two are merged below,
  // directly into the top level of the reply.
  const todoFields = documents.flatMap((document) =>
    todoFieldNames[document.todoCode] ? [[todoFieldNames[document.todoCode], document.todoFields]] : [],
  )
  // Kind 7 feeds pricingNum and kind 6 feeds listingNum.
  const [futures, listedPricings] = [listExpiringAddOns(salesData, 7), listExpiringAddOns(salesData, 6)]
  // Counts loads, not add-ons: two add-ons with three and two load codes give 5.
  const countLoads = (addOns: ContractAddOn[]) => addOns.flatMap(({ loadCodes }) => loadCodes).length
  return {
    // The response has room for one document of each type. Add the most urgent one last, so that it overwrites the others.
    ...Object.fromEntries(todoFields.reverse()),
    ...Object.assign({}, ...documents.filter(({ todoCode }) => todoCode === 9 || todoCode === 10).map((document) => document.todoFields)),
    toDoNum: documents.length,
    settlementNum: salesData.loads.filter(({ method }) => method === 0).length,
    pricingNum: countLoads(futures),
    listingNum: countLoads(listedPricings),
    pricingId: futures[0]?.id ?? listedPricings[0]?.associatedContractNumber,
  }
}

function summarizeContractedGrain(request: ApiRequest): ContractedGrain {
  const salesData = getSalesData(request)
  // The undelivered tonnes serve as a condition here: 0 is falsy, so an order that is delivered in
  // full drops out.
  const openOrders = salesData.contracts.filter(
    (contract) => isInForce(contract) && isOrder(contract) && calculateUndeliveredTonnes(salesData, contract),
  )
  const grains = [...new Set(salesData.loads.map(({ grain }) => grain))]
  // dealLine is the earliest deadline among the open orders. Cut to its first ten characters, the
  // date sorts correctly as text. Without open orders it is undefined, and the leading 0 in add
  // makes the undelivered quantity 0.
  return {
    dealLine: openOrders.map(({ deliveryDeadline }) => deliveryDeadline.slice(0, 10)).sort()[0],
    unDeliveredQuantity: add(0, ...openOrders.map((contract) => calculateUndeliveredTonnes(salesData, contract))),
    contractedInfoList: grains.map((grainAttribute) => {
      const loads = salesData.loads.filter(({ grain }) => grain === grainAttribute)
      // The net weight is the pure weight plus the deductions of the loads: 30 tonnes with
      // deductions of 0.5 and 0.3 give 30.8. The totals go out as text.
      return {
        grainAttribute,
        pureWeightTotal: String(sumTonnes(loads)),
        netWeightTotal: String(add(sumTonnes(loads), ...loads.map(({ deduction }) => deduction))),
        vehiclesNum: String(loads.length),
      }
    }),
  }
}

/** Simulates a public geocoding service. It returns the address of the nearest depot. */
function geocode(postStr = '') {
  // Takes the first two numbers in the text as longitude and latitude, in this order, and ignores
  // later ones. Without any number, both are undefined.
  const [longitude, latitude] = postStr.match(/-?[\d.]+/g) ?? []
  const [{ detailAddress }] = sortDepotsByDistance({ latitude, longitude })
  // Splits a Chinese address at its administrative suffixes: 黑龙江省哈尔滨市道里区 gives 黑龙江省, 哈尔滨市 and 道里区.
  // The lazy groups stop at the first suffix that fits. An address without 省 or 自治区 doesn't match,
  // and the three fields are then undefined.
  const [, province, city, county] = /^(.+?(?:省|自治区))(.+?[市盟])(.+?[区县市旗])/.exec(detailAddress) ?? []
  return { status: '0', result: { addressComponent: { nation: '中国', province, city, county } } }
}

/**
 * Entries are either finished responses, which are built once when the module loads, or handlers
 * that run per request. The routes above the requireSignIn spread must cope without a session,
 * hence session?.type in the menu route. Those that read sales data belong inside the spread.
 */
export default {
  'GET /geocoder': ({ query }) => geocode(query.postStr),
  'GET order-center/api/orderBilling/newDate': () => ok({ newDate: getTimestamp() }),
  'GET report-center/appMenu/appMenuConfig/getEnabledMenuTree': ({ session }) => ok(session?.type === 2 ? enterpriseMenuTree : menuTree),
  'POST report-center/appMenu/appMenuConfig/getListApp': emptyList,
  'GET user-center/api/banner/enabled': ok(banners),
  'POST user-center/api/appMenu/findByMenuType/INSURANCE': ok([{ linkUrl: '/insurance/index.html' }]),
  'POST user-center/api/appMenuVisit/saveAppMenuVisit': emptyResponse,
  'POST user-center/api/sys/config/queryEasyVersionOrder': emptyList,
  'POST bff-farmer/api/promotion/list': emptyList,
  'POST bff-farmer/weChat/gennerateOpenlinkByPath': emptyRecord,

  ...requireSignIn({
    'POST order-center/api/grain/personalSale/queryOrderContractExist': (request) => ok(getSalesData(request).contracts.length > 0),
    'POST order-center/api/grain/personalSale/queryContractedInfo': (request) => ok(summarizeContractedGrain(request)),
    'POST order-center/api/grain/personalSale/queryTodo': (request) => ok(createTodo(request)),
    'GET user-center/api/dopraInfoReplenish/getDopraInfoReplenishTip': emptyRecord,
  }),
} satisfies RouteTable
