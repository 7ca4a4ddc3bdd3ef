import { getContractByStatus, plantContractSign } from '@/api/plantingLoan'
import { redirectTo, useIsOnTop } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { alert, withSpinner } from '@/utils/feedback'
import { listOrEmpty, okData } from '@/utils/replies'
import { given } from './planting'

/** The way to the signature; the contracts are made first where there are none. Some lenders have signatures of their own. */
export function useSignRoad(options: Record<string, string | undefined>, lender: string) {
  const isOnTop = useIsOnTop()
  const id = given(options.loanId)

  return clickOnce(async () => {
    if (options.entFlag === 'false') return alert(`该借款由${lender || '资方'}签约，请点开对方发来的短信签署。`)
    const contracts = await withSpinner(async () => listOrEmpty(await getContractByStatus({ id })))
    if (!contracts.length) okData(await withSpinner(() => plantContractSign({ id }), '正在生成协议合同...'))
    if (isOnTop()) await redirectTo('/pages-finance/plantingLoan/eSign/index', { loanId: id })
  })
}
