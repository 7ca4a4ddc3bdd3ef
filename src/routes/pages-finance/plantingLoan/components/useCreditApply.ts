import { applyHistory, creditApply } from '@/api/plantingLoan'
import type { CreditForm, ApplicationState } from '@/api/plantingLoan'
import { useCommitment } from '@/composables/useCommitment'
import { redirectTo } from '@/navigation'
import { toast } from '@/utils/feedback'
import { okList } from '@/utils/replies'
import { sameAmount } from '@/utils/sameAmount'
import { sameId } from '@/utils/sameId'

interface ApplicationInput {
  form: CreditForm
  userId: string
}

const fetchRecords = async ({ form }: ApplicationInput) => okList(await applyHistory(form.customerId))

/** Submits an application for a planting loan, then calls `onStatus` with the application's status. */
export function useCreditApply(onStatus: (status: ApplicationState) => unknown) {
  const submitApplication = useCommitment({
    key: 'applyToLender',
    action: '提交申请',
    resultPageTitle: '申请记录',
    subjectId: ({ form }) => form.productId,
    send: ({ form, userId }: ApplicationInput) => creditApply(form, userId),
    fetchExisting: async (input) => (await fetchRecords(input)).map(({ creditId }) => creditId),
    findResult: async (input, existingIds): Promise<ApplicationState | undefined> => {
      const { productId, creditLimit } = input.form
      const newRecord = (await fetchRecords(input)).find(
        (record) =>
          !existingIds.includes(record.creditId) && sameId(record.productId, productId) && sameAmount(record.applyAmount, creditLimit),
      )
      return newRecord && { dataStatus: newRecord.dataStatus, dataId: newRecord.creditId }
    },
    onSuccess: (outcome) => {
      const status = outcome as ApplicationState | null
      // The lender may refuse an application at once. In this case, show no success message. The next page shows the reason.
      if (status?.dataStatus !== 'REFUSED') toast('提交成功', 2500, 'success')
      // If the response contains no status, open the list of applications.
      return status?.dataStatus ? onStatus(status) : redirectTo('/pages-finance/plantingLoan/applyRecord/index')
    },
  })
  return (form: CreditForm, userId: string) => submitApplication({ form, userId })
}
