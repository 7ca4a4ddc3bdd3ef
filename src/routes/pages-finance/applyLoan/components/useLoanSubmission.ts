/*
 * Sends new and corrected loan applications through `useCommitment`, handing it functions that
 * send the request, read the state beforehand and tell from the later state whether the request
 * took effect. A new application is recognised by a record whose id wasn't there before, a
 * correction by a changed loan status.
 */
import { finLoan, finLoanSavePellin, getApplyRecords, getFinLoanDetail, loanUpdata } from '@/api/finance'
import type { LoanApplication } from '@/api/finance'
import { useCommitment } from '@/composables/useCommitment'
import { useLeaveAfterSuccess } from '@/composables/useLeaveAfterSuccess'
import { navigateBack, redirectTo } from '@/navigation'
import { toast } from '@/utils/feedback'
import { requireFound, okRecord, okPageRows } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { sameAmount } from '@/utils/sameAmount'
import { sameId } from '@/utils/sameId'
import { needsBranch } from './loanProduct'
import type { LoanProduct } from './loanProduct'

/**
 * New and corrected applications share this key, so only `subjectId` separates them: the product
 * id for one, the loan id for the other.
 */
const commonOptions = { key: 'applyToLender', action: '提交申请', resultPageTitle: '申请记录', spinnerText: '提交中...' }

const fetchRecentLoans = async (customerId: string) =>
  okPageRows(await getApplyRecords(customerId, 1, 20, '', '', '')).filter(({ busiType }) => busiType === 'LOAN')

/** Submits a new loan application. Calls `onRefusal` if the backend doesn't accept the request. */
export function useLoanSubmission(product: LoanProduct, onRefusal: () => unknown) {
  const isPostalBank = product.psbcFlag === 'Y'
  const submitLoan = product.productType === 'GRAINA_TRANSPORT' ? finLoanSavePellin : finLoan

  function showRecord(message: string): unknown {
    toast(message, undefined, 'success')
    if (isPostalBank && product.isPortfolioLoans) return navigateBack()
    // Passes a hand-built record without an id. `funderLoanStatus` is left out entirely unless the
    // product is flagged with `psbcFlag`, and is null if no branch is needed.
    return redirectTo('/pages-finance/applist/record-tobereview', {
      production: {
        busiType: 'LOAN',
        applyStatus: 'FIRSTAUDITING',
        productId: product.productId,
        isPortfolioLoans: false,
        psbcFlag: isPostalBank ? 'Y' : 'N',
        ...(isPostalBank && { funderLoanStatus: needsBranch(product) ? 'WAITSEARCH' : null }),
      },
    })
  }

  return useCommitment({
    ...commonOptions,
    subjectId: ({ productId }) => productId,
    // An application with the same values in these fields is a repeat. Other fields may differ, such as file URLs and grain values.
    getInputToCompare: (loan) => [loan.capital, loan.loanLife, loan.trusteeAccount, loan.allAmount, loan.totalMu],
    send: async (application: LoanApplication) => {
      const reply = await submitLoan(application)
      if (!isOk(reply)) onRefusal()
      // Keeps the reply's code, so a refusal remains recognisable, but replaces `data` with the
      // text to show.
      return { ...reply, data: reply.message || '申请已提交' }
    },
    fetchExisting: async ({ customerId }) => (await fetchRecentLoans(customerId)).map(({ id }) => id),
    findResult: async ({ customerId, productId, capital }, existingIds) => {
      // A match must be new, still active, and for the same product and amount. With existing ids
      // [7], record 7 never matches, but record 8 can. A record without an amount is compared with
      // `capital` itself, so the amount doesn't rule it out.
      const isSubmitted = (record: Awaited<ReturnType<typeof fetchRecentLoans>>[number]) =>
        !existingIds.includes(record.id) &&
        !['GIVEUP', 'REFUSED', 'FAILED'].includes(record.applyStatus) &&
        sameId(record.productId, productId) &&
        sameAmount(record.applyAmount ?? capital, capital)
      return (await fetchRecentLoans(customerId)).some(isSubmitted) && '申请已提交'
    },
    onSuccess: showRecord,
  })
}

/** Resubmits an application that the lender sent back for corrections. */
export function useLoanUpdate(loanId: string) {
  const leaveAfterSuccess = useLeaveAfterSuccess()
  // Without `requireFound`, a missing status would differ from the previous one and pass for a
  // successful update.
  const fetchStatus = async () => requireFound(okRecord(await getFinLoanDetail(loanId))?.loanStatus)
  return useCommitment({
    ...commonOptions,
    subjectId: () => loanId,
    send: async (application: LoanApplication) => {
      // `id` comes after the spread, so `loanId` wins over any id in the application.
      const reply = await loanUpdata(loanId, { ...application, id: loanId })
      // Only the message of a failed reply changes. Its code must survive for the failure to be
      // recognised.
      return isOk(reply) ? reply : { ...reply, message: `更新失败！${reply.message ?? ''}` }
    },
    fetchExisting: fetchStatus,
    // An updated application is under review again, so its status has changed.
    findResult: async (_application, previousStatus) => (await fetchStatus()) !== previousStatus,
    onSuccess: () => leaveAfterSuccess('更新成功！', 2000, navigateBack),
  })
}
