import { ref, shallowRef } from 'vue'
import { createPriceLock } from '@/api/kestrova'
import type { OperationKind, SubscribeDetail } from '@/api/kestrova'
import type { Reply } from '@/api/common/request'
import { useCommitment } from '@/composables/useCommitment'
import { Cancelled } from '@/utils/cancelled'
import { failureText, showFailure } from '@/utils/showFailure'
import { findNewOperation, getOperationKeys } from './findNewOperation'
import type { RecordsQuery } from './findNewOperation'

interface Operation<Input> {
  /** `key`, `action`, `send` and `getInputToCompare` are options of `useCommitment`. */
  key: string
  /** Name of the operation, such as "申购". */
  action: string
  send: (input: Input) => Promise<Reply<SubscribeDetail | null>>
  getInputToCompare?: (input: Input) => unknown
  /** Query for the records that will include the new operation. `kinds`: the kinds that the operation can have there. */
  recordsQuery: RecordsQuery
  kinds: OperationKind[]
  /** Text below the spinner. False if the page has its own spinner. */
  spinnerText?: string | false
  /** How long the backend may take, in milliseconds. */
  timeout?: number
}

/** "unknown": the response was lost, so the operation may have succeeded. */
export type OperationState = 'waiting' | 'success' | 'fail' | 'unknown'

/** Numbers of the trade contracts, subscriptions and price locks whose operation is still in progress, even if its page was closed. */
const pendingNumbers = new Set<string>()
export const hasPendingOperation = (...numbers: (string | undefined)[]) => numbers.some((number) => !!number && pendingNumbers.has(number))

/** Submits an operation on a price protection. Returns its state and result, which `OperationResult` shows. */
export function useOperation<Input>({
  key,
  action,
  send,
  getInputToCompare,
  recordsQuery,
  kinds,
  spinnerText = '正在处理中...',
  timeout,
}: Operation<Input>) {
  const state = ref<OperationState>('waiting')
  const resultInfo = shallowRef<SubscribeDetail>({})
  const reason = ref('')
  const [subjectNumber] = Object.values(recordsQuery).map(String)

  const commit = useCommitment<Input, SubscribeDetail | null, SubscribeDetail, string[]>({
    key,
    action,
    resultPageTitle: '贸易合同详情',
    nextStep: () => '签署确认函',
    subjectId: () => recordsQuery,
    getInputToCompare,
    spinnerText,
    timeout,
    send,
    fetchExisting: () => getOperationKeys(recordsQuery),
    findResult: (_input, existingKeys) => findNewOperation(recordsQuery, existingKeys, kinds),
    onSuccess: (operation) => {
      resultInfo.value = operation ?? {}
      state.value = 'success'
    },
  })

  async function submit(input: Input): Promise<void> {
    state.value = 'waiting'
    pendingNumbers.add(subjectNumber)
    try {
      await commit(input)
      // If the user has left the page, `useCommitment` shows a toast instead of calling `onSuccess`, so the state is still "waiting".
      if (state.value === 'waiting') state.value = 'unknown'
    } catch (failure) {
      state.value = failure instanceof Cancelled && failure.mayHaveSucceeded ? 'unknown' : 'fail'
      reason.value = failureText(failure)
      // `showFailure` opens the sign-in page for a 401. The result page shows all other failures.
      if (Object(failure).code === '401') showFailure(failure)
    } finally {
      pendingNumbers.delete(subjectNumber)
    }
  }

  return { state, reason, resultInfo, submit }
}

/** Locks the price of a protection. With the kind "续期", the lock is the first step of a renewal. */
export const usePriceLock = (subscribeNo: string, kind: '锁价' | '续期') =>
  useOperation({
    key: 'lockKestrova',
    action: '锁价',
    send: createPriceLock,
    // The spot price changes with each request, so compare only futures prices.
    getInputToCompare: ({ pointPrice, spotId }) => !spotId && pointPrice,
    recordsQuery: { subscribeNo },
    kinds: [kind],
  })
