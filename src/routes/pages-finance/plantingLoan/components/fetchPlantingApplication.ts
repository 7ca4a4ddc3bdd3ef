import { applyHistory } from '@/api/plantingLoan'
import type { PlantingApplication } from '@/api/plantingLoan'
import { listToShow, optionalList } from '@/utils/replies'
import { sameId } from '@/utils/sameId'

/**
 * Finds an application in the customer's list. Only this list contains its current status and the amount to repay. A page can open
 * without them, so a failed request returns nothing. With `mustSucceed` it throws, so that `useLoad` shows the error.
 */
export async function fetchPlantingApplication(
  customerId: string,
  { loanId, creditId }: { loanId: string; creditId?: string },
  mustSucceed: boolean,
): Promise<PlantingApplication | undefined> {
  const records = mustSucceed ? listToShow(await applyHistory(customerId)) : await optionalList(applyHistory(customerId))
  return records.find((record) => (loanId ? sameId(record.loanId, loanId) : sameId(record.creditId, creditId)))
}
