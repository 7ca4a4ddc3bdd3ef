// What may be booked: how much a truck carries at least, how much all of them may take, and what stands against it.
import type { DictEntry } from '@/api/farmerGoods'
import type { GreenLimit } from '@/api/grainControl'
import { add, div, mul, sub } from '@/utils/decimal'
import { toDecimal, toHundredths } from './returnContracts'
import type { AppointmentMode, AppointmentSeller } from './sellerContext'

export interface Driver {
  id: string | number
  phone: string
  /** Of the registered user behind the phone. */
  name: string
  /** Tonnes, as typed. */
  tonnage: string
  /** Only the last one: it takes what was left, less than a truck's minimum. */
  tonnageLimited: boolean
}

export const grainVarietyList = [
  { text: '玉米', value: 'corn' },
  { text: '大豆', value: 'soybean' },
  { text: '水稻', value: 'rice' },
] as const
export type GrainVariety = (typeof grainVarietyList)[number]['value']

/** Lists of the backend's dictionary. */
export interface BookingSettings {
  defaultTonnageConfig: DictEntry[]
  fennockCompanyConfig: DictEntry[]
  greenChannelProportionConfig: DictEntry[]
  returnUpperLimitConfig: DictEntry[]
}

export interface Booking extends BookingSettings {
  currentMode: AppointmentMode
  /** Only the driver of a booking that exists is changed. */
  isUpdate: boolean
  skipNormalQuotaCheck: boolean
  seller: Partial<AppointmentSeller>
  drivers: Driver[]
  selectedGrainVariety: GrainVariety
  /** What is left of the special right, asked for anew. */
  dopraLimitData?: GreenLimit
}

export const MAX_DRIVERS = 10

type Value = string | number | null | undefined
const isGiven = (value: Value) => value !== undefined && value !== null && value !== ''
const firstGiven = (...values: Value[]) => values.find(isGiven)

// ---- what kind of booking it is ----

export const isGreenMode = ({ currentMode }: Booking) => currentMode.endsWith('Green')
export const isCompanyMode = ({ seller }: Booking) => Number(seller.farmerType) === 2
export const isCompanyContractMode = (booking: Booking) =>
  isCompanyMode(booking) && (booking.currentMode === 'ordinaryContract' || !!booking.seller.contractTitle?.trim())
/** The special right counts trips, whatever they carry. */
export const isDopraTimesMode = ({ currentMode, seller }: Booking) => currentMode === 'dopraGreen' && Number(seller.greenLimitType) === 2

/** Rice has no farm-input right. */
export const varietiesOf = ({ currentMode }: Booking) =>
  grainVarietyList.filter(({ value }) => currentMode !== 'agriGreen' || value !== 'rice')

const varietyName = ({ selectedGrainVariety }: Booking) =>
  grainVarietyList.find(({ value }) => value === selectedGrainVariety)?.text ?? '玉米'

/** The grain that the seller or the contract is registered for can't be changed here. */
export const isVarietyLocked = ({ currentMode, isUpdate, seller }: Booking) =>
  !!seller.variety?.trim() && (isUpdate || currentMode !== 'agriGreen')
export const getGrainCategoryDesc = (booking: Booking): string =>
  isVarietyLocked(booking) ? booking.seller.variety! : varietyName(booking)

// ---- the settings ----

const settingOf = (entries: DictEntry[], name: string) => toDecimal(entries.find(({ key }) => String(key).trim() === name)?.value)

/** Digits with at most one point and two decimals, whatever is typed. */
export function normalizeDecimalInput(text: string): string {
  const [whole, ...decimals] = text.replace(/[^\d.]/g, '').split('.')
  const digits = whole.replace(/^0+(?=\d)/, '')
  return decimals.length ? `${digits || '0'}.${decimals.join('').slice(0, 2)}` : digits
}

/** What one truck carries at least. */
export function minimumTonnageValue({ defaultTonnageConfig, fennockCompanyConfig, seller }: Booking): number {
  const ofCompany = toHundredths(settingOf(fennockCompanyConfig, seller.companyName?.trim() ?? ''))
  const usual = Number(normalizeDecimalInput(String(defaultTonnageConfig[0]?.value ?? '')))
  return ofCompany > 0 ? ofCompany : usual > 0 ? usual : 40
}

