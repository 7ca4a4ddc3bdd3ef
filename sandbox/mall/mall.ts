// Orders of farm inputs from the mall, with their payments and pickups, and the letters that the farmer signs for them.
import type { GoodsOrderLine, PurchasePoints, PickupDetail } from '@/api/farmerGoods'
import { add, div, mul, sub } from '@/utils/decimal'
import { getAccount, isExistingCustomer } from '../account'
import { getDateFromToday, schedule, getTimestamp, createId, createOncePerUser } from '../core'
import type { User } from '../core'
import { createSigningAddress } from '../esign'
import { dictionary } from '../data/dictionary'
import { storeDocument, findStoredDocument } from '../pages/documents'

export interface Product {
  id: string
  name: string
  packagingSpec: string
  /** Yuan per bag. */
  price: number
  /** The part of the price that is paid in advance, in yuan per bag. */
  advance: number
  picture: string
  note: string
}

const createProduct = (
  id: string,
  name: string,
  packagingSpec: string,
  price: number,
  advance: number,
  picture: string,
  note: string,
): Product => ({
  id,
  name,
  packagingSpec,
  price,
  advance,
  picture,
  note,
})

export const products: Product[] = [
  createProduct('1001', '先玉335玉米种', '1', 68, 20, 'grain/yumi1', '中熟，抗倒伏，每袋种一亩'),
  createProduct('1002', '黑农84大豆种', '2', 210, 60, 'grain/dadou', '高油高产，每袋种五亩'),
  createProduct('1003', '绥粳18水稻种', '2', 185, 50, 'grain/shuidao', '香型长粒，每袋种八亩'),
  createProduct('1004', '复合肥 15-15-15', '3', 168, 50, 'mainpackage/land/fertilizer', '底肥，每亩一袋'),
  createProduct('1005', '复合肥 15-15-15', '4', 1640, 500, 'mainpackage/land/fertilizer', '大户用，吊车装卸'),
]

/** Goods as the documents list them, such as "复合肥（50公斤/袋） 60袋". The unit depends on the packaging. */
function formatGoods({ productName, packagingSpec }: Pick<GoodsOrderLine, 'productName' | 'packagingSpec'>, count: number): string {
  const { value, remark } = dictionary.packaging_spec.find(({ key }) => key === packagingSpec) ?? { value: '', remark: '袋' }
  return `${productName}${value && `（${value}）`} ${count}${remark || '袋'}`
}

interface MallOrder {
  id: string
  /** The enterprise that ordered; missing if it was the person. */
  enterprise?: { customerId: string; name: string }
  orderNo: string
  /**
   * 1 not paid, 2 advance paid, 3 paid, 6 payment failed, 12 pickup notice to sign, 14 in review, 16 to be sent, 18 in delivery, 20
   * received, 30 done.
   */
  status: number
  lines: (GoodsOrderLine & { farmerGoodsOrderDetailId: string })[]
  paidFinalPayment: number
  /** Yuan of the final payment that a voucher covers. */
  voucher: number
  /** File id of the sales contract. */
  contractId: string
  pickups: PickupDetail[]
  /** File id of the signed pickup notice. */
  noticeId: string
  noticeName: string
  /** Points that the farmer gets after confirming the receipt of the goods. */
  points: number
}

interface Mall {
  orders: MallOrder[]
  points: Required<PurchasePoints>
}

// ---- payments ----

const sumBy = <Row>(rows: Row[], amount: (row: Row) => number) => add(0, ...rows.map(amount))

export function calculateOrderAmounts({ lines, paidFinalPayment }: Pick<MallOrder, 'lines' | 'paidFinalPayment'>) {
  const totalAmount = sumBy(lines, ({ salesPrice, reserveNum }) => mul(salesPrice, reserveNum))
  const advanceAmount = sumBy(lines, ({ advancePaymentRatio, reserveNum }) => mul(advancePaymentRatio, reserveNum))
  const paidAdvanceAmount = sumBy(lines, ({ paidAdvanceAmount: paid }) => paid)
  return { totalAmount, advanceAmount, finalPayment: sub(totalAmount, advanceAmount), paidAdvanceAmount, paidFinalPayment }
}

