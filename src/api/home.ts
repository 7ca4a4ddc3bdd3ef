// The home tab and what many pages share: server date, depots, posted prices, articles, menus, banners, to-dos.
import { ignoreFailure } from '@/utils/cancelled'
import { formatDate } from '@/utils/format'
import { listToShow } from '@/utils/replies'
import { forGuests, path } from './common/request'
import { createClient } from './common/createClient'
import type { PagedList, PageRequest } from './common/page'

const request = createClient({
  // prettier-ignore
  numbers: [
    'orderMode', 'total', 'thirtyPrice', 'grainPrice', 'waterPercent', 'calcPrice', 'attachedFlag',
    'basisDiff', 'ilookCount', 'ilikeCount', 'iforwardCount', 'isCmsInfoLike', 'linkType', 'menuSort',
    'unDeliveredQuantity', 'toDoNum', 'settlementNum', 'pricingNum', 'listingNum', 'firstPurchaseFlag',
  ],
  flags: ['needLogin', 'needRealName'],
  lists: ['warehouseDTOList', 'list', 'children', 'contractedInfoList'],
})

export interface Position {
  latitude: number | string
  longitude: number | string
}

// ---- server date ----

/** Where the server doesn't tell it, the phone's. */
export async function getSystemDate() {
  const reply = await request.get<{ newDate?: string } | null>('order-center/api/orderBilling/newDate', {}, forGuests).catch(ignoreFailure)
  return { code: '10000', message: '', data: { newDate: reply?.data?.newDate || formatDate(new Date(), true) } }
}

// ---- regions and depots ----

export interface DepotRegion {
  id: string
  regionName: string
}

export interface Depot {
  id: number
  name: string
  detailAddress: string
  /** "1": open. */
  status?: string
  /** The number 1, not the text: a depot of the warehouse platform, whose prices come from `getPriceFromDopra`. */
  dopraFlag?: number | string
}

/** A company of the group with its depots. */
export interface CompanyDepots {
  id: string
  name: string
  warehouseDTOList: Depot[]
}

/** What a company offers to sign in a region. */
export interface OrderRule {
  id: string
  seasonId: string
  companyName: string
  returnCompanyId: string
  returnCompanyName: string
  grainCategoryName: string
  /** 1 biochemical, 2 trade. */
  orderType: string
  /** 1 summer, 2 autumn. */
  orderMode: number
  /** The settlement methods allowed, joined by "/". */
  settlementMethodCode: string
  grainDeliverEndDate: string
  lowerQualityRequire: string
}

export const getRegionList = () => request.read<DepotRegion[]>('product-center/api/grain/vq-warehouse/getRegionList', {}, forGuests)

export const getCompanyNearestBylatlog = (position: Position) =>
  request.read<{ regionId: string; regionName: string }>('product-center/api/grain/vq-warehouse/recentCompany', position, forGuests)

/** Nearest first; without a position the backend chooses. */
export const postWarehouseNearestApi = (position?: Position) =>
  request.read<Depot[]>('product-center/api/grain/vq-warehouse/recentWarehouse', position, forGuests)

export const postWarehouseAllApi = () => request.read<CompanyDepots[]>('product-center/api/grain/vq-warehouse/all', {}, forGuests)

export const queryOrderRulesByCity = (query: PageRequest & { regionId: string }) =>
  request.read<PagedList<OrderRule>>('product-center/api/grain/vq-warehouse/pageWarehouse', query, forGuests)

export const getSummerOrderListByRegion = ({ regionId, grainVariety }: { regionId: string; grainVariety: number | string }) =>
  request.read<Depot[]>(path`order-center/api/order/summerStock/getWarehouse/${regionId}/${grainVariety}`, {}, forGuests)

// ---- posted prices ----

export interface GrainCategory {
  categoryId: number
  categoryName: string
}

/** A price posted by one of the group's own depots, in yuan per jin. */
export interface PostedPrice {
  id: string
  warehouseId: number
  grainCategoryId: number
  thirtyPrice?: number
  activeTime: string
  qualityStandard?: string
}

