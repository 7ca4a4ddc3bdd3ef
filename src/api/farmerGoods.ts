// Farm inputs bought in the mall: orders, pickups, letters that confirm a pickup, and points for purchases. Also the user's address book.
import { path } from './common/request'
import { createClient } from './common/createClient'
import { listOrEmpty } from '@/utils/replies'

const request = createClient({
  // prettier-ignore
  numbers: [
    'salesPrice', 'advancePaymentRatio', 'reserveNum', 'paidAdvanceAmount', 'totalAmount', 'orderAmount',
    'advanceAmount', 'finalPayment', 'goodsTotalAmount', 'availableBalance', 'lockedAmount', 'pendingPaymentAmount',
    'paidFinalPayment', 'pickupNum', 'deliveryQty', 'total', 'count', 'cerealPointTotal', 'cerealPointEffective',
    'cerealPointUsed', 'cerealPointUnused', 'changePoint',
  ],
  // prettier-ignore
  lists: [
    'orderDetails', 'orders', 'records', 'productInfoDTOList', 'orderPickupInfoDTOList',
    'farmerGoodsPickupDeliveryItemList', 'list', 'result', 'changeList',
  ],
})

export interface GoodsOrder {
  id: string
  orderNo: string
  status: string | number
  orderDetails: GoodsOrderLine[]
  totalAmount: number
  orderAmount: number
  advanceAmount: number
  finalPayment: number
  /** File name of the signed contract. */
  fileName: string
  fileOssId: string
}

export interface GoodsOrderLine {
  productId: string
  productName: string
  /** Key of an entry in the dictionary "packaging_spec". */
  packagingSpec: string
  salesPrice: number
  advancePaymentRatio: number
  /** Number of bags. */
  reserveNum: number
  paidAdvanceAmount: number
}

export interface GoodsPayments {
  goodsTotalAmount: number
  availableBalance: number
  lockedAmount: number
  pendingPaymentAmount: number
  orders: {
    id: string
    orderNo: string
    advanceAmount: number
    finalPayment: number
    paidAdvanceAmount: number
    paidFinalPayment: number
  }[]
}

export interface PickupProduct {
  farmerGoodsOrderDetailId: string
  productName: string
  packagingSpec: string
  packagingSpecRemark?: string
}

export interface PickupDetail {
  id: string
  userAddressBookId: string
  /** The address as text. */
  userAddressBook: string
  farmerGoodsOrderDetailId: string
  productName: string
  /** Number of bags. */
  pickupNum: number
  latestPickupDate: string
  status: string | number
  farmerGoodsPickupDeliveryItemList: { actualDeliveryTime: string; deliveryAddressDesc: string; deliveryQty: number }[]
}

export interface PickupOrder {
  id: string
  orderNo: string
  goodsOrderNo?: string
  status: string | number
  productInfoDTOList?: PickupProduct[]
  orderDetails?: PickupProduct[]
  orderPickupInfoDTOList: PickupDetail[]
  /** File name of the signed pickup notice. */
  contractFileName: string
  contractFileId: string
}

/** The rows are in one of the three lists, and the number of rows on all pages is in `total` or `count`. */
export interface PickupPage {
  records?: PickupOrder[]
  list?: PickupOrder[]
  result?: PickupOrder[]
  total?: number
  count?: number
}

export interface PickupForm {
  /** null for a new pickup. */
  id: string | null
  userAddressBookId: string | null
  farmerGoodsOrderDetailId: string
  pickupNum: number
  latestPickupDate: string
}

export interface PickupLetter {
  /** Id of the order. */
  id: string
  /** Kind of letter: 1 announces the pickup, 2 confirms that the goods were received. */
  flag: 1 | 2
}

/** Points that a farmer gets for buying farm inputs, with their changes. */
export interface PurchasePoints {
  cerealPointTotal?: number
  cerealPointEffective?: number
  cerealPointUsed?: number
  cerealPointUnused?: number
  changeList?: {
    id: string
    /** What happened to the points: 1 deducted, 2 refunded, 3 added. */
    changeType: string | number
    equityType: string | number
    changePoint: number
    changeDesc: string
    changeRefDoc: string
    entryRegistrationNumber: string
    changeTime: string
    gmtCreate: string
  }[]
}

