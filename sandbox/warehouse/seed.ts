// What old customers have in store at first: grain in every state that a page can show.
import { accountOf } from '../account'
import { day, earlierToday, timestamp, newId } from '../core'
import type { World } from '../core'
import type { Grain } from '../data/depots'
import { placeOf } from './places'
import { claim, emptyWarehouse, examined, handOver, nextNumber, protocolCode, release, signConfirmation, takeIn, takeOut } from './store'
import type { Protocol, Receipt, TieKind, Warehouse } from './store'
import { plates } from './trucks'

/** Others who keep grain here too: one sells to the customer, one buys from them. */
export const NEIGHBOUR = { name: '绥化市宝山粮食种植专业合作社', idNumber: '91231202MA1C20418X' }
export const BUYER = { name: '绥化市金谷粮食贸易有限公司', idNumber: '91231202MA1C20733X' }

let trucks = 0
const truck = (daysAgo: number) => {
  const number = (trucks += 1)
  return {
    plate: plates[number % plates.length],
    kilograms: 28_060 + ((number * 1_740) % 11_000),
    arrivedAt: daysAgo
      ? `${day(-daysAgo)} ${String(8 + (number % 9)).padStart(2, '0')}:${String(10 + ((number * 7) % 50))}:24`
      : earlierToday(0.9),
  }
}

function agree(
  warehouse: Warehouse,
  owner: string,
  platformId: string,
  grain: Grain,
  planned: number,
  status = 10,
  daysAgo = 75,
): Protocol {
  const protocol = {
    id: newId(),
    code: protocolCode(),
    owner,
    platformId,
    grain,
    planned,
    status,
    // The further it has come today, the earlier it was sent.
    appliedAt: daysAgo ? `${day(-daysAgo)} 10:20:00` : earlierToday(0.9 - status / 10),
    // An agreement runs for a year; a week remains for its signature.
    endsOn: day(365 - daysAgo),
    ...([7, 8].includes(status) && { signBy: day(7 - (daysAgo % 7)) }),
    ...([4, 8, 9, 10, 11, 12].includes(status) && { signedOn: day(2 - daysAgo) }),
  }
  warehouse.protocols.push(protocol)
  return protocol
}

/** Some trucks' grain in one bin, its quality signed the day after. The last truck fills it up to so many tonnes. */
function store(
  warehouse: Warehouse,
  protocol: Protocol,
  place: string,
  count: number,
  daysAgo: number,
  cell: string,
  tonnes?: number,
): Receipt {
  let missing = (tonnes ?? 0) * 1000
  const loads = Array.from({ length: count }, (_, index) => {
    const next = truck(daysAgo)
    if (tonnes && index === count - 1) next.kilograms = missing
    missing -= next.kilograms
    return takeIn(warehouse, protocol, { ...next, place: placeOf(place)!, cell })
  })
  const receipt = warehouse.receipts.find(({ id }) => id === loads[0].receiptId)!
  const signed = daysAgo === 1 ? earlierToday(0.8) : `${day(1 - daysAgo)} 09:15:00`
  const confirmation = examined(warehouse, receipt, 'in', signed.slice(0, 10))
  // In the autumn the first ones were still signed at the depot.
  confirmation.onPaper = daysAgo > 45
  signConfirmation(warehouse, confirmation, signed)
  return receipt
}

const papers: Record<TieKind, string> = { pledge: 'JK', subscription: 'SG', transfer: 'HZ', outbound: 'CK' }

function tie(kind: TieKind, daysAgo: number, ...receipts: Receipt[]): string {
  const number = nextNumber(papers[kind])
  claim(receipts, kind, number, `${day(-daysAgo)} 10:40:00`)
  return number
}

/** Trucks that have left with grain of an order, the last one an hour ago or before. */
function takeAway(warehouse: Warehouse, order: string, daysAgo: number, ...weights: number[]): void {
  weights.forEach((kilograms, index) => {
    const leftAt = [`${day(-daysAgo)} ${14 + index}:32:10`, timestamp(-60 + index)].sort()[0]
    takeOut(warehouse, order, { plate: plates[(index * 2 + daysAgo) % plates.length], kilograms, leftAt })
  })
}

