// Grain that leaves: outbound orders, the trucks that fetch it, and what the consignee signs for each load.
import type { Consignee, NewDriver, OutboundDriver, OutboundOrder, OutboundSummary, OutboundWeighing } from '@/api/dopraOutbound'
import { accountOf, findOwner } from '../account'
import { day, schedule, timestamp, newId, perWorldFromSignIn } from '../core'
import type { World } from '../core'
import { storeDocument } from '../pages/documents'
import { warehouseOf } from './index'
import { claim, heldBy, isTied, release, takeOut, toTonnes, weigh } from './store'
import type { Receipt } from './store'
import { driverOf } from './trucks'

const states = { 未入场: 3, 已入场: 1, 已离场: 2, 已作废: 4 }

interface Fetcher {
  id: string
  driver: string
  carType: string
  plate: string
  from: string
  to: string
  state: keyof typeof states
  /** Signs in the app, not on paper. */
  online: boolean
  containers: Pick<NewDriver, 'containerNo' | 'sealNo' | 'containerNo2' | 'sealNo2'>
  weighings: Weighing[]
}

interface Weighing extends Required<Omit<OutboundWeighing, 'weighingPdfOssId'>> {
  fileId?: string
}

export interface OutboundOrderRecord {
  id: string
  number: string
  owner: string
  /** What it was made for, all in one place. */
  receipts: Receipt[]
  kilograms: number
  /** 0 waits, 1 is leaving, 2 done, 6 paused. */
  status: 0 | 1 | 2 | 6
  date: string
  inContainers: boolean
  fetchers: Fetcher[]
}

/** The platform's own keys. */
export const vehicleTypes = [
  { key: '1', value: '板车' },
  { key: '2', value: '自卸车' },
  { key: '3', value: '高栏车' },
  { key: '4', value: '火车' },
  { key: '5', value: '集装箱车' },
  { key: '16', value: '船舶' },
]

const TARE = 14_800
const LOAD = 33_500

const scaled = (checkWeighingCode: string, netWeight: number, signStatus: number): Weighing => ({
  tare: TARE,
  grossWeight: TARE + netWeight,
  netWeight,
  signStatus,
  checkWeighingCode,
})

const fetcher = (driver: string, plate: string, state: Fetcher['state'], fields: Partial<Fetcher> = {}): Fetcher => ({
  id: newId(),
  driver,
  carType: '1',
  plate,
  from: day(),
  to: day(2),
  state,
  online: true,
  containers: {},
  weighings: [],
  ...fields,
})

let sheets = 0
const sheetNumber = () => `JJ${day().replaceAll('-', '')}${String((sheets += 1)).padStart(4, '0')}`

/** The orders behind what old customers' receipts are tied by at first, or have left with. */
function seed(world: World): OutboundOrderRecord[] {
  const warehouse = warehouseOf(world)
  const owner = accountOf(world).person.idCardNum ?? ''
  const own = warehouse.receipts.filter((receipt) => receipt.owner === owner)
  return [...warehouse.firstOrders]
    .sort()
    .reverse()
    .map((number) => {
      const left = warehouse.departures.filter(({ orderNumber }) => orderNumber === number)
      const receipts = own.filter(({ id, ties }) => ties.some(({ by }) => by === number) || left.some(({ receiptId }) => receiptId === id))
      const held = weigh(heldBy(warehouse, number))
      const isDone = !held
      const isLeaving = left.length > 0 && held > 0
      const inContainers = receipts.some(({ place }) => place.name === '富锦库')
      // The last load of an order that is under way waits for its signature.
      const fetchers = left.map(({ plate, kilograms, leftAt }, index) => {
        const isLast = isLeaving && index === left.length - 1
        const days = { from: leftAt.slice(0, 10), to: leftAt.slice(0, 10) }
        return fetcher(driverOf(plate), plate, isLast ? '已入场' : '已离场', {
          ...days,
          weighings: [scaled(sheetNumber(), kilograms, isLast ? 1 : 2)],
        })
      })
      const [expected, cancelled] = ['黑M6A902', '黑M1C377']
      if (isLeaving)
        fetchers.push(fetcher(driverOf(expected), expected, '未入场'), fetcher(driverOf(cancelled), cancelled, '已作废', { online: false }))
      const order: OutboundOrderRecord = {
        id: newId(),
        number,
        owner,
        receipts,
        kilograms: held + weigh(left),
        status: isDone ? 2 : isLeaving ? 1 : inContainers ? 0 : 6,
        date: left[0]?.leftAt.slice(0, 10) ?? day(1),
        inContainers,
        fetchers,
      }
      for (const one of fetchers) if (one.state === '未入场') schedule(world, 300, () => load(world, order, one))
      if (order.status === 6) schedule(world, 600, () => (order.status = 0))
      return order
    })
}

