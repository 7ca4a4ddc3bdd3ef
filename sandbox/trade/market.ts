// Today's grain prices: futures, and the depots' listed prices.
import { pricingProfit } from '@/utils/pricingProfit'
import { depots } from '../data/depots'
import type { Grain } from '../data/depots'
import { toDryPrice, toPriceAtMoisture, getDryPrice, listFuturesCodes, grainSpecs } from '../data/prices'
import type { ContractAddOn } from './records'

/** The futures price in yuan per tonne. Codes with a lower-case c are for corn, all others for soy. */
export const getFuturesPrice = (code = '') => (code.includes('c') ? 2280 : 4120)

/** The exchange accepts only prices that differ from the market price by at most this share. */
const MAX_PRICE_DEVIATION = 0.1

/** Returns why the exchange refuses a price, or an empty text if it accepts the price. */
export function getPriceError(code: string | undefined, orderedPrice: number): string {
  const marketPrice = getFuturesPrice(code)
  const [lowest, highest] = [Math.ceil(marketPrice * (1 - MAX_PRICE_DEVIATION)), Math.floor(marketPrice * (1 + MAX_PRICE_DEVIATION))]
  return orderedPrice >= lowest && orderedPrice <= highest ? '' : `点价价格应在${lowest}元/吨至${highest}元/吨之间，请重新输入`
}

export const listFuturesCodesFor = (grain: string) => listFuturesCodes(grain.includes('玉米') ? 'c' : 'a')

/** The year in which the season of this date started. By default, seasons start with the harvest in October. */
export const getSeasonYear = (date: string, firstMonth = '10') => Number(date.slice(0, 4)) - (date.slice(5, 7) < firstMonth ? 1 : 0)

export const findDepot = (name: string) => depots.find((depot) => depot.name === name) ?? depots[0]

export const isGrain = (name: unknown): name is Grain => String(name) in grainSpecs

/** Recognises variants of a grain's name, such as 大豆 for 黄大豆. */
export const parseGrain = (name = ''): Grain =>
  (Object.keys(grainSpecs) as Grain[]).find((grain) => grain.endsWith(name.slice(-2))) ?? '玉米'

/** Tonnes harvested from one mu of land (a fifteenth of a hectare). */
const yields: Record<Grain, number> = { 玉米: 0.6, 水稻: 0.5, 黄大豆: 0.16 }

/** The area in mu on which an order's quantity grows. */
export const calculatePlantedArea = ({ grain, quantity }: { grain: Grain; quantity: number }) => Math.round(quantity / yields[grain])

const roundToThousandths = (price: number) => Math.round(price * 1000) / 1000

/** A depot's price for grain with this moisture, in yuan per kilogram. */
export const getListedPrice = (depot: string, grain: Grain, moisture: number, daysAgo = 0): number =>
  roundToThousandths(toPriceAtMoisture(getDryPrice(findDepot(depot), grain, daysAgo), grain, moisture))

/** The deduction for moisture in a listed price, in yuan per kilogram. Negative for dry grain, which earns more. */
export const calculateMoistureDiscount = (listedPrice: number, grain: Grain, moisture: number): number =>
  roundToThousandths(toDryPrice(listedPrice, grain, moisture) - listedPrice)

/** An add-on's gain in yuan per tonne. Trovell pays if the fixed price is below the base price, other add-ons if it is above. */
export const calculateAddOnGain = ({ product, basePrice, deliveryPrice }: ContractAddOn, fixedPrice: number): number =>
  (product === 'Trovell' ? pricingProfit(basePrice, fixedPrice, deliveryPrice) : pricingProfit(fixedPrice, basePrice, deliveryPrice)) ?? 0