/** Tonnes of grain that one tonne of farm-input right covers. */
export function getAgriGreenProportion(booking: Booking): number {
  const name = varietyName(booking)
  const proportion = settingOf(booking.greenChannelProportionConfig, name)
  return proportion > 0 ? proportion : name === '大豆' ? 12 : 20
}

/** Less than this left after a booking, and the seller is warned. */
const getReturnUpperLimitValue = ({ returnUpperLimitConfig }: Booking, name: '常规' | '绿通') =>
  Math.max(0, settingOf(returnUpperLimitConfig, name)) || 100

// ---- how much may be booked; Infinity where nothing limits it ----

/** What the seller's own limit still takes. */
export function getNormalAvailableTon(booking: Booking): number {
  const { currentMode, seller } = booking
  // An enterprise needs none without a contract; a number of trips, or the rest of an order that has no limit, says nothing.
  if (currentMode === 'normal') return isCompanyMode(booking) && !seller.contractNo ? Infinity : toDecimal(seller.quota)
  if (isGiven(seller.returnRemainingTon)) return toDecimal(seller.returnRemainingTon)
  // What is left of a farm-input order is right, not grain.
  const saysNothing = currentMode === 'autumnGreen' || currentMode === 'agriGreen' || seller.availableUnit === '次'
  return saysNothing ? Infinity : toDecimal(seller.available)
}

/** Tonnes of grain that the green right covers. */
function getGreenAvailableTonnage(booking: Booking): number {
  const { currentMode, seller, dopraLimitData: limit } = booking
  const { greenQuota, quota } = seller
  if (currentMode === 'agriGreen') return mul(toDecimal(firstGiven(greenQuota, quota)), getAgriGreenProportion(booking))
  if (currentMode === 'summerGreen') return toDecimal(firstGiven(greenQuota, quota))
  if (currentMode !== 'dopraGreen' || isDopraTimesMode(booking)) return Infinity
  return toDecimal(
    firstGiven(limit?.remainingGreenTonnage, limit?.greenTonnage, limit?.greenMount, limit?.greenQuota, seller.greenQuotaUnit === '次' ? null : greenQuota, quota),
  )
}

/** What all trucks together may take. */
export const availableTonnageLimit = (booking: Booking): number =>
  Math.max(0, Math.min(getNormalAvailableTon(booking), getGreenAvailableTonnage(booking)))

/** What is left isn't enough for a usual truck: one may take all of it. */
export const isTonnageLimited = (booking: Booking) => !booking.isUpdate && availableTonnageLimit(booking) < minimumTonnageValue(booking)
export const effectiveTonnageMinimum = (booking: Booking) => Math.min(availableTonnageLimit(booking), minimumTonnageValue(booking))

export const isLatestDriverTonnageLimited = (booking: Booking) =>
  booking.drivers.length > 1 && !isTonnageLimited(booking) && !!booking.drivers.at(-1)?.tonnageLimited
export const isDriverTonnageLimited = (booking: Booking, index: number) =>
  booking.isUpdate || isTonnageLimited(booking) || (index === booking.drivers.length - 1 && isLatestDriverTonnageLimited(booking))

export const totalTon = ({ drivers }: Pick<Booking, 'drivers'>): number => add(0, ...drivers.map(({ tonnage }) => toDecimal(tonnage)))

export const formatTonnageAtLeast = (value: string | number, minimum: number): string =>
  String(toHundredths(Math.max(toDecimal(value), minimum)))

/** The minimum as it is known now, for every truck that the user may still load. */
export function applyMinimumTonnage(booking: Booking): void {
  if (booking.isUpdate) return
  const minimum = effectiveTonnageMinimum(booking)
  booking.drivers.forEach((driver, index) => {
    const tonnage = toDecimal(driver.tonnage)
    const takesRest = index === booking.drivers.length - 1 && driver.tonnageLimited && tonnage > 0 && tonnage < minimum
    if (isTonnageLimited(booking)) driver.tonnage = String(toHundredths(minimum))
    else driver.tonnage = takesRest ? String(toHundredths(tonnage)) : formatTonnageAtLeast(tonnage, minimum)
  })
}

/** The tonnes of a further truck; nothing when all is booked. */
export function nextTonnage(booking: Booking): Pick<Driver, 'tonnage' | 'tonnageLimited'> | undefined {
  const limit = availableTonnageLimit(booking)
  const left = limit === Infinity ? limit : sub(limit, totalTon(booking))
  const minimum = minimumTonnageValue(booking)
  return left > 0 ? { tonnage: String(toHundredths(Math.min(left, minimum))), tonnageLimited: left < minimum } : undefined
}

