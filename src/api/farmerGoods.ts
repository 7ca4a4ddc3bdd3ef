// Farm inputs bought in the mall: orders, pickups with their letters, points in grain; and the user's address book.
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
  /** The signed contract. */
  fileName: string
  fileOssId: string
}

export interface GoodsOrderLine {
  productId: string
  productName: string
  /** A key of the dictionary "packaging_spec". */
  packagingSpec: string
  salesPrice: number
  advancePaymentRatio: number
  /** Bags. */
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
  /** Bags. */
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
  /** The signed pickup notice. */
  contractFileName: string
  contractFileId: string
}

/** The rows stand in the one of the three lists that has any, their number in `total` or `count`. */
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
  /** The order. */
  id: string
  /** 1 the pickup notice, 2 the confirmation of receipt. */
  flag: 1 | 2
}

export interface GrainPoints {
  cerealPointTotal?: number
  cerealPointEffective?: number
  cerealPointUsed?: number
  cerealPointUnused?: number
  changeList?: {
    id: string
    /** 1 taken off, 2 given back, 3 added. */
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
  /** Some listed entries have it in place of the id. */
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
  /** The whole address as text, in listed entries. */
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

/** Who hands the goods of an order out. */
export const getPickupOperator = (orderId: string) =>
  request.read<{ operator: string; operatorPhone: string }>(
    path`product-center/api/farmerGoods/farmergoodspickupinfo/getOperator/${orderId}`,
  )

/** Makes the letter; `data.ossId` is its file. */
export const signPickupConfirmationLetter = (letter: PickupLetter) =>
  request.post<{ ossId: string }>('product-center/api/farmerGoods/order/signPickupConfirmationLetter', letter)

/** Asks for the letter's signing address. */
export const sendPickupConfirmationLetter = (letter: { id: string; flag: string }) =>
  request.post<{ signUrl: string }>('product-center/api/farmerGoods/order/sendPickupConfirmationLetter', letter)

// ---- points in grain ----

export const queryFarmerGoodsEquityByIdCardNum = (idCardNum: string) =>
  request.read<GrainPoints>(path`product-center/admin/farmerGoods/equity/queryByIdCardNum/${idCardNum}`)

// ---- address book ----

/** Each has its id and its detail under these names, whatever the backend calls them. */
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

// ---- dictionary ----

export const queryDictByKey = (dictKey: string) => request.read<DictEntry[]>('bff-admin/api/dict/queryByKey', { dictKey })

// ---- offered by the backend as well; no page asks for them yet ----

export const queryEffectiveIntervalConfigCode = () =>
  request.post('product-center/admin/farmerGoods/benefit/queryList', { page: { pageNo: 1, pageSize: 20 }, benefitStatus: 2 })

export const queryBenefitTry = (body: object) => request.post('product-center/api/farmerGoods/benefit/relation/calculateBenefit', body)

export const confirmBenefit = (body: object) => request.post('product-center/api/farmerGoods/benefit/relation/confirm', body)
