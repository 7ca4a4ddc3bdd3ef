/*
 * These tests check single entries of the result of `getPaymentErrors`, where false means that a
 * field is fine and a text is the message to show. Each case overrides a few fields of an empty
 * payment, so the other fields may report errors too, which the tests ignore.
 */
import { expect, it } from 'vitest'
import { createEmptyPayment, getPaymentErrors } from './paymentForm'

const errors = (fields: object, pictures = 1) => getPaymentErrors({ ...createEmptyPayment(), ...fields }, pictures)

it('accepts only amounts above zero with at most two decimals', () => {
  const passes = (settledAmount: string) => !errors({ settledAmount }).settledAmount
  expect(['5', '5.5', '10.05', '0.01', '0.5', '0.10'].every(passes)).toBe(true)
  expect(['0', '0.0', '0.00', '05', '.5', '5.', '1.234', ''].some(passes)).toBe(false)
})

it('requires the account holder unless the payment type is "其他"', () => {
  expect(errors({ paymentType: '汇款' }).transferorAccountName).toBe('请填写转账银行户名')
  expect(errors({ paymentType: '其他' }).transferorAccountName).toBe(false)
})

// The first account has 20 digits, one over the limit of 19. The second fails because of its
// space. An empty account passes, as the field is optional.
it.each([
  ['12345678901234567890', '转账银行账号长度在19个字符以内'],
  ['6228 4800', '转账银行账号只能为数字'],
  ['', false],
])('account %s: %s', (transferorAccount, error) => expect(errors({ transferorAccount }).transferorAccount).toBe(error))