export const ordersOf = perWorldFromSignIn((world) => seed(world))

/**
 * Orders for receipts that a number has claimed for the way out: one for each depot, as a truck goes to one. The owner sends
 * trucks for them, as a person also where the grain is an enterprise's.
 */
export function orderOut(world: World, number: string): OutboundOrderRecord[] {
  const held = heldBy(warehouseOf(world), number).filter((receipt) => isTied(receipt, 'outbound'))
  const orders = [...new Set(held.map(({ place }) => place))].map((place, index): OutboundOrderRecord => {
    const receipts = held.filter((receipt) => receipt.place === place)
    const own = index ? `${number}-${index + 1}` : number
    release(receipts, number)
    claim(receipts, 'outbound', own)
    return {
      id: newId(),
      number: own,
      owner: accountOf(world).person.idCardNum ?? '',
      receipts,
      kilograms: weigh(receipts),
      status: 0,
      date: day(1),
      inContainers: false,
      fetchers: [],
    }
  })
  ordersOf(world).unshift(...orders)
  return orders
}

export const orderOf = (world: World, id: unknown) => ordersOf(world).find((order) => order.id === String(id))

// ---- what is read ----

const loadsOf = ({ fetchers }: OutboundOrderRecord) => fetchers.flatMap(({ weighings }) => weighings)
const net = (weighings: Weighing[]) => weighings.reduce((sum, { netWeight }) => sum + netWeight, 0)

export function orderRow(world: World, order: OutboundOrderRecord): OutboundOrder {
  const loads = loadsOf(order)
  return {
    status: order.status,
    siteName: order.receipts[0]?.place.name,
    customerName: findOwner(world, order.receipts[0]?.owner).name,
    planQuantity: order.kilograms,
    shouldQuantity: order.kilograms,
    realQuantity: net(loads),
    unsignedQuantity: net(loads.filter(({ signStatus }) => signStatus !== 2)),
    commandId: order.number,
    warehouseOrderConsigneeId: order.id,
  }
}

export function orderSummary(world: World, order: OutboundOrderRecord): OutboundSummary {
  const { person, enterprises } = accountOf(world)
  const consignees: Consignee[] = [{ consigneePhone: world.phone, consigneeInfoId: person.userId, name: person.realName }]
  const [office] = enterprises.filter(({ identity }) => identity.account !== world.phone)
  if (office) consignees.push({ phone: office.identity.account, id: office.identity.customerId, name: office.contact.name })
  return {
    ...orderRow(world, order),
    siteId: order.receipts[0]?.place.id,
    productCategoriesName: order.receipts[0]?.grain,
    warehouseDate: order.date,
    outboundContainer: order.inContainers ? 1 : 0,
    consigneeDTOList: consignees,
  }
}

export const driverRows = (order: OutboundOrderRecord, state = ''): OutboundDriver[] =>
  order.fetchers
    .filter((one) => !state || one.state === state)
    .map(({ id, driver, carType, plate, from, to, state, online, containers, weighings }) => ({
      id,
      driver,
      carType,
      carNumber: plate,
      predictStartDate: `${from} 00:00:00`,
      predictEndDate: `${to} 23:59:59`,
      inHouseStatus: state,
      status: states[state],
      warehouseOrderConsigneeId: order.id,
      commandId: order.number,
      outboundConfirmMethod: online ? 1 : 0,
      outboundContainer: order.inContainers ? 1 : 0,
      ...containers,
      outboundConfirmOrderList: weighings,
    }))

/** A load on the scale, by the number of its sheet. */
function loadOf(world: World, sheet: unknown) {
  for (const order of ordersOf(world)) {
    for (const fetcher of order.fetchers) {
      const weighing = fetcher.weighings.find(({ checkWeighingCode }) => checkWeighingCode === sheet)
      if (weighing) return { order, fetcher, weighing }
    }
  }
  return undefined
}
export const isToSign = (world: World, sheet: unknown) => loadOf(world, sheet)?.weighing.signStatus === 1

