import { ref, shallowRef } from 'vue'
import { createPriceLock } from '@/api/kestrova'
import type { DetailQuery, OperationKind, SubscribeDetail } from '@/api/kestrova'
import type { Reply } from '@/api/common/request'
import { useCommitment } from '@/composables/useCommitment'
import { useIsOnTop } from '@/navigation'
import { Cancelled } from '@/utils/cancelled'
import { toast } from '@/utils/feedback'
import { failureText, showFailure } from '@/utils/showFailure'
import { newOperation, operationsOf } from './lostOperation'

interface Operation<Wish> {
  /** This and the other options of the same names: see `useCommitment`. */
  key: string
  action: string
  send: (wish: Wish) => Promise<Reply<SubscribeDetail | null>>
  compareBy?: (wish: Wish) => unknown
  /** Where it stands afterwards, and as what. */
  place: { tradeContractNo: string } | DetailQuery
  kinds: OperationKind[]
  spinnerText?: string | false
  timeout?: number
}

/** "unsure": nobody could tell what became of it. */
export type Outcome = 'waiting' | 'success' | 'fail' | 'unsure'

/** What an operation was submitted for that has no end yet, also when its page has been left. */
const underWay = new Set<string>()
/** By the number of a trade contract, a subscription or a locked price. */
export const isUnderWay = (...numbers: (string | undefined)[]) => numbers.some((number) => !!number && underWay.has(number))

/** Submits an operation once and keeps how it ended, for `OperationResult` to show. */
export function useOperation<Wish>({
  key,
  action,
  send,
  compareBy,
  place,
  kinds,
  spinnerText = '正在处理中...',
  timeout,
}: Operation<Wish>) {
  const state = ref<Outcome>('waiting')
  const resultInfo = shallowRef<SubscribeDetail>({})
  const reason = ref('')
  const isOnTop = useIsOnTop()
  const [number] = Object.values(place).map(String)

  const commit = useCommitment<Wish, SubscribeDetail | null, SubscribeDetail, string[]>({
    key,
    action,
    resultPage: '贸易合同详情',
    subjectId: () => place,
    compareBy,
    spinnerText,
    timeout,
    send,
    existing: () => operationsOf(place),
    findResult: (_wish, known) => newOperation(place, known, kinds),
    onSuccess: (made) => {
      resultInfo.value = made ?? {}
      state.value = 'success'
    },
  })

  async function submit(wish: Wish): Promise<void> {
    state.value = 'waiting'
    underWay.add(number)
    try {
      await commit(wish)
      // Whoever has left is told where they are.
      if (state.value === 'waiting') state.value = 'unsure'
    } catch (failure) {
      const isCancelled = failure instanceof Cancelled
      state.value = isCancelled && failure.mayBeDone ? 'unsure' : 'fail'
      reason.value = failureText(failure)
      // Whoever has to sign in first is led there; everything else is told by the page, as long as somebody sees it.
      if (Object(failure).code === '401') showFailure(failure)
      else if (!isCancelled && !isOnTop()) toast(`${action}没有成功，请到“贸易合同详情”重新办理`, 4000)
    } finally {
      underWay.delete(number)
    }
  }

  return { state, reason, resultInfo, submit }
}

/** Locks the price of a subscription, for itself or as the first step of its renewal. */
export const usePriceLock = (subscribeNo: string, kind: '锁价' | '续期') =>
  useOperation({
    key: 'lockKestrova',
    action: '锁价',
    send: createPriceLock,
    // The price of grain on the spot is told anew each time.
    compareBy: ({ pointPrice, spotId }) => !spotId && pointPrice,
    place: { subscribeNo },
    kinds: [kind],
  })