const getBuyerName = (user: User, { enterprise }: MallOrder) => enterprise?.name ?? getAccount(user).identityCard.name

function createSalesContract(user: User, order: MallOrder, signedOn = getDateFromToday()): string {
  const { totalAmount, advanceAmount, finalPayment } = calculateOrderAmounts(order)
  return storeDocument({
    title: '农资销售合同',
    signer: getBuyerName(user, order),
    signedOn,
    paragraphs: [
      `订单号：${order.orderNo}`,
      '甲方（销售方）：Varrow粮食集团有限公司农资商城Selvane',
      `乙方（购买方）：${getBuyerName(user, order)}`,
      '一、乙方向甲方购买下列农资：',
      ...order.lines.map(
        (line) => `${formatGoods(line, line.reserveNum)}，单价${line.salesPrice}元，共${mul(line.reserveNum, line.salesPrice)}元。`,
      ),
      `二、总金额${totalAmount}元，其中预付款${advanceAmount}元，尾款${finalPayment}元。`,
      ...(order.voucher ? [`尾款由回粮优惠券抵扣${order.voucher}元，乙方还需支付${sub(finalPayment, order.voucher)}元。`] : []),
      '三、尾款付清后，乙方在提货通知函中确定提货地点、数量和最晚时间，甲方按此送货。',
    ],
  })
}

export function payAdvance(user: User, order: MallOrder): void {
  if (order.status !== 1 && order.status !== 6) return
  for (const line of order.lines) line.paidAdvanceAmount = mul(line.advancePaymentRatio, line.reserveNum)
  order.status = 2
  order.contractId = createSalesContract(user, order)
}

/** A voucher pays part of the final payment. Its value beyond that is lost. `fen`: hundredths of a yuan. */
export function applyVoucher(order: MallOrder, fen: number): void {
  order.voucher = order.paidFinalPayment = Math.min(div(fen, 100), calculateOrderAmounts(order).finalPayment)
}

/** One point for fifty yuan. Points belong to an identity number, so enterprises get none. */
const calculatePoints = (order: MallOrder) => (order.enterprise ? 0 : Math.floor(calculateOrderAmounts(order).totalAmount / 50))

export function payBalance(user: User, order: MallOrder): void {
  if (order.status !== 2) return
  Object.assign(order, { paidFinalPayment: calculateOrderAmounts(order).finalPayment, status: 3, points: calculatePoints(order) })
  if (!order.points) return
  const { points } = getMall(user)
  points.cerealPointTotal += order.points
  points.changeList.unshift({
    id: createId(),
    changeType: 3,
    equityType: 0,
    changePoint: order.points,
    changeDesc: `购买${order.lines[0].productName}`,
    changeRefDoc: order.orderNo,
    entryRegistrationNumber: '',
    changeTime: getTimestamp(),
    gmtCreate: '',
  })
}

function activatePoints(user: User, order: MallOrder): void {
  const { points } = getMall(user)
  points.cerealPointEffective += order.points
  points.cerealPointUnused += order.points
  order.points = 0
}

// ---- orders ----

export function createMallOrder(lines: [id: string, bags: number][], fields: Partial<MallOrder> = {}, daysAgo = 0): MallOrder {
  const id = createId()
  return {
    id,
    orderNo: `NZ${getDateFromToday(-daysAgo).replaceAll('-', '')}${id.slice(-6)}`,
    status: 1,
    lines: lines.map(([productId, reserveNum]) => {
      const { name, packagingSpec, price, advance } = products.find((product) => product.id === productId)!
      return {
        productId,
        farmerGoodsOrderDetailId: createId(),
        productName: name,
        packagingSpec,
        salesPrice: price,
        advancePaymentRatio: advance,
        reserveNum,
        paidAdvanceAmount: 0,
      }
    }),
    paidFinalPayment: 0,
    voucher: 0,
    contractId: '',
    pickups: [],
    noticeId: '',
    noticeName: '',
    points: 0,
    ...fields,
  }
}

// ---- pickups ----

/** The farmer can change pickups until the pickup notice is signed. */
export const canChangePickups = ({ status }: MallOrder) => status === 3 || status === 12

