import { finLoan, finLoanSavePellin, getApplyRecords, getFinLoanDetail, loanUpdata } from '@/api/finance'
import type { LoanApplication } from '@/api/finance'
import { useCommitment } from '@/composables/useCommitment'
import { useLeaveAfter } from '@/composables/useLeaveAfter'
import { navigateBack, redirectTo } from '@/navigation'
import { toast } from '@/utils/feedback'
import { requireFound, okRecord, okRows } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { sameAmount } from '@/utils/sameAmount'
import { sameId } from '@/utils/sameId'
import { needsBranch } from './loanProduct'
import type { LoanProduct } from './loanProduct'

const flow = { key: 'applyToLender', action: '提交申请', resultPage: '申请记录', spinnerText: '提交中...' }

/** The newest applications for a loan. */
const recentLoans = async (customerId: string) =>
  okRows(await getApplyRecords(customerId, 1, 20, '', '', '')).filter(({ busiType }) => busiType === 'LOAN')

/** Sends an application for a loan. `refused` hears of a refusal. */
export function useNewLoan(product: LoanProduct, refused: () => unknown) {
  const isPsbc = product.psbcFlag === 'Y'
  const send = product.productType === 'GRAINA_TRANSPORT' ? finLoanSavePellin : finLoan

  function showRecord(message: string): unknown {
    toast(message, undefined, 'success')
    if (isPsbc && product.isPortfolioLoans) return navigateBack()
    return redirectTo('/pages-finance/applist/record-tobereview', {
      production: {
        busiType: 'LOAN',
        applyStatus: 'FIRSTAUDITING',
        productId: product.productId,
        isPortfolioLoans: false,
        psbcFlag: isPsbc ? 'Y' : 'N',
        ...(isPsbc && { funderLoanStatus: needsBranch(product) ? 'WAITSEARCH' : null }),
      },
    })
  }

  return useCommitment({
    ...flow,
    subjectId: ({ productId }) => productId,
    // Files have a new address with every upload, and what the grain is worth moves.
    compareBy: ({ capital, loanLife, trusteeAccount, allAmount, totalMu }) => [capital, loanLife, trusteeAccount, allAmount, totalMu],
    send: async (application: LoanApplication) => {
      const reply = await send(application)
      if (!isOk(reply)) refused()
      return { ...reply, data: reply.message || '申请已提交' }
    },
    existing: async ({ customerId }) => (await recentLoans(customerId)).map(({ id }) => id),
    findResult: async ({ customerId, productId, capital }, known) => {
      const isIt = (one: Awaited<ReturnType<typeof recentLoans>>[number]) =>
        !known.includes(one.id) &&
        !['GIVEUP', 'REFUSED', 'FAILED'].includes(one.applyStatus) &&
        sameId(one.productId, productId) &&
        sameAmount(one.applyAmount ?? capital, capital)
      return (await recentLoans(customerId)).some(isIt) && '申请已提交'
    },
    onSuccess: showRecord,
  })
}

/** Sends what was changed in an application that had come back. */
export function useLoanChange(loanId: string) {
  const leaveAfter = useLeaveAfter()
  const status = async () => requireFound(okRecord(await getFinLoanDetail(loanId))?.loanStatus)
  return useCommitment({
    ...flow,
    subjectId: () => loanId,
    send: async (application: LoanApplication) => {
      const reply = await loanUpdata(loanId, { ...application, id: loanId })
      return isOk(reply) ? reply : { ...reply, message: `更新失败！${reply.message ?? ''}` }
    },
    existing: status,
    // What was sent is under review again.
    findResult: async (_application, before) => (await status()) !== before,
    onSuccess: () => leaveAfter('更新成功！', 2000, navigateBack),
  })
}
