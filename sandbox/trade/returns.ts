// Grain that is to be brought: what each seller may still return.
import type { GreenLimit, PlantingEntry, ReturnContract, ReturnContractKind } from '@/api/grainControl'
import { add, sub } from '@/utils/decimal'
import { day } from '../core'
import { companies } from '../data/depots'
import type { Booking, Planting, Protocol, Trade, TradeContract } from './records'
import { isInForce, isOrder, isUnderWay } from './find'
import { depotNamed } from './market'
import { contractRow } from './contractViews'

/** Credit codes begin so, identity numbers never do. */
export const isEnterprise = (idNumber: string) => idNumber.startsWith('91')

export const SEASON = day().slice(0, 4)
export const companyOf = (id: string) => companies.find((company) => company.id === id) ?? companies[0]

// ---- what is held, and what is used up: always added up from the bookings ----

/** Tonnes on their way, and tonnes that were weighed. */
const amounts = (bookings: Booking[]) => ({
  held: add(0, ...bookings.filter(isUnderWay).map(({ mount }) => mount)),
  weighed: add(0, ...bookings.map(({ weighed }) => weighed)),
})

export const rest = (whole: number, ...parts: number[]) => Math.max(0, sub(whole, ...parts))

const under = (trade: Trade, number: string) =>
  trade.returns.bookings.filter(({ grainSaleBookDo }) => grainSaleBookDo.contractNo === number)

/** What trucks on their way bring of a contract. */
export const heldByTrucks = (trade: Trade, number: string): number => amounts(under(trade, number)).held

/** The same of bookings that are made elsewhere, which are added here by whoever keeps them. */
export const heldElsewhere: ((trade: Trade, number: string) => number)[] = []
const elsewhere = (trade: Trade, number: string) => add(0, ...heldElsewhere.map((heldOf) => heldOf(trade, number)))

export function rightLeft(trade: Trade, { right, idNumber, companyId }: Planting): number {
  if (!right) return 0
  const bookings = trade.returns.bookings.filter(
    (booking) => booking.grainSaleBookDo.grainType === '9' && booking.idCard === idNumber && booking.companyId === companyId && booking.status !== '5',
  )
  return right.trips ? rest(right.amount, right.used, bookings.length) : rest(right.amount, right.used, ...bookings.map(({ weighed, mount }) => weighed ?? mount))
}

/** What a truck takes is held back until it has been weighed: from the limit, unless it comes under a contract or on a right. */
export function limitOf({ returns }: Trade, { code, ...planting }: Planting) {
  const { held, weighed } = amounts(
    returns.bookings.filter(({ seasonDeliveryCode, grainSaleBookDo }) => code && seasonDeliveryCode === code && grainSaleBookDo.grainType === '1'),
  )
  return { limit: sub(planting.limit, held), returned: add(planting.returned, weighed) }
}

export function plantingEntry(trade: Trade, planting: Planting): PlantingEntry {
  const { right, companyId } = planting
  const { limit, returned } = limitOf(trade, planting)
  return {
    seasonDeliveryCode: planting.code,
    grainCollectionTime: SEASON,
    companyName: companyOf(companyId).name,
    companyId,
    platformId: companyId,
    farmerName: planting.name,
    mobile: planting.phone,
    partnersLicenseNum: planting.idNumber,
    licenseNum: planting.idNumber,
    farmerType: isEnterprise(planting.idNumber) ? 2 : 1,
    variety: planting.variety,
    isHadrell: planting.certified ? 1 : 0,
    recycleLimit: limit,
    recycledTonnage: returned,
    remainingGreenLimit: rightLeft(trade, planting),
    greenLimitType: right?.trips ? 2 : 1,
    hasGreenPassConfig: right ? 1 : 0,
    greenEffectiveStartTime: right ? day(-30) : '',
    greenEffectiveEndTime: right ? day(60) : '',
    hasContract: contractsOf(trade, planting.idNumber).length > 0 ? 1 : 0,
  }
}

