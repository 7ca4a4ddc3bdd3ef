// Where a loan is repaid: to the lender's account, or for one bank by its own code.
import { getFinLoanDetail } from '@/api/finance'
import type { LoanDetail, StockWarning } from '@/api/finance'
import { navigateTo, useIsOnTop } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { underLoading } from '@/utils/feedback'
import { financeData } from './financeData'

type Lender = Pick<StockWarning, 'funderName' | 'bankOfDeposit' | 'bankOfDepositNum'>

export const toAccount = ({ funderName, bankOfDeposit, bankOfDepositNum }: Lender, remainNeedPay?: number) =>
  navigateTo('/pages-finance/my/repay-detail', { funderName, bankOfDeposit, bankOfDepositNum, remainNeedPay })

export function jumpToReply(loan: LoanDetail): Promise<void> {
  const { bankProductType, funderId, productId } = loan
  return bankProductType === 'PSBC' ? navigateTo('/pages-finance/qrCode/qrCode', { funderId, productId }) : toAccount(loan, loan.remainNeedPay)
}

/** From a list, whose loans don't name the account. */
export function useRepay() {
  const isOnTop = useIsOnTop()
  return clickOnce(async (loanId: string) => {
    const loan = financeData(await underLoading(() => getFinLoanDetail(loanId)))
    if (loan && isOnTop()) await jumpToReply(loan)
  })
}
