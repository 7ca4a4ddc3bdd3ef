// Grain that is to be brought: what each seller may still return.
import type { GreenLimit, SeasonEntry, ReturnContract, ReturnContractKind } from '@/api/grainControl'
import { add, sub } from '@/utils/decimal'
import { day } from '../core'
import { companies } from '../data/depots'
import type { Grain } from '../data/depots'
import type { Booking, Planting, Protocol, Trade, TradeContract } from './records'
import { bookedTonnes, isInForce, isOrder, isBookingOpen, openSaleBookings, pureWeight, totalTonnes, undeliveredTonnes } from './find'
import { findDepot, parseGrain } from './market'
import { contractRow } from './contractViews'

/** Credit codes begin so, identity numbers never do. */
export const isEnterpriseNumber = (idNumber: string) => idNumber.startsWith('91')

export const SEASON = day().slice(0, 4)
export const findCompany = (id: string) => companies.find((company) => company.id === id) ?? companies[0]

// ---- what is booked, and what has come ----

export const remaining = (whole: number, ...parts: number[]) => Math.max(0, sub(whole, ...parts))

/** Tonnes that are booked, and tonnes that have come. */
interface Used {
  booked: number
  brought: number
}

const total = (rows: Used[]): Used => ({
  booked: add(0, ...rows.map(({ booked }) => booked)),
  brought: add(0, ...rows.map(({ brought }) => brought)),
})

const ofTruck = (booking: Booking, amount = booking.mount, weighed = booking.weighed): Used => ({
  booked: isBookingOpen(booking) ? amount : 0,
  brought: weighed ?? 0,
})

type Store = (trade: Trade, number: string) => Used
const stores: Store[] = []

/** What is kept under a protocol isn't a load of the trade: whoever keeps it says how much it is. */
export const registerStoredGrain = (store: Store) => stores.push(store)

/** What a protocol has taken; of farm inputs it is the right that they carry. */
function usedUnder(trade: Trade, { kind, number, used }: Pick<Protocol, 'kind' | 'number' | 'used'>): Used {
  const bookings = trade.returns.bookings.filter(({ grainSaleBookDo }) => grainSaleBookDo.contractNo === number)
  if (kind === 'farmerOders') {
    const rights = bookings.map((booking) => {
      const right = Number(booking.grainWeightForNf ?? 0)
      return ofTruck(booking, right, booking.weighed && right)
    })
    return total([{ booked: 0, brought: used }, ...rights])
  }
  const ofOthers = bookings.filter(({ idCard }) => idCard !== trade.idNumber).map(({ weighed }) => weighed)
  const sold = totalTonnes(trade.loads.filter(({ protocol }) => protocol === number))
  return total([
    { booked: bookedTonnes(trade, number), brought: add(used, sold, ...ofOthers) },
    ...stores.map((stored) => stored(trade, number)),
  ])
}

/** Tonnes that may still be booked under an order or a protocol. Whoever tells, offers or books them asks here. */
export function bookableTonnes(trade: Trade, one: TradeContract | Pick<Protocol, 'kind' | 'number' | 'used' | 'quantity'>): number {
  if (!('used' in one)) return remaining(undeliveredTonnes(trade, one), bookedTonnes(trade, one.number))
  const { booked, brought } = usedUnder(trade, one)
  return remaining(one.quantity, booked, brought)
}

