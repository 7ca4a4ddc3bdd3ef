// The deposit of a summer contract. An add-on can be bought once it is paid in full: whoever offers one asks here.
import { getSummerOrderList } from '@/api/summerOrder'
import type { OrderContract } from '@/api/summerOrder'
import { navigateTo, redirectTo } from '@/navigation'
import { Cancelled } from '@/utils/cancelled'
import { ContractKind } from '@/utils/enums'
import { recordOf } from '@/utils/isOk'

export const owesDeposit = ({ pendingPaymentDepositAmount: owed }: Pick<OrderContract, 'pendingPaymentDepositAmount'>): boolean =>
  Number(owed) > 0

/** How much, to whom, and then on to the add-on. */
export function payDeposit({ type, orderId }: Pick<OrderContract, 'type' | 'orderId'>, open = navigateTo): Promise<void> {
  const kind = Number(type) === ContractKind.summerFutures ? 'sign-result-futures' : 'sign-result'
  return open(`/pages-summer-order/order-sign/sign/${kind}`, { contractId: orderId, buys: 1 })
}

/** For the page that sells an add-on, however one came there: the payment takes its place, and the rest is cancelled. */
export async function needsDeposit(contractId: string): Promise<void> {
  const contract = recordOf(await getSummerOrderList()).list?.find(({ id }) => id === contractId)
  if (!contract || !owesDeposit(contract)) return
  await payDeposit(contract, redirectTo)
  throw new Cancelled()
}
