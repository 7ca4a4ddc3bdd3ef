import { onScopeDispose, ref, watch } from 'vue'
import { getInterest } from '@/api/finance'
import { useLatest } from '@/composables/useLatest'
import { formatDate } from '@/utils/format'
import { isFinanceOk } from '@/utils/isOk'
import type { LoanForm } from './loanForm'
import type { LoanProduct } from './loanProduct'

/** The interest that the platform expects, in yuan; it follows the amount and the term. Empty while it isn't known. */
export function useLoanCost(product: LoanProduct, endRate: number, form: LoanForm, canBeAsked: () => boolean) {
  const interest = ref<number | ''>('')
  const asking = ref(false)
  const latest = useLatest()
  let timer: ReturnType<typeof setTimeout> | undefined

  /** A platform that can't say keeps nobody from applying. */
  async function ask(): Promise<void> {
    clearTimeout(timer)
    if (interest.value !== '' || !canBeAsked()) return void (asking.value = false)
    asking.value = true
    const question = getInterest({
      repaymentType: product.repaymentType ?? '',
      capital: form.capital,
      periodMonthNum: form.loanLife,
      productRepayDay: product.repaymentDay,
      applyDate: formatDate(),
      interestRate: endRate,
    }).catch(() => undefined)
    const reply = await latest(question)
    asking.value = false
    if (reply && isFinanceOk(reply)) interest.value = Number(reply.data) || 0
  }

  function askSoon(): void {
    interest.value = ''
    clearTimeout(timer)
    asking.value = canBeAsked()
    timer = setTimeout(ask, 400)
  }
  watch(() => [form.capital, form.loanLife], askSoon, { immediate: true })
  onScopeDispose(() => clearTimeout(timer))

  return { interest, asking, ask }
}
