import { computed, ref, watch } from 'vue'
import { roundDown, sub } from '@/utils/decimal'
import { toast } from '@/utils/feedback'
import { formatYuan } from '@/utils/format'
import { maxLoanAmount } from '@/utils/loans'
import type { LoanForm } from './loanForm'
import { toAmountText, isAmountFixed, needsCreditLine } from './loanProduct'
import type { LoanProduct } from './loanProduct'
import type { useCollateral } from './useCollateral'

/** Returns the remaining credit in yuan. If the platform doesn't send it, subtracts the current loans from the credit line. */
function getRemainingCredit(product: LoanProduct): number {
  const remainingCredit = maxLoanAmount(product)
  const { passCreditLimit, loanAmount } = product
  return remainingCredit < Infinity || !passCreditLimit ? remainingCredit : sub(passCreditLimit, loanAmount)
}

/** Calculates the maximum loan, fills it into the amount field, and lowers entered amounts that exceed the maximum. */
export function useLoanAmount(
  product: LoanProduct,
  form: LoanForm,
  { isSelectable, itemList, loanableAmount }: Pick<ReturnType<typeof useCollateral>, 'isSelectable' | 'itemList' | 'loanableAmount'>,
) {
  const isFixed = isAmountFixed(product)

  const maxCapital = computed(() => {
    const collateralLimit = (isSelectable ? loanableAmount.value : undefined) ?? Infinity
    const remainingCredit = needsCreditLine(product) ? getRemainingCredit(product) : Infinity
    return roundDown(Math.max(0, Math.min(collateralLimit, remainingCredit, Number(product.maxLoanAmount) || Infinity)), 2)
  })
  /** The maximum is known once collateral is selected and its loanable amount is loaded. */
  const isMaximumKnown = computed(
    () => maxCapital.value < Infinity && (!isSelectable || (itemList.value.length > 0 && loanableAmount.value !== undefined)),
  )

  /** The amount that the user entered, even if it is above the maximum. */
  const requestedAmount = ref(Number(form.capital) || undefined)
  /** The last text that the form filled into the field. Any other text in the field was entered by the user. */
  let automaticText = form.capital
  let isTyping = false
  const onAmountFocus = () => void (isTyping = true)

  /** Whether the form lowers the requested amount to the maximum. For planting loans, the user has to correct the amount. */
  const isLowered = computed(
    () => !isFixed && product.productType !== 'PLANTING_LOAN' && isMaximumKnown.value && Number(requestedAmount.value) > maxCapital.value,
  )
  let amountLoweredAt = 0

  /** Fills in the maximum, or the amount that the user entered earlier. Does nothing while the user is typing. */
  function fillInAmount(): void {
    if (isTyping || form.capital !== automaticText || !isMaximumKnown.value || (!isSelectable && !isFixed && !requestedAmount.value)) return
    const amount = isFixed || isLowered.value ? maxCapital.value : (requestedAmount.value ?? maxCapital.value)
    form.capital = automaticText = amount ? toAmountText(amount) : ''
  }
  watch(maxCapital, fillInAmount, { immediate: true })

  /** Stores the entered amount, and lowers it to the maximum if necessary. */
  function onAmountBlur(): void {
    isTyping = false
    if (isFixed || form.capital === automaticText) return
    requestedAmount.value = Number(form.capital) || undefined
    // The user has cleared the field, so leave it empty.
    if (!form.capital) return
    form.capital = automaticText = toAmountText(isLowered.value ? maxCapital.value : Number(form.capital))
    if (!isLowered.value) return
    toast(`最多可借${formatYuan(maxCapital.value)}，已改为这个金额`)
    amountLoweredAt = Date.now()
  }
  /** A tap on the submit button also blurs the field, which may lower the amount. Such a tap must not submit the changed amount. */
  const wasAmountJustLowered = () => Date.now() - amountLoweredAt < 1000

  return {
    maxCapital,
    isMaximumKnown,
    onAmountFocus,
    onAmountBlur,
    wasAmountJustLowered,
    /** The amount that the user entered, if it was lowered. */
    amountBeforeLowering: computed(() => (isLowered.value ? requestedAmount.value : undefined)),
  }
}
