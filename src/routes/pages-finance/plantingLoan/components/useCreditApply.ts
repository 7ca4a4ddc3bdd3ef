import { applyHistory, creditApply } from '@/api/plantingLoan'
import type { CreditForm, CreditStatus } from '@/api/plantingLoan'
import { useCommitment } from '@/composables/useCommitment'
import { redirectTo } from '@/navigation'
import { toast } from '@/utils/feedback'
import { okList } from '@/utils/replies'
import { sameAmount } from '@/utils/sameAmount'
import { sameId } from '@/utils/sameId'

interface Wish {
  form: CreditForm
  userId: string
}

const records = async ({ form }: Wish) => okList(await applyHistory(form.customerId))

/** Applies for a planting loan once, also when the answer is lost; `next` gets where the application stands then. */
export function useCreditApply(next: (status: CreditStatus) => unknown) {
  const commit = useCommitment({
    key: 'applyToLender',
    action: '提交申请',
    resultPage: '申请记录',
    subjectId: ({ form }) => form.productId,
    send: ({ form, userId }: Wish) => creditApply(form, userId),
    existing: async (wish) => (await records(wish)).map(({ creditId }) => creditId),
    findResult: async (wish, before): Promise<CreditStatus | undefined> => {
      const { productId, creditLimit } = wish.form
      const isNew = (await records(wish)).find(
        (one) => !before.includes(one.creditId) && sameId(one.productId, productId) && sameAmount(one.applyAmount, creditLimit),
      )
      return isNew && { dataStatus: isNew.dataStatus, dataId: isNew.creditId }
    },
    onSuccess: (outcome) => {
      const status = outcome as CreditStatus | null
      // Some are turned down at once, which the next page tells.
      if (status?.dataStatus !== 'REFUSED') toast('提交成功', 2500, 'success')
      // An accepted one whose state isn't told stands among the applications.
      return status?.dataStatus ? next(status) : redirectTo('/pages-finance/plantingLoan/applyRecord/index')
    },
  })
  return (form: CreditForm, userId: string) => commit({ form, userId })
}