export const calculateRemainingBags = (order: MallOrder, lineId: string, ignoredPickupId = '') => {
  const line = order.lines.find(({ farmerGoodsOrderDetailId }) => farmerGoodsOrderDetailId === lineId)
  const planned = order.pickups.filter((pickup) => pickup.farmerGoodsOrderDetailId === lineId && pickup.id !== ignoredPickupId)
  return line ? sub(line.reserveNum, ...planned.map(({ pickupNum }) => pickupNum)) : 0
}

/** Goods that have no pickup yet. The pickup notice can't be signed until all goods have one, because pickups can't be added later. */
export const listGoodsWithoutPickup = (order: MallOrder): string[] =>
  order.lines.flatMap((line) => {
    const bags = calculateRemainingBags(order, line.farmerGoodsOrderDetailId)
    return bags > 0 ? [formatGoods(line, bags)] : []
  })

/** Updates the order's status after a change of its pickups. If any are left, the farmer must sign a new pickup notice. */
export const updatePickupStatus = (order: MallOrder): void => {
  if (!canChangePickups(order)) return
  order.status = order.pickups.length ? 12 : 3
  // Delete the previous pickup notice, because it lists the old pickups.
  letterIds.delete(getLetterKey(order, 1))
}

const DELIVERY_SECONDS = 5

function addDelivery(order: MallOrder, pickup: PickupDetail, deliveryQty: number): void {
  pickup.farmerGoodsPickupDeliveryItemList.push({
    actualDeliveryTime: getTimestamp(),
    deliveryAddressDesc: pickup.userAddressBook,
    deliveryQty,
  })
  const deliveredBags = sumBy(pickup.farmerGoodsPickupDeliveryItemList, (item) => item.deliveryQty)
  pickup.status = deliveredBags < pickup.pickupNum ? 4 : 6
  order.status = 18
}

function deliverRest(order: MallOrder): void {
  for (const pickup of order.pickups) {
    const missingBags = sub(pickup.pickupNum, ...pickup.farmerGoodsPickupDeliveryItemList.map(({ deliveryQty }) => deliveryQty))
    if (missingBags > 0) addDelivery(order, pickup, missingBags)
  }
}

/** Schedules what follows the signature of the pickup notice: a review, then the delivery of the goods in two parts. */
function scheduleDelivery(user: User, order: MallOrder): void {
  order.status = 14
  schedule(user, DELIVERY_SECONDS, () => {
    order.status = 16
    for (const pickup of order.pickups) pickup.status = 2
    schedule(user, DELIVERY_SECONDS, () => {
      for (const pickup of order.pickups) addDelivery(order, pickup, Math.ceil(pickup.pickupNum / 2))
      schedule(user, DELIVERY_SECONDS, () => deliverRest(order))
    })
  })
}

const receiptDates = new WeakMap<PickupDetail, string>()
/** When the goods were received, or else the latest pickup date. */
const getDayOfReceipt = (pickup: PickupDetail) => receiptDates.get(pickup) ?? pickup.latestPickupDate

export function receivePickup(user: User, order: MallOrder, pickup: PickupDetail): void {
  pickup.status = 8
  receiptDates.set(pickup, `${getDateFromToday()} 00:00:00`)
  if (order.pickups.every(({ status }) => status === 8)) order.status = 20
  else schedule(user, DELIVERY_SECONDS, () => deliverRest(order))
}

// ---- letters ----

const letterTitles = { 1: '提货通知函', 2: '收货确认函' }
/** Order status in which each letter can be signed. Letters: 1 pickup notice, 2 confirmation of receipt. */
const signableStatuses = { 1: 12, 2: 20 }
type LetterKind = keyof typeof letterTitles

const letterIds = new Map<string, string>()
const getLetterKey = (order: MallOrder, kind: LetterKind) => `${order.id} ${kind}`

