// A booking, one driver's truck, as its pages show it, and what its state lets one do with it.
import type { Appointment, AppointmentChange } from '@/api/grainControl'
import { getStorage, removeStorage } from '@/device/storage'
import { redirectTo } from '@/navigation'
import { readMoment } from '@/utils/format'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { UserError } from '@/utils/userError'
import type { AppointmentMode } from './sellerContext'

/** Takes the booking that the previous page has stored for this one. After a reload there is none, so the list opens instead. */
export function takeBooking(context: 'appointment_detail_context' | 'appointment_car_number_context'): Appointment {
  const booking = getStorage<Appointment | ''>(context)
  removeStorage(context)
  if (!booking) redirectTo('/pages-appointment/appointmentList')
  return booking || {}
}

/** `badge` says in a list whom it waits for. */
interface BookingState {
  badge: string
  name: string
  tone?: 'waits' | 'now' | 'good'
}

const states: Record<string, BookingState> = {
  1: { badge: '待司机接单', name: '待接单', tone: 'waits' },
  2: { badge: '待司机发运', name: '待送粮', tone: 'now' },
  3: { badge: '运输中', name: '运输中', tone: 'good' },
  4: { badge: '已入场', name: '已入场' },
  5: { badge: '已关闭', name: '已关闭' },
}

export const stateOf = ({ status }: Appointment): BookingState => states[toTrimmedText(status)] ?? states[1]

export type BookingAction = '取消预约' | '变更司机' | '变更车辆' | '开始运输' | '终止送粮' | '填报车牌号'

const actions: Record<string, BookingAction[]> = {
  1: ['取消预约', '变更司机', '填报车牌号'],
  2: ['取消预约', '变更司机', '变更车辆', '开始运输'],
  3: ['变更车辆', '终止送粮'],
}

/** Whoever accepts a booking gives their car's number, so that is up to the driver. */
export function actionsOf({ status, mobile }: Appointment, ownPhone: string): BookingAction[] {
  const isDriver = !!ownPhone && toTrimmedText(mobile) === ownPhone
  return (actions[toTrimmedText(status)] ?? []).filter((action) => action !== '填报车牌号' || isDriver)
}

export const isGreen = ({ isGreen }: Appointment): boolean => toTrimmedText(isGreen) === '1'
export const isHadrell = ({ isHadrell }: Appointment): boolean => isHadrell === true || toTrimmedText(isHadrell) === '1'
export const grainTypeOf = ({ grainSaleBookDo: book }: Appointment): string => toTrimmedText(book?.grainType)

export const sellerPhone = ({ grainSaleBookDo: book, farmerPhone, sellerPhone, farmerMobile, phone }: Appointment): string =>
  book?.custPhone || farmerPhone || sellerPhone || farmerMobile || phone || ''

const channels: Record<string, AppointmentMode> = { 秋季订单绿通: 'autumnGreen', 农资订单绿通: 'agriGreen' }

/** On what right it was booked, and so under which it is changed. */
export function modeOf(booking: Appointment): AppointmentMode {
  const grainType = grainTypeOf(booking)
  if (grainType === '6' || grainType === '7') return 'ordinaryContract'
  if (!isGreen(booking)) return 'normal'
  return grainType === '9' ? 'dopraGreen' : (channels[toTrimmedText(booking.greenChannelType)] ?? 'summerGreen')
}

/** What is sent to change it: the booking as it is, with what becomes different. */
export function changed(booking: Appointment, change: AppointmentChange): AppointmentChange {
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

const HOURS_VALID = 72

/** Until when a certified seller's truck is let in, in milliseconds; not a number where its booking has no readable time. */
export function validUntil({ gmtCreate }: Appointment): number {
  if (!gmtCreate || Number(gmtCreate) < 0) return NaN
  return readMoment(gmtCreate).getTime() + HOURS_VALID * 3_600_000
}