/** A price posted on the warehouse platform, in yuan per kilogram. */
export interface PlatformPrice {
  warehouseId: number
  grainPrice?: number
  thirtyPrice?: number
  publishTime: string
  firstInspectionProp: string
  firstInitValue?: number | string
  secondInspectionProp?: string
  secondInitValue?: number | string
  content?: string
  /** The price by one or two quality values: a table as JSON text, rows of cell texts. */
  singleIndexDetail?: string
  doubleIndexDetail?: string
}

export interface PostedPriceDetail {
  list: { id: string; waterPercent: number; calcPrice: number }[]
  /** 1: the table is the picture `ossUrlId`. */
  attachedFlag?: number
  ossUrlId?: string
}

export interface BasisPrice {
  futuresTarget: string
  /** Yuan per tonne. */
  basisDiff: number
  effectEndDate: string
}

interface PriceQuery {
  warehouseId: number | string
  /** Empty text when none is chosen. */
  grainCategoryId: number | string
}

export const postGrowerCategoryApi = (query: { warehouseId: number | string }) =>
  request.read<GrainCategory[]>('product-center/api/grain/grain-wechat/queryCategory', query, forGuests)

export const postGrowerPriceListApi = (query: PriceQuery) =>
  request.read<PostedPrice[]>('product-center/api/grain/grain-wechat/queryPriceRrcord', query, forGuests)

/** Unlike the others it resolves with the rows themselves, and rejects with a refusal. */
export async function getPriceFromDopra(query: PriceQuery) {
  return listToShow(await request.read<PlatformPrice[]>('product-center/api/grain/grain-wechat/queryDopraPrice', query, forGuests))
}

export const postGrowerPriceDetailApi = (price: { priceRecordId: string; grainCategoryId: number | string }) =>
  request.read<PostedPriceDetail>('product-center/api/grain/grain-wechat/queryPriceDetail', price, forGuests)

export const queryHomepageBasis = (query: { warehouseName: string; variety: string }) =>
  request.read<BasisPrice[]>('order-center/api/grain/personalSale/queryHomepageBasis', query, forGuests)

// ---- articles ----

export interface ArticleComment {
  id: string
  createName: string
  gmtCreate: string
  commentInfo: string
}

export interface Article {
  id: string
  conTitle: string
  conPicture?: string
  publishTime?: string
  /** A coloured tag before the title, as JSON text: `title` and `color`. */
  titleConfig?: string
  ilookCount?: number
  ilikeCount?: number
  iforwardCount?: number
  isCmsInfoLike?: number
  /** What a tap does, see `LinkType`; the fields after it belong to its kinds. */
  linkType: number
  linkInfoId?: string
  jumpOutUrl?: string
  jumpInnerUrl?: string
  configInfor?: string
  /** The app's page behind an item of the about column. */
  url?: string
  /** The text, as HTML. */
  jumpNewText?: string
  conSource?: string
  /** How many comments the editors have selected. */
  cmsInfoCommentList?: { total: number }
  /** Set by the app: the item through which a linked article was opened. */
  realId?: string
}

export interface ArticleQuery extends Partial<PageRequest> {
  /** See `TerminalType` and `ColumnType`. */
  terNum?: string
  colCode: string
}

/** An article and the session token, which is empty for a guest. */
interface ArticleOfReader {
  id: string
  token: string
}

export const queryInfoByPage = (query: ArticleQuery) =>
  request.read<PagedList<Article>>('cms-admin/api/app/info/queryInfoByPage', query, forGuests)

export const getHomeDetail = (article: ArticleOfReader & { status: 1; realId?: string }) =>
  request.read<Article>('cms-admin/api/app/info/getInfoById', article, forGuests)

export const getLike = (article: ArticleOfReader) => request.post('cms-admin/api/app/info/getLike', article)

export const setForwardCount = (article: ArticleOfReader) => request.post('cms-admin/api/app/info/setForwardCount', article)

/**
 * The comments that the editors have selected, newest first. The backend hasn't named its endpoint for them yet; this path
 * stands in.
 */
