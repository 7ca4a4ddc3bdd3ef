import { openFinance } from '@/api/finance'
import { useUserStore } from '@/store/user.store'
import { UserError } from '@/utils/userError'
import { useCommitment } from './useCommitment'
import { useFinanceSession } from './useFinanceSession'

/** Registers the user as a customer of the finance service. For an enterprise, this registers the person who acts for it. */
export function useFinanceRegistration(onSuccess: () => unknown) {
  const user = useUserStore()
  const { logIn } = useFinanceSession()
  return useCommitment({
    key: 'openFinance',
    action: '开通',
    resultPageTitle: '金融服务',
    spinnerText: '提交中...',
    prepare: () => user.awaitUserInfo(),
    send: (_, { userId = '', realName = '', mobile = '', idCardNum = '' }) =>
      openFinance({
        finCustomer: { userId, customerName: realName, customerType: 'NATURAL_PERSON', customerPhone: mobile, customerNumber: idCardNum },
      }),
    findResult: async () => {
      const result = await logIn()
      if (result === 'failed') throw new UserError('数据有误')
      return result === 'customer'
    },
    onSuccess,
  })
}
