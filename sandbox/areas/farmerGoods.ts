// Farm inputs from the mall: orders, payments, pickups, and the address book.
import { getDateFromToday, emptyPage, createId, emptyResponse, ok, refuse, requireSignIn } from '../core'
import type { RouteTable, ApiRequest } from '../core'
import { getCurrentIdentity, isExistingCustomer, createOncePerIdentity } from '../account'
import { dictionary } from '../data/dictionary'
import {
  calculateOrderAmounts,
  calculateRemainingBags,
  createMallOrder,
  getMall,
  canChangePickups,
  createEmptyPoints,
  payAdvance,
  payBalance,
  products,
  receivePickup,
  updatePickupStatus,
  signLetter,
  listGoodsWithoutPickup,
  applyVoucher,
  getLetter,
} from '../mall/mall'
import { findBestCoupon } from '../sales/coupons'
import { getSalesData } from '../trade/salesData'
import { getParentCode, getPlaceName } from '../regions'
import { add, sub } from '@/utils/decimal'
import type { AddressEntry, PickupForm, PickupLetter } from '@/api/farmerGoods'

/**
 * Identity type 2 is an enterprise. For a person the result is undefined, which `listOrders`
 * relies on: orders without an enterprise then match, because both sides of its comparison are
 * undefined.
 */
const getOrderingEnterprise = (request: ApiRequest) => {
  const { type, customerId, name } = getCurrentIdentity(request)
  return type === 2 ? { customerId, name } : undefined
}

/** The orders of the signed-in person or enterprise. */
const listOrders = (request: ApiRequest) =>
  getMall(request.user).orders.filter(({ enterprise }) => enterprise?.customerId === getOrderingEnterprise(request)?.customerId)

/**
 * The parts are joined without separators, as is usual for Chinese addresses. `join` turns a
 * missing part into nothing, so an entry without a district name still gives readable text.
 */
const formatAddress = (entry: AddressEntry) => [entry.provinceName, entry.cityName, entry.districtName, entry.detailAddress].join('')

/**
 * `address` comes after the spread, so the calculated text replaces any `address` that the entry
 * already had. Both ways of saving an entry go through here, which keeps the text in step with its
 * parts.
 */
const addFormattedAddress = (entry: AddressEntry): AddressEntry => ({ ...entry, address: formatAddress(entry) })

/**
 * Both sample addresses lie in this city. The province isn't written down separately but looked up
 * as the parent of this code, so changing the city means changing the districts below too.
 */
const CITY = '231200'
const sampleAddresses = [
  { districtCode: '231202', districtName: '北林区', detailAddress: '西长发镇永安村3组18号', remark: '家' },
  { districtCode: '231221', districtName: '望奎县', detailAddress: '通江镇粮库对面农资店', remark: '' },
]

/** The addresses of the signed-in person or enterprise. New users have none. */
const getAddressBook = createOncePerIdentity<AddressEntry[]>(({ name, phone }, user) =>
  (isExistingCustomer(user) ? sampleAddresses : []).map((entry, index) =>
    addFormattedAddress({
      ...entry,
      id: createId(),
      addressNo: `DZ${String(index + 1).padStart(6, '0')}`,
      contactName: name,
      phone,
      provinceCode: getParentCode(CITY),
      provinceName: getPlaceName(getParentCode(CITY)),
      cityCode: CITY,
      cityName: getPlaceName(CITY),
    }),
  ),
)

const MAX_BAGS_PER_ORDER = 2000

const addressBookPath = 'POST product-center/api/farmerGoods/userAddressBook'
const pickupPath = 'POST product-center/api/farmerGoods/farmergoodspickupinfo'

/**
 * Searches the orders of the user under all their identities, because the request has only the
 * pickup's id. If no order has the pickup, both `order` and `pickup` are undefined, and the
 * callers check for that.
 */
function findPickup({ user, params }: ApiRequest) {
  const order = getMall(user).orders.find((candidate) => candidate.pickups.some(({ id }) => id === params.id))
  return { order, pickup: order?.pickups.find(({ id }) => id === params.id) }
}