/** Returns the file id of the order's pickup notice or confirmation of receipt, which is created at the first request. */
export function getLetter(user: User, order: MallOrder, kind: LetterKind): string {
  const letterId = letterIds.get(getLetterKey(order, kind))
  if (letterId) return letterId
  const rows = order.pickups.map((pickup, index) => {
    const { userAddressBook, farmerGoodsOrderDetailId: id, pickupNum, latestPickupDate } = pickup
    const goods = formatGoods(
      order.lines.find((line) => line.farmerGoodsOrderDetailId === id)!,
      pickupNum,
    )
    const when = kind === 1 ? `最晚${latestPickupDate.slice(0, 10)}` : `${getDayOfReceipt(pickup).slice(0, 10)}收货`
    return `${index + 1}．${goods}，${userAddressBook}，${when}。`
  })
  const id = storeDocument({
    title: letterTitles[kind],
    signer: getBuyerName(user, order),
    paragraphs: [
      kind === 1 ? `本人就农资订单${order.orderNo}申请提货，明细如下：` : `本人已收到农资订单${order.orderNo}的下列货物，数量和包装无误：`,
      ...rows,
    ],
  })
  letterIds.set(getLetterKey(order, kind), id)
  return id
}

/** Returns why a letter can't be signed. Since the user read it, another phone may have signed it or changed the pickups. */
function getLetterRefusal(order: MallOrder, kind: LetterKind, id?: string): string | undefined {
  if (order.status > signableStatuses[kind]) return '该函件已签署，请勿重复签署'
  return !id || order.status < signableStatuses[kind] || letterIds.get(getLetterKey(order, kind)) !== id
    ? '提货明细已变化，请返回刷新，核对后重新签署'
    : undefined
}

/** Returns the address of the signing page, or why the letter can't be signed. */
export function signLetter(user: User, order: MallOrder, kind: LetterKind): { signUrl?: string; refusal?: string } {
  const id = letterIds.get(getLetterKey(order, kind))
  const refusal = getLetterRefusal(order, kind, id)
  const letter = findStoredDocument(id ?? '')
  if (refusal || !letter) return { refusal }
  const signUrl = createSigningAddress(
    user,
    letter.title,
    () => {
      const currentRefusal = getLetterRefusal(order, kind, id)
      if (currentRefusal) return currentRefusal
      if (kind === 2) {
        order.status = 30
        for (const pickup of order.pickups) pickup.latestPickupDate = getDayOfReceipt(pickup)
        activatePoints(user, order)
      } else {
        Object.assign(order, { noticeId: id, noticeName: `提货通知函_${order.orderNo}.pdf` })
        scheduleDelivery(user, order)
      }
      return undefined
    },
    letter,
  )
  return { signUrl }
}

// ---- sample data ----

function createPaidOrder(user: User, lines: [string, number][], status: number, daysAgo = 20): MallOrder {
  const order = createMallOrder(lines, { status }, daysAgo)
  for (const line of order.lines) line.paidAdvanceAmount = mul(line.advancePaymentRatio, line.reserveNum)
  order.contractId = createSalesContract(user, order, getDateFromToday(-daysAgo))
  if (![2, 4].includes(status)) order.paidFinalPayment = calculateOrderAmounts(order).finalPayment
  return order
}

function createPickup(order: MallOrder, line: number, address: string, fields: Partial<PickupDetail>): PickupDetail {
  const { farmerGoodsOrderDetailId, productName, reserveNum } = order.lines[line]
  return {
    id: createId(),
    // This address is no longer in the user's address book.
    userAddressBookId: createId(),
    userAddressBook: address,
    farmerGoodsOrderDetailId,
    productName,
    pickupNum: reserveNum,
    latestPickupDate: `${getDateFromToday(20)} 00:00:00`,
    status: '',
    farmerGoodsPickupDeliveryItemList: [],
    ...fields,
  }
}

const createDelivery = (days: number, address: string, deliveryQty: number) => ({
  actualDeliveryTime: `${getDateFromToday(-days)} 10:20:00`,
  deliveryAddressDesc: address,
  deliveryQty,
})

