import { expect, it } from 'vitest'
import type { Appointment, GrainControlInit } from '@/api/grainControl'
import { greenQuota, quotaLeft } from './bookingQuota'
import { actionsOf, changed, modeOf, validUntil } from './bookings'
import type { BookingAction } from './bookings'

const DRIVER = '13900000001'

it.each<[string | number | undefined, BookingAction[]]>([
  ['1', ['取消预约', '变更司机', '填报车牌号']],
  [2, ['取消预约', '变更司机', '变更车辆', '开始运输']],
  ['3', ['变更车辆', '终止送粮']],
  ['4', []],
  ['5', []],
  [undefined, []],
])('in state %s the driver may do %o', (status, actions) => {
  expect(actionsOf({ status, mobile: ` ${DRIVER}` }, DRIVER)).toEqual(actions)
  const others = actions.filter((action) => action !== '填报车牌号')
  expect(actionsOf({ status, mobile: DRIVER }, '13900000002')).toEqual(others)
  expect(actionsOf({ status, mobile: '' }, '')).toEqual(others)
})

const booked = (grainType: string | number, isGreen: string | number, greenChannelType = ''): Appointment => ({
  isGreen,
  greenChannelType,
  grainSaleBookDo: { grainType },
})

it.each([
  [booked('1', '0'), 'normal'],
  [booked(6, '1'), 'ordinaryContract'],
  [booked('7', '0'), 'ordinaryContract'],
  [booked('9', 1, '特殊绿通'), 'dopraGreen'],
  [booked('9', '0'), 'normal'],
  [booked('5', '1', ' 秋季订单绿通'), 'autumnGreen'],
  [booked('8', '1', '农资订单绿通'), 'agriGreen'],
  [booked('4', '1', '夏季订单绿通'), 'summerGreen'],
  [{ isGreen: '1' }, 'summerGreen'],
  [{}, 'normal'],
])('%o is changed under %s', (booking, mode) => expect(modeOf(booking)).toBe(mode))

it('changes nothing but what is to become different', () => {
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
  expect(changed(booking, { status: '3' })).toEqual({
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
  const bare = changed({ id: '7', bookId: '3' }, {})
  expect(bare).toMatchObject({ name: '未注册', isGreen: '0' })
  expect(bare).not.toHaveProperty('mount')
  expect(() => changed({ id: '7' }, { status: '5' })).toThrow('预约信息缺失')
})

const init: GrainControlInit = {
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
const under = (grainType: string, contractNo?: string): Appointment => ({ isGreen: '1', grainSaleBookDo: { grainType, contractNo } })

it.each<[string, Appointment, string | undefined]>([
  ['a limit that is used up', { seasonDeliveryCode: 'A' }, '0'],
  ['the seller’s limit', { seasonDeliveryCode: ' B' }, '35.1'],
  ['one of several sellers that isn’t known', { seasonDeliveryCode: 'C' }, undefined],
  ['a contract by its number', under('5', 'QS2'), '80.5'],
  ['a contract without the green channel', { ...under('5', 'QS2'), isGreen: '0' }, '80.5'],
  ['a contract of which nothing is left', under('5', 'QS1'), '0'],
  ['the only contract of its kind', under('6'), '12'],
  ['a farm-input right, not its grain', under('8', 'N1'), '2.5'],
  ['one of several contracts', under('5'), undefined],
  ['a contract that is gone', under('6', 'L2'), undefined],
])('finds what is left of %s', (_case, booking, value) => {
  expect(quotaLeft(init, booking)).toEqual(value === undefined ? undefined : { value, unit: '吨', greenLimitType: 1 })
})

it('takes the only season for the booking’s own, unless it is another depot’s', () => {
  const only = { plantingInfo: { farmerInfoList: [{ companyId: '11', recycleLimit: 100 }] as never } }
  expect(['11', '12'].map((companyId) => quotaLeft(only, { companyId })?.value)).toEqual(['100', undefined])
})

it.each([
  [{ greenLimitType: 2, remainingGreenTimes: 3, remainingGreenTonnage: 50 }, '3次'],
  [{ greenLimitType: 1, remainingGreenTimes: 3, remainingGreenTonnage: 50 }, '50吨'],
  [{ greenLimitType: 1, remainingGreenTimes: 0 }, '0次'],
  [{ greenLimitType: 2, remainingGreenTonnage: '50.0' }, '50吨'],
  [{ greenLimitType: 2, remainingGreenTimes: '' }, undefined],
  [{ greenLimitType: 1, greenMount: 30 }, '30吨'],
])('counts a special right of %o as %s', (limit, expected) => {
  const quota = greenQuota(limit)
  expect(quota && quota.value + quota.unit).toBe(expected)
})

it.each([
  ['2026-10-08 09:12:00', '2026-10-11T09:12:00'],
  ['2026/10/08 09:12:00', '2026-10-11T09:12:00'],
  [new Date('2026-10-08T09:12:00').getTime(), '2026-10-11T09:12:00'],
  ['soon', undefined],
  ['', undefined],
  [0, undefined],
])('lets a certified truck in for 72 hours from %s', (gmtCreate, end) => {
  expect(validUntil({ gmtCreate })).toBe(end ? new Date(end).getTime() : NaN)
})
