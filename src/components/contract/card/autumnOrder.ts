// The card of an autumn order: grain that was promised and has no price yet.
import { confirmOrder } from '@/flows/contractSign'
import { number } from '@/utils/format'
import { createCancelButton, formatIfPresent, isOneOf, getStatusName } from './contractCard'
import type { ContractCardBuilder } from './contractCard'

/**
 * Only `showStatus` 1 gives buttons, and the text "1" counts too, because `isOneOf` converts codes
 * to numbers. Cancelling goes through the page's actions, while signing calls `confirmOrder`
 * directly. The rows don't depend on the status; a missing quantity shows as an empty text.
 */
export const createAutumnOrderCard: ContractCardBuilder = (contract, actions) => ({
  status: getStatusName(contract),
  rows: [
    { label: '品种', value: contract.grainAttribute },
    { label: '签订数量（吨）', value: formatIfPresent(number, contract.contractedQuantity) },
    { label: '签约平台', value: contract.companyName },
    { label: '回粮平台', value: contract.returnCompanyName },
  ],
  buttons: isOneOf(contract.showStatus, 1)
    ? [
        createCancelButton(contract, actions),
        {
          name: '签 署',
          isSellersTurn: true,
          onClick: () => confirmOrder(contract),
        },
      ]
    : [],
})
