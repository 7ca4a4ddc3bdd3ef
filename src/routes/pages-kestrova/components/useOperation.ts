import { ref, shallowRef } from 'vue'
import type { DetailQuery, OperationKind, SubscribeDetail } from '@/api/kestrova'
import type { Reply } from '@/api/common/request'
import { useCommitment } from '@/composables/useCommitment'
import { useIsOnTop } from '@/navigation'
import { Cancelled } from '@/utils/cancelled'
import { toast } from '@/utils/feedback'
import { pause } from '@/utils/pause'
import { failureText, showFailure } from '@/utils/showFailure'
import { steadyNow } from '@/utils/steadyNow'
import { newOperation, operationsOf } from './lostOperation'

interface Operation<Wish> {
  /** The verb that the customer reads. */
  deed: string
  send: (wish: Wish) => Promise<Reply<SubscribeDetail | null>>
  /** Where it stands afterwards, and as what. */
  place: { tradeContractNo: string } | DetailQuery
  kinds: OperationKind[]
  /** Under the loading mark; false where the page itself says that it waits. */
  waiting?: string | false
  /** How long the backend may take for it, in milliseconds: until then an operation whose answer was lost can still turn up. */
  patience?: number
}

/** "unsure": nobody could tell what became of it. */
export type Outcome = 'waiting' | 'success' | 'fail' | 'unsure'

/** Goes on when the page has been left: whoever left it is told. */
async function lookFor<T>(find: () => Promise<T | undefined>, patience: number): Promise<T | undefined> {
  const end = steadyNow() + patience
  while (steadyNow() < end) {
    const found = await find().catch(() => undefined)
    if (found) return found
    await pause(5000)
  }
  return find()
}

/** What an operation was submitted for that has no end yet, also when its page has been left. */
const underWay = new Set<string>()
/** By the number of a trade contract, a subscription or a locked price. */
export const isUnderWay = (...numbers: (string | undefined)[]) => numbers.some((number) => !!number && underWay.has(number))

/** Submits an operation once and keeps how it ended, for `OperationResult` to show. */
export function useOperation<Wish>({ deed, send, place, kinds, waiting = '正在处理中...', patience = 10_000 }: Operation<Wish>) {
  const state = ref<Outcome>('waiting')
  const resultInfo = shallowRef<SubscribeDetail>({})
  const reason = ref('')
  const isOnTop = useIsOnTop()
  const [number] = Object.values(place).map(String)

  const commit = useCommitment<Wish, SubscribeDetail | null, SubscribeDetail, string[]>({
    deed,
    place: '贸易合同详情',
    // The page's values bring the price, which is another one after the app was closed.
    about: place,
    waiting,
    send,
    known: () => operationsOf(place),
    find: (_wish, known) => lookFor(() => newOperation(place, known, kinds), patience),
    next: (made) => {
      resultInfo.value = made ?? {}
      state.value = 'success'
    },
  })

  async function submit(wish: Wish): Promise<void> {
    state.value = 'waiting'
    underWay.add(number)
    try {
      await commit(wish)
      // They have just read that an earlier one went through, and this one wasn't sent.
      if (state.value === 'waiting') state.value = 'unsure'
    } catch (failure) {
      const isCancelled = failure instanceof Cancelled
      state.value = isCancelled && failure.mayBeDone ? 'unsure' : 'fail'
      reason.value = failureText(failure)
      // Whoever has to sign in first is led there; everything else is told by the page, as long as somebody sees it.
      if (Object(failure).code === '401') showFailure(failure)
      else if (!isCancelled && !isOnTop()) toast(`${deed}没有成功，请到“贸易合同详情”重新办理`, 4000)
    } finally {
      underWay.delete(number)
    }
  }

  return { state, reason, resultInfo, submit }
}
