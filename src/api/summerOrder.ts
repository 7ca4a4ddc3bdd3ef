// Summer orders: signing, deposit, income add-on (Plumyr), settlement. Autumn orders use many of these functions too.
import { path } from './common/request'
import { createClient } from './common/createClient'
import { getOrderFuturesTrovellContract, getFuturesConfigs, getUnderlyingCodeListByGrainTypeName } from './optionQuote'
import type { OfferedOrder } from './home'
import type { AcceptedQuote, ProtectionRecord, QuoteConfig } from './optionQuote'

const request = createClient({
  // prettier-ignore
  numbers: [
    'status', 'totalGoodsWeight', 'totalCarNum', 'waitChooseCarNum', 'waiChooseWeight', 'grainDayPricingCount',
    'grainDaySettlementCount', 'grainDayCount', 'grainDayWeight', 'isSummerFuturePrice', 'orderMode', 'summerSpotPrice',
    'maxContractQuantity', 'contractedQuantity', 'basisDiff', 'provisionalContractPrice', 'maxContractTons',
    'alreadyUseContractTons', 'needPayDepositAmount', 'paidDepositAmount', 'dryGrainExpectedDeliveryQty',
    'moistGrainExpectedDeliveryQty', 'beanGrainExpectedDeliveryQty', 'contractPrice', 'type', 'toDoNum', 'pricingType',
    'pricingWeight', 'settlementCarNum', 'settlementWeight', 'undeliveredQuantity', 'showStatus', 'avgListPrice',
    'avgPricingPrice', 'priceCost', 'orderScoreDeduction', 'deliveredQuantity', 'pricedQuantity', 'settlementAmount',
    'advancePaymentAmount', 'pendingPaymentDepositAmount', 'amount3', 'showAdvanceButton', 'showPricingButton',
    'expectedSettlementAmount', 'finalExpectedSettlementAmount', 'buyIncreasesFlag', 'notBuyIncreasesQuantity',
    'renewalIncreasesQuantity', 'quantity', 'basePrice', 'deliveryPrice', 'pricing', 'pricingMethod', 'settlementPrice',
    'modificationCount', 'firstPurchaseFlag', 'pureWeight', 'limitMin', 'limitMax', 'remainingPricingPeriod',
  ],
  flags: ['buyIncrease', 'hasNightTrade', 'chooseContract', 'canRenewal', 'empty'],
  lists: ['list', 'summerOrderIncreasesApiDTOList'],
})

export { getSystemDate } from './home'
export { confirmSettlement as confirmSettlementSummerOrder } from './settlement'
export { getContractDetail as getOrderDetailById, getSettlementListByContractNo } from './futures'
export { transportDetail as getPlumyrDetail } from './optionQuote'

/** A sale order that a company offers, with the data for signing it. */
export interface OfferedOrderDetail extends OfferedOrder {
  /** 1: the order's price follows a futures price. */
  isSummerFuturePrice?: number
  depositReceiverName?: string
  depositReceiverAccount?: string
  depositReceiverBank?: string
}

/** A depot to which an order can be delivered. `id` belongs to the depot's price, not to the depot. */
export interface SigningDepot {
  id: string
  warehouseName: string
  warehouseAddress?: string
  /** Yuan per tonne. */
  summerSpotPrice?: number
  maxContractQuantity?: number
  contractedQuantity?: number
  /** JSON text with the price increases for better quality. */
  extendInfo?: string
}

/** A futures contract that can determine an order's price. */
export interface FuturesContractOffer {
  id: string
  futuresTarget: string
  basisDiff: number
  lastTradingDay?: string
  provisionalContractPrice?: number
  maxContractTons?: number
  alreadyUseContractTons?: number
}

export interface OrderForm {
  ruleId: string
  salesmanId: string
  userName?: string
  orderMode: string | number
  dryGrainExpectedDeliveryQty?: string | number
  moistGrainExpectedDeliveryQty?: string | number
  beanGrainExpectedDeliveryQty?: string | number
  /** Whether the seller also buys the add-on for this order: Plumyr (pays when prices rise) or Trovell (price protection). */
  buyIncrease?: boolean
  /** Id of the depot's price (`SigningDepot.id`). Orders with a futures price have `basisDiffConfigId` instead. */
  summerInStockConfigId?: string
  basisDiffConfigId?: string
}

export interface SigningProgress {
  /** 0: not signed; 1: signed, but still being processed; 2: signed. */
  status: string | number
  buyIncrease?: boolean
  needPayDepositAmount?: number
  paidDepositAmount?: number
  hasNightTrade?: boolean
  depositReceiverName?: string
  depositReceiverAccount?: string
  depositReceiverBank?: string
}

