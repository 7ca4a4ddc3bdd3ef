// Endpoints of the home tab, many of them shared by other pages: server date, depots, posted prices, articles, menus, banners, to-dos.
import { ignoreFailure } from '@/utils/cancelled'
import { formatDate } from '@/utils/format'
import { listToShow } from '@/utils/replies'
import { guestOptions, path } from './common/request'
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

/** Returns the server's date, or the phone's date if the request fails. */
export async function getSystemDate() {
  const reply = await request
    .get<{ newDate?: string } | null>('order-center/api/orderBilling/newDate', {}, guestOptions)
    .catch(ignoreFailure)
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
  /** "1": the depot is open. */
  status?: string
  /** The number 1 (not the text "1"): the warehouse platform has the depot's prices, so fetch them with `getPriceFromDopra`. */
  dopraFlag?: number | string
}

/** A company of the group with its depots. */
export interface CompanyDepots {
  id: string
  name: string
  warehouseDTOList: Depot[]
}

/** A sale order that a company offers to the sellers of a region. */
export interface OfferedOrder {
  id: string
  seasonId: string
  companyName: string
  returnCompanyId: string
  returnCompanyName: string
  grainCategoryName: string
  /** 1: the grain is processed (生化); 2: it is traded (贸易). */
  orderType: string
  /** 1 summer, 2 autumn. */
  orderMode: number
  /** Allowed settlement methods, joined by "/". */
  settlementMethodCode: string
  grainDeliverEndDate: string
  lowerQualityRequire: string
}

export const getRegionList = () => request.read<DepotRegion[]>('product-center/api/grain/vq-warehouse/getRegionList', {}, guestOptions)

export const getCompanyNearestBylatlog = (position: Position) =>
  request.read<{ regionId: string; regionName: string }>('product-center/api/grain/vq-warehouse/recentCompany', position, guestOptions)

/** Returns depots, the nearest first. Without a position, the backend chooses them. */
export const postWarehouseNearestApi = (position?: Position) =>
  request.read<Depot[]>('product-center/api/grain/vq-warehouse/recentWarehouse', position, guestOptions)

export const postWarehouseAllApi = () => request.read<CompanyDepots[]>('product-center/api/grain/vq-warehouse/all', {}, guestOptions)

export const queryOrderRulesByCity = (query: PageRequest & { regionId: string }) =>
  request.read<PagedList<OfferedOrder>>('product-center/api/grain/vq-warehouse/pageWarehouse', query, guestOptions)

export const getSummerOrderListByRegion = ({ regionId, grainVariety }: { regionId: string; grainVariety: number | string }) =>
  request.read<Depot[]>(path`order-center/api/order/summerStock/getWarehouse/${regionId}/${grainVariety}`, {}, guestOptions)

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
  /** Price table by one quality value, or by two (`doubleIndexDetail`). JSON text of rows, each a list of cell texts. */
  singleIndexDetail?: string
  doubleIndexDetail?: string
}

export interface PostedPriceDetail {
  list: { id: string; waterPercent: number; calcPrice: number }[]
  /** 1: the price table is a picture with the file id `ossUrlId`. */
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
  /** An empty text if no grain is selected. */
  grainCategoryId: number | string
}

export const postGrowerCategoryApi = (query: { warehouseId: number | string }) =>
  request.read<GrainCategory[]>('product-center/api/grain/grain-wechat/queryCategory', query, guestOptions)

export const postGrowerPriceListApi = (query: PriceQuery) =>
  request.read<PostedPrice[]>('product-center/api/grain/grain-wechat/queryPriceRrcord', query, guestOptions)

/** Unlike the other functions, returns the prices without the reply around them, and throws if the backend refuses. */
export async function getPriceFromDopra(query: PriceQuery) {
  return listToShow(await request.read<PlatformPrice[]>('product-center/api/grain/grain-wechat/queryDopraPrice', query, guestOptions))
}

export const postGrowerPriceDetailApi = (price: { priceRecordId: string; grainCategoryId: number | string }) =>
  request.read<PostedPriceDetail>('product-center/api/grain/grain-wechat/queryPriceDetail', price, guestOptions)

export const queryHomepageBasis = (query: { warehouseName: string; variety: string }) =>
  request.read<BasisPrice[]>('order-center/api/grain/personalSale/queryHomepageBasis', query, guestOptions)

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
  /** JSON text of the coloured tag before the title: `title` and `color`. */
  titleConfig?: string
  ilookCount?: number
  ilikeCount?: number
  iforwardCount?: number
  isCmsInfoLike?: number
  /** What opens when the user taps the article; see `LinkType`. Each link type uses one of the next four fields. */
  linkType: number
  linkInfoId?: string
  jumpOutUrl?: string
  jumpInnerUrl?: string
  configInfor?: string
  /** For articles in the section "about": the app's page that opens when the user taps the article. */
  url?: string
  /** The article's text, as HTML. */
  jumpNewText?: string
  conSource?: string
  /** `total`: number of comments that the editors have published. */
  cmsInfoCommentList?: { total: number }
  /** Set by the app: id of the list item that linked to this article. */
  realId?: string
}

