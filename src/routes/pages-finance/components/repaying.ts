// Where a loan is repaid: to the lender's account, or for one bank by its own code.
import { getFinDetail, getFinLoanDetail } from '@/api/finance'
import type { LoanDetail, StockWarning } from '@/api/finance'
import { navigateTo, useIsOnTop } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { underLoading } from '@/utils/feedback'
import { financeData } from './financeData'

type Lender = Pick<StockWarning, 'funderName' | 'bankOfDeposit' | 'bankOfDepositNum'>

const toAccount = ({ funderName, bankOfDeposit, bankOfDepositNum }: Lender, remainNeedPay?: number) =>
  navigateTo('/pages-finance/my/repay-detail', { funderName, bankOfDeposit, bankOfDepositNum, remainNeedPay })

export function jumpToReply(loan: LoanDetail): Promise<void> {
  const { bankProductType, funderId, productId } = loan
  return bankProductType === 'PSBC' ? navigateTo('/pages-finance/qrCode/qrCode', { funderId, productId, remainNeedPay: loan.remainNeedPay }) : toAccount(loan, loan.remainNeedPay)
}

/** From a list, whose loans don't name the account. */
export function useRepay() {
  const isOnTop = useIsOnTop()
  return clickOnce(async (loanId: string) => {
    const loan = financeData(await underLoading(() => getFinLoanDetail(loanId)))
    if (loan && isOnTop()) await jumpToReply(loan)
  })
}

/** From a warning, which names the account and not what is owed. It is about one loan, or about a whole credit line. */
export function useRepayWarned() {
  const isOnTop = useIsOnTop()
  const repay = useRepay()
  return clickOnce(async (warning: StockWarning) => {
    const { dataType, businessId } = warning
    if (dataType === 'LOAN') return repay(businessId)
    const credit = financeData(await underLoading(() => getFinDetail(businessId)))
    if (isOnTop()) await toAccount(warning, credit?.product?.waitRefundAmount)
  })
}
