// @vitest-environment node
// An owner of stored grain who does all that the platform offers, in any order.
import { expect, test } from 'vitest'
import { accountOf } from '../account'
import { playPending, worldOf } from '../core'
import { sign } from '../esign'
import { disorder } from './check'
import { warehouseOf } from './index'
import { operations } from './operations'
import { signLoad } from './outbound'
import { loadsOf, receiptsOf, toTonnes, weigh } from './store'
import { lettersFor, letterOf, startSigning } from './transfers'

// A generator of our own, so that a failure comes again.
let state = 7_411
const random = (below: number) => Math.floor(((state = (state * 48_271) % 2_147_483_647) / 2_147_483_647) * below)
const any = <T>(list: T[]): T | undefined => list[random(list.length)]

const world = worldOf('19920000021')
const owner = accountOf(world).person.idCardNum ?? ''
const run = (operation: number, parameters: object = {}) =>
  operations[operation](world, { customerId: owner, licenseNum: owner, consigneeIdentityCardNo: owner, pageSize: 9999, ...parameters }) as never
const signAt = (address?: unknown) => typeof address === 'string' && sign(address.split('=')[1])

interface Row extends Record<string, unknown> {
  appointCode: string
  warehouseOrderConsigneeId: string
  code: string
  status: number
  netweight?: number
  inventoryCount: number
}
const rows = (operation: number, parameters = {}): Row[] => (run(operation, parameters) as { records: Row[] }).records
const bookings = (status: number) => rows(2, { status })

let number = 0
const steps: Record<string, () => unknown> = {
  book() {
    const { code, platformId } = any(warehouseOf(world).protocols.filter((one) => one.owner === owner && one.status === 10))!
    const siteName = { 11: '双城库', 12: '望奎库', 13: '讷河库', 14: '富锦库' }[platformId]
    run(1, { protocolCode: code, siteName, deliveryQuantity: 20 + random(60) + 0.125, deliveryDate: '2027-01-01' })
  },
  cancel: () => run(4, { appointCode: any(bookings(1 + random(2)))?.appointCode }),
  name() {
    const contact = { name: '李建国', phone: `139${String((number += 1)).padStart(8, '0')}`, licenseNum: String(number) }
    run(5, { appointCode: any(bookings(2))?.appointCode, contactsInformationReqs: [contact] })
  },
  confirm: () => signAt(run(14, { code: any(run(7) as Row[])?.code })),
  sell() {
    const letter = letterOf(world, any(lettersFor(world, owner, [5, 7, 9], []))?.id, owner)
    if (letter) signAt(startSigning(world, letter).address)
  },
  fetch() {
    const order = any(rows(15, { status: '' }))
    const carNumber = `黑A${10_000 + (number += 1)}`
    run(18, { ...order, driver: '王', carType: '1', carNumber, predictStartDate: '2027-01-01', predictEndDate: '2027-01-02' })
  },
  accept() {
    const trucks = run(17, { ...any(rows(15, { status: '' })), inHouseStatus: '' }) as { outboundConfirmOrderList: { checkWeighingCode: string }[] }[]
    signLoad(world, any(trucks.flatMap(({ outboundConfirmOrderList }) => outboundConfirmOrderList))?.checkWeighingCode ?? '')
  },
  wait: () => playPending(world, Infinity),
}

/** Every page tells the same of the same grain. */
function contradictions(): string[] {
  const warehouse = warehouseOf(world)
  const stock = weigh((run(11) as Row[]).map(({ inventoryCount }) => ({ kilograms: Math.round(inventoryCount * 1000) })))
  const held = weigh(receiptsOf(warehouse, owner))
  const wrong = stock === held ? [] : [`the stock is ${stock} kg, the receipts hold ${held}`]
  for (const { appointCode, actualQuantity } of [2, 3].flatMap(bookings)) {
    const came = weigh(warehouse.loads.filter(({ bookingCode }) => bookingCode === appointCode))
    if (toTonnes(came) !== actualQuantity) wrong.push(`${appointCode} brought ${came} kg, not ${actualQuantity} t`)
  }
  for (const receipt of warehouse.receipts.filter((one) => one.state === 'storing')) {
    if (!loadsOf(warehouse, receipt).length) wrong.push(`${receipt.id} has no truck`)
  }
  return [...wrong, ...disorder(warehouse)]
}

test('whatever an owner does, in whatever order, the grain stays the same on every page', () => {
  for (let count = 0; count < 600; count += 1) {
    const name = any(Object.keys(steps))!
    steps[name]()
    const wrong = contradictions()
    if (wrong.length) throw new Error(`after "${name}", step ${count}: ${wrong.join('; ')}`)
  }
  // All of it has happened, not only been refused.
  expect(rows(15, { status: 2 }).length).toBeGreaterThan(1)
  expect(bookings(3).length).toBeGreaterThan(5)
  expect(lettersFor(world, owner, [9], []).length).toBeGreaterThan(2)
})
