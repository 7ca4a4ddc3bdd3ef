/*
 * Checks how a raw booking is read and changed: which actions its state allows, its mode, the
 * change request built from it, its remaining quota and its entry deadline. Most tests are tables
 * in which each row is one rule or edge case. The quota cases share the seller data below, which
 * the bookings point into by season code, or by grain type and contract number. Numbers and texts
 * are mixed on purpose in the inputs, since both forms have to give the same result.
 */
import { expect, it } from 'vitest'
import type { Appointment, SellerQuotas } from '@/api/grainControl'
import { createGreenQuota, findRemainingQuota } from './bookingQuota'
import { getAllowedActions, createBookingChange, getBookingMode, getEntryDeadline } from './bookings'
import type { BookingAction } from './bookings'

const DRIVER = '13900000001'

it.each<[string | number | undefined, BookingAction[]]>([
  ['1', ['取消预约', '变更司机', '填报车牌号']],
  [2, ['取消预约', '变更司机', '变更车辆', '开始运输']],
  ['3', ['变更车辆', '终止送粮']],
  ['4', []],
  ['5', []],
  [undefined, []],
])('in state %s the driver can choose %o', (status, actions) => {
  // The space before the phone number must not matter: the booking's number is trimmed before it
  // is compared with the user's own.
  expect(getAllowedActions({ status, mobile: ` ${DRIVER}` }, DRIVER)).toEqual(actions)
  const otherActions = actions.filter((action) => action !== '填报车牌号')
  expect(getAllowedActions({ status, mobile: DRIVER }, '13900000002')).toEqual(otherActions)
  // Two empty numbers are equal, so without the check for an empty own phone, a user without a
  // number would count as the driver.
  expect(getAllowedActions({ status, mobile: '' }, '')).toEqual(otherActions)
})

const createBooking = (grainType: string | number, isGreen: string | number, greenChannelType = ''): Appointment => ({
  isGreen,
  greenChannelType,
  grainSaleBookDo: { grainType },
})

// The grain type is looked at first: 6 and 7 give a contract booking even when the green channel
// is off. Type 9 needs the green channel, or it falls back to normal. For other green bookings the
// trimmed channel name decides, and a missing or unlisted name ends as summerGreen.
it.each([
  [createBooking('1', '0'), 'normal'],
  [createBooking(6, '1'), 'ordinaryContract'],
  [createBooking('7', '0'), 'ordinaryContract'],
  [createBooking('9', 1, '特殊绿通'), 'dopraGreen'],
  [createBooking('9', '0'), 'normal'],
  [createBooking('5', '1', ' 秋季订单绿通'), 'autumnGreen'],
  [createBooking('8', '1', '农资订单绿通'), 'agriGreen'],
  [createBooking('4', '1', '夏季订单绿通'), 'summerGreen'],
  [{ isGreen: '1' }, 'summerGreen'],
  [{}, 'normal'],
])('the booking %o has the mode %s', (booking, mode) => expect(getBookingMode(booking)).toBe(mode))

it('sends the whole booking with only the given fields changed', () => {
  const booking: Appointment = {
    id: '7',
    bookId: '3',
    status: '2',
    mount: '35.50',
    mobile: DRIVER,
    name: '李强',
    cardNo: '黑A12345',
    sendDate: '2026-10-08',
    isGreen: 1,
    greenChannelType: '农资订单绿通',
    farmerName: '王建国',
    sendQrCode: 'x',
  }
  // `sendQrCode` must be absent here, because only a fixed set of fields is copied. Fields that
  // the booking lacks are sent as empty text.
  expect(createBookingChange(booking, { status: '3' })).toEqual({
    id: '7',
    bookId: '3',
    status: '3',
    mount: '35.50',
    mobile: DRIVER,
    name: '李强',
    cardNo: '黑A12345',
    sendDate: '2026-10-08',
    isGreen: 1,
    greenChannelType: '农资订单绿通',
    farmerName: '王建国',
    userId: '',
    companyName: '',
    grainCollectionTime: '',
    seasonDeliveryCode: '',
  })
  // An empty `mount` is left out of the request instead of being sent as empty text, unlike the
  // other fields.
  const withoutFields = createBookingChange({ id: '7', bookId: '3' }, {})
  expect(withoutFields).toMatchObject({ name: '未注册', isGreen: '0' })
  expect(withoutFields).not.toHaveProperty('mount')
  expect(() => createBookingChange({ id: '7' }, { status: '5' })).toThrow('预约信息缺失')
})

