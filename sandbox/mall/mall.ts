// Farm inputs that were ordered in the mall: what was paid, how they are fetched, and the letters that are signed for it.
import type { GoodsOrderLine, GrainPoints, PickupDetail } from '@/api/farmerGoods'
import { add, div, mul, sub } from '@/utils/decimal'
import { accountOf, isExistingCustomer } from '../account'
import { day, schedule, timestamp, newId, perWorld } from '../core'
import type { World } from '../core'
import { createSigningAddress } from '../esign'
import { dictionary } from '../data/dictionary'
import { storeDocument, findStoredDocument } from '../pages/documents'

export interface Product {
  id: string
  name: string
  packagingSpec: string
  /** Yuan for a bag, and what of it is paid in advance. */
  price: number
  advance: number
  picture: string
  note: string
}

const product = (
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
  product('1001', '先玉335玉米种', '1', 68, 20, 'grain/yumi1', '中熟，抗倒伏，每袋种一亩'),
  product('1002', '黑农84大豆种', '2', 210, 60, 'grain/dadou', '高油高产，每袋种五亩'),
  product('1003', '绥粳18水稻种', '2', 185, 50, 'grain/shuidao', '香型长粒，每袋种八亩'),
  product('1004', '复合肥 15-15-15', '3', 168, 50, 'mainpackage/land/fertilizer', '底肥，每亩一袋'),
  product('1005', '复合肥 15-15-15', '4', 1640, 500, 'mainpackage/land/fertilizer', '大户用，吊车装卸'),
]

/** As papers name it: the same goods come in several packagings, each counted by its own. */
function packed({ productName, packagingSpec }: Pick<GoodsOrderLine, 'productName' | 'packagingSpec'>, count: number): string {
  const { value, remark } = dictionary.packaging_spec.find(({ key }) => key === packagingSpec) ?? { value: '', remark: '袋' }
  return `${productName}${value && `（${value}）`} ${count}${remark || '袋'}`
}

interface MallOrder {
  id: string
  /** Nobody: the person. */
  enterprise?: { customerId: string; name: string }
  orderNo: string
  /** 1 not paid, 2 paid in advance, 3 paid, 6 payment failed, 12 letter to sign, 14 in review, 16 to be sent, 18 on its way, 20 received, 30 done. */
  status: number
  lines: (GoodsOrderLine & { farmerGoodsOrderDetailId: string })[]
  paidFinalPayment: number
  /** What a voucher pays of the rest. */
  voucher: number
  /** The sales contract. */
  contractId: string
  pickups: PickupDetail[]
  /** The signed notice. */
  noticeId: string
  noticeName: string
  /** What it earns once its goods have been signed for. */
  points: number
}

interface Mall {
  orders: MallOrder[]
  points: Required<GrainPoints>
}

// ---- money ----

const sum = <Row>(rows: Row[], amount: (row: Row) => number) => add(0, ...rows.map(amount))

export function orderAmounts({ lines, paidFinalPayment }: Pick<MallOrder, 'lines' | 'paidFinalPayment'>) {
  const totalAmount = sum(lines, ({ salesPrice, reserveNum }) => mul(salesPrice, reserveNum))
  const advanceAmount = sum(lines, ({ advancePaymentRatio, reserveNum }) => mul(advancePaymentRatio, reserveNum))
  const paidAdvanceAmount = sum(lines, ({ paidAdvanceAmount: paid }) => paid)
  return { totalAmount, advanceAmount, finalPayment: sub(totalAmount, advanceAmount), paidAdvanceAmount, paidFinalPayment }
}

const buyerOf = (world: World, { enterprise }: MallOrder) => enterprise?.name ?? accountOf(world).identityCard.name

function salesContract(world: World, order: MallOrder, signedOn = day()): string {
  const { totalAmount, advanceAmount, finalPayment } = orderAmounts(order)
  return storeDocument({
    title: '农资销售合同',
    signer: buyerOf(world, order),
    signedOn,
    paragraphs: [
      `订单号：${order.orderNo}`,
      '甲方（销售方）：Varrow粮食集团有限公司农资商城Selvane',
      `乙方（购买方）：${buyerOf(world, order)}`,
      '一、乙方向甲方购买下列农资：',
      ...order.lines.map(
        (line) => `${packed(line, line.reserveNum)}，单价${line.salesPrice}元，共${mul(line.reserveNum, line.salesPrice)}元。`,
      ),
      `二、总金额${totalAmount}元，其中预付款${advanceAmount}元，尾款${finalPayment}元。`,
      ...(order.voucher ? [`尾款由回粮优惠券抵扣${order.voucher}元，乙方还需支付${sub(finalPayment, order.voucher)}元。`] : []),
      '三、尾款付清后，乙方在提货通知函中确定提货地点、数量和最晚时间，甲方按此送货。',
    ],
  })
}

