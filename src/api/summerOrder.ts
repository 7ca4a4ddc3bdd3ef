// Summer sale orders: signing, deposit, income add-on, settlement; and what autumn orders share with them.
import { path } from './common/request'
import { createClient } from './common/createClient'
import { getOrderFuturesTrovellContract, getFuturesConfigs, getUnderlyingCodeListByGrainTypeName } from './optionQuote'
import type { OrderRule } from './home'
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

/** An offered order with what its signing needs. */
export interface SigningRule extends OrderRule {
  /** 1: priced against futures. */
  isSummerFuturePrice?: number
  depositReceiverName?: string
  depositReceiverAccount?: string
  depositReceiverBank?: string
}

/** A depot where an order can be signed. `id` names its price, not the depot. */
export interface SigningDepot {
  id: string
  warehouseName: string
  warehouseAddress?: string
  /** Yuan per tonne. */
  summerSpotPrice?: number
  maxContractQuantity?: number
  contractedQuantity?: number
  /** JSON text of the quality steps. */
  extendInfo?: string
}

/** A futures contract that an order's price may follow. */
export interface BasisOffer {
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
  /** With the income add-on or price protection. */
  buyIncrease?: boolean
  /** The depot's price, or for orders priced against futures the basis difference. */
  summerInStockConfigId?: string
  basisDiffConfigId?: string
}

export interface SigningProgress {
  /** 0 not signed, 1 waits for the signing service, 2 signed. */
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
  /** 1 summer fixed price, 4 autumn order, 5 futures, 6 listed and 7 futures second pricing, 9 summer futures. */
  type: number
  status: number
  /** What the card shows, 1 to 9. */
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
  /** The deposit that was kept back. */
  amount3?: number
  deliveryDeadline?: string
  pricingDeadline?: string

  chooseContract?: boolean
  canRenewal?: boolean
  /** Entry registration numbers, joined by commas. */
  vehicleDetails?: string
  /** "1" may be settled, "2" is being settled. */
  showSettlementButton?: string | number
  showAdvanceButton?: number
  showPricingButton?: number
  showExpectedSettlement?: boolean | number
  expectedSettlementTime?: string
  expectedSettlementAmount?: number
  finalExpectedSettlementAmount?: number

  buyIncreasesFlag?: number
  /** Tonnes not covered yet, and tonnes whose cover may be renewed. */
  notBuyIncreasesQuantity?: number
  renewalIncreasesQuantity?: number
  summerOrderIncreasesApiDTOList?: (ProtectionRecord & { firstPurchaseFlag?: number; extendId?: string; pureWeight?: number })[]
  basisDelayApplyDTO?: { id: string; status: number; contractOssId?: string }
}

/** What waits for the seller; empty when nothing does. */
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
  /** Until when to sign, under the name that the contract's kind has for it. */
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

/** What was delivered of one grain, by way of settlement. */
export interface ReturnSummary {
  grainAttribute: string
  totalGoodsWeight: number
  totalCarNum: number
  waitChooseCarNum?: number
  /** The backend spells it so. */
  waiChooseWeight?: number
  summerDetail?: LoadSummary
  futuresRepricingDetail?: LoadSummary
  listRepricingDetail?: LoadSummary
  futuresPricingDetail?: LoadSummary
  returnDayListDetail?: LoadSummary
  summerFuturesDetail?: LoadSummary
}

// ---- signing ----

export const getOrderRule = (body: { id: string }) => request.read<SigningRule>('order-center/admin/orderRule/find', body)

/** Depots with a fixed price. */
export const getWarehouseByCompanyId = (body: { grainVariety?: string; platformId?: string; id?: string } = {}) =>
  request.read<SigningDepot[]>('order-center/api/order/summerStock/signWarehouse', body)

/** Depots of orders that are priced against futures. */
export const getWarehousesByCompanyId = (body: { companyId: string; orderRuleId: string }) =>
  request.read<{ id: string; name: string; detailAddress?: string; summerSpotPrice?: number; extendInfo?: string }[]>(
    'order-center/admin/order/summer/getWarehouseByCompanyId',
    body,
  )

export const getEffectiveBasisDiff = (body: { warehouseId: string; variety: string; orderMode: string | number }) =>
  request.read<BasisOffer[]>('order-center/admin/order/summer/getEffectiveBasisDiff', body)

/** Refused, with the reason, when no income add-on can be bought today. */
export const checkIsTradeDateOrHasNightTime = () => request.read('order-center/api/order/summerStock/checkIsTradeDateOrHasNightTime')

/** Gives the new order's id. */
export const summerOrderSubmit = (body: OrderForm) => request.post<string>('order-center/api/order/orderSubmit', body)

export const getSingResult = (orderId: string) => request.read<SigningProgress>(path`order-center/api/order/progress/${orderId}`)

/** The seller says that the deposit was paid. */
export const alreadyPaid = (contractId: string) => request.post(path`order-center/api/order/alreadyPaid/${contractId}`)

export const getSubmitInfoById = (id: string) => request.read<OrderDetail>('order-center/api/orderUser/queryOrderDetail', { id })

/** Gives the file id of the contract to sign. */
export const confirmContract = (body: ContractConfirmation) => request.post<string>('order-center/api/orderUser/confirmContract', body)

// ---- lists and to-dos ----

export const getSummerorderTodo = () => request.read<OrderTodo | null>('order-center/api/summerorder/todo')

export const getSummerOrderList = () =>
  request.read<{ list?: OrderContract[]; empty?: boolean }>('order-center/api/summerorder/querySummerOrderList', {
    page: { pageNo: 1, pageSize: 999 },
  })

/** The values are one summary for each grain; some may be empty. */
export const getAutumnReturnInfo = () => request.read<Record<string, ReturnSummary | null>>('order-center/api/summerorder/orderIndexHead')

export const getTodayLastTradeTime = () => request.read<string>('order-center/api/order/AgriculturalOrderTradeDate/getTodayLastTradeTime')

// ---- income add-on ----

export const getContractCodeList = (grainTypeName: string) =>
  getUnderlyingCodeListByGrainTypeName({ grainTypeName, optionPricingType: 'VANILLA_EURO_CALL' })

export const getExpireDateByCode = (underlyingCode: string) => getFuturesConfigs({ underlyingCode, optionPricingType: 'VANILLA_EURO_CALL' })

/** Tonnes; a `message` says why nothing can be bought. */
export const querySignQuantityLimit = (contractNumber: string, renewal: boolean) =>
  request.read<{ limitMin?: number; limitMax?: number; message?: string }>('order-center/api/order/futures/increases/queryQuantity', {
    contractNumber,
    renewal,
  })

/** Gives the id of the new add-on. */
export const addPlumyr = (
  body: AcceptedQuote &
    Partial<QuoteConfig> & {
      inquiryQuantity: string | number
      renewal: boolean
      /** Day and time of the quote. */
      pricingDateStr: string
      pricingTimeStr: string
    },
) => request.post<string>('order-center/api/order/futures/increases/inquiry/add', body)

export const getPlumyrList = (contractNumber: string) => getOrderFuturesTrovellContract({ contractNumber })

/** `remainingPricingPeriod` in seconds. */
export const queryPlumyrCountdown = (contractNumber: string) =>
  request.read<{ remainingPricingPeriod?: number } | null>(path`order-center/api/order/pricing/income/queryCountdown/${contractNumber}`)

// ---- offered by the backend as well; no page asks for them yet ----

export const getSummerOrderWarehouseByCity = (city: string) => request.read(path`order-center/api/order/summerStock/getWarehouse/${city}`)
