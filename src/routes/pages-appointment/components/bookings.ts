// The booking of one truck: its state, the limit or permit that it uses, and what the user can do with it.
import type { Appointment, AppointmentChange } from '@/api/grainControl'
import { getStorage, removeStorage } from '@/device/storage'
import { redirectTo } from '@/navigation'
import { readMoment } from '@/utils/format'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { UserError } from '@/utils/userError'
import type { AppointmentMode } from './sellerContext'

/** Returns the booking that the previous page has stored for this page. After a reload there is none, so the list opens instead. */
export function readStoredBooking(storageKey: 'appointment_detail_context' | 'appointment_car_number_context'): Appointment {
  const booking = getStorage<Appointment | ''>(storageKey)
  removeStorage(storageKey)
  if (!booking) redirectTo('/pages-appointment/appointmentList')
  return booking || {}
}

/** `badge` is the text in lists. It also says who has to act next. */
interface BookingState {
  badge: string
  name: string
  tone?: 'gold' | 'blue' | 'green'
}

const states: Record<string, BookingState> = {
  1: { badge: '待司机接单', name: '待接单', tone: 'gold' },
  2: { badge: '待司机发运', name: '待送粮', tone: 'blue' },
  3: { badge: '运输中', name: '运输中', tone: 'green' },
  4: { badge: '已入场', name: '已入场' },
  5: { badge: '已关闭', name: '已关闭' },
}

export const getBookingState = ({ status }: Appointment): BookingState => states[toTrimmedText(status)] ?? states[1]

export type BookingAction = '取消预约' | '变更司机' | '变更车辆' | '开始运输' | '终止送粮' | '填报车牌号'

const actionsByStatus: Record<string, BookingAction[]> = {
  1: ['取消预约', '变更司机', '填报车牌号'],
  2: ['取消预约', '变更司机', '变更车辆', '开始运输'],
  3: ['变更车辆', '终止送粮'],
}

/** Only the driver can enter the plate (填报车牌号), because this accepts the booking. */
export function getAllowedActions({ status, mobile }: Appointment, ownPhone: string): BookingAction[] {
  const isDriver = !!ownPhone && toTrimmedText(mobile) === ownPhone
  return (actionsByStatus[toTrimmedText(status)] ?? []).filter((action) => action !== '填报车牌号' || isDriver)
}

/** Whether the truck may use the green channel (绿通), the fast lane at the depot. */
export const isGreen = ({ isGreen }: Appointment): boolean => toTrimmedText(isGreen) === '1'
/** Whether the seller is certified by Hadrell. */
export const isHadrell = ({ isHadrell }: Appointment): boolean => isHadrell === true || toTrimmedText(isHadrell) === '1'
export const getGrainType = ({ grainSaleBookDo: book }: Appointment): string => toTrimmedText(book?.grainType)

export const sellerPhone = ({ grainSaleBookDo: book, farmerPhone, sellerPhone, farmerMobile, phone }: Appointment): string =>
  book?.custPhone || farmerPhone || sellerPhone || farmerMobile || phone || ''

const greenChannelModes: Record<string, AppointmentMode> = { 秋季订单绿通: 'autumnGreen', 农资订单绿通: 'agriGreen' }

/** The kind of limit or permit under which the grain was booked. It stays the same when the booking is changed. */
export function getBookingMode(booking: Appointment): AppointmentMode {
  const grainType = getGrainType(booking)
  if (grainType === '6' || grainType === '7') return 'ordinaryContract'
  if (!isGreen(booking)) return 'normal'
  return grainType === '9' ? 'dopraGreen' : (greenChannelModes[toTrimmedText(booking.greenChannelType)] ?? 'summerGreen')
}

/** Creates the request that changes a booking. It must contain the whole booking, not only the changed fields. */
export function createBookingChange(booking: Appointment, change: AppointmentChange): AppointmentChange {
  const { id, bookId, mount } = booking
  if (!id || !bookId) throw new UserError('预约信息缺失')
  return {
    id,
    bookId,
    greenChannelType: booking.greenChannelType || '',
    isGreen: booking.isGreen || '0',
    userId: booking.userId || '',
    farmerName: booking.farmerName || '',
    companyName: booking.companyName || '',
    grainCollectionTime: booking.grainCollectionTime || '',
    mobile: booking.mobile || '',
    ...(toTrimmedText(mount) && { mount }),
    name: booking.name || '未注册',
    cardNo: booking.cardNo || '',
    sendDate: booking.sendDate || '',
    seasonDeliveryCode: booking.seasonDeliveryCode || '',
    ...change,
  }
}

const ENTRY_HOURS = 72

/** Until when the depot lets in a certified seller's truck, in milliseconds; NaN if the booking has no readable time. */
export function getEntryDeadline({ gmtCreate }: Appointment): number {
  if (!gmtCreate || Number(gmtCreate) < 0) return NaN
  return readMoment(gmtCreate).getTime() + ENTRY_HOURS * 3_600_000
}
