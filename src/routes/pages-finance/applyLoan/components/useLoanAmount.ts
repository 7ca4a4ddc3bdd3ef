import { computed, ref, watch } from 'vue'
import { roundDown, sub } from '@/utils/decimal'
import { toast } from '@/utils/feedback'
import { formatYuan } from '@/utils/format'
import { maxLoanAmount } from '@/utils/loans'
import type { LoanForm } from './loanForm'
import { asAmount, isAmountFixed, isCreditFree } from './loanProduct'
import type { LoanProduct } from './loanProduct'
import type { useCollateral } from './useCollateral'

/** Where nobody tells what is left of a credit line, it is at most what hasn't been lent on it. */
function leftOf(product: LoanProduct): number {
  const left = maxLoanAmount(product)
  const { passCreditLimit, loanAmount } = product
  return left < Infinity || !passCreditLimit ? left : sub(passCreditLimit, loanAmount)
}

/** How much can be borrowed, and the amount that follows it. */
export function useLoanAmount(
  product: LoanProduct,
  form: LoanForm,
  { isChosen, itemList, loanable }: Pick<ReturnType<typeof useCollateral>, 'isChosen' | 'itemList' | 'loanable'>,
) {
  const isFixed = isAmountFixed(product)

  const maxCapital = computed(() => {
    const brought = (isChosen ? loanable.value : undefined) ?? Infinity
    const left = isCreditFree(product) ? Infinity : leftOf(product)
    return roundDown(Math.max(0, Math.min(brought, left, Number(product.maxLoanAmount) || Infinity)), 2)
  })
  /** Before anything is chosen, or while nobody says what land brings, it can't be told. */
  const hasLimit = computed(() => maxCapital.value < Infinity && (!isChosen || (itemList.value.length > 0 && loanable.value !== undefined)))

  /** What the customer wants, also while the grain doesn't bring as much. */
  const wish = ref(Number(form.capital) || undefined)
  /** What was put there for them is no wish of theirs. */
  let proposed = form.capital
  let isTyping = false
  const enterAmount = () => void (isTyping = true)

  /** With orders of planting the customer lowers it, with all others the form does, and says so. */
  const isLowered = computed(
    () => !isFixed && product.productType !== 'PLANTING_LOAN' && hasLimit.value && Number(wish.value) > maxCapital.value,
  )
  let loweredAt = 0

  /** What is chosen is proposed as a whole, unless the customer has named an amount, or is about to. */
  function settleAmount(): void {
    if (isTyping || form.capital !== proposed || !hasLimit.value || (!isChosen && !isFixed && !wish.value)) return
    const amount = isFixed || isLowered.value ? maxCapital.value : (wish.value ?? maxCapital.value)
    form.capital = proposed = amount ? asAmount(amount) : ''
  }
  watch(maxCapital, settleAmount, { immediate: true })

  /** More than there is becomes all there is. */
  function leaveAmount(): void {
    isTyping = false
    if (isFixed || form.capital === proposed) return
    wish.value = Number(form.capital) || undefined
    // Emptied it stays as its owner has left it.
    if (!form.capital) return
    form.capital = proposed = asAmount(isLowered.value ? maxCapital.value : Number(form.capital))
    if (!isLowered.value) return
    toast(`最多可借${formatYuan(maxCapital.value)}，已改为这个金额`)
    loweredAt = Date.now()
  }
  /** The tap that left the field was meant for another amount. */
  const wasJustLowered = () => Date.now() - loweredAt < 1000

  return {
    maxCapital,
    hasLimit,
    enterAmount,
    leaveAmount,
    wasJustLowered,
    refused: computed(() => (isLowered.value ? wish.value : undefined)),
  }
}
