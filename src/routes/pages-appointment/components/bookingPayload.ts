// Creates the request data for a booking, and the data that the result page shows.
import type { AppointmentChange, NewBooking } from '@/api/grainControl'
import { div } from '@/utils/decimal'
import { toTwoDecimals, toDecimal } from '@/utils/quantity'
import { getAgriGreenProportion, getGrainCategoryDesc, isCompanyMode, isGreenMode, totalTon } from './bookingRules'
import type { Booking, Driver } from './bookingRules'
import type { AppointmentMode, Seller } from './sellerContext'

const greenChannelTypes: Partial<Record<AppointmentMode, string>> = {
  summerGreen: '夏季订单绿通',
  dopraGreen: '特殊绿通',
  autumnGreen: '秋季订单绿通',
  agriGreen: '农资订单绿通',
}
export const getGreenChannelType = (mode: AppointmentMode): string => greenChannelTypes[mode] ?? ''

/** Whether the seller is certified by Hadrell, as the backend expects it: 1, 0, or null if unknown. */
export const getIsHadrellValue = ({ isHadrell: flag }: Seller): number | null =>
  flag === undefined || flag === null || flag === '' ? null : Number(Number(flag) === 1)

/** Pages write "--" for a missing value; the backend expects an empty text. */
const omitDashes = (name?: string | null) => (name && name !== '--' ? name : '')
const getSellerName = ({ realName, name }: Seller) => omitDashes(realName) || omitDashes(name)

/** How many tonnes of the seller's farm-input permit the booking uses up. No field if it doesn't use such a permit. */
const createFarmInputFields = (booking: Booking, tonnes: number) =>
  booking.currentMode === 'agriGreen' ? { grainWeightForNf: toTwoDecimals(div(tonnes, getAgriGreenProportion(booking))) } : {}

/** The seller's fields in a truck's record, for new and for changed bookings. */
const createSellerFields = (booking: Booking) => {
  const { currentMode, seller } = booking
  return {
    greenChannelType: getGreenChannelType(currentMode),
    isGreen: isGreenMode(booking) ? '1' : '0',
    farmerName: getSellerName(seller),
    companyName: seller.companyName || '',
    grainCollectionTime: seller.grainCollectionTime || '',
    seasonDeliveryCode: seller.seasonDeliveryCode || '',
    isHadrell: getIsHadrellValue(seller),
  }
}

const createDriverFields = (booking: Booking, { phone, name, tonnage }: Driver) => {
  const mount = toTwoDecimals(toDecimal(tonnage))
  return { mobile: phone.trim(), name: name.trim() || '未注册', ...(mount && { mount, ...createFarmInputFields(booking, mount) }) }
}

/** `loginPhone` is the phone number of the account; enterprises book under it. */
export function buildCreatePayload(booking: Booking, loginPhone: string): NewBooking {
  const { currentMode, seller, dopraLimitData } = booking
  const totalTonnes = toTwoDecimals(totalTon(booking))
  const variety = getGrainCategoryDesc(booking)
  return {
    grainSaleBook: {
      farmerType: Number(seller.farmerType) || 1,
      grainType: seller.grainType || '1',
      // Prefer the contract number of the refetched permit. If that request failed, use the number from the previous page.
      contractNo: (currentMode === 'dopraGreen' && dopraLimitData?.contractNo) || omitDashes(seller.contractNo) || null,
      mobile: isCompanyMode(booking) ? loginPhone.trim() : (seller.phone ?? ''),
      idCardNum: seller.partnersLicenseNum || null,
      realName: getSellerName(seller),
      cosultantIdCardNum: seller.consultantIdCardNum || null,
      cosultantName: omitDashes(seller.consultantName),
      warehouseId: seller.companyId || null,
      warehouseName: seller.companyName || '',
      grainCategoryDesc: variety,
      greenChannel: isGreenMode(booking),
      grainWeight: totalTonnes,
      ...createFarmInputFields(booking, totalTonnes),
    },
    grainSaleBookDetailList: booking.drivers.map((driver) => ({
      ...createSellerFields(booking),
      companyId: seller.companyId || null,
      ...createDriverFields(booking, driver),
      cardNo: '',
      status: '1',
      sendDate: '',
      variety,
    })),
  }
}

/** Creates the request that replaces the driver. It repeats all other values as they were booked. */
export function buildUpdatePayload(booking: Booking): AppointmentChange {
  const {
    seller,
    drivers: [driver],
  } = booking
  return {
    id: seller.id || String(driver.id) || null,
    bookId: seller.bookId || null,
    userId: seller.userId || null,
    ...createSellerFields(booking),
    ...createDriverFields(booking, driver),
    cardNo: seller.cardNo || '',
    status: seller.status || '1',
    sendDate: seller.sendDate || '',
    hadrellNumber: seller.hadrellNumber?.trim() ?? '',
  }
}

/** Data for the result page, from which the user can notify the drivers by text message. */
export interface ShareContext {
  sellerName: string
  companyName: string
  grainCollectionTime: string
  seasonDeliveryCode: string
  isHadrell: number | string | boolean | null
  driverCount: number
  driverMobileList: string[]
  updatedAt: number
}

export function createShareContext(trucks: AppointmentChange[]): ShareContext {
  const [firstTruck = {}] = trucks
  const driverMobileList = trucks.map(({ mobile }) => mobile?.trim() ?? '').filter(Boolean)
  return {
    sellerName: firstTruck.farmerName ?? '',
    companyName: firstTruck.companyName ?? '',
    grainCollectionTime: firstTruck.grainCollectionTime ?? '',
    seasonDeliveryCode: firstTruck.seasonDeliveryCode ?? '',
    isHadrell: firstTruck.isHadrell ?? null,
    driverCount: trucks.length,
    driverMobileList,
    updatedAt: Date.now(),
  }
}
