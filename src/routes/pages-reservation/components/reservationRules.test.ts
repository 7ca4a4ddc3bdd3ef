/*
 * Checks the two pure rule functions of the reservation form, without mocks or a component. The
 * error cases change a few fields of one form that passes and look at the first message, so rows
 * with several faults also pin the order of the rules. The green channel cases call the quota rule
 * directly with small quota objects.
 */
import { expect, test } from 'vitest'
import type { BookingForm } from '@/api/reservation'
import { canUseGreenChannel } from './greenRule'
import { emptyForm } from './reservation'
import { findErrors } from './reservationRules'

/**
 * Starts from `emptyForm`, so `graintype` is 1. The far-off date keeps the form valid on whatever
 * day the tests run.
 */
const validForm: BookingForm = {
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
/**
 * `grainCategoryDesc` still comes from `validForm`; a sale by order fails without it.
 */
const orderFields = { graintype: 2, booknum: 'QD1', companyId: '11', payType: 1, grainCategoryId: '5' } as const
/**
 * The remaining 24,000 jin are exactly 12 tonnes: the valid weight 12 passes, and 12.0005 tonnes,
 * which is 24,001 jin, is over.
 */
const limit = { grainReturnedLimit: 60_000, grainReturnedCompleted: 36_000, grainRemaining: 24_000 }
const firstError = (fields: Partial<BookingForm>, needsCard = true) => findErrors({ ...validForm, ...fields }, { limit, needsCard })[0]?.[1]

test.each<[string | undefined, Partial<BookingForm>]>([
  [undefined, {}],
  [undefined, orderFields],
  ['请选择库点', { name: '', mobile: '' }],
  ['粮食品种不能为空', { grainCategoryId: '' }],
  // A booking needs more than 0 tonnes.
  ['请正确填写送粮重量', { grainWeight: '0' }],
  ['请选择结算方式', { ...orderFields, payType: '', companyId: '' }],
  ['请选择业务单号', { ...orderFields, booknum: '', payType: '' }],
  ['请选预计排队时间', { greenChannel: 'true' }],
  [undefined, { greenChannel: 'true', deliveryTimeRange: 0 }],
  ['预约日期不可早于今天', { pickupStartDate: '2025-12-24' }],
  ['请选择银行卡', { cardId: undefined }],
  ['您当前预约的回粮量已超过整体回粮上限，会影响您最后的结算，可联系服务顾问咨询详情', { grainWeight: '12.0005' }],
])('shows the most important error: %s', (message, fields) => {
  expect(firstError(fields)).toBe(message)
})

test('no bank card is required if the setting is off', () => {
  expect(firstError({ cardId: undefined }, false)).toBeUndefined()
})

// Weights are in jin. The first rows show precedence: code 0003 wins over `ruleQuotaContrast:
// false`, which in turn wins over code 0002.
test.each([
  ['the depot has no green channel', { code: '0003', ruleQuotaContrast: false }, true, 1, false],
  ['the seller isn’t allowed to use it', { ruleQuotaContrast: false }, false, 1, false],
  ['no quota applies', { code: '0002', ruleQuotaContrast: false }, true, 1, true],
  ['the quota is used up', { code: '0002', greenQuotaRatio: true, greenInCompleted: 900 }, true, 1, false],
  ['the quota is just enough', { greenQuotaRatio: true, greenInCompleted: 900 }, true, 900, true],
  ['the quota is too small', { greenQuotaRatio: true, greenInCompleted: 900 }, true, 901, false],
  ['the remaining quota is unknown', { greenQuotaRatio: true }, true, 901, true],
  ['the quota is empty', {}, true, 1, undefined],
])('green channel: %s', (_, quota, hasPermission, weightInJin, green) => {
  expect(canUseGreenChannel(quota, hasPermission, weightInJin)).toBe(green)
})
