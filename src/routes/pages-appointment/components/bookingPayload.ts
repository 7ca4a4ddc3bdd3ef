// A booking as the backend takes it, and what the page after it has to know.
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

/** 1 or 0; null where it isn't known. */
export const getIsHadrellValue = ({ isHadrell: flag }: Seller): number | null =>
  flag === undefined || flag === null || flag === '' ? null : Number(Number(flag) === 1)

/** A page that doesn't know it has written "--". */
const known = (name?: string | null) => (name && name !== '--' ? name : '')
const sellerName = ({ realName, name }: Seller) => known(realName) || known(name)

/** In tonnes of farm-input right, where the booking takes any. */
const inRight = (booking: Booking, tonnes: number) =>
  booking.currentMode === 'agriGreen' ? { grainWeightForNf: toTwoDecimals(div(tonnes, getAgriGreenProportion(booking))) } : {}

/** What a truck's record says of its seller, new or changed. */
const sellerFields = (booking: Booking) => {
  const { currentMode, seller } = booking
  return {
    greenChannelType: getGreenChannelType(currentMode),
    isGreen: isGreenMode(booking) ? '1' : '0',
    farmerName: sellerName(seller),
    companyName: seller.companyName || '',
    grainCollectionTime: seller.grainCollectionTime || '',
    seasonDeliveryCode: seller.seasonDeliveryCode || '',
    isHadrell: getIsHadrellValue(seller),
  }
}

const driverFields = (booking: Booking, { phone, name, tonnage }: Driver) => {
  const mount = toTwoDecimals(toDecimal(tonnage))
  return { mobile: phone.trim(), name: name.trim() || '未注册', ...(mount && { mount, ...inRight(booking, mount) }) }
}

/** `loginPhone` is that of the account, under which enterprises book. */
export function buildCreatePayload(booking: Booking, loginPhone: string): NewBooking {
  const { currentMode, seller, dopraLimitData } = booking
  const total = toTwoDecimals(totalTon(booking))
  const variety = getGrainCategoryDesc(booking)
  return {
    grainSaleBook: {
      farmerType: Number(seller.farmerType) || 1,
      grainType: seller.grainType || '1',
      // The newest answer may have got lost on its way; the page before knew the right's contract too.
      contractNo: (currentMode === 'dopraGreen' && dopraLimitData?.contractNo) || known(seller.contractNo) || null,
      mobile: isCompanyMode(booking) ? loginPhone.trim() : (seller.phone ?? ''),
      idCardNum: seller.partnersLicenseNum || null,
      realName: sellerName(seller),
      cosultantIdCardNum: seller.consultantIdCardNum || null,
      cosultantName: known(seller.consultantName),
      warehouseId: seller.companyId || null,
      warehouseName: seller.companyName || '',
      grainCategoryDesc: variety,
      greenChannel: isGreenMode(booking),
      grainWeight: total,
      ...inRight(booking, total),
    },
    grainSaleBookDetailList: booking.drivers.map((driver) => ({
      ...sellerFields(booking),
      companyId: seller.companyId || null,
      ...driverFields(booking, driver),
      cardNo: '',
      status: '1',
      sendDate: '',
      variety,
    })),
  }
}

/** Everything but the driver stays as it was booked. */
export function buildUpdatePayload(booking: Booking): AppointmentChange {
  const {
    seller,
    drivers: [driver],
  } = booking
  return {
    id: seller.id || String(driver.id) || null,
    bookId: seller.bookId || null,
    userId: seller.userId || null,
    ...sellerFields(booking),
    ...driverFields(booking, driver),
    cardNo: seller.cardNo || '',
    status: seller.status || '1',
    sendDate: seller.sendDate || '',
    hadrellNumber: seller.hadrellNumber?.trim() ?? '',
  }
}

/** What the page after a booking shows, and tells the drivers. */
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

export function shareContextOf(trucks: AppointmentChange[]): ShareContext {
  const [first = {}] = trucks
  const driverMobileList = trucks.map(({ mobile }) => mobile?.trim() ?? '').filter(Boolean)
  return {
    sellerName: first.farmerName ?? '',
    companyName: first.companyName ?? '',
    grainCollectionTime: first.grainCollectionTime ?? '',
    seasonDeliveryCode: first.seasonDeliveryCode ?? '',
    isHadrell: first.isHadrell ?? null,
    driverCount: trucks.length,
    driverMobileList,
    updatedAt: Date.now(),
  }
}
