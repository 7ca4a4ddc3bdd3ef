// The listed prices of the depots. They are calculated from the date, so the price of a day never changes.
import { div } from '@/utils/decimal'
import { getDateFromToday, getTimestamp } from '../core'
import { depots } from './depots'
import type { DepotRecord, Grain } from './depots'
import type { BasisPrice, PlatformPrice, PostedPrice, PostedPriceDetail } from '@/api/home'

interface GrainSpec {
  categoryId: number
  /** The average price of dry grain over the year, in yuan per kilogram. */
  averagePrice: number
  /** The largest seasonal difference from `averagePrice`. */
  seasonalSwing: number
  /** Moisture of dry grain according to the standard, in percent. */
  dryMoisture: number
  /** Moisture for which the depots list their price, in percent. */
  listedMoisture: number
  priceTableMoistures: number[]
  /** The value that affects the price besides moisture: protein for soy, milling yield for rice. */
  qualityMeasure?: { name: string; value: number; steps: number[]; pricePerUnit: number }
  futuresLetter?: string
  /** The lowest accepted quality, without moisture. */
  standard: string
}

export const grainSpecs: Record<Grain, GrainSpec> = {
  玉米: {
    categoryId: 5,
    averagePrice: 2.25,
    seasonalSwing: 0.07,
    dryMoisture: 14,
    listedMoisture: 30,
    priceTableMoistures: [14, 16, 18, 20, 22, 24, 26, 28, 30, 32],
    futuresLetter: 'c',
    standard: '杂质1%以内，容重650克/升以上，生霉粒2%以内，热损伤粒0.5%以内，无异味。',
  },
  黄大豆: {
    categoryId: 9,
    averagePrice: 4.88,
    seasonalSwing: 0.18,
    dryMoisture: 13,
    listedMoisture: 13,
    priceTableMoistures: [11, 12, 13, 14, 15],
    qualityMeasure: { name: '蛋白', value: 40, steps: [39, 39.5, 40, 40.5], pricePerUnit: 0.06 },
    futuresLetter: 'a',
    standard: '杂质1%以内，完整粒率85%以上，损伤粒8%以内，无霉变、无异味。',
  },
  水稻: {
    categoryId: 12,
    averagePrice: 2.85,
    seasonalSwing: 0.07,
    dryMoisture: 15,
    listedMoisture: 15,
    priceTableMoistures: [13, 14, 15, 16, 17],
    qualityMeasure: { name: '出米率', value: 65, steps: [61, 63, 65, 67], pricePerUnit: 0.03 },
    standard: '杂质1%以内，黄粒米1%以内，谷外糙米2%以内，色泽、气味正常。',
  },
}

/** Begins the quality standard if the price depends on the measured moisture. */
export const MOISTURE_RULE = '水分按实测计价；'

export const findGrain = (categoryId: unknown) =>
  (Object.keys(grainSpecs) as Grain[]).find((grain) => grainSpecs[grain].categoryId === Number(categoryId))

/** Prices of dry grain are multiples of 0.005 yuan per kilogram. */
const roundDryPrice = (price: number) => Math.round(price * 200) / 200

/** The depot's price of dry grain `daysAgo` days ago, in yuan per kilogram. */
export function getDryPrice(depot: DepotRecord, grain: Grain, daysAgo = 0): number {
  const { averagePrice, seasonalSwing } = grainSpecs[grain]
  const date = Math.floor(Date.parse(getDateFromToday(-daysAgo)) / 86_400_000)
  const seasonalChange = Math.sin(date / 29) * seasonalSwing
  const dailyChange = (Math.sin(date / 1.7 + depot.id) + Math.sin(date / 4.1)) * averagePrice * 0.005
  const depotOffset = ((depot.id * 7) % 9) * 0.005 - 0.02
  return roundDryPrice(averagePrice + seasonalChange + dailyChange + depotOffset)
}

/** The cost of drying in yuan per kilogram, and the content of dry matter relative to dry grain. */
function calculateMoistureEffect(grain: Grain, moisture: number) {
  const { dryMoisture } = grainSpecs[grain]
  return { dryingCost: Math.max(0, moisture - dryMoisture) * 0.004, dryMatterShare: (100 - moisture) / (100 - dryMoisture) }
}

/** Converts the price of dry grain to the price of grain with this moisture. */
export function toPriceAtMoisture(price: number, grain: Grain, moisture: number): number {
  const { dryingCost, dryMatterShare } = calculateMoistureEffect(grain, moisture)
  return price * dryMatterShare - dryingCost
}

/** Converts the price of grain with this moisture to the price of dry grain. */
export function toDryPrice(price: number, grain: Grain, moisture: number): number {
  const { dryingCost, dryMatterShare } = calculateMoistureEffect(grain, moisture)
  return roundDryPrice((price + dryingCost) / dryMatterShare)
}

/** Converts a price per kilogram, which has 3 decimals, to a price per jin (0.5 kg). */
export const toYuanPerJin = (price: number) => div(price.toFixed(3), 2)

/** Returns the given time, or the current time if the given time is in the future. */
export const limitToNow = (time: string) => (time < getTimestamp() ? time : getTimestamp())

/** A change of the depots' listed prices. They change every morning. */
interface PriceChange {
  daysAgo: number
  /** The prices changed again in the afternoon. */
  isAfternoonChange?: true
}

const getPostingTime = (depot: DepotRecord, { daysAgo, isAfternoonChange }: PriceChange) =>
  limitToNow(`${getDateFromToday(-daysAgo)} ${isAfternoonChange ? '14' : '07'}:${10 + (depot.id % 40)}:00`)

