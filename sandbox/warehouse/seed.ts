// Sample data of existing customers: stored grain in every state that a page can show.
import { getAccount } from '../account'
import { getDateFromToday, interpolateToday, getTimestamp, createId } from '../core'
import type { User } from '../core'
import type { Grain } from '../data/depots'
import { findSite } from './sites'
import {
  reserveReceipts,
  createEmptyWarehouse,
  createConfirmation,
  transferOwnership,
  createDocumentNumber,
  createAgreementCode,
  releaseReceipts,
  signConfirmation,
  receiveTruck,
  dispatchTruck,
} from './store'
import type { StorageAgreement, Receipt, ReservationKind, Warehouse } from './store'
import { plates } from './trucks'

/** Other owners of stored grain. The neighbour sells grain to the customer, the buyer buys grain from the customer. */
export const NEIGHBOUR = { name: '绥化市宝山粮食种植专业合作社', idNumber: '91231202MA1C20418X' }
/**
 * Ownership in the sample data goes by `idNumber`; the names play no part in it here.
 */
export const BUYER = { name: '绥化市金谷粮食贸易有限公司', idNumber: '91231202MA1C20733X' }

/**
 * Shared by all users in the process, so a second sample warehouse continues the count and gets
 * other plates and weights.
 */
let truckCount = 0
const createTruck = (daysAgo: number) => {
  const number = (truckCount += 1)
  // Truck 1 weighs 28,060 + 1,740 = 29,800 kg and arrives at 09:17:24. Weights stay below 39,060
  // kg, and minutes run from 10 to 59, so only the hour needs padding. For today a fixed clock
  // time could still lie ahead, so `interpolateToday` supplies it.
  return {
    plate: plates[number % plates.length],
    kilograms: 28_060 + ((number * 1_740) % 11_000),
    arrivedAt: daysAgo
      ? `${getDateFromToday(-daysAgo)} ${String(8 + (number % 9)).padStart(2, '0')}:${String(10 + ((number * 7) % 50))}:24`
      : interpolateToday(0.9),
  }
}

function addAgreement(
  warehouse: Warehouse,
  ownerId: string,
  platformId: string,
  grain: Grain,
  plannedTonnes: number,
  status = 10,
  daysAgo = 75,
): StorageAgreement {
  // With the default 75 days, the agreement was signed 73 days ago and ends in 290 days. The
  // signing deadline is 1 to 7 days ahead whatever the age: 3 days ago gives 4 days from now. For
  // other statuses the two optional fields are absent, not undefined.
  const agreement = {
    id: createId(),
    code: createAgreementCode(),
    ownerId,
    platformId,
    grain,
    plannedTonnes,
    status,
    // The higher the status of an application from today, the earlier it was sent.
    appliedAt: daysAgo ? `${getDateFromToday(-daysAgo)} 10:20:00` : interpolateToday(0.9 - status / 10),
    // An agreement runs for a year, and must be signed within a week.
    endsOn: getDateFromToday(365 - daysAgo),
    ...([7, 8].includes(status) && { signDeadline: getDateFromToday(7 - (daysAgo % 7)) }),
    ...([4, 8, 9, 10, 11, 12].includes(status) && { signedOn: getDateFromToday(2 - daysAgo) }),
  }
  warehouse.agreements.push(agreement)
  return agreement
}

/**
 * Stores the loads of `count` trucks in one bin, and signs their quality confirmation the next day. `tonnes`: total weight, if it must be
 * exact.
 */