export interface OrderDetail {
  orderNo: string
  companyName?: string
  orderMode?: number
  settlementMethodCode?: string
  grainCategoryName?: string
  dryGrainExpectedDeliveryQty?: number
  moistGrainExpectedDeliveryQty?: number
  beanGrainExpectedDeliveryQty?: number
  contractPrice?: number
  contractCode?: string
  provisionalContractPrice?: number
  deliveryDeadline?: string
  warehouseName?: string
  companyDetail?: {
    companyDTO?: { companyName?: string; socialCreditCode?: string; legalName?: string }
    companyContactsInfoDTO?: { name?: string; phone?: string }
  }
}

export interface ContractConfirmation {
  id: string
  supplierAddressProvinceId?: string
  supplierAddressCityId?: string
  supplierAddressDistrictId?: string
  supplierAddressStreetId?: string
  supplierAddressVillageId?: string
  supplierAddressDetail?: string
  supplierMailAddress?: string
}

/** Any of the seller's contracts, summer or autumn. Weights in tonnes, prices in yuan per tonne. */
export interface OrderContract {
  id: string
  orderId?: string
  /** 1 summer order, 4 autumn order, 5 futures price, 6 second listed price, 7 second futures price, 9 summer order at a futures price. */
  type: number
  status: number
  /** Status that the contract card shows, 1 to 9. */
  showStatus?: number
  contractNumber?: string
  contractCode?: string
  grainAttribute?: string
  storageLocation?: string
  templatecode?: string
  companyName?: string
  returnCompanyName?: string
  specialBusinessTypeRemark?: string

  contractPrice?: number
  avgListPrice?: number
  avgPricingPrice?: number
  priceCost?: number
  orderScoreDeduction?: number
  contractedQuantity?: number
  deliveredQuantity?: number
  undeliveredQuantity?: number
  pricedQuantity?: number
  settlementWeight?: number
  settlementAmount?: number
  advancePaymentAmount?: number
  paidDepositAmount?: number
  pendingPaymentDepositAmount?: number
  /** Deposit withheld from a cancelled or closed contract, yuan. */
  amount3?: number
  deliveryDeadline?: string
  pricingDeadline?: string

  chooseContract?: boolean
  canRenewal?: boolean
  /** Entry registration numbers of the delivered loads, joined by commas. */
  vehicleDetails?: string
  /** "1": can be settled; "2": being settled. */
  showSettlementButton?: string | number
  showAdvanceButton?: number
  showPricingButton?: number
  showExpectedSettlement?: boolean | number
  expectedSettlementTime?: string
  expectedSettlementAmount?: number
  finalExpectedSettlementAmount?: number

  buyIncreasesFlag?: number
  /** Tonnes without Plumyr (an add-on that pays when prices rise). `renewalIncreasesQuantity`: tonnes whose Plumyr can be renewed. */
  notBuyIncreasesQuantity?: number
  renewalIncreasesQuantity?: number
  summerOrderIncreasesApiDTOList?: (ProtectionRecord & { firstPurchaseFlag?: number; extendId?: string; pureWeight?: number })[]
  basisDelayApplyDTO?: { id: string; status: number; contractOssId?: string }
}

/** The seller's most urgent task of each kind: a document to sign, a price to fix, loads to settle, grain to deliver. */
export interface OrderTodo {
  type?: number
  toDoNum?: number
  id?: string
  ossId?: string
  contractNumber?: string
  advanceNo?: string
  settlementSignWorkFlowId?: string
  pricingId?: string
  pricingType?: number
  pricingWeight?: number
  remainPricingTime?: string
  settlementId?: string
  settlementCarNum?: number
  settlementWeight?: number
  remainSettlementTime?: string
  undeliveredQuantity?: number
  undeliveredWarehouse?: string
  deliveryDeadline?: string
  /** Deadline for signing. Each kind of contract uses one of the next five fields. */
  signDeadline?: string
  signDeadlineTime?: string
  contractSignDeadline?: string
  signEndTime?: string
  deadline?: string
  contractCode?: string
  grainCategory?: string
  associatedContractNumber?: string
  pricingNumber?: string
}

export interface LoadSummary {
  grainDayPricingCount?: number
  grainDaySettlementCount?: number
  grainDayCount?: number
  grainDayWeight?: number
}

/** Delivered quantity of one grain, by settlement method. */
export interface DeliverySummary {
  grainAttribute: string
  totalGoodsWeight: number
  totalCarNum: number
  waitChooseCarNum?: number
  /** Tonnes for which the seller hasn't chosen a settlement method. The misspelling is the backend's. */
  waiChooseWeight?: number
  summerDetail?: LoadSummary
  futuresRepricingDetail?: LoadSummary
  listRepricingDetail?: LoadSummary
  futuresPricingDetail?: LoadSummary
  returnDayListDetail?: LoadSummary
  summerFuturesDetail?: LoadSummary
}

