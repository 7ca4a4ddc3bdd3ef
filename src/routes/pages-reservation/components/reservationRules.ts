// The error messages of the reservation form, the most important first.
import type { BookingForm, DeliveryLimit } from '@/api/reservation'
import { mul } from '@/utils/decimal'
import { formatDate } from '@/utils/format'

/**
 * A field can appear in several errors: 'booknum' also stands for an order's missing payment
 * method or grain.
 */
export type Field =
  // prettier-ignore
  | 'booknum'
  | 'depot'
  | 'category'
  | 'weight'
  | 'help'
  | 'date'
  | 'address'
  | 'card'
  | 'mobile'
  | 'green'
  | 'queue'
  | 'bankCardFront'
  | 'idCardFront'
  | 'idCardBack'

type FormError = [field: Field, message: string]

interface CheckOptions {
  /**
   * If this is null or undefined, the weight isn't compared with a remaining amount.
   */
  limit?: DeliveryLimit | null
  needsCard: boolean
  /**
   * Compared with the pickup date as text, so it needs the same year-first, zero-padded format.
   */
  today?: string
}

export function findErrors(form: BookingForm, { limit, needsCard, today = formatDate() }: CheckOptions): FormError[] {
  const isOrdinarySale = form.graintype === 1
  // Every condition is evaluated while the array is built, so none can rely on an earlier one
  // having passed. That is why the rule for past dates tests for an empty date itself: '' sorts
  // before any date and would add a second message.
  const rules: [wrong: boolean, ...FormError][] = [
    [form.graintype === 2 && !!form.booknum && !form.payType, 'booknum', '请选择结算方式'],
    [!isOrdinarySale && !form.booknum, 'booknum', '请选择业务单号'],
    [!form.name, 'depot', '请选择库点'],
    [isOrdinarySale && !form.grainCategoryId, 'category', '粮食品种不能为空'],
    [!(Number(form.grainWeight) > 0), 'weight', '请正确填写送粮重量'],
    [!form.helpCategory.length, 'help', '请选择是否需要服务顾问协助'],
    [!form.pickupStartDate, 'date', '请选择预约日期'],
    // Check the date again, because the form may have been open since yesterday.
    [!!form.pickupStartDate && form.pickupStartDate < today, 'date', '预约日期不可早于今天'],
    [!form.detailAddress, 'address', '请添加提货地址'],
    [!form.mobile, 'mobile', '请填写电话'],
    [!form.greenChannel, 'green', '请选择是否需要绿色通道服务'],
    [!form.bankCardFront, 'bankCardFront', '请上传银行卡照片'],
    [!form.idCardFront, 'idCardFront', '请上传身份证正面照片'],
    [!form.idCardBack, 'idCardBack', '请上传身份证反面照片'],
    [!isOrdinarySale && !form.grainCategoryDesc, 'booknum', '粮食品种不能为空'],
    [form.greenChannel === 'true' && form.deliveryTimeRange === '', 'queue', '请选预计排队时间'],
    [needsCard && !form.cardId, 'card', '请选择银行卡'],
    [
      !!limit && mul(form.grainWeight, 2000) > limit.grainRemaining,
      'weight',
      '您当前预约的回粮量已超过整体回粮上限，会影响您最后的结算，可联系服务顾问咨询详情',
    ],
  ]
  // Filtering keeps the order of the rules, so the first element is the most important error. An
  // empty list means that no rule failed.
  return rules.filter(([isWrong]) => isWrong).map(([, field, message]) => [field, message])
}
