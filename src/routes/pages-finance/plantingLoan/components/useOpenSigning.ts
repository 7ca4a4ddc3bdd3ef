import { getContractByStatus, plantContractSign } from '@/api/plantingLoan'
import { redirectTo, useIsCurrentPage } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { alert, withSpinner } from '@/utils/feedback'
import { listOrEmpty, okData } from '@/utils/replies'
import { normalizeId } from './planting'

/** Opens the page for signing the loan contracts, which are created first if there are none. Some lenders send their own signing link. */
export function useOpenSigning(options: Record<string, string | undefined>, lender: string) {
  const isCurrentPage = useIsCurrentPage()
  const id = normalizeId(options.loanId)

  return clickOnce(async () => {
    if (options.entFlag === 'false') return alert(`该借款由${lender || '资方'}签约，请点开对方发来的短信签署。`)
    const contracts = await withSpinner(async () => listOrEmpty(await getContractByStatus({ id })))
    if (!contracts.length) okData(await withSpinner(() => plantContractSign({ id }), '正在生成协议合同...'))
    if (isCurrentPage()) await redirectTo('/pages-finance/plantingLoan/eSign/index', { loanId: id })
  })
}
