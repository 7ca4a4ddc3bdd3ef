// Deadlines for choosing a load's settlement method and for fixing its price. All pages use these.
import { getDateFromToday, getTimestamp } from '../core'
import type { Grain } from '../data/depots'
import type { SalesContract, DeliveredLoad } from './records'
import { isCurrentAddOn, isUnpricedAddOn } from './find'

const HOUR = 3_600_000
/** Hours for choosing a load's settlement method. Must match the setting "selectSettlementMethodTimeLimit" in areas/config.ts. */
const settlementMethodHours: Record<Grain, number> = { 玉米: 72, 水稻: 48, 黄大豆: 12 }
const PRICING_DAYS = 30

const parseTime = (text: string) => Date.parse(text.replace(' ', 'T'))
const getTimeAfterDelivery = ({ deliveredAt }: DeliveredLoad, hours: number) =>
  getTimestamp((parseTime(deliveredAt) + hours * HOUR - Date.now()) / 60_000)

export const getSettlementMethodDeadline = (load: DeliveredLoad) => getTimeAfterDelivery(load, settlementMethodHours[load.grain])
/** The last moment for fixing a load's price: the contract's pricing deadline, or 30 days after the delivery. */
export const getLoadPricingDeadline = (load: DeliveredLoad, contract?: SalesContract) =>
  contract?.pricingDeadline ?? `${getTimeAfterDelivery(load, PRICING_DAYS * 24).slice(0, 10)} 15:00:00`

/** The last moment for fixing a contract's price. For a second pricing (kinds 6 and 7) it is the earliest deadline of its add-ons. */
export function getContractPricingDeadline({ kind, addOns, pricingDeadline }: SalesContract): string | undefined {
  if (kind !== 6 && kind !== 7) return pricingDeadline
  const currentAddOns = addOns.filter(isCurrentAddOn)
  const unpricedAddOns = currentAddOns.filter(isUnpricedAddOn)
  return (unpricedAddOns.length ? unpricedAddOns : currentAddOns).map(({ deadline }) => deadline).sort()[0]
}

/** Tonnes that a depot accepts per day from one seller. Larger contracts have a higher limit. */
const calculateDailyTonnes = (tonnes: number) => (tonnes < 1000 ? 100 : tonnes < 5000 ? 200 : 400)
export const calculateDeliveryDeadline = (tonnes: number) =>
  `${getDateFromToday(Math.ceil(tonnes / calculateDailyTonnes(tonnes)))} 23:59:59`

export const getHoursToChooseMethod = (load: DeliveredLoad) =>
  Math.max(0, Math.round((parseTime(getSettlementMethodDeadline(load)) - Date.now()) / HOUR))

/** The last moment for buying price add-ons: today 22:45, or tomorrow 22:45 if that has passed. */
export const getAddOnSalesDeadline = () => {
  const today = `${getDateFromToday()} 22:45:00`
  return getTimestamp() < today ? today : `${getDateFromToday(1)} 22:45:00`
}

const findSoonest = (loads: DeliveredLoad[], getDeadline: (load: DeliveredLoad) => string) =>
  [...loads].sort((first, second) => parseTime(getDeadline(first)) - parseTime(getDeadline(second)))[0]

/** Finds the load whose settlement method must be chosen first. `elapsedShare` is 0 at the delivery and 1 at the deadline. */
export function findNextMethodDeadline(loads: DeliveredLoad[]) {
  const load = findSoonest(loads, getSettlementMethodDeadline)
  return (
    load && {
      load,
      deadline: getSettlementMethodDeadline(load),
      hours: getHoursToChooseMethod(load),
      elapsedShare: 1 - getHoursToChooseMethod(load) / settlementMethodHours[load.grain],
    }
  )
}

/** Finds the load whose price must be fixed first. `elapsedShare` is 0 at the delivery and 1 at the deadline. */
export function findNextPricingDeadline(loads: DeliveredLoad[], getContract: (load: DeliveredLoad) => SalesContract | undefined) {
  const getDeadline = (load: DeliveredLoad) => getLoadPricingDeadline(load, getContract(load))
  const load = findSoonest(loads, getDeadline)
  if (!load) return undefined
  const getRemainingDays = (from: number) => Math.max(0, Math.ceil((parseTime(getDeadline(load)) - from) / HOUR / 24))
  return {
    load,
    days: getRemainingDays(Date.now()),
    elapsedShare: 1 - getRemainingDays(Date.now()) / Math.max(1, getRemainingDays(parseTime(load.deliveredAt))),
  }
}
