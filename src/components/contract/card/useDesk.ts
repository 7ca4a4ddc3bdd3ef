import { useTemplateRef } from 'vue'
import { useOrderActions } from '@/flows/useOrderActions'
import type { Desk } from './cardFace'

/** What the contracts' buttons call. The page holds the questions that go before: `<SellerDesk ref="questions" />`. */
export function useDesk(options: Parameters<typeof useOrderActions>[0]): Desk {
  const questions = useTemplateRef<Pick<Desk, 'askSubsidy' | 'settleOrRenew'>>('questions')
  return {
    ...useOrderActions(options),
    askSubsidy: (request) => questions.value?.askSubsidy(request),
    settleOrRenew: (contract) => questions.value?.settleOrRenew(contract),
  }
}
