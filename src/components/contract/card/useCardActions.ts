import { useTemplateRef } from 'vue'
import { useOrderActions } from '@/flows/useOrderActions'
import type { CardActions } from './contractCard'

/** What the contracts' buttons call. The page holds the questions that go before: `<SellerDesk ref="questions" />`. */
export function useCardActions(options: Parameters<typeof useOrderActions>[0]): CardActions {
  const questions = useTemplateRef<Pick<CardActions, 'askSubsidy' | 'settleOrRenew'>>('questions')
  return {
    ...useOrderActions(options),
    askSubsidy: (request) => questions.value?.askSubsidy(request),
    settleOrRenew: (contract) => questions.value?.settleOrRenew(contract),
  }
}
