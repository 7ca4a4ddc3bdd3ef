// Where a loan is repaid: to the lender's account, or for one bank by its own code.
import { getFinLoanDetail } from '@/api/finance'
import type { LoanDetail, StockWarning } from '@/api/finance'
import { navigateTo, useIsOnTop } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { underLoading } from '@/utils/feedback'
import { financeData } from './financeData'

export const jumpToReply = ({ id, bankProductType, funderId, productId }: LoanDetail): Promise<void> =>
  bankProductType === 'PSBC'
    ? navigateTo('/pages-finance/qrCode/qrCode', { funderId, productId, loanId: id })
    : navigateTo('/pages-finance/my/repay-detail', { id })

/** From a list, whose loans don't say how. */
export function useRepay() {
  const isOnTop = useIsOnTop()
  return clickOnce(async (loanId: string) => {
    const loan = financeData(await underLoading(() => getFinLoanDetail(loanId)))
    if (loan && isOnTop()) await jumpToReply(loan)
  })
}

/** From a warning, which is about one loan, or about a whole credit line. */
export function useRepayWarned() {
  const repay = useRepay()
  return ({ dataType, businessId }: StockWarning) =>
    dataType === 'LOAN' ? repay(businessId) : navigateTo('/pages-finance/my/repay-detail', { creditId: businessId })
}