// ---- what stands against sending it ----

const PHONE = /^1\d{10}$/
export const isPhone = (phone: string) => PHONE.test(phone.trim())

/** What is wrong with each driver's phone; empty where nothing is. */
export const phoneErrors = ({ drivers }: Pick<Booking, 'drivers'>): string[] =>
  drivers.map(({ phone }, index) => (!phone.trim() ? `请填写第${index + 1}个司机电话` : isPhone(phone) ? '' : `第${index + 1}个司机电话格式不正确`))

/** Those that are missing come first. */
export function firstPhoneError(booking: Pick<Booking, 'drivers'>): string {
  const errors = phoneErrors(booking).filter(Boolean)
  return errors.find((error) => error.startsWith('请填写')) ?? errors[0] ?? ''
}

export interface Warning {
  type: 'green' | 'normal'
  remainingValue: string
  thresholdValue: string
}

/** `refusal` is the reason why it can't be sent, `warning` what has to be known first. */
export interface Verdict {
  refusal?: string
  warning?: Warning
}

const tooMuch = (quantity: string) =>
  `您的${quantity}数量不足，请核实送粮吨数后重新提交，您也可以携带有效材料，前往平台库点提升回粮上限，具体要求请咨询平台库点！`
const shortage = tooMuch('可回粮')
const greenShortage = tooMuch('绿通可回粮')

export function getGreenAvailableQuota({ currentMode, seller, dopraLimitData: limit }: Booking, kind: number): number {
  if (currentMode !== 'dopraGreen') return toDecimal(seller.quota)
  // The limit may have got lost on its way; the page before knew it too.
  return toDecimal(firstGiven(kind === 2 ? limit?.remainingGreenTimes : limit?.remainingGreenTonnage, seller.greenQuota, seller.quota))
}

export function checkQuota(booking: Booking): Verdict {
  if (booking.isUpdate) return {}
  const total = totalTon(booking)
  const green = checkGreen(booking, total)
  const normal = checkNormal(booking, total)
  if (normal.refusal || green.refusal) return { refusal: normal.refusal ?? green.refusal }
  if (total <= 0) return { refusal: getGreenAvailableTonnage(booking) > 0 ? shortage : greenShortage }
  return { warning: green.warning ?? normal.warning }
}

function warningBelow(booking: Booking, type: Warning['type'], remaining: number): Verdict {
  const threshold = getReturnUpperLimitValue(booking, type === 'green' ? '绿通' : '常规')
  if (remaining > threshold) return {}
  return { warning: { type, remainingValue: String(toHundredths(Math.max(0, remaining))), thresholdValue: String(toHundredths(threshold)) } }
}

function checkNormal(booking: Booking, total: number): Verdict {
  const available = getNormalAvailableTon(booking)
  if (booking.skipNormalQuotaCheck || isCompanyMode(booking) || available === Infinity) return {}
  return available < 0 || total > available ? { refusal: shortage } : warningBelow(booking, 'normal', sub(available, total))
}

function checkGreen(booking: Booking, total: number): Verdict {
  if (!['summerGreen', 'dopraGreen', 'agriGreen'].includes(booking.currentMode)) return {}
  const kind = Number(booking.seller.greenLimitType) || 0
  const quota = getGreenAvailableQuota(booking, kind)
  if (kind === 2) return booking.drivers.length > quota ? { refusal: '您可享绿通的次数不足，请减少车辆后重新提交。' } : {}
  const taken = booking.currentMode === 'agriGreen' ? div(total, getAgriGreenProportion(booking)) : total
  return kind === 1 && taken > quota ? { refusal: greenShortage } : warningBelow(booking, 'green', sub(quota, taken))
}

/** Where the booking asks for more than there is, told while it is filled in. */
export function quotaExcess(booking: Booking): string {
  if (booking.isUpdate) return ''
  const trips = isDopraTimesMode(booking) ? getGreenAvailableQuota(booking, 2) : Infinity
  if (booking.drivers.length > trips) return `可享绿通仅剩${trips}次，请减少车辆`
  const limit = availableTonnageLimit(booking)
  const total = totalTon(booking)
  return total > limit ? `比可回粮数量多${sub(total, limit)}吨，请减少吨数或车辆` : ''
}