/** A farmer's initial points. Points for goods whose receipt isn't confirmed yet can't be used. */
const createInitialPoints = (paidOrders: MallOrder[]): Required<PurchasePoints> => {
  const createChange = (
    changeType: number,
    equityType: number,
    changePoint: number,
    changeDesc: string,
    days: number,
    extraFields = {},
  ) => ({
    id: createId(),
    changeType,
    equityType,
    changePoint,
    changeDesc,
    changeRefDoc: '',
    entryRegistrationNumber: '',
    changeTime: `${getDateFromToday(-days)} 15:08:00`,
    gmtCreate: '',
    ...extraFields,
  })
  return {
    cerealPointTotal: add(900, ...paidOrders.map(({ points }) => points)),
    cerealPointEffective: 900,
    cerealPointUsed: 320,
    cerealPointUnused: 580,
    changeList: [
      ...paidOrders.map(({ points, lines, orderNo }) =>
        createChange(3, 0, points, `购买${lines[0].productName}`, 6, { changeRefDoc: orderNo }),
      ),
      createChange(1, 1, 200, '售粮溢价使用积分', 30, { entryRegistrationNumber: 'RC20261118042' }),
      createChange(2, 2, 80, '价格管理服务取消，积分返还', 41),
      createChange(1, 3, 200, '费用减免使用积分', 58),
      createChange(3, 0, 900, '购买玉米种、大豆种', 240, { changeRefDoc: 'NZ20260402000112' }),
    ],
  }
}

function createSampleOrders(user: User): MallOrder[] {
  const village = `${getAccount(user).person.villageName ?? ''}村委会院内`
  const depot = '绥化市北林区粮库南门'
  // The same fertiliser in two packagings.
  const orderWithoutPickups = createPaidOrder(
    user,
    [
      ['1004', 60],
      ['1005', 4],
      ['1001', 40],
    ],
    3,
  )
  const orderToSign = createPaidOrder(user, [['1002', 20]], 12)
  orderToSign.pickups = [createPickup(orderToSign, 0, village, { pickupNum: 12 })]
  const orderInDelivery = createPaidOrder(
    user,
    [
      ['1001', 80],
      ['1004', 100],
    ],
    18,
  )
  for (const order of [orderWithoutPickups, orderToSign, orderInDelivery]) order.points = calculatePoints(order)
  orderInDelivery.pickups = [
    createPickup(orderInDelivery, 0, village, { status: 6, farmerGoodsPickupDeliveryItemList: [createDelivery(1, village, 80)] }),
    createPickup(orderInDelivery, 1, depot, { status: 4, farmerGoodsPickupDeliveryItemList: [createDelivery(2, depot, 60)] }),
  ]
  const receivedOrder = createPaidOrder(user, [['1003', 30]], 30, 215)
  receivedOrder.pickups = [
    createPickup(receivedOrder, 0, village, {
      status: 8,
      latestPickupDate: `${getDateFromToday(-199)} 00:00:00`,
      farmerGoodsPickupDeliveryItemList: [createDelivery(200, village, 30)],
    }),
  ]
  for (const [order, daysAgo] of [[orderInDelivery, 5] as const, [receivedOrder, 205] as const]) {
    const id = getLetter(user, order, 1)
    findStoredDocument(id)!.signedOn = getDateFromToday(-daysAgo)
    Object.assign(order, { noticeId: id, noticeName: `提货通知函_${order.orderNo}.pdf` })
  }
  findStoredDocument(getLetter(user, receivedOrder, 2))!.signedOn = getDateFromToday(-199)
  const orderWithAdvance = createPaidOrder(user, [['1003', 16]], 2)
  // The delivery is completed after ten minutes, so that the user can see the partial one first.
  schedule(user, 600, () => deliverRest(orderInDelivery))
  return [
    createMallOrder([['1002', 10]]),
    createMallOrder([['1004', 8]], { status: 6 }, 1),
    orderWithoutPickups,
    orderToSign,
    orderInDelivery,
    orderWithAdvance,
    receivedOrder,
    createMallOrder([['1001', 5]], { status: 5 }),
  ]
}

export const createEmptyPoints = (): Required<PurchasePoints> => ({
  cerealPointTotal: 0,
  cerealPointEffective: 0,
  cerealPointUsed: 0,
  cerealPointUnused: 0,
  changeList: [],
})

export const getMall = createOncePerUser<Mall>((user) => {
  if (!isExistingCustomer(user)) return { orders: [], points: createEmptyPoints() }
  const orders = createSampleOrders(user)
  return { orders, points: createInitialPoints(orders.filter(({ points }) => points)) }
})