const getPostedPrice = (depot: DepotRecord, grain: Grain, { daysAgo, isAfternoonChange }: PriceChange) =>
  getDryPrice(depot, grain, daysAgo) + (isAfternoonChange ? 0.01 : 0)

/** The price changes of the last eight days, which the chart on the home page shows. One day has two changes. */
const priceChanges: PriceChange[] = [0, 1, 2, 3, 4, 5, 6, 7].flatMap((daysAgo): PriceChange[] =>
  daysAgo === 2 ? [{ daysAgo, isAfternoonChange: true }, { daysAgo }] : [{ daysAgo }],
)

/** The last price of dry grain that the depot listed on that day, in yuan per kilogram. */
export const getClosingPrice = (depot: DepotRecord, grain: Grain, daysAgo: number) =>
  getPostedPrice(depot, grain, priceChanges.find((priceChange) => priceChange.daysAgo === daysAgo) ?? { daysAgo })

/** The depot's listed prices, newest first, in yuan per jin (0.5 kg). */
export function listPostedPrices(depot: DepotRecord, grain: Grain): PostedPrice[] {
  const { categoryId, listedMoisture, standard } = grainSpecs[grain]
  return priceChanges.map((priceChange) => ({
    id: `${depot.id}${categoryId}${getDateFromToday(-priceChange.daysAgo).replaceAll('-', '')}${priceChange.isAfternoonChange ? 2 : 1}`,
    warehouseId: depot.id,
    grainCategoryId: categoryId,
    thirtyPrice: toYuanPerJin(toPriceAtMoisture(getPostedPrice(depot, grain, priceChange), grain, listedMoisture)),
    activeTime: getPostingTime(depot, priceChange),
    qualityStandard: `${MOISTURE_RULE}${standard}`,
  }))
}

/** The depot's listed prices, newest first, in yuan per kilogram. Each has a table of prices by moisture. */
export function listPlatformPrices(depot: DepotRecord, grain: Grain): PlatformPrice[] {
  const { listedMoisture, qualityMeasure, standard } = grainSpecs[grain]
  return priceChanges.map((priceChange) => {
    const price = getPostedPrice(depot, grain, priceChange)
    const postedPrice = Number(toPriceAtMoisture(price, grain, listedMoisture).toFixed(3))
    return {
      warehouseId: depot.id,
      grainPrice: postedPrice,
      thirtyPrice: postedPrice,
      publishTime: getPostingTime(depot, priceChange),
      firstInspectionProp: '水分',
      firstInitValue: listedMoisture,
      secondInspectionProp: qualityMeasure?.name,
      secondInitValue: qualityMeasure?.value,
      content: `${MOISTURE_RULE}${standard}`,
      [qualityMeasure ? 'doubleIndexDetail' : 'singleIndexDetail']: JSON.stringify(createPriceTable(price, grain)),
    }
  })
}

function createPriceTable(price: number, grain: Grain): string[][] {
  const { priceTableMoistures, qualityMeasure } = grainSpecs[grain]
  const createRow = (moisture: number, ...extras: number[]) => [
    String(moisture),
    ...extras.map((extra) => (toPriceAtMoisture(price, grain, moisture) + extra).toFixed(3)),
  ]
  if (!qualityMeasure) return [['水分', '价格'], ...priceTableMoistures.map((moisture) => createRow(moisture, 0))]
  const extras = qualityMeasure.steps.map((step) => (step - qualityMeasure.value) * qualityMeasure.pricePerUnit)
  return [
    [`水分#${qualityMeasure.name}`, ...qualityMeasure.steps.map(String)],
    ...priceTableMoistures.map((moisture) => createRow(moisture, ...extras)),
  ]
}

/** A table of prices by moisture, for one listed price. */
export function findPostedPriceDetail(priceRecordId: string): PostedPriceDetail | undefined {
  for (const depot of depots) {
    for (const grain of depot.grains) {
      const priceChange = priceChanges[listPostedPrices(depot, grain).findIndex(({ id }) => id === priceRecordId)]
      if (!priceChange) continue
      const price = getPostedPrice(depot, grain, priceChange)
      const list = grainSpecs[grain].priceTableMoistures.map((moisture) => ({
        id: `${priceRecordId}${moisture}`,
        waterPercent: moisture,
        calcPrice: toYuanPerJin(toPriceAtMoisture(price, grain, moisture)),
      }))
      return { list, attachedFlag: 0, ossUrlId: '' }
    }
  }
  return undefined
}

/** The codes of the next three futures contracts, such as "c2703" for corn in March 2027. They end in odd months. */
export function listFuturesCodes(futuresLetter: string): string[] {
  const [year, month] = getDateFromToday().split('-').map(Number)
  return [2, 4, 6].map((monthsAhead) => {
    const oddMonth = month + monthsAhead + ((month + 1) % 2)
    return `${futuresLetter}${String(year + Math.floor((oddMonth - 1) / 12)).slice(2)}${String(((oddMonth - 1) % 12) + 1).padStart(2, '0')}`
  })
}

/** The last day on which a price can be fixed against a futures contract. */
export const getLastPricingDay = (code: string) => `20${code.slice(-4, -2)}-${code.slice(-2)}-15`

/** The difference between the depot's price and the futures price (basis), for each futures contract. */
export function listBasisPrices(depot: DepotRecord, grain: Grain): BasisPrice[] {
  const { futuresLetter } = grainSpecs[grain]
  return (futuresLetter ? listFuturesCodes(futuresLetter) : []).map((futuresTarget, index) => ({
    futuresTarget,
    basisDiff: -60 - (depot.id % 3) * 10 - index * 15,
    effectEndDate: getLastPricingDay(futuresTarget),
  }))
}
