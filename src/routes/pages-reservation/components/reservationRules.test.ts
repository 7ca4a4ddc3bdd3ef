import { expect, test } from 'vitest'
import type { BookingForm } from '@/api/reservation'
import { greenByTips } from './greenRule'
import { emptyForm } from './reservation'
import { troublesOf } from './reservationRules'

const filledIn: BookingForm = {
  ...emptyForm(),
  name: '双城库',
  grainCategoryId: 5,
  grainCategoryDesc: '玉米',
  grainWeight: '12',
  helpCategory: ['4'],
  pickupStartDate: '9999-12-28',
  detailAddress: '东跃村',
  mobile: '1',
  greenChannel: 'false',
  bankCardFront: '1',
  idCardFront: '2',
  idCardBack: '3',
  cardId: '4',
}
const ofOrder = { graintype: 2, booknum: 'QD1', companyId: '11', payType: 1, grainCategoryId: '5' } as const
const limit = { grainReturnedLimit: 60_000, grainReturnedCompleted: 36_000, grainRemaining: 24_000 }
const first = (fields: Partial<BookingForm>, needsCard = true) => troublesOf({ ...filledIn, ...fields }, { limit, needsCard })[0]?.[1]

test.each<[string | undefined, Partial<BookingForm>]>([
  [undefined, {}],
  [undefined, ofOrder],
  ['请选择库点', { name: '', mobile: '' }],
  ['粮食品种不能为空', { grainCategoryId: '' }],
  // Nobody books nothing.
  ['请正确填写送粮重量', { grainWeight: '0' }],
  ['请选择结算方式', { ...ofOrder, payType: '', companyId: '' }],
  ['请选择业务单号', { ...ofOrder, booknum: '', payType: '' }],
  ['请选预计排队时间', { greenChannel: 'true' }],
  [undefined, { greenChannel: 'true', deliveryTimeRange: 0 }],
  ['预约日期不可早于今天', { pickupStartDate: '2025-12-24' }],
  ['请选择银行卡', { cardId: undefined }],
  ['您当前预约的回粮量已超过整体回粮上限，会影响您最后的结算，可联系服务顾问咨询详情', { grainWeight: '12.0005' }],
])('first of all: %s', (message, fields) => {
  expect(first(fields)).toBe(message)
})

test('without the switch no card is asked for', () => {
  expect(first({ cardId: undefined }, false)).toBeUndefined()
})

test.each([
  ['the depot has none', { code: '0003', ruleQuotaContrast: false }, true, 1, false],
  ['the seller may not use it', { ruleQuotaContrast: false }, false, 1, false],
  ['no quota counts', { code: '0002', ruleQuotaContrast: false }, true, 1, true],
  ['the quota is used up', { code: '0002', greenQuotaRatio: true, greenInCompleted: 900 }, true, 1, false],
  ['it still takes as much', { greenQuotaRatio: true, greenInCompleted: 900 }, true, 900, true],
  ['it takes less', { greenQuotaRatio: true, greenInCompleted: 900 }, true, 901, false],
  ['nobody says how much it takes', { greenQuotaRatio: true }, true, 901, true],
  ['nothing is said', {}, true, 1, undefined],
])('green channel, %s', (_, tips, allowed, jin, green) => {
  expect(greenByTips(tips, allowed, jin)).toBe(green)
})