/** What comes without an order or a protocol, however it was booked. */
export function tonnesWithoutOrder(trade: Trade, fits: { grain?: Grain; companyId?: string; seller?: string }): Used {
  const companyAt = (depot: string) => companies.find(({ name }) => name === findDepot(depot).companyName)!.id
  const rows = [
    ...trade.loads
      .filter(({ orderNumber, protocol, paysLoan }) => !orderNumber && !protocol && !paysLoan)
      .map((load) => ({
        grain: load.grain,
        companyId: companyAt(load.depot),
        seller: trade.idNumber,
        booked: 0,
        brought: pureWeight(load),
      })),
    ...openSaleBookings(trade).map(({ grainCategoryDesc, warehouseName, parts }) => ({
      grain: parseGrain(grainCategoryDesc),
      companyId: companyAt(warehouseName),
      seller: trade.idNumber,
      booked: add(0, ...parts.filter(({ number }) => !number).map((part) => part.tonnes)),
      brought: 0,
    })),
    ...trade.returns.bookings
      .filter(({ grainSaleBookDo }) => grainSaleBookDo.grainType === '1')
      // What the seller's own trucks have brought is among the loads.
      .map((booking) => ({
        grain: parseGrain(booking.variety),
        companyId: booking.companyId,
        seller: booking.idCard,
        ...ofTruck(booking, booking.mount, booking.idCard === trade.idNumber ? 0 : booking.weighed),
      })),
  ]
  return total(rows.filter((row) => (Object.keys(fits) as (keyof typeof fits)[]).every((key) => row[key] === fits[key])))
}

export function remainingGreenRight(trade: Trade, { right, idNumber, companyId }: Planting): number {
  if (!right) return 0
  const bookings = trade.returns.bookings.filter(
    (booking) =>
      booking.grainSaleBookDo.grainType === '9' && booking.idCard === idNumber && booking.companyId === companyId && booking.status !== '5',
  )
  return right.trips
    ? remaining(right.amount, right.used, bookings.length)
    : remaining(right.amount, right.used, ...bookings.map(({ weighed, mount }) => weighed ?? mount))
}

/** Orders whose grain needs no price in advance. */
export const isDeliverableUnpriced = ({ kind }: TradeContract) => kind === 1 || kind === 4

/** Tonnes that a farm of usual size grows: so much may be brought by who has no order. */
const USUAL = 120

/**
 * Tonnes of a grain that the seller may bring in the season: what they have signed for. Whatever comes beside the orders, to
 * any depot and however it is booked, uses up the same.
 */
export function deliveryQuota(trade: Trade, grain: Grain) {
  const orders = trade.contracts.filter(
    (one) => isDeliverableUnpriced(one) && one.grain === grain && (isInForce(one) || one.status === '10'),
  )
  const sum = (value: (order: TradeContract) => number) => (orders.length ? add(0, ...orders.map(value)) : USUAL)
  const total = sum(({ quantity }) => quantity)
  const { booked, brought } = tonnesWithoutOrder(trade, { grain, seller: trade.idNumber })
  const surplus = remaining(
    sum((order) => bookableTonnes(trade, order)),
    booked,
    brought,
  )
  const completed = Math.min(sub(total, surplus), add(total, brought, -sum((order) => undeliveredTonnes(trade, order))))
  return { grain, total, completed, booked: sub(total, completed, surplus), surplus }
}

/** The quota of each grain that the seller has registered. */
export const deliveryQuotas = (trade: Trade) =>
  trade.returns.plantings
    .filter(({ idNumber }) => idNumber === trade.idNumber)
    .map(({ variety }) => deliveryQuota(trade, parseGrain(variety)))

/** What is booked counts as brought, here as on all pages. */
export function plantingLimit(trade: Trade, { idNumber: seller, companyId, variety, limit = 0, returned }: Planting) {
  if (seller === trade.idNumber) {
    const { total, surplus } = deliveryQuota(trade, parseGrain(variety))
    return { limit: total, returned: sub(total, surplus) }
  }
  const { booked, brought } = tonnesWithoutOrder(trade, { seller, companyId })
  return { limit, returned: add(returned, booked, brought) }
}

