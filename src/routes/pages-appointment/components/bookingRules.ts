// What kind of booking it is, and the settings that it goes by.
import type { DictEntry } from '@/api/farmerGoods'
import type { GreenLimit } from '@/api/grainControl'
import { cleanDecimal } from '@/utils/cleanDecimal'
import { add } from '@/utils/decimal'
import { toTwoDecimals, toDecimal } from '@/utils/quantity'
import type { AppointmentMode, Seller } from './sellerContext'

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
  seller: Seller
  drivers: Driver[]
  selectedGrainVariety: GrainVariety
  /** What is left of the special right, asked for anew. */
  dopraLimitData?: GreenLimit
}

export const MAX_DRIVERS = 10

// ---- what kind of booking it is ----

export const isGreenMode = ({ currentMode }: Booking) => currentMode.endsWith('Green')
export const isCompanyMode = ({ seller }: Booking) => Number(seller.farmerType) === 2
export const isCompanyContractMode = (booking: Booking) =>
  isCompanyMode(booking) && (booking.currentMode === 'ordinaryContract' || !!booking.seller.contractTitle?.trim())
/** The special right counts trips, whatever they carry. */
export const isDopraTimesMode = ({ currentMode, seller }: Booking) => currentMode === 'dopraGreen' && Number(seller.greenLimitType) === 2

/** Neither a depot nor a season's code nor a contract says where the grain goes: no depot would ever see the truck. */
export const isForNowhere = ({ seller }: Booking) => !seller.companyId && !seller.seasonDeliveryCode && !seller.contractNo

/** Rice has no farm-input right. */
export const varietiesOf = ({ currentMode }: Booking) =>
  grainVarietyList.filter(({ value }) => currentMode !== 'agriGreen' || value !== 'rice')

export const varietyName = ({ selectedGrainVariety }: Booking) =>
  grainVarietyList.find(({ value }) => value === selectedGrainVariety)?.text ?? '玉米'

/** The grain that the seller or the contract is registered for can't be changed here. */
export const isVarietyLocked = ({ currentMode, isUpdate, seller }: Booking) =>
  !!seller.variety?.trim() && (isUpdate || currentMode !== 'agriGreen')
export const getGrainCategoryDesc = (booking: Booking): string =>
  isVarietyLocked(booking) ? booking.seller.variety! : varietyName(booking)

// ---- the settings ----

export const settingOf = (entries: DictEntry[], name: string) => toDecimal(entries.find(({ key }) => String(key).trim() === name)?.value)

/** Tonnes as they may be typed. */
export const normalizeDecimalInput = (text: string): string => cleanDecimal(text, 2)

/** What one truck carries at least. */
export function minimumTonnageValue({ defaultTonnageConfig, fennockCompanyConfig, seller }: Booking): number {
  const ofCompany = toTwoDecimals(settingOf(fennockCompanyConfig, seller.companyName?.trim() ?? ''))
  const usual = Number(normalizeDecimalInput(String(defaultTonnageConfig[0]?.value ?? '')))
  return ofCompany > 0 ? ofCompany : usual > 0 ? usual : 40
}

/** Tonnes of grain that one tonne of farm-input right covers. */
export function getAgriGreenProportion(booking: Booking): number {
  const name = varietyName(booking)
  const proportion = settingOf(booking.greenChannelProportionConfig, name)
  return proportion > 0 ? proportion : name === '大豆' ? 12 : 20
}

export const totalTon = ({ drivers }: Pick<Booking, 'drivers'>): number => add(0, ...drivers.map(({ tonnage }) => toDecimal(tonnage)))
