import { computed, ref, watch } from 'vue'
import { roundDown, sub } from '@/utils/decimal'
import { toast } from '@/utils/feedback'
import { formatYuan } from '@/utils/format'
import { maxLoanAmount } from '@/utils/loans'
import type { LoanForm } from './loanForm'
import { toAmountText, isAmountFixed, isCreditFree } from './loanProduct'
import type { LoanProduct } from './loanProduct'
import type { useCollateral } from './useCollateral'

/** The remaining credit. If the platform doesn't send it, it is the credit line minus the current loans. */
function getRemainingCredit(product: LoanProduct): number {
  const remainingCredit = maxLoanAmount(product)
  const { passCreditLimit, loanAmount } = product
  return remainingCredit < Infinity || !passCreditLimit ? remainingCredit : sub(passCreditLimit, loanAmount)
}

/** Calculates the maximum amount, fills it into the amount field, and lowers typed amounts that exceed it. */
export function useLoanAmount(
  product: LoanProduct,
  form: LoanForm,
  { isSelectable, itemList, loanableAmount }: Pick<ReturnType<typeof useCollateral>, 'isSelectable' | 'itemList' | 'loanableAmount'>,
) {
  const isFixed = isAmountFixed(product)

  const maxCapital = computed(() => {
    const collateralLimit = (isSelectable ? loanableAmount.value : undefined) ?? Infinity
    const remainingCredit = isCreditFree(product) ? Infinity : getRemainingCredit(product)
    return roundDown(Math.max(0, Math.min(collateralLimit, remainingCredit, Number(product.maxLoanAmount) || Infinity)), 2)
  })
  /** Whether the maximum is known. It isn't until collateral is selected and its loanable amount is loaded. */
  const isMaximumKnown = computed(
    () => maxCapital.value < Infinity && (!isSelectable || (itemList.value.length > 0 && loanableAmount.value !== undefined)),
  )

  /** The amount that the user entered, even if it is above the maximum. */
  const requestedAmount = ref(Number(form.capital) || undefined)
  /** The text that the form filled in. If the field contains another text, the user typed it. */
  let filledInText = form.capital
  let isTyping = false
  const onAmountFocus = () => void (isTyping = true)

  /** Whether the form lowers the requested amount to the maximum. For planting loans the user has to do it. */
  const isLowered = computed(
    () => !isFixed && product.productType !== 'PLANTING_LOAN' && isMaximumKnown.value && Number(requestedAmount.value) > maxCapital.value,
  )
  let loweredAt = 0

  /** Fills in the maximum, or the amount that the user entered earlier. Doesn't overwrite text that is being typed. */
  function settleAmount(): void {
    if (isTyping || form.capital !== filledInText || !isMaximumKnown.value || (!isSelectable && !isFixed && !requestedAmount.value)) return
    const amount = isFixed || isLowered.value ? maxCapital.value : (requestedAmount.value ?? maxCapital.value)
    form.capital = filledInText = amount ? toAmountText(amount) : ''
  }
  watch(maxCapital, settleAmount, { immediate: true })

  /** Takes over the typed amount, and lowers it to the maximum if necessary. */
  function onAmountBlur(): void {
    isTyping = false
    if (isFixed || form.capital === filledInText) return
    requestedAmount.value = Number(form.capital) || undefined
    // If the user cleared the field, it stays empty.
    if (!form.capital) return
    form.capital = filledInText = toAmountText(isLowered.value ? maxCapital.value : Number(form.capital))
    if (!isLowered.value) return
    toast(`最多可借${formatYuan(maxCapital.value)}，已改为这个金额`)
    loweredAt = Date.now()
  }
  /** A tap on the submit button also ends the typing. If that has just lowered the amount, the tap must not submit it. */
  const wasJustLowered = () => Date.now() - loweredAt < 1000

  return {
    maxCapital,
    isMaximumKnown,
    onAmountFocus,
    onAmountBlur,
    wasJustLowered,
    /** The amount that the user entered, if it was lowered. */
    rejectedAmount: computed(() => (isLowered.value ? requestedAmount.value : undefined)),
  }
}
