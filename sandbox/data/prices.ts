// The depots' listed prices. They are calculated from the date, so a day's price is always the same.
import { day, timestamp } from '../core'
import { depots } from './depots'
import type { DepotRecord, Grain } from './depots'
import type { BasisPrice, PlatformPrice, PostedPrice, PostedPriceDetail } from '@/api/home'

interface GrainTrade {
  categoryId: number
  /** The average price of dry grain, in yuan per kilogram. */
  level: number
  /** The largest seasonal difference from `level`. */
  swing: number
  /** Moisture of dry grain according to the standard, in percent. */
  dry: number
  /** Moisture for which the depots list their price, in percent. */
  posted: number
  moistures: number[]
  second?: { name: string; value: number; steps: number[]; worth: number }
  futures?: string
  standard: string
}

export const grainSpecs: Record<Grain, GrainTrade> = {
  玉米: {
    categoryId: 5,
    level: 2.25,
    swing: 0.07,
    dry: 14,
    posted: 30,
    moistures: [14, 16, 18, 20, 22, 24, 26, 28, 30, 32],
    futures: 'c',
    standard: '水分按实测计价；杂质1%以内，容重685克/升以上，生霉粒2%以内，无异味、无热损伤。',
  },
  黄大豆: {
    categoryId: 9,
    level: 4.88,
    swing: 0.18,
    dry: 13,
    posted: 13,
    moistures: [11, 12, 13, 14, 15],
    second: { name: '蛋白', value: 39.5, steps: [38.5, 39, 39.5, 40], worth: 0.06 },
    futures: 'a',
    standard: '水分13%以内，杂质1%以内，完整粒率85%以上，损伤粒8%以内，无霉变、无异味。',
  },
  水稻: {
    categoryId: 12,
    level: 2.85,
    swing: 0.07,
    dry: 15,
    posted: 15,
    moistures: [13, 14, 15, 16, 17],
    second: { name: '出米率', value: 65, steps: [61, 63, 65, 67], worth: 0.03 },
    standard: '水分15%以内，杂质1%以内，黄粒米1%以内，谷外糙米2%以内，色泽、气味正常。',
  },
}

export const findGrain = (categoryId: unknown) =>
  (Object.keys(grainSpecs) as Grain[]).find((grain) => grainSpecs[grain].categoryId === Number(categoryId))

/** The price of dry grain some days ago, in yuan per kilogram. It changes slowly over the season, and a little each day. */
export function dryPrice(depot: DepotRecord, grain: Grain, daysAgo = 0): number {
  const { level, swing } = grainSpecs[grain]
  const date = Math.floor(Date.parse(day(-daysAgo)) / 86_400_000)
  const season = Math.sin(date / 29) * swing
  const week = (Math.sin(date / 1.7 + depot.id) + Math.sin(date / 4.1)) * level * 0.005
  const depotOffset = ((depot.id * 7) % 9) * 0.005 - 0.02
  return Math.round((level + season + week + depotOffset) * 200) / 200
}

/** `drying` is the cost of drying in yuan per kilogram. `matter` is the share of dry matter, relative to dry grain. */
function moistureOf(grain: Grain, moisture: number) {
  const { dry } = grainSpecs[grain]
  return { drying: Math.max(0, moisture - dry) * 0.004, matter: (100 - moisture) / (100 - dry) }
}

/** Converts the price of dry grain to the price for another moisture. */
export function priceAtMoisture(price: number, grain: Grain, moisture: number): number {
  const { drying, matter } = moistureOf(grain, moisture)
  return price * matter - drying
}

/** Converts a price for grain with this moisture back to the price of dry grain. */
export function toDryPrice(price: number, grain: Grain, moisture: number): number {
  const { drying, matter } = moistureOf(grain, moisture)
  return (price + drying) / matter
}

export const toYuanPerJin = (price: number) => Number((price / 2).toFixed(3))

/** The given time, or the current time if it is in the future. */
export const notAfterNow = (time: string) => (time < timestamp() ? time : timestamp())

interface Posting {
  daysAgo: number
  /** A second price on the same day, in the afternoon. */
  isSecond?: true
}

const postedAt = (depot: DepotRecord, { daysAgo, isSecond: again }: Posting) =>
  notAfterNow(`${day(-daysAgo)} ${again ? '14' : '07'}:${10 + (depot.id % 40)}:00`)

const postingPrice = (depot: DepotRecord, grain: Grain, { daysAgo, isSecond: again }: Posting) =>
  dryPrice(depot, grain, daysAgo) + (again ? 0.01 : 0)

