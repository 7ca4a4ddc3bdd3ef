// Today's grain prices: futures, and the depots' listed prices.
import { pricingProfit } from '@/utils/pricingProfit'
import { depots } from '../data/depots'
import type { Grain } from '../data/depots'
import { toDryPrice, priceAtMoisture, dryPrice, futuresCodes, grainSpecs } from '../data/prices'
import type { ContractAddOn } from './records'

/** Yuan per tonne. A code with a lower-case c is for corn, the others for soy. */
export const futuresPrice = (code = '') => (code.includes('c') ? 2280 : 4120)

/** The exchange accepts prices within this share of the last one. */
const DAILY_MOVE = 0.1

/** Why the exchange wouldn't accept a price; empty if it would. */
export function priceObjection(code: string | undefined, target: number): string {
  const market = futuresPrice(code)
  const [least, most] = [Math.ceil(market * (1 - DAILY_MOVE)), Math.floor(market * (1 + DAILY_MOVE))]
  return target >= least && target <= most ? '' : `点价价格应在${least}元/吨至${most}元/吨之间，请重新输入`
}

export const futuresCodesFor = (grain: string) => futuresCodes(grain.includes('玉米') ? 'c' : 'a')

export const findDepot = (name: string) => depots.find((depot) => depot.name === name) ?? depots[0]

export const isGrain = (name: unknown): name is Grain => String(name) in grainSpecs

/** Recognises variants of a grain's name, such as 大豆 for 黄大豆. */
export const parseGrain = (name = ''): Grain =>
  (Object.keys(grainSpecs) as Grain[]).find((grain) => grain.endsWith(name.slice(-2))) ?? '玉米'

/** Tonnes harvested from one mu of land. */
const yields: Record<Grain, number> = { 玉米: 0.6, 水稻: 0.5, 黄大豆: 0.16 }

/** The land that an order's quantity needs, in mu. */
export const plantedArea = ({ grain, quantity }: { grain: Grain; quantity: number }) => Math.round(quantity / yields[grain])

const thousandths = (price: number) => Math.round(price * 1000) / 1000

/** A depot's price for grain with this moisture, in yuan per kilogram. */
export const listedPrice = (depot: string, grain: Grain, moisture: number, daysAgo = 0): number =>
  thousandths(priceAtMoisture(dryPrice(findDepot(depot), grain, daysAgo), grain, moisture))

/** The deduction for moisture that a listed price contains; negative for dry grain, which earns more. */
export const moistureDiscount = (listed: number, grain: Grain, moisture: number): number =>
  thousandths(toDryPrice(listed, grain, moisture) - listed)

/** An add-on's gain in yuan per tonne. Trovell pays when the price falls below the base price, the others when it rises above. */
export const addOnGain = ({ product, basePrice, deliveryPrice }: ContractAddOn, target: number): number =>
  (product === 'Trovell' ? pricingProfit(basePrice, target, deliveryPrice) : pricingProfit(target, basePrice, deliveryPrice)) ?? 0
