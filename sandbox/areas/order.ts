// Orders and billing, and the record of the signed-in enterprise.
import type { BillingApplication, CompanyRecord } from '@/api/order'
import { getCurrentIdentity } from '../account'
import { emptyList, emptyPage, emptyRecord, emptyResponse, ok, okPage, refuse, requireSignIn } from '../core'
import { staff } from '../data/staff'
import type { RouteTable, ApiRequest } from '../core'
import { filterLoads, getSaleRecord } from '../sales/records'
import { cancelOrder, canSignOrder, startSignature } from '../trade/orders'
import { takeListedPrice } from '../trade/pricing'
import { getSalesData } from '../trade/salesData'

/**
 * `requireSignIn` wraps the whole table, and the handlers inside read the identity and the sales
 * data without checking for a session themselves. A route that must also answer signed-out users
 * therefore doesn't belong here. An entry is either a function of the request or a shared reply
 * such as `emptyRecord`.
 */
export default requireSignIn({
  'POST user-base/api/company/getCompanyInfo': (request) => {
    // An identity without `enterprise` gets a refusal, so the spreads below can rely on its
    // company, contact and legal parts.
    const { enterprise, customerId: companyId } = getCurrentIdentity(request)
    if (!enterprise) return refuse('当前登录的不是企业账号')
    // The id comes after each spread, so it replaces an id that the stored part may already carry.
    // All three parts thus point to the same customer: the company as `id`, the other two as
    // `companyId`.
    return ok({
      companyDTO: { ...enterprise.company, id: companyId },
      companyContactsInfoDTO: { ...enterprise.contact, companyId },
      companyLegalInfoDTO: { ...enterprise.legal, companyId },
    } satisfies CompanyRecord)
  },
  'POST user-base/api/internal-user/getList': ({ body }) =>
    okPage(
      staff.filter(({ userName }) => userName.includes(body.userName ?? '')),
      body,
    ),

  'POST order-center/api/order/signOrderCheck': canSignOrder,
  'POST order-center/api/orderUser/refuseOrCancel': cancelOrder,
  'POST order-center/api/orderUser/queryOrderList': emptyPage,
  'POST order-center/api/orderUser/queryOrderCount': emptyRecord,
  'POST order-center/api/order/updateOrder': emptyResponse,
  'POST order-center/api/order/getEachMu': emptyResponse,
  'POST order-center/api/order/getLandAndPlot': emptyList,
  'POST order-center/api/order/getPlantings': emptyList,
  'POST order-center/api/order/getSettlementMethod': emptyList,

  'POST order-center/api/orderRule/list': emptyList,
  'POST order-center/admin/orderRule/findForApp': emptyRecord,

  'POST order-center/api/orderUser/signContract': startSignature,
  'POST order-center/api/orderUser/confirmChangeContract': emptyResponse,
  'POST order-center/api/orderUser/signChangeContract': emptyResponse,
  'POST order-center/api/orderUser/refuseChange': emptyResponse,
  'POST order-center/api/orderAbnormalDeclaration/add': emptyResponse,
  'POST order-center/admin/orderBreach/getAbnormalDeclaration': emptyRecord,

  'POST order-center/api/orderBilling/getOrderBillingApplicationStatements': (request) => {
    // One `salesData` serves both the filter and the records, so each load is described from the
    // data it was found in.
    const salesData = getSalesData(request)
    // Only `code` narrows the loads. The paging fields stay in the body, which `okPage` receives
    // together with the full filtered list.
    return okPage(
      filterLoads(salesData, { code: request.body.code }).map((load) => getSaleRecord(salesData, load)),
      request.body,
    )
  },
  'POST order-center/api/orderBilling/saveList': (request: ApiRequest<{ orderBillingApplicationStatementReqs: BillingApplication[] }>) => {
    // Only the quality numbers of the applications are passed on. The body must contain the array,
    // even an empty one, because `map` is called on it directly.
    const reply = takeListedPrice(
      getSalesData(request),
      request.body.orderBillingApplicationStatementReqs.map(({ qualityNo }) => qualityNo),
    )
    // A successful reply is replaced by one with no data and a message for the user. A refusal
    // goes back unchanged and keeps its reason.
    return reply.success ? ok(null, '点价申请已提交') : reply
  },
  'POST order-center/api/orderBilling/getWarehouseList': emptyList,
  'POST order-center/api/orderBilling/getGoodsNameList': emptyList,
  'POST order-center/admin/orderMessage/sendMessageWithoutConsultant': emptyResponse,
} satisfies RouteTable)
