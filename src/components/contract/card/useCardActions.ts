import { useTemplateRef } from 'vue'
import { useOrderActions } from '@/flows/useOrderActions'
import type { CardActions } from './contractCard'

/** Returns the actions for the buttons of contract cards. The page has to contain `<ContractCardDialogs ref="questions" />`. */
export function useCardActions(options: Parameters<typeof useOrderActions>[0]): CardActions {
  const questions = useTemplateRef<Pick<CardActions, 'askSubsidy' | 'settleOrRenew'>>('questions')
  return {
    ...useOrderActions(options),
    askSubsidy: (request) => questions.value?.askSubsidy(request),
    settleOrRenew: (contract) => questions.value?.settleOrRenew(contract),
  }
}