function storeLoads(
  warehouse: Warehouse,
  agreement: StorageAgreement,
  siteName: string,
  count: number,
  daysAgo: number,
  bin: string,
  tonnes?: number,
): Receipt {
  // The last truck carries whatever the others leave of `tonnes`. For 60 tonnes, a first load of
  // 31,540 kg leaves 28,460 kg. The total must exceed the weight of the other loads, or the last
  // one would be zero or negative. Without `tonnes` this value has no effect.
  let remainingKilograms = (tonnes ?? 0) * 1000
  const loads = Array.from({ length: count }, (_, index) => {
    const nextTruck = createTruck(daysAgo)
    if (tonnes && index === count - 1) nextTruck.kilograms = remainingKilograms
    remainingKilograms -= nextTruck.kilograms
    return receiveTruck(warehouse, agreement, { ...nextTruck, site: findSite(siteName)!, bin })
  })
  // Uses the receipt of the first load for all of them, so `count` must be at least 1.
  const receipt = warehouse.receipts.find(({ id }) => id === loads[0].receiptId)!
  // For grain from yesterday, the next day is today and 09:15 may not have come yet. `daysAgo`
  // must be at least 1, because 0 would sign tomorrow.
  const signedAt = daysAgo === 1 ? interpolateToday(0.8) : `${getDateFromToday(1 - daysAgo)} 09:15:00`
  const confirmation = createConfirmation(warehouse, receipt, 'in', signedAt.slice(0, 10))
  // Older confirmations were signed on paper.
  confirmation.isSignedOnPaper = daysAgo > 45
  signConfirmation(warehouse, confirmation, signedAt)
  return receipt
}

/**
 * The type requires a prefix for each kind of reservation. Sample credit lines don't use this
 * table: they reserve as 'pledge' with a number of their own.
 */
const documentPrefixes: Record<ReservationKind, string> = { pledge: 'JK', subscription: 'SG', transfer: 'HZ', outbound: 'CK' }

/** Reserves warehouse receipts for a new loan, price protection, transfer letter or outbound order. Returns its number. */
function reserveForNewDocument(kind: ReservationKind, daysAgo: number, ...receipts: Receipt[]): string {
  // All receipts passed in one call share this number, so they belong to the same document.
  const number = createDocumentNumber(documentPrefixes[kind])
  reserveReceipts(receipts, kind, number, `${getDateFromToday(-daysAgo)} 10:40:00`)
  return number
}

/** Dispatches a truck for each weight in kilograms. The last truck left about an hour ago or earlier. */
function dispatchTrucks(warehouse: Warehouse, order: string, daysAgo: number, ...weights: number[]): void {
  weights.forEach((kilograms, index) => {
    // Sorting as text puts the earlier time first, which needs both in the same year-first,
    // zero-padded format. The second value matters when the planned afternoon time is less than
    // about an hour past or still ahead.
    const leftAt = [`${getDateFromToday(-daysAgo)} ${14 + index}:32:10`, getTimestamp(-60 + index)].sort()[0]
    dispatchTruck(warehouse, order, { plate: plates[(index * 2 + daysAgo) % plates.length], kilograms, leftAt })
  })
}

/**
 * The order of calls matters: loads are stored before they are reserved, and an outbound order
 * gets its number before trucks leave under it. Because weights come from the shared truck
 * counter, an extra `storeLoads` call also changes the weights of later trucks.
 */
