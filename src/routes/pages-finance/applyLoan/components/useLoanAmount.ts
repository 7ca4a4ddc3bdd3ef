import { creditLeft } from '@/utils/loans'
import { computed, watch } from 'vue'
import type { LoanForm } from './loanForm'
import { asAmount, isAmountFixed, isCreditFree } from './loanProduct'
import type { LoanProduct } from './loanProduct'
import type { useCollateral } from './useCollateral'

/** How much can be borrowed, and the amount that follows it. */
export function useLoanAmount(
  product: LoanProduct,
  form: LoanForm,
  { isChosen, itemList, loanable }: Pick<ReturnType<typeof useCollateral>, 'isChosen' | 'itemList' | 'loanable'>,
) {
  const isFixed = isAmountFixed(product)

  const maxCapital = computed(() => {
    const brought = isChosen ? loanable.value : Infinity
    const left = isCreditFree(product) ? Infinity : creditLeft(product)
    const most = Math.min(brought, left, Number(product.maxLoanAmount) || Infinity)
    return Number.isFinite(most) ? Math.max(0, most) : 0
  })
  /** Before anything is chosen nobody can say how much there is. */
  const hasLimit = computed(() => !isChosen || itemList.value.length > 0)

  /** What the customer wants, also while the grain doesn't bring as much. */
  let wish = Number(form.capital) || undefined
  /** What was put there for them is no wish of theirs. */
  let proposed = form.capital

  /** What is chosen is proposed as a whole, unless the customer has named an amount. */
  function settleAmount(): void {
    if (!hasLimit.value || (!isChosen && !isFixed && !wish)) return
    const amount = isFixed ? maxCapital.value : Math.min(wish ?? maxCapital.value, maxCapital.value)
    form.capital = proposed = amount ? asAmount(amount) : ''
  }
  watch(maxCapital, settleAmount, { immediate: true })

  /** More than there is becomes all there is; only orders of planting say so. */
  function leaveAmount(): void {
    if (isFixed || form.capital === proposed) return
    wish = Number(form.capital) || undefined
    const most = hasLimit.value && product.productType !== 'PLANTING_LOAN' ? maxCapital.value : Infinity
    form.capital = proposed = form.capital && asAmount(Math.min(Number(form.capital), most))
  }

  return { maxCapital, hasLimit, leaveAmount }
}