export function payAdvance(world: World, order: MallOrder): void {
  if (order.status !== 1 && order.status !== 6) return
  for (const line of order.lines) line.paidAdvanceAmount = mul(line.advancePaymentRatio, line.reserveNum)
  order.status = 2
  order.contractId = salesContract(world, order)
}

/** A voucher pays a part of the rest, once: what it is worth beyond that is lost. */
export function applyVoucher(order: MallOrder, fen: number): void {
  order.voucher = order.paidFinalPayment = Math.min(div(fen, 100), orderAmounts(order).finalPayment)
}

/** One point for fifty yuan. They are kept by the identity number, which an enterprise doesn't have. */
const pointsFor = (order: MallOrder) => (order.enterprise ? 0 : Math.floor(orderAmounts(order).totalAmount / 50))

export function payBalance(world: World, order: MallOrder): void {
  if (order.status !== 2) return
  Object.assign(order, { paidFinalPayment: orderAmounts(order).finalPayment, status: 3, points: pointsFor(order) })
  if (!order.points) return
  const { points } = mallOf(world)
  points.cerealPointTotal += order.points
  points.changeList.unshift({
    id: newId(),
    changeType: 3,
    equityType: 0,
    changePoint: order.points,
    changeDesc: `购买${order.lines[0].productName}`,
    changeRefDoc: order.orderNo,
    entryRegistrationNumber: '',
    changeTime: timestamp(),
    gmtCreate: '',
  })
}

function earnPoints(world: World, order: MallOrder): void {
  const { points } = mallOf(world)
  points.cerealPointEffective += order.points
  points.cerealPointUnused += order.points
  order.points = 0
}

// ---- orders ----