export interface ArticleQuery extends Partial<PageRequest> {
  /** The app for which the article was written, as a `TerminalType`. */
  terNum?: string
  /** The section of the article, as a `ColumnType`. */
  colCode: string
}

/** `token` is the session token, empty for a guest. */
interface ArticleRequest {
  id: string
  token: string
}

export const queryInfoByPage = (query: ArticleQuery) =>
  request.read<PagedList<Article>>('cms-admin/api/app/info/queryInfoByPage', query, guestOptions)

export const getHomeDetail = (article: ArticleRequest & { status: 1; realId?: string }) =>
  request.read<Article>('cms-admin/api/app/info/getInfoById', article, guestOptions)

export const getLike = (article: ArticleRequest) => request.post('cms-admin/api/app/info/getLike', article)

export const setForwardCount = (article: ArticleRequest) => request.post('cms-admin/api/app/info/setForwardCount', article)

/** Returns published comments, newest first. The path is a placeholder: the backend hasn't defined this endpoint yet. */
export const getReviewList = (query: PageRequest & { infoId: string }) =>
  request.read<PagedList<ArticleComment>>('cms-admin/api/comment/queryReviewByPage', query, guestOptions)

/** The response's `data` is 1 if the comment was saved. The comment appears after an editor has published it. */
export const saveReview = (comment: { infoId: string; commentInfo: string }) =>
  request.post<number>('cms-admin/api/comment/saveReview', comment)

// ---- menus and banners ----

export interface MenuItem {
  menuId: string
  /** Empty for an item of the top level. */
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
  /** Path on the picture host. */
  ossPath: string
  /** "2" shows the picture in a pop-up. */
  operType: string
  routePath?: string
}

export const queryMenuTree = () => request.get<MenuItem[]>('report-center/appMenu/appMenuConfig/getEnabledMenuTree', {}, guestOptions)

export const getHomeBanners = (query: { pageType: 'HOME' }) => request.get<Banner[]>('user-center/api/banner/enabled', query, guestOptions)

export const queryinsurance = () =>
  request.read<{ linkUrl: string }[]>('user-center/api/appMenu/findByMenuType/INSURANCE', {}, guestOptions)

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

interface UnsignedContract {
  id: string
  contractNumber?: string
}

/** How many tasks are open, and which contract of each kind the seller has to sign. */
export interface SellerTodo {
  toDoNum: number
  settlementNum: number
  pricingNum: number
  listingNum: number
  pricingId?: string
  advanceNo?: string
  settlementSignWorkFlowId?: string
  summerContractDTO?: { orderId: string }
  increasesDeliveryRecordDTO?: UnsignedContract
  autumnOrderDTO?: UnsignedContract
  orderFuturesContractDTO?: UnsignedContract
  listRepricingContractDTO?: UnsignedContract
  futureRepricingContractDTO?: UnsignedContract
  orderFuturesTrovellRecordDTO?: UnsignedContract & { firstPurchaseFlag: number }
  orderFuturesRepricingTrovellRecordDTO?: UnsignedContract & { firstPurchaseFlag: number }
  basisDelayApplyDTO?: UnsignedContract & { contractOssId: string }
}

/** `data` is true if the seller has a contract for a sale order. */
export const queryOrderContractExistexport = () => request.read<boolean>('order-center/api/grain/personalSale/queryOrderContractExist')

export const queryContractedInfo = () => request.read<ContractedGrain>('order-center/api/grain/personalSale/queryContractedInfo')

export const queryTodo = () => request.read<SellerTodo>('order-center/api/grain/personalSale/queryTodo')

// ---- promotions, and the hint about incomplete user data ----

export const promotion = (query: object) => request.read('bff-farmer/api/promotion/list', query)

export const getDopraInfoReplenishTip = () => request.get('user-center/api/dopraInfoReplenish/getDopraInfoReplenishTip')

// ---- endpoints that no page uses yet ----

export const queryCityByProvince = (province: object) => request.read('user-center/admin/address/queryCityName', province)
export const getall = (query: object) => request.read('cms-admin/api/cmscolumn/noLoginGetCmscolumn', query, guestOptions)

export const queryMoreFun = (query: { userId?: string }) =>
  request.read<MenuItem[]>('report-center/appMenu/appMenuConfig/getListApp', query)

export const getEasyMenu = () => request.read('user-center/api/sys/config/queryEasyVersionOrder')
export const getUrlLink = (page: object) => request.post('bff-farmer/weChat/gennerateOpenlinkByPath', page)
