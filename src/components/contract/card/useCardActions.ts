import { useTemplateRef } from 'vue'
import { useOrderActions } from '@/flows/useOrderActions'
import type { CardActions } from './contractCard'

/** Returns the actions for the buttons of contract cards. The page has to contain `<ContractCardDialogs ref="dialogs" />`. */
export function useCardActions(options: Parameters<typeof useOrderActions>[0]): CardActions {
  const dialogs = useTemplateRef<Pick<CardActions, 'askSubsidy' | 'askToSettleOrExtend'>>('dialogs')
  return {
    ...useOrderActions(options),
    askSubsidy: (request) => dialogs.value?.askSubsidy(request),
    askToSettleOrExtend: (contract) => dialogs.value?.askToSettleOrExtend(contract),
  }
}