export function createMallOrder(lines: [id: string, bags: number][], fields: Partial<MallOrder> = {}, daysAgo = 0): MallOrder {
  const id = newId()
  return {
    id,
    orderNo: `NZ${day(-daysAgo).replaceAll('-', '')}${id.slice(-6)}`,
    status: 1,
    lines: lines.map(([productId, reserveNum]) => {
      const { name, packagingSpec, price, advance } = products.find((one) => one.id === productId)!
      return {
        productId,
        farmerGoodsOrderDetailId: newId(),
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

// ---- fetching the goods ----

/** Until the notice is signed the farmer says where, what and until when. */
export const canChangePickups = ({ status }: MallOrder) => status === 3 || status === 12

export const remainingBags = (order: MallOrder, lineId: string, except = '') => {
  const line = order.lines.find(({ farmerGoodsOrderDetailId }) => farmerGoodsOrderDetailId === lineId)
  const planned = order.pickups.filter((pickup) => pickup.farmerGoodsOrderDetailId === lineId && pickup.id !== except)
  return line ? sub(line.reserveNum, ...planned.map(({ pickupNum }) => pickupNum)) : 0
}

/** Goods that no place has been named for; once the notice is signed, none can be added. */
export const goodsWithoutPickup = (order: MallOrder): string[] =>
  order.lines.flatMap((line) => {
    const left = remainingBags(order, line.farmerGoodsOrderDetailId)
    return left > 0 ? [packed(line, left)] : []
  })

/** There is something to sign as soon as there is something to fetch. */
export const updatePickupStatus = (order: MallOrder): void => {
  if (!canChangePickups(order)) return
  order.status = order.pickups.length ? 12 : 3
  // What the letter says isn't so any more.
  letters.delete(letterKey(order, 1))
}

const DELIVERY = 5

function deliver(order: MallOrder, pickup: PickupDetail, deliveryQty: number): void {
  pickup.farmerGoodsPickupDeliveryItemList.push({
    actualDeliveryTime: timestamp(),
    deliveryAddressDesc: pickup.userAddressBook,
    deliveryQty,
  })
  const sent = sum(pickup.farmerGoodsPickupDeliveryItemList, (item) => item.deliveryQty)
  pickup.status = sent < pickup.pickupNum ? 4 : 6
  order.status = 18
}

function sendRest(order: MallOrder): void {
  for (const pickup of order.pickups) {
    const missing = sub(pickup.pickupNum, ...pickup.farmerGoodsPickupDeliveryItemList.map(({ deliveryQty }) => deliveryQty))
    if (missing > 0) deliver(order, pickup, missing)
  }
}

/** The notice has been signed: it is reviewed, and the goods come in two loads. */
function sendGoods(world: World, order: MallOrder): void {
  order.status = 14
  schedule(world, DELIVERY, () => {
    order.status = 16
    for (const pickup of order.pickups) pickup.status = 2
    schedule(world, DELIVERY, () => {
      for (const pickup of order.pickups) deliver(order, pickup, Math.ceil(pickup.pickupNum / 2))
      schedule(world, DELIVERY, () => sendRest(order))
    })
  })
}

const receivedOn = new WeakMap<PickupDetail, string>()
/** An order that is done names the day of each receipt in place of the last day for it. */
const dayOfReceipt = (pickup: PickupDetail) => receivedOn.get(pickup) ?? pickup.latestPickupDate

export function receivePickup(world: World, order: MallOrder, pickup: PickupDetail): void {
  pickup.status = 8
  receivedOn.set(pickup, `${day()} 00:00:00`)
  if (order.pickups.every(({ status }) => status === 8)) order.status = 20
  // What is still missing elsewhere comes next.
  else schedule(world, DELIVERY, () => sendRest(order))
}

// ---- letters ----

const letterTitles = { 1: '提货通知函', 2: '收货确认函' }
/** How an order stands whose letter is to be signed. */
const signedAt = { 1: 12, 2: 20 }
type Letter = keyof typeof letterTitles

const letters = new Map<string, string>()
const letterKey = (order: MallOrder, flag: Letter) => `${order.id} ${flag}`

/** The letter names every place and its goods, as they are now: the same one on every phone. */
export function getLetter(world: World, order: MallOrder, flag: Letter): string {
  const written = letters.get(letterKey(order, flag))
  if (written) return written
  const rows = order.pickups.map((pickup, index) => {
    const { userAddressBook, farmerGoodsOrderDetailId: id, pickupNum, latestPickupDate } = pickup
    const goods = packed(
      order.lines.find((line) => line.farmerGoodsOrderDetailId === id)!,
      pickupNum,
    )
    const when = flag === 1 ? `最晚${latestPickupDate.slice(0, 10)}` : `${dayOfReceipt(pickup).slice(0, 10)}收货`
    return `${index + 1}．${goods}，${userAddressBook}，${when}。`
  })
  const id = storeDocument({
    title: letterTitles[flag],
    signer: buyerOf(world, order),
    paragraphs: [
      flag === 1 ? `本人就农资订单${order.orderNo}申请提货，明细如下：` : `本人已收到农资订单${order.orderNo}的下列货物，数量和包装无误：`,
      ...rows,
    ],
  })
  letters.set(letterKey(order, flag), id)
  return id
}

/** Why a letter that was read can't be signed, or nothing: another phone may have signed it, or changed what it says. */
function refusalOf(order: MallOrder, flag: Letter, id?: string): string | undefined {
  if (order.status > signedAt[flag]) return '该函件已签署，请勿重复签署'
  return !id || order.status < signedAt[flag] || letters.get(letterKey(order, flag)) !== id
    ? '提货明细已变化，请返回刷新，核对后重新签署'
    : undefined
}

/** Where a letter is signed, or why it can't be. */
export function signLetter(world: World, order: MallOrder, flag: Letter): { signUrl?: string; refusal?: string } {
  const id = letters.get(letterKey(order, flag))
  const refusal = refusalOf(order, flag, id)
  const letter = findStoredDocument(id ?? '')
  if (refusal || !letter) return { refusal }
  const signUrl = createSigningAddress(
    world,
    letter.title,
    () => {
      const late = refusalOf(order, flag, id)
      if (late) return late
      if (flag === 2) {
        order.status = 30
        for (const pickup of order.pickups) pickup.latestPickupDate = dayOfReceipt(pickup)
        earnPoints(world, order)
      } else {
        Object.assign(order, { noticeId: id, noticeName: `提货通知函_${order.orderNo}.pdf` })
        sendGoods(world, order)
      }
      return undefined
    },
    letter,
  )
  return { signUrl }
}

// ---- what an old customer has ordered ----

function paid(world: World, lines: [string, number][], status: number, daysAgo = 20): MallOrder {
  const order = createMallOrder(lines, { status }, daysAgo)
  for (const line of order.lines) line.paidAdvanceAmount = mul(line.advancePaymentRatio, line.reserveNum)
  order.contractId = salesContract(world, order, day(-daysAgo))
  if (![2, 4].includes(status)) order.paidFinalPayment = orderAmounts(order).finalPayment
  return order
}

function pickupOf(order: MallOrder, line: number, place: string, fields: Partial<PickupDetail>): PickupDetail {
  const { farmerGoodsOrderDetailId, productName, reserveNum } = order.lines[line]
  return {
    id: newId(),
    // The address has left the book since.
    userAddressBookId: newId(),
    userAddressBook: place,
    farmerGoodsOrderDetailId,
    productName,
    pickupNum: reserveNum,
    latestPickupDate: `${day(20)} 00:00:00`,
    status: '',
    farmerGoodsPickupDeliveryItemList: [],
    ...fields,
  }
}

const sent = (days: number, place: string, deliveryQty: number) => ({
  actualDeliveryTime: `${day(-days)} 10:20:00`,
  deliveryAddressDesc: place,
  deliveryQty,
})

/** The points that a farmer begins with. Goods that haven't been signed for bring none yet. */
const firstPoints = (underWay: MallOrder[]): Required<GrainPoints> => {
  const change = (changeType: number, equityType: number, changePoint: number, changeDesc: string, days: number, more = {}) => ({
    id: newId(),
    changeType,
    equityType,
    changePoint,
    changeDesc,
    changeRefDoc: '',
    entryRegistrationNumber: '',
    changeTime: `${day(-days)} 15:08:00`,
    gmtCreate: '',
    ...more,
  })
  return {
    cerealPointTotal: add(900, ...underWay.map(({ points }) => points)),
    cerealPointEffective: 900,
    cerealPointUsed: 320,
    cerealPointUnused: 580,
    changeList: [
      ...underWay.map(({ points, lines, orderNo }) => change(3, 0, points, `购买${lines[0].productName}`, 6, { changeRefDoc: orderNo })),
      change(1, 1, 200, '售粮溢价使用积分', 30, { entryRegistrationNumber: 'RC20261118042' }),
      change(2, 2, 80, '价格管理服务取消，积分返还', 41),
      change(1, 3, 200, '费用减免使用积分', 58),
      change(3, 0, 900, '购买玉米种、大豆种', 240, { changeRefDoc: 'NZ20260402000112' }),
    ],
  }
}

function oldOrders(world: World): MallOrder[] {
  const village = `${accountOf(world).person.villageName ?? ''}村委会院内`
  const depot = '绥化市北林区粮库南门'
  // The same fertiliser in bags and in big bags.
  const open = paid(
    world,
    [
      ['1004', 60],
      ['1005', 4],
      ['1001', 40],
    ],
    3,
  )
  const toSign = paid(world, [['1002', 20]], 12)
  toSign.pickups = [pickupOf(toSign, 0, village, { pickupNum: 12 })]
  const onItsWay = paid(
    world,
    [
      ['1001', 80],
      ['1004', 100],
    ],
    18,
  )
  for (const order of [open, toSign, onItsWay]) order.points = pointsFor(order)
  onItsWay.pickups = [
    pickupOf(onItsWay, 0, village, { status: 6, farmerGoodsPickupDeliveryItemList: [sent(1, village, 80)] }),
    pickupOf(onItsWay, 1, depot, { status: 4, farmerGoodsPickupDeliveryItemList: [sent(2, depot, 60)] }),
  ]
  const done = paid(world, [['1003', 30]], 30, 215)
  done.pickups = [
    pickupOf(done, 0, village, {
      status: 8,
      latestPickupDate: `${day(-199)} 00:00:00`,
      farmerGoodsPickupDeliveryItemList: [sent(200, village, 30)],
    }),
  ]
  for (const [order, daysAgo] of [[onItsWay, 5] as const, [done, 205] as const]) {
    const id = getLetter(world, order, 1)
    findStoredDocument(id)!.signedOn = day(-daysAgo)
    Object.assign(order, { noticeId: id, noticeName: `提货通知函_${order.orderNo}.pdf` })
  }
  findStoredDocument(getLetter(world, done, 2))!.signedOn = day(-199)
  const advanced = paid(world, [['1003', 16]], 2)
  // It goes on by itself, once there was time to look at it.
  schedule(world, 600, () => sendRest(onItsWay))
  return [
    createMallOrder([['1002', 10]]),
    createMallOrder([['1004', 8]], { status: 6 }, 1),
    open,
    toSign,
    onItsWay,
    advanced,
    done,
    createMallOrder([['1001', 5]], { status: 5 }),
  ]
}

export const emptyPoints = (): Required<GrainPoints> => ({
  cerealPointTotal: 0,
  cerealPointEffective: 0,
  cerealPointUsed: 0,
  cerealPointUnused: 0,
  changeList: [],
})

export const mallOf = perWorld<Mall>((world) => {
  if (!isExistingCustomer(world.phone)) return { orders: [], points: emptyPoints() }
  const orders = oldOrders(world)
  return { orders, points: firstPoints(orders.filter(({ points }) => points)) }
})
