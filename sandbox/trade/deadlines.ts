// Until when the seller may decide about a load: how it is settled, and at which price. Every page counts from here.
import { day, timestamp } from '../core'
import type { Grain } from '../data/depots'
import type { TradeContract, TradeLoad } from './records'
import { isCurrentAddOn, isUnpricedAddOn } from './find'

const HOUR = 3_600_000
/** As the setting "selectSettlementMethodTimeLimit" tells it. */
const choiceHours: Record<Grain, number> = { 玉米: 72, 水稻: 48, 黄大豆: 12 }
const PRICING_DAYS = 30

const time = (text: string) => Date.parse(text.replace(' ', 'T'))
const after = ({ arrivedAt }: TradeLoad, hours: number) => timestamp((time(arrivedAt) + hours * HOUR - Date.now()) / 60_000)

export const methodDeadline = (load: TradeLoad) => after(load, choiceHours[load.grain])
/** A contract gives its loads the time that it has itself. */
export const loadPricingDeadline = (load: TradeLoad, contract?: TradeContract) =>
  contract?.pricingDeadline ?? `${after(load, PRICING_DAYS * 24).slice(0, 10)} 15:00:00`

/** Until when the price of a contract can be fixed. A second pricing lasts as long as what was bought for it. */
export function contractPricingDeadline({ kind, addOns, pricingDeadline }: TradeContract): string | undefined {
  if (kind !== 6 && kind !== 7) return pricingDeadline
  const last = addOns.filter(isCurrentAddOn)
  const live = last.filter(isUnpricedAddOn)
  return (live.length ? live : last).map(({ deadline }) => deadline).sort()[0]
}

/** Tonnes that a depot takes in a day for one seller, the more the more there is. */
const daily = (tonnes: number) => (tonnes < 1000 ? 100 : tonnes < 5000 ? 200 : 400)
export const calculateDeliveryDeadline = (tonnes: number) => `${day(Math.ceil(tonnes / daily(tonnes)))} 23:59:59`

export const hoursToChooseMethod = (load: TradeLoad) => Math.max(0, Math.round((time(methodDeadline(load)) - Date.now()) / HOUR))

/** Until when add-ons are sold today, as the app tells who signs; at night it is the next day's end. */
export const addOnSalesClose = () => {
  const today = `${day()} 22:45:00`
  return timestamp() < today ? today : `${day(1)} 22:45:00`
}

const soonest = (loads: TradeLoad[], deadline: (load: TradeLoad) => string) =>
  [...loads].sort((one, other) => time(deadline(one)) - time(deadline(other)))[0]

/** The first of some loads whose time to choose runs out; `share` of it has passed. */
export function nextMethodDeadline(loads: TradeLoad[]) {
  const load = soonest(loads, methodDeadline)
  return (
    load && {
      load,
      deadline: methodDeadline(load),
      hours: hoursToChooseMethod(load),
      share: 1 - hoursToChooseMethod(load) / choiceHours[load.grain],
    }
  )
}

/** The first of some loads whose price has to be fixed. */
export function nextPricingDeadline(loads: TradeLoad[], contractOf: (load: TradeLoad) => TradeContract | undefined) {
  const end = (load: TradeLoad) => loadPricingDeadline(load, contractOf(load))
  const load = soonest(loads, end)
  if (!load) return undefined
  const days = (from: number) => Math.max(0, Math.ceil((time(end(load)) - from) / HOUR / 24))
  return { load, days: days(Date.now()), share: 1 - days(Date.now()) / Math.max(1, days(time(load.arrivedAt))) }
}
