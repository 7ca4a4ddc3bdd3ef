import { getFinLoanDetail } from '@/api/finance'
import type { Loan, CollateralWarning } from '@/api/finance'
import { navigateTo, useIsCurrentPage } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { withSpinner } from '@/utils/feedback'
import { recordOrNull } from '@/utils/replies'
import { filledFields } from '@/utils/hasValue'

type RepayableLoan = Pick<Loan, 'id'> & Partial<Pick<Loan, 'bankProductType' | 'funderId' | 'productId'>>

/** Opens the page on which a loan is repaid: a QR code for the postal bank (PSBC), or the bank account of another lender. */
export const jumpToReply = ({ id, bankProductType, funderId, productId }: RepayableLoan): Promise<void> =>
  bankProductType === 'PSBC'
    ? navigateTo('/pages-finance/qrCode/qrCode', { funderId, productId, loanId: id })
    : navigateTo('/pages-finance/my/repay-detail', { id })

/** Opens the repayment page of a loan in a list. Fetches the loan first, because the list may lack fields that `jumpToReply` needs. */
export function useOpenRepayment() {
  const isCurrentPage = useIsCurrentPage()
  return clickOnce(async (loan: RepayableLoan) => {
    const details = await withSpinner(async () => recordOrNull(await getFinLoanDetail(loan.id)))
    if (isCurrentPage()) await jumpToReply({ ...loan, ...filledFields(details ?? {}) })
  })
}

/** Opens the repayment page from a warning about pledged grain. The warning concerns a single loan or a whole credit line. */
export function useOpenRepaymentOfWarning() {
  const openRepayment = useOpenRepayment()
  return ({ dataType, businessId }: CollateralWarning) =>
    dataType === 'LOAN' ? openRepayment({ id: businessId }) : navigateTo('/pages-finance/my/repay-detail', { creditId: businessId })
}