/** The days that the chart on the home page shows. One of them has two prices. */
const postings: Posting[] = [0, 1, 2, 3, 4, 5, 6, 7].flatMap((daysAgo): Posting[] =>
  daysAgo === 2 ? [{ daysAgo, isSecond: true }, { daysAgo }] : [{ daysAgo }],
)

/** A depot's listed prices, newest first, in yuan per jin (0.5 kg). */
export function postedPrices(depot: DepotRecord, grain: Grain): PostedPrice[] {
  const { categoryId, posted, standard } = grainSpecs[grain]
  return postings.map((posting) => ({
    id: `${depot.id}${categoryId}${day(-posting.daysAgo).replaceAll('-', '')}${posting.isSecond ? 2 : 1}`,
    warehouseId: depot.id,
    grainCategoryId: categoryId,
    thirtyPrice: toYuanPerJin(priceAtMoisture(postingPrice(depot, grain, posting), grain, posted)),
    activeTime: postedAt(depot, posting),
    qualityStandard: standard,
  }))
}

/** The same prices in yuan per kilogram, each with its price table by moisture. */
export function platformPrices(depot: DepotRecord, grain: Grain): PlatformPrice[] {
  const { posted, second, standard } = grainSpecs[grain]
  return postings.map((posting) => {
    const price = postingPrice(depot, grain, posting)
    const postedPrice = Number(priceAtMoisture(price, grain, posted).toFixed(3))
    return {
      warehouseId: depot.id,
      grainPrice: postedPrice,
      thirtyPrice: postedPrice,
      publishTime: postedAt(depot, posting),
      firstInspectionProp: '水分',
      firstInitValue: posted,
      secondInspectionProp: second?.name,
      secondInitValue: second?.value,
      content: standard,
      [second ? 'doubleIndexDetail' : 'singleIndexDetail']: JSON.stringify(priceTable(price, grain)),
    }
  })
}

function priceTable(price: number, grain: Grain): string[][] {
  const { moistures, second } = grainSpecs[grain]
  const row = (moisture: number, ...extras: number[]) => [
    String(moisture),
    ...extras.map((extra) => (priceAtMoisture(price, grain, moisture) + extra).toFixed(3)),
  ]
  if (!second) return [['水分', '价格'], ...moistures.map((moisture) => row(moisture, 0))]
  const extras = second.steps.map((step) => (step - second.value) * second.worth)
  return [[`水分#${second.name}`, ...second.steps.map(String)], ...moistures.map((moisture) => row(moisture, ...extras))]
}

/** The prices by moisture for one listed price. */
export function postedPriceDetail(priceRecordId: string): PostedPriceDetail | undefined {
  for (const depot of depots) {
    for (const grain of depot.grains) {
      const posting = postings[postedPrices(depot, grain).findIndex(({ id }) => id === priceRecordId)]
      if (!posting) continue
      const price = postingPrice(depot, grain, posting)
      const list = grainSpecs[grain].moistures.map((moisture) => ({
        id: `${priceRecordId}${moisture}`,
        waterPercent: moisture,
        calcPrice: toYuanPerJin(priceAtMoisture(price, grain, moisture)),
      }))
      return { list, attachedFlag: 0, ossUrlId: '' }
    }
  }
  return undefined
}

/** The codes of the next three futures contracts, such as "c2703". They all end in odd months. */
export function futuresCodes(letter: string): string[] {
  const [year, month] = day().split('-').map(Number)
  return [2, 4, 6].map((ahead) => {
    const odd = month + ahead + ((month + 1) % 2)
    return `${letter}${String(year + Math.floor((odd - 1) / 12)).slice(2)}${String(((odd - 1) % 12) + 1).padStart(2, '0')}`
  })
}

/** The last day on which a price can be fixed against a futures contract. */
export const lastPricingDay = (code: string) => `20${code.slice(-4, -2)}-${code.slice(-2)}-15`

/** The difference between a depot's price and the futures price (basis), for each futures contract. */
export function basisPrices(depot: DepotRecord, grain: Grain): BasisPrice[] {
  const { futures } = grainSpecs[grain]
  return (futures ? futuresCodes(futures) : []).map((futuresTarget, index) => ({
    futuresTarget,
    basisDiff: -60 - (depot.id % 3) * 10 - index * 15,
    effectEndDate: lastPricingDay(futuresTarget),
  }))
}
