import { onScopeDispose, ref, watch } from 'vue'
import { getInterest } from '@/api/finance'
import { toast, withSpinner } from '@/utils/feedback'
import { formatDate } from '@/utils/format'
import { isOk } from '@/utils/isOk'
import { NoAnswer } from '@/utils/noAnswer'
import type { LoanForm } from './loanForm'
import type { LoanProduct } from './loanProduct'

/** The interest that the platform expects, in yuan; it follows the amount and the term. Empty while it isn't known. */
export function useLoanCost(product: LoanProduct, endRate: number, form: LoanForm, canBeAsked: () => boolean) {
  const interest = ref<number | ''>('')
  const asking = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  /** At no rate it would come to nothing. */
  const isKnown = () => !!endRate && canBeAsked()

  /** A platform that says no keeps nobody from applying; without an answer it is asked again. */
  async function ask(): Promise<void> {
    clearTimeout(timer)
    if (interest.value !== '' || !isKnown()) return void (asking.value = false)
    asking.value = true
    const { capital, loanLife } = form
    // The form may say something else by now, and its own question follows.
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
      // No figure isn't no interest, and what a refusal brings is none that anybody agrees to.
      const sum = Number(String(reply.data ?? '') || NaN)
      if (isCurrent() && isOk(reply) && !Number.isNaN(sum)) interest.value = sum
    } finally {
      if (isCurrent()) asking.value = false
    }
  }

  /** A tap without an answer has failed. It is only told for information, so the next one goes on without it, and says so. */
  let lacked = false
  async function askAtTap(): Promise<void> {
    if (interest.value !== '') return
    try {
      await withSpinner(ask, '正在计算利息')
      lacked = false
    } catch (failure) {
      const isFirst = !lacked
      lacked = failure instanceof NoAnswer
      if (isFirst || !lacked) throw failure
      toast('利息暂时算不出来，以资方提供为准')
    }
  }

  function askSoon(): void {
    interest.value = ''
    clearTimeout(timer)
    asking.value = isKnown()
    timer = setTimeout(() => ask().catch(() => undefined), 400)
  }
  watch([() => form.capital, () => form.loanLife, canBeAsked], askSoon, { immediate: true })
  onScopeDispose(() => clearTimeout(timer))

  return { interest, asking, askAtTap }
}