function addPersonSamples(warehouse: Warehouse, ownerId: string): void {
  const corn = addAgreement(warehouse, ownerId, '12', '玉米', 1500)
  const soy = addAgreement(warehouse, ownerId, '13', '黄大豆', 600, 10, 68)
  const rice = addAgreement(warehouse, ownerId, '14', '水稻', 500, 10, 61)
  const nearby = addAgreement(warehouse, ownerId, '11', '玉米', 500, 10, 54)

  const pledgedCorn = storeLoads(warehouse, corn, '北林库', 3, 66, '1号仓')
  const pledgedAndProtectedCorn = storeLoads(warehouse, corn, '北林库', 2, 62, '1号仓', 60)
  const partlyDispatched = storeLoads(warehouse, corn, '望奎库', 4, 33, '2号仓')
  const protectedReceipt = storeLoads(warehouse, corn, '北林库', 2, 26, '3号仓', 60)
  const emptied = storeLoads(warehouse, corn, '庆安代储库', 2, 20, '甲字垛')
  const receiptBeingSold = storeLoads(warehouse, corn, '望奎库', 1, 12, '5号仓')
  storeLoads(warehouse, corn, '北林库', 2, 7, '3号仓')
  storeLoads(warehouse, corn, '北林库', 1, 2, '3号仓')
  storeLoads(warehouse, corn, '海伦库', 3, 4, '2号仓')
  storeLoads(warehouse, nearby, '双城库', 2, 15, '4号仓')
  storeLoads(warehouse, nearby, '双城库', 1, 10, '4号仓')
  storeLoads(warehouse, nearby, '巴彦库', 2, 5, '2号仓')
  storeLoads(warehouse, nearby, '巴彦库', 1, 1, '2号仓')
  // This receipt gets price protection one day and a pledge the next, so it shows both
  // reservations together. The pledge covers two receipts under one number.
  reserveForNewDocument('subscription', 61, pledgedAndProtectedCorn)
  reserveForNewDocument('pledge', 60, pledgedCorn, pledgedAndProtectedCorn)
  reserveForNewDocument('subscription', 21, protectedReceipt)
  reserveForNewDocument('transfer', 1, receiptBeingSold)
  const soldReceipt = storeLoads(warehouse, corn, '明水代储库', 1, 31, '1号仓')
  // The reservation runs first, as an argument, and supplies the number of the transfer. Both
  // carry the same time.
  transferOwnership(
    [soldReceipt],
    reserveForNewDocument('transfer', 13, soldReceipt),
    BUYER.idNumber,
    'sold',
    `${getDateFromToday(-13)} 10:40:00`,
  )
  // The two trucks take 69,420 kg. Four loads weigh at least 112,240 kg, so part of the grain
  // stays in store.
  dispatchTrucks(warehouse, reserveForNewDocument('outbound', 3, partlyDispatched), 1, 34_280, 35_140)
  // The two weights add up to the whole receipt, so nothing is left. Two loads weigh at least
  // 56,120 kg, which keeps the first weight positive.
  dispatchTrucks(warehouse, reserveForNewDocument('outbound', 9, emptied), 5, emptied.kilograms - 30_120, 30_120)
  // Stays unsigned, unlike the confirmations that `storeLoads` creates.
  createConfirmation(warehouse, partlyDispatched, 'out', getDateFromToday(-1))

  const pledgedReceipt = storeLoads(warehouse, soy, '讷河库', 2, 38, '6号仓')
  const releasedReceipt = storeLoads(warehouse, soy, '讷河库', 1, 29, '6号仓')
  reserveForNewDocument('pledge', 35, pledgedReceipt)
  // Pledged 27 days ago and released today. The release must come before the next call, which
  // reserves the same receipt again.
  releaseReceipts([releasedReceipt], reserveForNewDocument('pledge', 27, releasedReceipt), interpolateToday(0.3))
  // These two receipts secure the sample credit line. Its number starts with SX.
  reserveReceipts(
    [releasedReceipt, storeLoads(warehouse, soy, '讷河库', 1, 17, '6号仓')],
    'pledge',
    createDocumentNumber('SX'),
    interpolateToday(0.5),
  )
  storeLoads(warehouse, soy, '依安库', 2, 8, '1号仓')
  for (const [tonnes, daysAgo] of [
    [40, 16],
    [30, 28],
    [60, 1],
  ]) {
    // Dividing by 36 gives two trucks for 40 or 60 tonnes and one for 30. A first load is under
    // 39,060 kg, so even 40 tonnes leaves something for the second truck. The grain is stored two
    // days before its reservation.
    reserveForNewDocument(
      'subscription',
      daysAgo,
      storeLoads(warehouse, soy, '依安库', Math.ceil(tonnes / 36), daysAgo + 2, '3号仓', tonnes),
    )
  }
  const waitingReceipt = storeLoads(warehouse, soy, '依安库', 1, 19, '2号仓')
  // No truck is dispatched for this order, so it is still waiting.
  reserveForNewDocument('outbound', 6, waitingReceipt)

  storeLoads(warehouse, rice, '富锦库', 2, 22, '9号仓')
  storeLoads(warehouse, rice, '桦川库', 1, 6, '3号仓')
  reserveForNewDocument('outbound', 0, storeLoads(warehouse, rice, '富锦库', 2, 16, '8号仓'))

  reserveForNewDocument('pledge', 51, storeLoads(warehouse, soy, '讷河库', 1, 54, '7号仓'))

  // One receipt with a quality confirmation to be signed, and one that trucks are still filling.
  const { receiptId } = receiveTruck(warehouse, rice, { ...createTruck(1), site: findSite('富锦库')!, bin: '10号仓' })
  createConfirmation(
    warehouse,
    warehouse.receipts.find(({ id }) => id === receiptId)!,
    'in',
  )
  receiveTruck(warehouse, corn, { ...createTruck(0), site: findSite('北林库')!, bin: '1号仓' })

  ;[0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 11, 12].forEach((status, index) => {
    const [platformId, grain, plannedTonnes] = (
      [
        ['11', '玉米', 200],
        ['12', '黄大豆', 120],
        ['14', '水稻', 160],
      ] as const
    )[index % 3]
    // Statuses 4, 11 and 12 get agreements 319 to 326 days old, which end in 39 to 46 days. This
    // test must come before `status < 7`: with 0 days, status 4 would have a signing date two days
    // ahead.
    const daysAgo = [11, 12, 4].includes(status) ? 330 - index : status < 7 ? 0 : index
    addAgreement(warehouse, ownerId, platformId, grain, plannedTonnes, status, daysAgo)
  })
}

