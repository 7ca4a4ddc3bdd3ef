import { onScopeDispose, ref, watch } from 'vue'
import { getInterest } from '@/api/finance'
import { toast, withSpinner } from '@/utils/feedback'
import { formatDate } from '@/utils/format'
import { isOk } from '@/utils/isOk'
import { NoResponse } from '@/utils/noResponse'
import type { LoanForm } from './loanForm'
import type { LoanProduct } from './loanProduct'

/** Fetches the estimated interest in yuan whenever the amount or the term changes. `interest` is empty while it is unknown. */
export function useLoanCost(product: LoanProduct, endRate: number, form: LoanForm, isFormValid: () => boolean) {
  const interest = ref<number | ''>('')
  const isCalculating = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Without an interest rate, the backend would wrongly return an interest of 0. */
  const canCalculate = () => !!endRate && isFormValid()

  /** Fetches the interest. If the backend reports an error, the interest stays unknown. Throws if there is no response. */
  async function fetchInterest(): Promise<void> {
    clearTimeout(timer)
    if (interest.value !== '' || !canCalculate()) return void (isCalculating.value = false)
    isCalculating.value = true
    const { capital, loanLife } = form
    // If the user has changed the form since, ignore the response, because another request follows.
    const isCurrent = () => capital === form.capital && loanLife === form.loanLife
    try {
      const reply = await getInterest({
        repaymentType: product.repaymentType ?? '',
        capital,
        periodMonthNum: loanLife,
        productRepayDay: product.repaymentDay,
        applyDate: formatDate(),
        interestRate: endRate,
      })
      // If the response contains no number or reports an error, the interest is unknown, not 0.
      const newInterest = Number(String(reply.data ?? '') || NaN)
      if (isCurrent() && isOk(reply) && !Number.isNaN(newInterest)) interest.value = newInterest
    } finally {
      if (isCurrent()) isCalculating.value = false
    }
  }

  let hadNoResponse = false
  /**
   * Loads the interest before the application is submitted. If there is no response, the first attempt fails. The second attempt
   * continues without the interest and tells the user so, because the interest is only an estimate.
   */
  async function ensureInterestLoaded(): Promise<void> {
    if (interest.value !== '') return
    try {
      await withSpinner(fetchInterest, '正在计算利息')
      hadNoResponse = false
    } catch (failure) {
      const isFirst = !hadNoResponse
      hadNoResponse = failure instanceof NoResponse
      if (isFirst || !hadNoResponse) throw failure
      toast('利息暂时算不出来，以资方提供为准')
    }
  }

  function scheduleRequest(): void {
    interest.value = ''
    clearTimeout(timer)
    isCalculating.value = canCalculate()
    timer = setTimeout(() => fetchInterest().catch(() => undefined), 400)
  }
  watch([() => form.capital, () => form.loanLife, isFormValid], scheduleRequest, { immediate: true })
  onScopeDispose(() => clearTimeout(timer))

  return { interest, isCalculating, ensureInterestLoaded }
}