export const getReviewList = (query: PageRequest & { infoId: string }) =>
  request.read<PagedList<ArticleComment>>('cms-admin/api/comment/queryReviewByPage', query, forGuests)

/** `data` 1: saved, and shown once an editor has selected it. */
export const saveReview = (comment: { infoId: string; commentInfo: string }) =>
  request.post<number>('cms-admin/api/comment/saveReview', comment)

// ---- menus and banners ----

export interface MenuItem {
  menuId: string
  /** Empty for a top item. */
  parentId: string
  menuName: string
  menuUrl: string
  menuImageOss: string
  menuSort: number
  needLogin: boolean
  needRealName: boolean
  children: MenuItem[]
}

export interface Banner {
  id: string
  /** Below the picture host. */
  ossPath: string
  /** "2" shows the picture in a pop-up. */
  operType: string
  routePath?: string
}

export const queryMenuTree = () => request.get<MenuItem[]>('report-center/appMenu/appMenuConfig/getEnabledMenuTree', {}, forGuests)

export const getHomeBanners = (query: { pageType: 'HOME' }) => request.get<Banner[]>('user-center/api/banner/enabled', query, forGuests)

export const queryinsurance = () => request.read<{ linkUrl: string }[]>('user-center/api/appMenu/findByMenuType/INSURANCE', {}, forGuests)

export const saveAppMenuVisit = (visit: object) => request.post('user-center/api/appMenuVisit/saveAppMenuVisit', visit)

// ---- the seller's orders on the home page ----

export interface ContractedGrain {
  dealLine?: string
  /** Tonnes. */
  unDeliveredQuantity?: number
  contractedInfoList: {
    grainAttribute: string
    pureWeightTotal: string
    netWeightTotal: string
    vehiclesNum: string
  }[]
}

interface WaitingContract {
  id: string
  contractNumber?: string
}

/** Counts, and for each kind of contract the one that waits for a signature. */
export interface SellerTodo {
  toDoNum: number
  settlementNum: number
  pricingNum: number
  listingNum: number
  pricingId?: string
  advanceNo?: string
  settlementSignWorkFlowId?: string
  summerContractDTO?: { orderId: string }
  increasesDeliveryRecordDTO?: WaitingContract
  autumnOrderDTO?: WaitingContract
  orderFuturesContractDTO?: WaitingContract
  listRepricingContractDTO?: WaitingContract
  futureRepricingContractDTO?: WaitingContract
  orderFuturesTrovellRecordDTO?: WaitingContract & { firstPurchaseFlag: number }
  orderFuturesRepricingTrovellRecordDTO?: WaitingContract & { firstPurchaseFlag: number }
  basisDelayApplyDTO?: WaitingContract & { contractOssId: string }
}

/** True when the seller has an order contract. */
export const queryOrderContractExistexport = () => request.read<boolean>('order-center/api/grain/personalSale/queryOrderContractExist')

export const queryContractedInfo = () => request.read<ContractedGrain>('order-center/api/grain/personalSale/queryContractedInfo')

export const queryTodo = () => request.read<SellerTodo>('order-center/api/grain/personalSale/queryTodo')

// ---- others ----

export const promotion = (query: object) => request.read('bff-farmer/api/promotion/list', query)

export const getDopraInfoReplenishTip = () => request.get('user-center/api/dopraInfoReplenish/getDopraInfoReplenishTip')

// ---- offered by the backend as well; no page asks for them yet ----

export const queryCityByProvince = (province: object) => request.read('user-center/admin/address/queryCityName', province)
export const getall = (query: object) => request.read('cms-admin/api/cmscolumn/noLoginGetCmscolumn', query, forGuests)

/** The functions to offer to this farmer, if known. */
export const queryMoreFun = (query: { userId?: string }) =>
  request.read<MenuItem[]>('report-center/appMenu/appMenuConfig/getListApp', query)

export const getEasyMenu = () => request.read('user-center/api/sys/config/queryEasyVersionOrder')
export const getUrlLink = (page: object) => request.post('bff-farmer/weChat/gennerateOpenlinkByPath', page)
