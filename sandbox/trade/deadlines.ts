// Until when the seller may decide about a load: how it is settled, and at which price. Every page counts from here.
import { moment } from '../core'
import type { Grain } from '../data/depots'
import type { TradeLoad } from './records'

const HOUR = 3_600_000
/** As the setting "selectSettlementMethodTimeLimit" tells it. */
const choiceHours: Record<Grain, number> = { 玉米: 72, 水稻: 48, 黄大豆: 12 }
const PRICING_DAYS = 30

const time = (text: string) => Date.parse(text.replace(' ', 'T'))
const after = ({ arrivedAt }: TradeLoad, hours: number) => moment((time(arrivedAt) + hours * HOUR - Date.now()) / 60_000)

export const chooseBy = (load: TradeLoad) => after(load, choiceHours[load.grain])
export const priceBy = (load: TradeLoad) => `${after(load, PRICING_DAYS * 24).slice(0, 10)} 15:00:00`

export const hoursLeft = (load: TradeLoad) => Math.max(0, Math.round((time(chooseBy(load)) - Date.now()) / HOUR))

const soonest = (loads: TradeLoad[], deadline: (load: TradeLoad) => string) =>
  [...loads].sort((one, other) => time(deadline(one)) - time(deadline(other)))[0]

/** The first of some loads whose time to choose runs out; `share` of it has passed. */
export function nextChoice(loads: TradeLoad[]) {
  const load = soonest(loads, chooseBy)
  return load && { load, deadline: chooseBy(load), hours: hoursLeft(load), share: 1 - hoursLeft(load) / choiceHours[load.grain] }
}

/** The first of some loads whose price has to be fixed. */
export function nextPrice(loads: TradeLoad[]) {
  const load = soonest(loads, priceBy)
  const days = load && Math.max(0, Math.ceil((time(priceBy(load)) - Date.now()) / HOUR / 24))
  return load && { load, days, share: 1 - days / PRICING_DAYS }
}