function addCompanySamples(warehouse: Warehouse, ownerId: string): void {
  const corn = addAgreement(warehouse, ownerId, '12', '玉米', 3000)
  const beans = addAgreement(warehouse, ownerId, '12', '黄大豆', 600, 10, 50)
  // Status 7 has a deadline but no signing date. Sent 3 days ago, it can be signed for 4 more
  // days.
  addAgreement(warehouse, ownerId, '11', '玉米', 1500, 7, 3)
  storeLoads(warehouse, corn, '兰西代储库', 5, 44, '1号仓')
  // Three loads weigh less than 117,180 kg together, so the fourth truck still has a positive
  // weight within the 120 tonnes.
  reserveForNewDocument('subscription', 20, storeLoads(warehouse, corn, '北林库', 4, 30, '7号仓', 120))
  reserveForNewDocument('pledge', 60, storeLoads(warehouse, corn, '青冈代储库', 6, 64, '乙字垛'))
  reserveForNewDocument('transfer', 2, storeLoads(warehouse, corn, '明水代储库', 3, 14, '2号仓'))
  reserveReceipts([storeLoads(warehouse, beans, '海伦库', 3, 9, '4号仓')], 'pledge', createDocumentNumber('SX'), interpolateToday(0.5))
}

export function createSampleWarehouse(user: User): Warehouse {
  const warehouse = createEmptyWarehouse()
  const { person, enterprises } = getAccount(user)
  addPersonSamples(warehouse, person.idCardNum ?? '')
  // Enterprises that don't meet both status conditions get no stored grain.
  for (const { identity, company } of enterprises) {
    if (identity.auditStatus === 2 && identity.status === 1) addCompanySamples(warehouse, company.socialCreditCode ?? '')
  }
  storeLoads(warehouse, addAgreement(warehouse, NEIGHBOUR.idNumber, '12', '玉米', 400), '北林库', 2, 24, '2号仓')
  const reservedOrderNumbers = warehouse.receipts.flatMap(({ reservations }) =>
    reservations.filter(({ kind }) => kind === 'outbound').map(({ documentNumber }) => documentNumber),
  )
  // Must run after all samples are added, or later orders would be missing. The set is needed
  // because an order can appear both in a reservation and in several departures.
  warehouse.initialOrderNumbers = [...new Set([...reservedOrderNumbers, ...warehouse.departures.map(({ orderNumber }) => orderNumber)])]
  return warehouse
}
