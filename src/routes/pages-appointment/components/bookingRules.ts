// The booking form's data, the kinds of bookings, and the settings that apply to them.
import type { DictEntry } from '@/api/farmerGoods'
import type { GreenLimit } from '@/api/grainControl'
import { cleanDecimal } from '@/utils/cleanDecimal'
import { add } from '@/utils/decimal'
import { toTwoDecimals, toDecimal } from '@/utils/quantity'
import type { AppointmentMode, Seller } from './sellerContext'

export interface Driver {
  id: string | number
  phone: string
  /** Name of the registered user with this phone number. */
  name: string
  /** Tonnes that the truck will carry. While the user is typing, exactly what they have typed. */
  tonnage: string
  /** The tonnes that the user has entered. A limit can reduce `tonnage`. When the limit rises again, `tonnage` gets this value back. */
  enteredTonnage?: string
  /**
   * True if less than a truck's minimum was left when the truck was added. As long as it is the last truck, its tonnes are then the
   * remaining ones, up to one truck's minimum. False once the user has entered its tonnes.
   */
  tonnageLimited: boolean
}

export const grainVarietyList = [
  { text: '玉米', value: 'corn' },
  { text: '大豆', value: 'soybean' },
  { text: '水稻', value: 'rice' },
] as const
export type GrainVariety = (typeof grainVarietyList)[number]['value']

/** Settings from the backend's dictionary. */
export interface BookingSettings {
  defaultTonnageConfig: DictEntry[]
  fennockCompanyConfig: DictEntry[]
  greenChannelProportionConfig: DictEntry[]
  returnUpperLimitConfig: DictEntry[]
}

export interface Booking extends BookingSettings {
  currentMode: AppointmentMode
  /** True if only the driver of an existing booking is changed. */
  isDriverChange: boolean
  skipNormalQuotaCheck: boolean
  seller: Seller
  drivers: Driver[]
  selectedGrainVariety: GrainVariety
  /** The latest state of the special permit, fetched from the backend. */
  dopraLimitData?: GreenLimit
}

export const MAX_DRIVERS = 10

// ---- the kinds of bookings ----

export const isGreenMode = ({ currentMode }: Booking) => currentMode.endsWith('Green')
export const isCompanyMode = ({ seller }: Booking) => Number(seller.farmerType) === 2
export const isCompanyContractMode = (booking: Booking) =>
  isCompanyMode(booking) && (booking.currentMode === 'ordinaryContract' || !!booking.seller.contractTitle?.trim())
/** Whether the special permit counts trips, regardless of their tonnes. */
export const isDopraTimesMode = ({ currentMode, seller }: Booking) => currentMode === 'dopraGreen' && Number(seller.greenLimitType) === 2

/** Whether depot, season code and contract are all missing. No depot would ever see such a booking. */
export const hasNoDestination = ({ seller }: Booking) => !seller.companyId && !seller.seasonDeliveryCode && !seller.contractNo

/** Farm-input permits don't cover rice. */
export const getAvailableVarieties = ({ currentMode }: Booking) =>
  grainVarietyList.filter(({ value }) => currentMode !== 'agriGreen' || value !== 'rice')

export const varietyName = ({ selectedGrainVariety }: Booking) =>
  grainVarietyList.find(({ value }) => value === selectedGrainVariety)?.text ?? '玉米'

/** Whether the user can't change the variety, because the seller or the contract is registered for it. */
export const isVarietyLocked = ({ currentMode, isDriverChange, seller }: Booking) =>
  !!seller.variety?.trim() && (isDriverChange || currentMode !== 'agriGreen')
export const getGrainCategoryDesc = (booking: Booking): string =>
  isVarietyLocked(booking) ? booking.seller.variety! : varietyName(booking)

// ---- the settings ----

export const findSettingNumber = (entries: DictEntry[], name: string) =>
  toDecimal(entries.find(({ key }) => String(key).trim() === name)?.value)

export const normalizeDecimalInput = (text: string): string => cleanDecimal(text, 2)

/** The smallest load of one truck, in tonnes. */
export function minimumTonnageValue({ defaultTonnageConfig, fennockCompanyConfig, seller }: Booking): number {
  const companyMinimum = toTwoDecimals(findSettingNumber(fennockCompanyConfig, seller.companyName?.trim() ?? ''))
  const generalMinimum = Number(normalizeDecimalInput(String(defaultTonnageConfig[0]?.value ?? '')))
  return companyMinimum > 0 ? companyMinimum : generalMinimum > 0 ? generalMinimum : 40
}

/** Tonnes of grain that one tonne of farm-input permit covers. */
export function getAgriGreenProportion(booking: Booking): number {
  const name = varietyName(booking)
  const proportion = findSettingNumber(booking.greenChannelProportionConfig, name)
  return proportion > 0 ? proportion : name === '大豆' ? 12 : 20
}

export const totalTon = ({ drivers }: Pick<Booking, 'drivers'>): number => add(0, ...drivers.map(({ tonnage }) => toDecimal(tonnage)))
