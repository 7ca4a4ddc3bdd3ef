// Sale orders and the rules under which they are offered, and the billing of sales. Also the signed-in enterprise and the staff list.
import { createClient } from './common/createClient'
import type { PagedList, PageRequest } from './common/page'
import type { CompanyForm, ContactForm, LegalForm } from './user'
import type { SaleRecord } from './sellInfo'

const request = createClient({
  // prettier-ignore
  numbers: [
    'auditStatus', 'faceVerifyStatus', 'total', 'weightJz', 'moneyJzdjje', 'moneyJzprice', 'checkState', 'moneySfkje',
    'settlementDocstate', 'secondSettlementDocstate', 'settlementPrice', 'statusFlag',
  ],
  flags: ['settlementFlag', 'secondSettlementFlag'],
  lists: ['list'],
})

export { getContractSignUrl } from './settlement'
export {
  confirmContract as postConfirmContract,
  getSubmitInfoById as postQueryOrderDetail,
  summerOrderSubmit as postOrderSubmit,
} from './summerOrder'

/** The signed-in enterprise with its contact and its legal representative. */
export interface CompanyRecord {
  /** Pages use `socialCreditCode` where they would use a person's identity-card number. */
  companyDTO?: CompanyForm & { id: string }
  companyContactsInfoDTO?: ContactForm & { companyId: string }
  companyLegalInfoDTO?: LegalForm & { companyId?: string }
}

export const getCompanyInfo = () => request.read<CompanyRecord | null>('user-base/api/company/getCompanyInfo')

export interface StaffMember {
  userId: string
  userName: string
  phone?: string
}

/** Finds staff by name, for choosing a salesman. */
export const queryTaskOperator = (query: PageRequest & { userName: string }) =>
  request.read<PagedList<StaffMember>>('user-base/api/internal-user/getList', query)

// ---- orders ----

/** `data` is false if the user can't sign this order, because another one with the same company is being signed or in force. */
export const signOrderCheck = (ruleId: string) => request.read<boolean | null>('order-center/api/order/signOrderCheck', { id: ruleId })

export const postRefuseOrCancel = (orderId: string) => request.post('order-center/api/orderUser/refuseOrCancel', { id: orderId })

export const postSelectCloseTypeFlag = () => request.read('order-center/api/orderSite/selectCloseTypeFlag')

// ---- rules under which orders are offered ----

export const getOrderRules = (query?: object) => request.read('order-center/api/orderRule/list', query)
export { getOrderRules as getStorePointByPlatFormAndOrderRules }

// ---- contracts ----

/** Prepares the signature of an order's contract. */
export const postStartESign = (body?: object) => request.post('order-center/api/orderUser/signContract', body)
export { postStartESign as postSignContract }
export const confirmChangeContract = (id: string) => request.post('order-center/api/orderUser/confirmChangeContract', { id })
export const signChangeContract = (id: string) => request.post('order-center/api/orderUser/signChangeContract', { id })
export const refuseChange = (id: string) => request.post('order-center/api/orderUser/refuseChange', { id })

// ---- breaches of contract ----

export const getAbnormalDeclaration = (id: string) => request.read('order-center/admin/orderBreach/getAbnormalDeclaration', { id })

// ---- requests to fix the price of delivered grain ----

/** Returns the sales for which the seller has requested a price. The first row is the sale with this `code`. */
export const getOrderBillingApplicationStatements = (query: PageRequest & { code: string }) =>
  request.read<PagedList<SaleRecord>>('order-center/api/orderBilling/getOrderBillingApplicationStatements', query)

export interface BillingApplication {
  id: string
  carNumber: 1
  qualityNo: string
  /** 1: the seller first gets an advance payment, and the rest after the price is fixed. */
  settlementMethodCode: 0 | 1
  /** Weight of the load in kilograms. */
  settlementNumber: number
  settlementPrice?: number
}

export const postOrderBilling = (body: { orderBillingApplicationStatementReqs: BillingApplication[] }) =>
  request.post('order-center/api/orderBilling/saveList', body)

export const getWarehouseList = () => request.read('order-center/api/orderBilling/getWarehouseList')
export const getGoodsNameList = () => request.read('order-center/api/orderBilling/getGoodsNameList')
export const sendMessageWithoutConsultant = () => request.post('order-center/admin/orderMessage/sendMessageWithoutConsultant')

// ---- endpoints that no page uses yet ----

export const postQueryOrderList = (query?: object) => request.read('order-center/api/orderUser/queryOrderList', query)
export const postQueryOrderCount = () => request.read('order-center/api/orderUser/queryOrderCount')
export const postUpdateOrder = (order?: object) => request.post('order-center/api/order/updateOrder', order)
export const postGetEachMu = (body?: object) => request.read('order-center/api/order/getEachMu', body)
export const postGetLandAndPlot = (id: string) => request.read('order-center/api/order/getLandAndPlot', { id })
export const postGetPlantings = (id: string) => request.read('order-center/api/order/getPlantings', { id })
export const postGetSettlementMethod = (id: string) => request.read('order-center/api/order/getSettlementMethod', { id })
export const postFindRule = (query?: object) => request.read('order-center/admin/orderRule/findForApp', query)
export const postDeclaration = (body?: object) => request.post('order-center/api/orderAbnormalDeclaration/add', body)