export default {
  ...requireSignIn({
    [`${addressBookPath}/queryAddressBook`]: (request) => ok(getAddressBook(request)),

    [`${addressBookPath}/saveAddressBook`]: (request) => {
      const { body } = request
      const entries = getAddressBook(request)
      // This check comes before the split between new and existing entries. So an update must send
      // the detailed address too, even if it changes only the phone number.
      if (!body.detailAddress) return refuse('请填写详细地址')
      if (!body.id) {
        // `id` and `addressNo` follow the spread, so values from the request can't replace them.
        // The new entry goes to the front of the list.
        const entry = addFormattedAddress({ ...body, id: createId(), addressNo: `DZ${createId().slice(-6)}` })
        entries.unshift(entry)
        return ok({ id: entry.id, addressNo: entry.addressNo })
      }
      const index = entries.findIndex((entry) => entry.id === body.id)
      if (index < 0) return refuse('地址不存在，可能已被删除')
      // Fields in the request win and the others keep their stored values. The address text is
      // then built from the merged entry, so a new `detailAddress` is combined with the stored
      // region names.
      entries[index] = addFormattedAddress({ ...entries[index], ...body })
      return ok({ id: body.id, addressNo: entries[index].addressNo })
    },

    [`${addressBookPath}/deleteAddressBook/:id`]: (request) => {
      const entries = getAddressBook(request)
      const index = entries.findIndex((entry) => entry.id === request.params.id)
      if (index < 0) return refuse('地址不存在，可能已被删除')
      // `splice` changes the stored array itself. Building a filtered copy here would leave the
      // address book as it was.
      entries.splice(index, 1)
      return ok()
    },

    // ---- orders and payments ----

    'POST product-center/api/farmerGoods/order/myOrders': (request) =>
      ok(
        listOrders(request).map((order) => ({
          id: order.id,
          orderNo: order.orderNo,
          status: order.status,
          orderDetails: order.lines,
          ...calculateOrderAmounts(order),
          fileName: order.contractId && '农资销售合同.pdf',
          fileOssId: order.contractId,
        })),
      ),
    'POST product-center/api/farmerGoods/order/myGoods': (request) => {
      // Orders with status 5 are left out before the sums, so they count neither as owed nor as
      // paid.
      const orders = listOrders(request)
        .filter(({ status }) => status !== 5)
        .map((order) => ({ id: order.id, orderNo: order.orderNo, ...calculateOrderAmounts(order) }))
      // The leading 0 gives the sum a starting value when there are no orders.
      const total = add(0, ...orders.map(({ totalAmount }) => totalAmount))
      // Each order contributes two numbers, its advance and its final payment. For example, orders
      // with 300 and 700 paid, and 200 and 0 paid, give 1200. The same figure is returned as the
      // locked amount and subtracted from the total below.
      const paidAmount = add(0, ...orders.flatMap(({ paidAdvanceAmount, paidFinalPayment }) => [paidAdvanceAmount, paidFinalPayment]))
      return ok({
        goodsTotalAmount: total,
        availableBalance: 0,
        lockedAmount: paidAmount,
        pendingPaymentAmount: sub(total, paidAmount),
        orders,
      })
    },
    // The simulated mall page calls this endpoint, and the simulated payment service calls the next one.
    'POST sandbox/mall-order': (request) => {
      const [productId, bags] = [String(request.body.productId), Number(request.body.bags)]
      if (!products.some(({ id }) => id === productId)) return refuse('没有找到该商品，请返回商品列表')
      // `Number` gives NaN for text that isn't a number, and `isInteger` refuses NaN as well as
      // fractions. Both limits are included: 1 and 2000 bags pass, 2001 doesn't.
      if (!Number.isInteger(bags) || bags < 1 || bags > MAX_BAGS_PER_ORDER) return refuse(`每次可以购买1至${MAX_BAGS_PER_ORDER}袋`)
      // The enterprise is stored with the order, because `listOrders` later uses it to decide
      // under which identity the order appears.
      const order = createMallOrder([[productId, bags]], { enterprise: getOrderingEnterprise(request) })
      // The order must exist first, because the choice of coupon depends on its total. The coupon
      // is used up when the order is placed, not when it is paid.
      const coupon = findBestCoupon(getSalesData(request), calculateOrderAmounts(order).totalAmount)
      if (coupon) {
        coupon.state = 'used'
        applyVoucher(order, Number(coupon.discount))
      }
      getMall(request.user).orders.unshift(order)
      // The amounts are calculated again here, after the voucher was applied, so the advance in
      // the reply takes it into account.
      return ok({ orderNo: order.orderNo, advance: calculateOrderAmounts(order).advanceAmount, voucher: order.voucher })
    },
    'POST sandbox/mall-paid': ({ user, body }) => {
      // The payment's number has a suffix for the final payment. So a repeated report of the advance doesn't also pay the rest.
      const [orderNumber, balanceSuffix] = String(body.package).replace('prepay_id=', '').split('-')
      // For example, `prepay_id=A12-2` gives the order number `A12` and the suffix `2`, so the
      // final payment is made. `prepay_id=A12` has no suffix and pays the advance.
      const order = getMall(user).orders.find(({ orderNo }) => orderNo === orderNumber)
      if (!order) return refuse('没有找到需要支付的订单')
      return ok(balanceSuffix ? payBalance(user, order) : payAdvance(user, order))
    },

    // ---- pickups ----

    [`${pickupPath}/getOrderAndPickupInfo`]: (request) => {
      const { body } = request
      // Orders with status 1 or 5 don't appear in the pickup list. `total` below counts the rows
      // after this filter but before paging, so the app can tell how many pages there are.
      const rows = listOrders(request).filter(({ status }) => ![1, 5].includes(status))
      const { pageNo = 1, pageSize = 10 } = body.page ?? {}
      // Page 2 with 10 rows per page takes the rows at positions 10 to 19. A page past the end
      // gives an empty list with the same `total`.
      const records = rows.slice((pageNo - 1) * pageSize, pageNo * pageSize).map((order) => ({
        id: order.id,
        orderNo: order.orderNo,
        status: order.status,
        productInfoDTOList: order.lines,
        orderPickupInfoDTOList: order.pickups,
        contractFileName: order.noticeName,
        contractFileId: order.noticeId,
      }))
      return ok({ records, total: rows.length })
    },
    [`${pickupPath}/saveOrUpdate`]: (request: ApiRequest<PickupForm>) => {
      const { user, body } = request
      // The form has no order id, so the order is found through the order line that the pickup
      // belongs to.
      const order = getMall(user).orders.find(({ lines }) =>
        lines.some((line) => line.farmerGoodsOrderDetailId === body.farmerGoodsOrderDetailId),
      )
      if (!order || !canChangePickups(order)) return refuse('该订单的提货明细已不能修改')
      if (!Number.isInteger(body.pickupNum)) return refuse('提货数量应为整袋')
      // The id of an edited pickup goes into the calculation, because that pickup is already in
      // the order with its old number of bags.
      const remaining = calculateRemainingBags(order, body.farmerGoodsOrderDetailId, body.id ?? '')
      if (body.pickupNum > remaining) return refuse(`提货数量超出订单数量，最多还可以提${remaining}袋`)
      if (body.latestPickupDate < getDateFromToday()) return refuse('最晚提货时间不能早于今天')
      const pickup = order.pickups.find(({ id }) => id === body.id)
      const address = getAddressBook(request).find(({ id }) => id === body.userAddressBookId)
      // A pickup may keep an address that has since been deleted from the address book, as long as
      // its id stays the same. The pickup's stored address text is then used again below.
      if (!address && pickup?.userAddressBookId !== body.userAddressBookId) return refuse('提货地点不存在，请重新选择')
      const pickupFields = {
        ...body,
        userAddressBookId: body.userAddressBookId ?? '',
        userAddressBook: address ? formatAddress(address) : pickup!.userAddressBook,
        productName: order.lines.find((line) => line.farmerGoodsOrderDetailId === body.farmerGoodsOrderDetailId)!.productName,
      }
      // An existing pickup is changed in place and so keeps its status and deliveries, unless the
      // form sends them. A new one gets its own id and starts without deliveries.
      if (pickup) Object.assign(pickup, pickupFields)
      else order.pickups.push({ ...pickupFields, id: createId(), status: '', farmerGoodsPickupDeliveryItemList: [] })
      // This must follow the change, so that the status is worked out from the new set of pickups.
      // Deleting a pickup ends with the same call.
      updatePickupStatus(order)
      return ok()
    },
    [`${pickupPath}/deletePickupInfo/:id`]: (request) => {
      const { order } = findPickup(request)
      if (!order || !canChangePickups(order)) return refuse('该提货明细已不能删除')
      order.pickups = order.pickups.filter(({ id }) => id !== request.params.id)
      updatePickupStatus(order)
      return ok()
    },
    [`${pickupPath}/updateReceivedStatus/:id`]: (request) => {
      const { order, pickup } = findPickup(request)
      // Only a pickup with status 6 can be confirmed as received. The optional chaining also
      // refuses a pickup that wasn't found.
      if (!order || pickup?.status !== 6) return refuse('货物还没有全部送到，不能确认收货')
      return ok(receivePickup(request.user, order, pickup))
    },
    [`${pickupPath}/getOperator/:id`]: ok({ operator: '赵国强', operatorPhone: '13800451003' }),

    'POST product-center/api/farmerGoods/order/signPickupConfirmationLetter': ({ user, body }: ApiRequest<PickupLetter>) => {
      const order = getMall(user).orders.find(({ id }) => id === body.id)
      // Also covers an order that wasn't found, because the optional chaining then gives
      // undefined.
      if (!order?.pickups.length) return refuse('请先添加提货明细')
      if (Number(body.flag) === 2 && order.status < 20) return refuse('还有货物没有确认收货，不能签署收货确认函')
      // Flag 2 is the confirmation of receipt, for which the check above applies instead. Any
      // other flag is the letter that fixes the pickups, so all goods must have a pickup before it
      // is shown.
      const missingGoods = Number(body.flag) === 2 ? [] : listGoodsWithoutPickup(order)
      if (missingGoods.length) return refuse(`签署后不能再添加提货明细，请先安排剩余的${missingGoods.join('、')}`)
      return ok({ ossId: getLetter(user, order, body.flag) })
    },
    'POST product-center/api/farmerGoods/order/sendPickupConfirmationLetter': ({ user, body }: ApiRequest<PickupLetter>) => {
      const order = getMall(user).orders.find(({ id }) => id === body.id)
      if (!order) return refuse('没有找到该订单')
      // Any flag other than 2 is treated as 1. The result has either an address for signing or a
      // reason for the refusal, and the reply follows from which one is there.
      const { signUrl, refusal = '' } = signLetter(user, order, Number(body.flag) === 2 ? 2 : 1)
      return signUrl ? ok({ signUrl }) : refuse(refusal)
    },

    'POST product-center/admin/farmerGoods/equity/queryByIdCardNum/:idCardNum': (request) =>
      ok(getOrderingEnterprise(request) ? createEmptyPoints() : getMall(request.user).points),
  }),

  'POST product-center/admin/farmerGoods/benefit/queryList': emptyPage,
  'POST product-center/api/farmerGoods/benefit/relation/calculateBenefit': emptyResponse,
  'POST product-center/api/farmerGoods/benefit/relation/confirm': emptyResponse,
  'POST bff-admin/api/dict/queryByKey': ({ body }) => ok(dictionary[body.dictKey] ?? []),
} satisfies RouteTable
