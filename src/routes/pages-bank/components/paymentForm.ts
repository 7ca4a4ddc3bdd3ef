// The fields and checks of the form with which users report that they paid a storage bill by bank transfer.
import type { OfflinePayment } from '@/api/grainBank'

/**
 * `getPaymentErrors` compares the payment type with the literal text '其他', so a new wording for
 * that entry must be changed there too.
 */
export const paymentTypes = ['银行转账', '手机转账', '汇款', '其他']

/**
 * This is a function and not a shared constant, so that every form gets its own
 * `transferImageList` array.
 */
export const createEmptyPayment = (): OfflinePayment => ({
  grainBankSettlementId: '',
  platformId: '',
  platformName: '',
  paymentName: '',
  paymentBankName: '',
  paymentAccount: '',
  paymentType: '',
  transferorName: '',
  transferorBankName: '',
  transferorBankAddress: '',
  transferorAccount: '',
  transferorAccountName: '',
  settledAmount: '',
  balanceDate: '',
  transferImageList: [],
})

/** An amount above zero with at most two decimals. */
const AMOUNT_PATTERN = /^([1-9]\d*(\.\d{1,2})?|0\.([1-9]|\d[1-9]|[1-9]\d))$/

/**
 * Returns false if the text fits, also for a missing text, which counts as length 0. A text of
 * exactly `maxLength` characters still passes.
 */
const getLengthError = (text: string | undefined, maxLength: number, name: string) =>
  (text ?? '').length > maxLength && `${name}长度在${maxLength}个字符以内`

/**
 * Each entry is false or the message for that field, so a form is valid when no entry is truthy.
 * The account holder is required only once a payment type other than '其他' is chosen. For the
 * amount, the length check comes before the pattern, so an overlong amount reports its length even
 * if its format is wrong too.
 */
export function getPaymentErrors(form: OfflinePayment, pictureCount: number) {
  // The text form lets numbers and typed text go through the same checks. The number 0 becomes
  // '0', which counts as filled in and then fails the pattern.
  const amount = String(form.settledAmount ?? '')
  const account = form.transferorAccount ?? ''
  return {
    paymentType: !form.paymentType && '线下支付方式不能为空',
    transferorName: form.transferorName ? getLengthError(form.transferorName, 10, '付款人姓名') : '付款人姓名不能为空',
    transferorBankName: getLengthError(form.transferorBankName, 60, '转账银行名'),
    transferorBankAddress: getLengthError(form.transferorBankAddress, 60, '转账银行所在省市'),
    transferorAccount: /\D/.test(account) ? '转账银行账号只能为数字' : getLengthError(account, 19, '转账银行账号'),
    transferorAccountName:
      form.paymentType && form.paymentType !== '其他' && !form.transferorAccountName
        ? '请填写转账银行户名'
        : getLengthError(form.transferorAccountName, 60, '转账银行户名'),
    settledAmount: !amount
      ? '付款金额不能为空'
      : getLengthError(amount, 16, '付款金额') || (!AMOUNT_PATTERN.test(amount) && '付款金额只支持大于零的两位小数'),
    balanceDate: !form.balanceDate && '付款日期不能为空',
    pictures: !pictureCount && '请上传付款证明图片',
  }
}