/**
 * The amounts are chosen for their edges. Season A is overdrawn (100 - 120), so its rest must stop
 * at 0, while B leaves 100 - 64.9 = 35.1. QS1 shows that an empty text is skipped but a 0 counts,
 * so the 9 after it is not used. N1 holds both a permit amount and a grain amount.
 */
const sellerData: SellerQuotas = {
  plantingInfo: {
    farmerInfoList: [
      { seasonDeliveryCode: 'A', recycleLimit: 100, recycledTonnage: 120 },
      { seasonDeliveryCode: 'B', recycleLimit: 100, recycledTonnage: 64.9 },
    ] as never,
  },
  autumnOrders: [
    { contractNumber: 'QS1', undeliveredQuantity: '', remainingQuantity: 0, remainingTonnage: 9 },
    { orderNo: 'QS2', undeliveredQuantity: '80.50' },
  ],
  loanProtocols: [{ contractNo: 'L1', remainingTonnage: 12 }],
  farmerOders: [{ orderNo: 'N1', cerealPointUnused: 2.5, undeliveredQuantity: 40 }],
}
const bookingUnder = (grainType: string, contractNo?: string): Appointment => ({ isGreen: '1', grainSaleBookDo: { grainType, contractNo } })

// An undefined result means that the quota can't be determined, which differs from '0', nothing
// left. A lone contract is used only if the booking names none: type 6 without a number finds L1,
// but with L2 it finds nothing.
it.each<[string, Appointment, string | undefined]>([
  ['a season whose limit is used up', { seasonDeliveryCode: 'A' }, '0'],
  ['a season', { seasonDeliveryCode: ' B' }, '35.1'],
  ['a season that isn’t among several others', { seasonDeliveryCode: 'C' }, undefined],
  ['a contract by its number', bookingUnder('5', 'QS2'), '80.5'],
  ['a contract without the green channel', { ...bookingUnder('5', 'QS2'), isGreen: '0' }, '80.5'],
  ['a contract of which nothing is left', bookingUnder('5', 'QS1'), '0'],
  ['the only contract of its kind', bookingUnder('6'), '12'],
  ['a farm-input permit, not its grain', bookingUnder('8', 'N1'), '2.5'],
  ['one of several contracts', bookingUnder('5'), undefined],
  ['a contract that no longer exists', bookingUnder('6', 'L2'), undefined],
])('finds the remaining quota of %s', (_case, booking, value) => {
  expect(findRemainingQuota(sellerData, booking)).toEqual(value === undefined ? undefined : { value, unit: '吨', greenLimitType: 1 })
})

// The season has no delivered tonnes, which count as 0, so the whole limit of 100 remains.
it('uses the only season for a booking without a season code, unless it belongs to another depot', () => {
  const only = { plantingInfo: { farmerInfoList: [{ companyId: '11', recycleLimit: 100 }] as never } }
  expect(['11', '12'].map((companyId) => findRemainingQuota(only, { companyId })?.value)).toEqual(['100', undefined])
})

// The limit type only says which amount is preferred: trips for 2, tonnes for 1. If that one is
// missing or empty, the other is used, and the unit follows the amount found. So type 1 with only
// 0 trips reads 0次, since 0 is a real value.
it.each([
  [{ greenLimitType: 2, remainingGreenTimes: 3, remainingGreenTonnage: 50 }, '3次'],
  [{ greenLimitType: 1, remainingGreenTimes: 3, remainingGreenTonnage: 50 }, '50吨'],
  [{ greenLimitType: 1, remainingGreenTimes: 0 }, '0次'],
  [{ greenLimitType: 2, remainingGreenTonnage: '50.0' }, '50吨'],
  [{ greenLimitType: 2, remainingGreenTimes: '' }, undefined],
  [{ greenLimitType: 1, greenMount: 30 }, '30吨'],
])('reads the special permit %o as %s', (limit, expected) => {
  const quota = createGreenQuota(limit)
  expect(quota && quota.value + quota.unit).toBe(expected)
})

it.each([
  ['2026-10-08 09:12:00', '2026-10-11T09:12:00'],
  ['2026/10/08 09:12:00', '2026-10-11T09:12:00'],
  [new Date('2026-10-08T09:12:00').getTime(), '2026-10-11T09:12:00'],
  ['soon', undefined],
  ['', undefined],
  [0, undefined],
])('lets in a certified seller’s truck for 72 hours after %s', (gmtCreate, end) => {
  // `toBe` treats NaN as equal to NaN, so unreadable and missing times can be checked in the same
  // way as real ones.
  expect(getEntryDeadline({ gmtCreate })).toBe(end ? new Date(end).getTime() : NaN)
})