function seedPerson(warehouse: Warehouse, owner: string): void {
  const corn = agree(warehouse, owner, '12', '玉米', 1500)
  const beans = agree(warehouse, owner, '13', '黄大豆', 600, 10, 68)
  const rice = agree(warehouse, owner, '14', '水稻', 500, 10, 61)
  const nearby = agree(warehouse, owner, '11', '玉米', 500, 10, 54)

  const first = store(warehouse, corn, '北林库', 3, 66, '1号仓')
  const second = store(warehouse, corn, '北林库', 2, 62, '1号仓', 60)
  const leaving = store(warehouse, corn, '望奎库', 4, 33, '2号仓')
  const protectedOne = store(warehouse, corn, '北林库', 2, 26, '3号仓', 60)
  const left = store(warehouse, corn, '庆安代储库', 2, 20, '甲字垛')
  const sold = store(warehouse, corn, '望奎库', 1, 12, '5号仓')
  store(warehouse, corn, '北林库', 2, 7, '3号仓')
  store(warehouse, corn, '北林库', 1, 2, '3号仓')
  store(warehouse, corn, '海伦库', 3, 4, '2号仓')
  store(warehouse, nearby, '双城库', 2, 15, '4号仓')
  store(warehouse, nearby, '双城库', 1, 10, '4号仓')
  store(warehouse, nearby, '巴彦库', 2, 5, '2号仓')
  store(warehouse, nearby, '巴彦库', 1, 1, '2号仓')
  tie('subscription', 61, second)
  tie('pledge', 60, first, second)
  tie('subscription', 21, protectedOne)
  tie('transfer', 1, sold)
  const gone = store(warehouse, corn, '明水代储库', 1, 31, '1号仓')
  handOver([gone], tie('transfer', 13, gone), BUYER.idNumber, 'sold', `${day(-13)} 10:40:00`)
  takeAway(warehouse, tie('outbound', 3, leaving), 1, 34_280, 35_140)
  takeAway(warehouse, tie('outbound', 9, left), 5, left.kilograms - 30_120, 30_120)
  examined(warehouse, leaving, 'out', day(-1))

  const pledged = store(warehouse, beans, '讷河库', 2, 38, '6号仓')
  const repaid = store(warehouse, beans, '讷河库', 1, 29, '6号仓')
  tie('pledge', 35, pledged)
  release([repaid], tie('pledge', 27, repaid), earlierToday(0.3))
  // The bank's credit line stands on grain in store.
  claim([repaid, store(warehouse, beans, '讷河库', 1, 17, '6号仓')], 'pledge', nextNumber('SX'), earlierToday(0.5))
  store(warehouse, beans, '依安库', 2, 8, '1号仓')
  for (const [tonnes, daysAgo] of [
    [40, 16],
    [30, 28],
    [60, 1],
  ]) {
    tie('subscription', daysAgo, store(warehouse, beans, '依安库', Math.ceil(tonnes / 36), daysAgo + 2, '3号仓', tonnes))
  }
  const held = store(warehouse, beans, '依安库', 1, 19, '2号仓')
  tie('outbound', 6, held)

  store(warehouse, rice, '富锦库', 2, 22, '9号仓')
  store(warehouse, rice, '桦川库', 1, 6, '3号仓')
  tie('outbound', 0, store(warehouse, rice, '富锦库', 2, 16, '8号仓'))

  tie('pledge', 51, store(warehouse, beans, '讷河库', 1, 54, '7号仓'))

  // One whose quality waits for the signature, one that trucks are still bringing.
  const { receiptId } = takeIn(warehouse, rice, { ...truck(1), place: placeOf('富锦库')!, cell: '10号仓' })
  examined(
    warehouse,
    warehouse.receipts.find(({ id }) => id === receiptId)!,
    'in',
  )
  takeIn(warehouse, corn, { ...truck(0), place: placeOf('北林库')!, cell: '1号仓' })

  ;[0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 11, 12].forEach((status, index) => {
    const [platformId, grain, planned] = (
      [
        ['11', '玉米', 200],
        ['12', '黄大豆', 120],
        ['14', '水稻', 160],
      ] as const
    )[index % 3]
    const daysAgo = [11, 12, 4].includes(status) ? 330 - index : status < 7 ? 0 : index
    agree(warehouse, owner, platformId, grain, planned, status, daysAgo)
  })
}

function seedEnterprise(warehouse: Warehouse, owner: string): void {
  const corn = agree(warehouse, owner, '12', '玉米', 3000)
  const beans = agree(warehouse, owner, '12', '黄大豆', 600, 10, 50)
  agree(warehouse, owner, '11', '玉米', 1500, 7, 3)
  store(warehouse, corn, '兰西代储库', 5, 44, '1号仓')
  tie('subscription', 20, store(warehouse, corn, '北林库', 4, 30, '7号仓', 120))
  tie('pledge', 60, store(warehouse, corn, '青冈代储库', 6, 64, '乙字垛'))
  tie('transfer', 2, store(warehouse, corn, '明水代储库', 3, 14, '2号仓'))
  claim([store(warehouse, beans, '海伦库', 3, 9, '4号仓')], 'pledge', nextNumber('SX'), earlierToday(0.5))
}

export function seed(world: World): Warehouse {
  const warehouse = emptyWarehouse()
  const { person, enterprises } = accountOf(world)
  seedPerson(warehouse, person.idCardNum ?? '')
  for (const { identity, company } of enterprises) {
    if (identity.auditStatus === 2 && identity.status === 1) seedEnterprise(warehouse, company.socialCreditCode ?? '')
  }
  store(warehouse, agree(warehouse, NEIGHBOUR.idNumber, '12', '玉米', 400), '北林库', 2, 24, '2号仓')
  const underWay = warehouse.receipts.flatMap(({ ties }) => ties.filter(({ kind }) => kind === 'outbound').map(({ by }) => by))
  warehouse.firstOrders = [...new Set([...underWay, ...warehouse.departures.map(({ orderNumber }) => orderNumber)])]
  return warehouse
}
