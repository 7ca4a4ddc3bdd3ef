// Where a loan is repaid: to the lender's account, or for one bank by its own code.
import { getFinLoanDetail } from '@/api/finance'
import type { Loan, StockWarning } from '@/api/finance'
import { navigateTo, useIsOnTop } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { withSpinner } from '@/utils/feedback'
import { recordOrNull } from '@/utils/replies'
import { presentFields } from '@/utils/hasValue'

type Owed = Pick<Loan, 'id'> & Partial<Pick<Loan, 'bankProductType' | 'funderId' | 'productId'>>

export const jumpToReply = ({ id, bankProductType, funderId, productId }: Owed): Promise<void> =>
  bankProductType === 'PSBC'
    ? navigateTo('/pages-finance/qrCode/qrCode', { funderId, productId, loanId: id })
    : navigateTo('/pages-finance/my/repay-detail', { id })

/** From a list, whose loans needn't say how. Where the platform doesn't either, the account is shown. */
export function useRepay() {
  const isOnTop = useIsOnTop()
  return clickOnce(async (loan: Owed) => {
    const details = await withSpinner(async () => recordOrNull(await getFinLoanDetail(loan.id)))
    if (isOnTop()) await jumpToReply({ ...loan, ...presentFields(details ?? {}) })
  })
}

/** From a warning, which is about one loan, or about a whole credit line. */
export function useRepayWarned() {
  const repay = useRepay()
  return ({ dataType, businessId }: StockWarning) =>
    dataType === 'LOAN' ? repay({ id: businessId }) : navigateTo('/pages-finance/my/repay-detail', { creditId: businessId })
}
