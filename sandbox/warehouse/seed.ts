// What old customers have in store at first: grain in every state that a page can show.
import { accountOf } from '../account'
import { day, moment, newId } from '../core'
import type { World } from '../core'
import type { Grain } from '../data/depots'
import { placeOf } from './places'
import { claim, emptyWarehouse, examined, nextNumber, protocolCode, signConfirmation, takeIn, takeOut } from './store'
import type { Protocol, Receipt, TieKind, Warehouse } from './store'

const plates = ['黑M2G518', '黑M7K306', '黑B5D927', '黑A8R164', '黑D3F752', '黑M9C481']

let trucks = 0
const truck = (daysAgo: number) => {
  const number = (trucks += 1)
  return {
    plate: plates[number % plates.length],
    kilograms: 28_060 + ((number * 1_740) % 11_000),
    arrivedAt: [`${day(-daysAgo)} ${String(8 + (number % 9)).padStart(2, '0')}:${String(10 + ((number * 7) % 50))}:24`, moment(-40)].sort()[0],
  }
}

function agree(warehouse: Warehouse, owner: string, platformId: string, grain: Grain, planned: number, status = 10, daysAgo = 75): Protocol {
  const protocol = {
    id: newId(),
    code: protocolCode(),
    owner,
    platformId,
    grain,
    planned,
    status,
    appliedAt: `${day(-daysAgo)} 10:20:00`,
    ...([4, 8, 9, 10, 11, 12].includes(status) && { signedOn: day(2 - daysAgo) }),
  }
  warehouse.protocols.push(protocol)
  return protocol
}

/** Some trucks' grain in one bin, its quality signed the day after. */
function store(warehouse: Warehouse, protocol: Protocol, place: string, count: number, daysAgo: number, cell: string): Receipt {
  const loads = Array.from({ length: count }, () => takeIn(warehouse, protocol, { ...truck(daysAgo), place: placeOf(place)!, cell }))
  const receipt = warehouse.receipts.find(({ id }) => id === loads[0].receiptId)!
  const signed = daysAgo > 0 ? `${day(1 - daysAgo)} 09:15:00` : moment(-30)
  signConfirmation(warehouse, examined(warehouse, receipt, 'in', signed.slice(0, 10)), [signed, moment(-30)].sort()[0])
  return receipt
}

const papers: Record<TieKind, string> = { pledge: 'JK', subscription: 'SG', transfer: 'HZ', outbound: 'CK' }
const tie = (kind: TieKind, ...receipts: Receipt[]) => {
  const number = nextNumber(papers[kind])
  claim(receipts, kind, number)
  return number
}

function seedPerson(warehouse: Warehouse, owner: string): void {
  const corn = agree(warehouse, owner, '12', '玉米', 900)
  const beans = agree(warehouse, owner, '13', '黄大豆', 400, 10, 68)
  const rice = agree(warehouse, owner, '14', '水稻', 300, 10, 61)
  const nearby = agree(warehouse, owner, '11', '玉米', 500, 10, 54)

  const [first, second, third, fourth, fifth, sixth] = [
    store(warehouse, corn, '北林库', 3, 48, '1号仓'),
    store(warehouse, corn, '北林库', 2, 41, '1号仓'),
    store(warehouse, corn, '北林库', 2, 26, '3号仓'),
    store(warehouse, corn, '望奎库', 4, 33, '2号仓'),
    store(warehouse, corn, '望奎库', 1, 12, '5号仓'),
    store(warehouse, corn, '庆安代储库', 2, 20, '甲字垛'),
  ]
  store(warehouse, corn, '北林库', 1, 2, '3号仓')
  store(warehouse, nearby, '双城库', 2, 15, '4号仓')
  store(warehouse, nearby, '巴彦库', 1, 1, '2号仓')
  tie('pledge', first, second)
  tie('subscription', second)
  tie('subscription', third)
  tie('transfer', fifth)
  const leaving = tie('outbound', fourth)
  takeOut(warehouse, leaving, { plate: plates[2], kilograms: 34_280, leftAt: moment(-60 * 24) })
  takeOut(warehouse, tie('outbound', sixth), { plate: plates[4], kilograms: sixth.kilograms, leftAt: `${day(-5)} 14:32:10` })
  examined(warehouse, fourth, 'out', day(-1))

  const pledged = store(warehouse, beans, '讷河库', 2, 38, '6号仓')
  tie('pledge', pledged)
  store(warehouse, beans, '讷河库', 1, 17, '6号仓')
  store(warehouse, beans, '依安库', 2, 8, '1号仓')
  store(warehouse, rice, '富锦库', 2, 22, '9号仓')
  store(warehouse, rice, '桦川库', 1, 6, '3号仓')

  // One whose quality waits for the signature, one that trucks are still bringing.
  const { receiptId } = takeIn(warehouse, rice, { ...truck(1), place: placeOf('富锦库')!, cell: '10号仓' })
  examined(warehouse, warehouse.receipts.find(({ id }) => id === receiptId)!, 'in')
  takeIn(warehouse, corn, { ...truck(0), place: placeOf('北林库')!, cell: '3号仓' })

  ;[0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 11, 12].forEach((status, index) => {
    const [platformId, grain, planned] = ([['11', '玉米', 200], ['12', '黄大豆', 120], ['14', '水稻', 160]] as const)[index % 3]
    agree(warehouse, owner, platformId, grain, planned, status, [11, 12, 4].includes(status) ? 330 - index : index)
  })
}

function seedEnterprise(warehouse: Warehouse, owner: string): void {
  const corn = agree(warehouse, owner, '12', '玉米', 3000)
  const beans = agree(warehouse, owner, '12', '黄大豆', 600, 10, 50)
  agree(warehouse, owner, '11', '玉米', 1500, 7, 3)
  store(warehouse, corn, '兰西代储库', 5, 44, '1号仓')
  store(warehouse, corn, '北林库', 4, 30, '7号仓')
  tie('pledge', store(warehouse, corn, '青冈代储库', 6, 36, '乙字垛'))
  tie('transfer', store(warehouse, corn, '明水代储库', 3, 14, '2号仓'))
  store(warehouse, beans, '海伦库', 3, 9, '4号仓')
}

export function seed(world: World): Warehouse {
  const warehouse = emptyWarehouse()
  const { person, enterprises } = accountOf(world)
  seedPerson(warehouse, person.idCardNum ?? '')
  for (const { identity, company } of enterprises) {
    if (identity.auditStatus === 2 && identity.status === 1) seedEnterprise(warehouse, company.socialCreditCode ?? '')
  }
  return warehouse
}