export function plantingEntry(trade: Trade, planting: Planting): SeasonEntry {
  const { right, companyId } = planting
  const { limit, returned } = plantingLimit(trade, planting)
  return {
    seasonDeliveryCode: planting.code,
    grainCollectionTime: SEASON,
    companyName: findCompany(companyId).name,
    companyId,
    platformId: companyId,
    farmerName: planting.idNumber === trade.idNumber ? trade.seller : planting.name,
    mobile: planting.phone,
    partnersLicenseNum: planting.idNumber,
    licenseNum: planting.idNumber,
    farmerType: isEnterpriseNumber(planting.idNumber) ? 2 : 1,
    variety: planting.variety,
    isHadrell: planting.certified ? 1 : 0,
    recycleLimit: limit,
    recycledTonnage: returned,
    remainingGreenLimit: remainingGreenRight(trade, planting),
    greenLimitType: right?.trips ? 2 : 1,
    hasGreenPassConfig: right ? 1 : 0,
    greenEffectiveStartTime: right ? day(-30) : '',
    greenEffectiveEndTime: right ? day(60) : '',
    hasContract: deliverableContracts(trade, planting.idNumber).length > 0 ? 1 : 0,
  }
}

/** Now as text, now as a record: whoever reads it has to take both. */
export function greenLimit(trade: Trade, idCard: string, companyId: string): GreenLimit | string | null {
  const planting = trade.returns.plantings.find(
    (one) => one.right && one.idNumber === idCard && (!companyId || one.companyId === companyId),
  )
  if (!planting?.right) return null
  const { trips, amount, number } = planting.right
  const left = remainingGreenRight(trade, planting)
  const period = { contractNo: number, greenEffectiveStartTime: day(-30), greenEffectiveEndTime: day(60) }
  if (trips) return JSON.stringify({ greenLimitType: 2, greenTimes: amount, remainingGreenTimes: left, ...period } satisfies GreenLimit)
  return { greenLimitType: 1, greenTonnage: amount, remainingGreenTonnage: left, ...period }
}

type Listed = [kind: ReturnContractKind, contract: ReturnContract]

function ofOrder(trade: Trade, contract: TradeContract): Listed {
  const { contractedQuantity, deliveredQuantity } = contractRow(trade, contract)
  // The companies of the counties sign as well, and the one that they belong to takes the grain.
  const company = companies.find(({ name }) => name === findDepot(contract.depot).companyName)!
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
      undeliveredQuantity: bookableTonnes(trade, contract),
      customerName: trade.seller,
      companyId: company.id,
      companyName: company.name,
      grainCollectionTime: SEASON,
      seasonDeliveryCode: trade.returns.plantings.find(({ companyId }) => companyId === company.id)?.code ?? '',
    },
  ]
}

function ofProtocol(trade: Trade, protocol: Protocol): Listed {
  const { kind, id, number, quantity, green, companyId, seller } = protocol
  const [delivered, undelivered] = [usedUnder(trade, protocol).brought, bookableTonnes(trade, protocol)]
  return [
    kind,
    {
      id,
      contractNumber: number,
      orderNo: number,
      fastTrack: green ? '1' : '0',
      ...(kind === 'farmerOders'
        ? { quantity, cerealPointUsed: delivered, cerealPointUnused: undelivered }
        : { contractedQuantity: quantity, deliveredQuantity: delivered, undeliveredQuantity: undelivered }),
      customerName: seller.name,
      companyId,
      companyName: findCompany(companyId).name,
      grainCollectionTime: SEASON,
      seasonDeliveryCode:
        trade.returns.plantings.find((one) => one.companyId === companyId && one.idNumber === seller.idNumber)?.code ?? '',
    },
  ]
}

export function deliverableContracts(trade: Trade, idNumber: string): Listed[] {
  const orders = idNumber === trade.idNumber ? trade.contracts.filter((contract) => isInForce(contract) && isOrder(contract)) : []
  const protocols = trade.returns.protocols.filter(({ seller }) => seller.idNumber === idNumber)
  return [...orders.map((contract) => ofOrder(trade, contract)), ...protocols.map((protocol) => ofProtocol(trade, protocol))]
}