/** The weighing sheet as a stored file, made when it is first asked for. */
export function sheetFile(world: World, sheet: unknown): string | undefined {
  const found = loadOf(world, sheet)
  if (!found) return undefined
  const { order, fetcher, weighing } = found
  const { grossWeight, tare, netWeight } = weighing
  const [{ place, grain }] = order.receipts
  return (weighing.fileId ??= storeDocument({
    title: '检斤单',
    signer: accountOf(world).person.realName ?? '',
    paragraphs: [
      `检斤单号：${weighing.checkWeighingCode}`,
      `出库单号：${order.number}`,
      `库点：${place.name}　品种：${grain}`,
      `车牌号：${fetcher.plate}　司机：${fetcher.driver}`,
      `毛重：${grossWeight}千克　皮重：${tare}千克`,
      `净重：${netWeight}千克（${toTonnes(netWeight)}吨）`,
    ],
  }))
}

// ---- what is done ----

/** A load that is signed for on paper is signed at the scale. */
const signOnPaper = (world: World, fetcher: Fetcher) =>
  schedule(world, 20, () => fetcher.online || signLoad(world, fetcher.weighings[0].checkWeighingCode))

/** The truck comes, is loaded with what is left, and waits on the scale for the consignee. */
function load(world: World, order: OutboundOrderRecord, fetcher: Fetcher): void {
  if (!order.fetchers.includes(fetcher) || fetcher.state !== '未入场') return
  const warehouse = warehouseOf(world)
  const kilograms = Math.min(LOAD, weigh(heldBy(warehouse, order.number)))
  if (!takeOut(warehouse, order.number, { plate: fetcher.plate, kilograms, leftAt: timestamp() })) {
    fetcher.state = '已作废'
    return
  }
  order.status = 1
  fetcher.state = '已入场'
  fetcher.weighings.push(scaled(sheetNumber(), kilograms, 1))
  if (!fetcher.online) signOnPaper(world, fetcher)
}

export function addFetcher(world: World, order: OutboundOrderRecord, body: NewDriver): string | undefined {
  if (order.status === 2 || order.status === 6) return '当前出库单状态不能新增司机'
  const isThere = order.fetchers.some(({ plate, state }) => plate === body.carNumber && state !== '已离场' && state !== '已作废')
  if (isThere) return `车牌号${body.carNumber}已预约`
  const { containerNo, sealNo, containerNo2, sealNo2 } = body
  const added = fetcher(body.driver, body.carNumber, '未入场', {
    carType: body.carType,
    from: body.predictStartDate.slice(0, 10),
    to: body.predictEndDate.slice(0, 10),
    containers: { containerNo, sealNo, containerNo2, sealNo2 },
  })
  order.fetchers.unshift(added)
  schedule(world, 20, () => load(world, order, added))
  return undefined
}

export function removeFetcher(order: OutboundOrderRecord, id: unknown): string | undefined {
  const place = order.fetchers.findIndex((one) => one.id === id)
  if (place < 0) return '该司机已删除，请刷新'
  if (order.fetchers[place].state !== '未入场') return '车辆已入场，不能删除'
  order.fetchers.splice(place, 1)
  return undefined
}

export function switchMethod(world: World, order: OutboundOrderRecord, id: unknown, online: boolean): string | undefined {
  const one = order.fetchers.find((fetcher) => fetcher.id === id)
  if (!one?.weighings.length || one.weighings.some(({ signStatus }) => signStatus === 2)) return '当前状态不能切换签字方式'
  one.online = online
  if (!online) signOnPaper(world, one)
  return undefined
}

/** With its load signed for, the truck leaves; the last one ends the order. */
export function signLoad(world: World, code: string): string | undefined {
  const found = loadOf(world, code)
  if (!found || found.weighing.signStatus === 2) return '该车粮食已确认，请刷新后查看'
  const { order, fetcher, weighing } = found
  weighing.signStatus = 2
  fetcher.state = '已离场'
  const warehouse = warehouseOf(world)
  if (weigh(heldBy(warehouse, order.number)) || loadsOf(order).some(({ signStatus }) => signStatus !== 2)) return undefined
  release(order.receipts, order.number)
  order.status = 2
  return undefined
}