// ---- signing ----

export const getOrderRule = (body: { id: string }) => request.read<OfferedOrderDetail>('order-center/admin/orderRule/find', body)

/** Returns the depots for orders with a fixed price. */
export const getWarehouseByCompanyId = (body: { grainVariety?: string; platformId?: string; id?: string } = {}) =>
  request.read<SigningDepot[]>('order-center/api/order/summerStock/signWarehouse', body)

/** Returns the depots for orders with a futures price. */
export const getWarehousesByCompanyId = (body: { companyId: string; orderRuleId: string }) =>
  request.read<{ id: string; name: string; detailAddress?: string; summerSpotPrice?: number; extendInfo?: string }[]>(
    'order-center/admin/order/summer/getWarehouseByCompanyId',
    body,
  )

export const getEffectiveBasisDiff = (body: { warehouseId: string; variety: string; orderMode: string | number }) =>
  request.read<FuturesContractOffer[]>('order-center/admin/order/summer/getEffectiveBasisDiff', body)

/** Checks whether the add-on Plumyr can be bought today. If not, the reply is a refusal with the reason. */
export const checkIsTradeDateOrHasNightTime = () => request.read('order-center/api/order/summerStock/checkIsTradeDateOrHasNightTime')

/** Returns the id of the new order. */
export const summerOrderSubmit = (body: OrderForm) => request.post<string>('order-center/api/order/orderSubmit', body)

export const getSingResult = (orderId: string) => request.read<SigningProgress>(path`order-center/api/order/progress/${orderId}`)

/** Reports that the seller has paid the deposit. */
export const alreadyPaid = (contractId: string) => request.post(path`order-center/api/order/alreadyPaid/${contractId}`)

export const getSubmitInfoById = (id: string) => request.read<OrderDetail>('order-center/api/orderUser/queryOrderDetail', { id })

/** Returns the file id of the contract to sign. */
export const confirmContract = (body: ContractConfirmation) => request.post<string>('order-center/api/orderUser/confirmContract', body)

// ---- the seller's contracts and most urgent tasks ----

export const getSummerorderTodo = () => request.read<OrderTodo | null>('order-center/api/summerorder/todo')

export const getSummerOrderList = () =>
  request.read<{ list?: OrderContract[]; empty?: boolean }>('order-center/api/summerorder/querySummerOrderList', {
    page: { pageNo: 1, pageSize: 999 },
  })

/** Returns how much of each kind of grain the seller has delivered, and how it is settled. Some values may be null. */
export const getAutumnReturnInfo = () => request.read<Record<string, DeliverySummary | null>>('order-center/api/summerorder/orderIndexHead')

export const getTodayLastTradeTime = () => request.read<string>('order-center/api/order/AgriculturalOrderTradeDate/getTodayLastTradeTime')

// ---- Plumyr, an add-on that pays when prices rise ----

export const getContractCodeList = (grainTypeName: string) =>
  getUnderlyingCodeListByGrainTypeName({ grainTypeName, optionPricingType: 'VANILLA_EURO_CALL' })

export const getExpireDateByCode = (underlyingCode: string) => getFuturesConfigs({ underlyingCode, optionPricingType: 'VANILLA_EURO_CALL' })

/** Returns for how many tonnes the seller can buy the add-on Plumyr. If there are none, `message` is the reason. */
export const querySignQuantityLimit = (contractNumber: string, renewal: boolean) =>
  request.read<{ limitMin?: number; limitMax?: number; message?: string }>('order-center/api/order/futures/increases/queryQuantity', {
    contractNumber,
    renewal,
  })

/** Buys the add-on Plumyr for a summer order, and returns the id of the purchase. */
export const addPlumyr = (
  body: AcceptedQuote &
    Partial<QuoteConfig> & {
      inquiryQuantity: string | number
      renewal: boolean
      /** Date of the quote. `pricingTimeStr` is the time of day. */
      pricingDateStr: string
      pricingTimeStr: string
    },
) => request.post<string>('order-center/api/order/futures/increases/inquiry/add', body)

export const getPlumyrList = (contractNumber: string) => getOrderFuturesTrovellContract({ contractNumber })

/** `remainingPricingPeriod`: seconds in which the seller can still fix the price. */
export const queryPlumyrCountdown = (contractNumber: string) =>
  request.read<{ remainingPricingPeriod?: number } | null>(path`order-center/api/order/pricing/income/queryCountdown/${contractNumber}`)

// ---- endpoints that no page uses yet ----

export const getSummerOrderWarehouseByCity = (city: string) => request.read(path`order-center/api/order/summerStock/getWarehouse/${city}`)