/** Now as text, now as a record: whoever reads it has to take both. */
export function greenLimit(trade: Trade, idCard: string, companyId: string): GreenLimit | string | null {
  const planting = trade.returns.plantings.find((one) => one.right && one.idNumber === idCard && (!companyId || one.companyId === companyId))
  if (!planting?.right) return null
  const { trips, amount, number } = planting.right
  const left = rightLeft(trade, planting)
  const period = { contractNo: number, greenEffectiveStartTime: day(-30), greenEffectiveEndTime: day(60) }
  if (trips) return JSON.stringify({ greenLimitType: 2, greenTimes: amount, remainingGreenTimes: left, ...period } satisfies GreenLimit)
  return { greenLimitType: 1, greenTonnage: amount, remainingGreenTonnage: left, ...period }
}

type Listed = [kind: ReturnContractKind, contract: ReturnContract]

function ofOrder(trade: Trade, contract: TradeContract): Listed {
  const { contractedQuantity, deliveredQuantity, undeliveredQuantity } = contractRow(trade, contract)
  // The companies of the counties sign as well, and the one that they belong to takes the grain.
  const company = companies.find(({ name }) => name === depotNamed(contract.depot).companyName)!
  return [
    contract.kind === 4 ? 'autumnOrders' : 'summerOrders',
    {
      id: contract.id,
      contractNumber: contract.number,
      orderNo: contract.number,
      grainCategoryName: contract.grain,
      fastTrack: contract.kind === 9 ? '0' : '1',
      contractedQuantity,
      deliveredQuantity,
      undeliveredQuantity: rest(undeliveredQuantity ?? 0, heldByTrucks(trade, contract.number), elsewhere(trade, contract.number)),
      customerName: trade.seller,
      companyId: company.id,
      companyName: company.name,
      grainCollectionTime: SEASON,
      seasonDeliveryCode: trade.returns.plantings.find(({ companyId }) => companyId === company.id)?.code ?? '',
    },
  ]
}

function ofProtocol(trade: Trade, protocol: Protocol): Listed {
  const { kind, id, number, quantity, used, green, companyId, seller } = protocol
  const bookings = under(trade, number)
  const isRight = kind === 'farmerOders'
  const { held, weighed } = amounts(isRight ? bookings.map(asRight) : bookings)
  const [delivered, undelivered] = [add(used, weighed), rest(quantity, used, weighed, held, elsewhere(trade, number))]
  return [
    kind,
    {
      id,
      contractNumber: number,
      orderNo: number,
      fastTrack: green ? '1' : '0',
      ...(isRight
        ? { quantity, cerealPointUsed: delivered, cerealPointUnused: undelivered }
        : { contractedQuantity: quantity, deliveredQuantity: delivered, undeliveredQuantity: undelivered }),
      customerName: seller.name,
      companyId,
      companyName: companyOf(companyId).name,
      grainCollectionTime: SEASON,
      seasonDeliveryCode: trade.returns.plantings.find((one) => one.companyId === companyId && one.idNumber === seller.idNumber)?.code ?? '',
    },
  ]
}

/** The tonnes of farm-input right that a booking takes. */
function asRight(booking: Booking): Booking {
  const right = Number(booking.grainWeightForNf ?? 0)
  return { ...booking, mount: right, ...(booking.weighed && { weighed: right }) }
}

export function contractsOf(trade: Trade, idNumber: string): Listed[] {
  const orders = idNumber === trade.idNumber ? trade.contracts.filter((contract) => isInForce(contract) && isOrder(contract)) : []
  const protocols = trade.returns.protocols.filter(({ seller }) => seller.idNumber === idNumber)
  return [...orders.map((contract) => ofOrder(trade, contract)), ...protocols.map((protocol) => ofProtocol(trade, protocol))]
}
