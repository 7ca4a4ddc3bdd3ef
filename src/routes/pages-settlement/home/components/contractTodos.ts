/*
 * Turns the counts of a settlement reply into entries that each carry the route, and if needed the
 * query, of the page to open.
 */
import type { SettlementTodo } from '@/api/settlement'
import type { PageQuery, PageRoute } from '@/navigation'
import { isSummer } from '../../components/forwardRules'

export interface ContractTodo {
  name: string
  count: number
  route: PageRoute
  query?: PageQuery
}

/** Groups the contracts that wait for the seller's signature: the most frequent kinds first, two kinds on each slide. */
export function groupContractTodos(todo: SettlementTodo): ContractTodo[][] {
  // A count of zero or a missing list gives an empty array, so `trovell` is undefined and the
  // defaults below apply.
  const [trovell] = (todo.trovellNum && todo.trovellContract) || []
  const { id, contractNumber = 0, contractCode = '', grainAttribute } = trovell ?? {}
  const all: ContractTodo[] = [
    { name: '订单签约合同', count: Number(todo.orderNum), route: '/pages-autumn-order/sign/order-list' },
    { name: '期货点价合同', count: Number(todo.futuresContractNum), route: '/pages-settlement/settle-3/index' },
    {
      name: 'Trovell合同',
      count: Number(todo.trovellNum),
      route: '/pages-settlement/settle-3/transport/index',
      query: { contractNumber, contractCode, grainAttribute, ...(trovell && isSummer(trovell) && { isSummerFutures: 1, id }) },
    },
    { name: '期货合同变更合同', count: Number(todo.futuresContractChangeNum), route: '/pages-settlement/settle-3/index' },
  ]
  // A missing count becomes NaN, which fails `> 0` and drops the entry. Equal counts keep the
  // order above.
  const waiting = all.filter(({ count }) => count > 0).sort((first, second) => second.count - first.count)
  // Counts of 3, 0, 5 and 1 give the slides [5, 3] and [1]. If nothing waits, the result is empty.
  return [waiting.slice(0, 2), waiting.slice(2)].filter(({ length }) => length)
}