export interface AddressEntry {
  /** Empty for a new entry. */
  id: string
  /** Some saved entries have this id instead of `id`; `getAddressList` copies it to `id`. */
  userAddressBookId?: string
  addressNo?: string
  customerId?: string
  customerName?: string
  contactName: string
  phone: string
  idCardNo?: string
  provinceCode: string
  provinceName: string
  cityCode: string
  cityName: string
  districtCode: string
  districtName: string
  detailAddress: string
  /** The whole address as text. Only saved entries have it. */
  address?: string
  remark?: string
}

export interface DictEntry {
  key: string
  value: string
  remark: string
}

// ---- orders and payments ----

export const queryMyOrder = () => request.read<GoodsOrder[]>('product-center/api/farmerGoods/order/myOrders')

export const queryMyOrderList = () => request.read<GoodsPayments>('product-center/api/farmerGoods/order/myGoods')

// ---- pickups ----

export const queryOrderAndPickupInfo = (body = { page: { pageNo: 1, pageSize: 10 } }) =>
  request.read<PickupPage>('product-center/api/farmerGoods/farmergoodspickupinfo/getOrderAndPickupInfo', body)

export const saveOrUpdatePickupInfo = (pickup: PickupForm) =>
  request.post('product-center/api/farmerGoods/farmergoodspickupinfo/saveOrUpdate', pickup)

export const deletePickupInfo = (id: string) =>
  request.post(path`product-center/api/farmerGoods/farmergoodspickupinfo/deletePickupInfo/${id}`)

export const updatePickupReceivedStatus = (id: string) =>
  request.post(path`product-center/api/farmerGoods/farmergoodspickupinfo/updateReceivedStatus/${id}`)

/** Returns the employee who hands out the goods of an order. */
export const getPickupOperator = (orderId: string) =>
  request.read<{ operator: string; operatorPhone: string }>(
    path`product-center/api/farmerGoods/farmergoodspickupinfo/getOperator/${orderId}`,
  )

/** Creates the letter for signing; `data.ossId` is its file id. */
export const signPickupConfirmationLetter = (letter: PickupLetter) =>
  request.post<{ ossId: string }>('product-center/api/farmerGoods/order/signPickupConfirmationLetter', letter)

/** Returns the URL where the user signs the letter. */
export const sendPickupConfirmationLetter = (letter: { id: string; flag: string }) =>
  request.post<{ signUrl: string }>('product-center/api/farmerGoods/order/sendPickupConfirmationLetter', letter)

// ---- points for buying farm inputs ----

export const queryFarmerGoodsEquityByIdCardNum = (idCardNum: string) =>
  request.read<PurchasePoints>(path`product-center/admin/farmerGoods/equity/queryByIdCardNum/${idCardNum}`)

// ---- address book ----

/** Returns the address book. Fills `id` and `detailAddress`, because the backend uses other field names for some entries. */
export async function getAddressList() {
  const reply = await request.read<AddressEntry[] | null>('product-center/api/farmerGoods/userAddressBook/queryAddressBook')
  for (const entry of listOrEmpty(reply)) {
    entry.id ||= entry.userAddressBookId ?? ''
    entry.detailAddress ||= entry.address ?? ''
  }
  return reply
}

export const saveAddress = (entry: AddressEntry) =>
  request.post<{ id: string; addressNo: string }>('product-center/api/farmerGoods/userAddressBook/saveAddressBook', entry)

export const deleteAddress = (id: string) => request.post(path`product-center/api/farmerGoods/userAddressBook/deleteAddressBook/${id}`)

// ---- dictionaries: the backend's lists of codes and their names ----

export const queryDictByKey = (dictKey: string) => request.read<DictEntry[]>('bff-admin/api/dict/queryByKey', { dictKey })

// ---- endpoints that no page uses yet ----

export const queryEffectiveIntervalConfigCode = () =>
  request.post('product-center/admin/farmerGoods/benefit/queryList', { page: { pageNo: 1, pageSize: 20 }, benefitStatus: 2 })

export const queryBenefitTry = (body: object) => request.post('product-center/api/farmerGoods/benefit/relation/calculateBenefit', body)

export const confirmBenefit = (body: object) => request.post('product-center/api/farmerGoods/benefit/relation/confirm', body)
