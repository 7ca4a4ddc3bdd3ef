import { applyHistory } from '@/api/plantingLoan'
import type { PlantingApplication } from '@/api/plantingLoan'
import { listToShow } from '@/utils/replies'
import { sameId } from '@/utils/sameId'

/** Finds an application in the customer's list. Only this list contains its current status and the amount to repay. */
export async function fetchApplication(
  customerId: string,
  { loanId, creditId }: { loanId: string; creditId?: string },
): Promise<PlantingApplication | undefined> {
  const records = listToShow(await applyHistory(customerId))
  return records.find((record) => (loanId ? sameId(record.loanId, loanId) : sameId(record.creditId, creditId)))
}
