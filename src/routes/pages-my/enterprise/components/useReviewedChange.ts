import { computed, ref } from 'vue'
import type { Ref } from 'vue'
import type { Reply } from '@/api/common/request'
import { useCommitment } from '@/composables/useCommitment'
import { clickOnce } from '@/utils/clickOnce'
import { toast } from '@/utils/feedback'
import { delay } from '@/utils/delay'

interface Reviewed {
  auditStatus?: number
}

const IN_REVIEW = 1
const states = ['', 'process', 'success', 'fail']

/** A record that is read first, then changed, sent, and looked at by people before it counts. */
export function useReviewedChange<Form extends Reviewed>({
  key,
  record,
  load,
  check,
  chosen,
  send,
  stored,
  place,
  done,
  rest,
}: {
  /** See `useCommitment`. */
  key: string
  record: Ref<Form | undefined>
  load: () => Promise<void>
  /** Says why it can't be sent yet. */
  check: () => string | undefined
  /** What the form holds, by which one change is told from the next. */
  chosen: () => unknown
  send: () => Promise<Reply>
  /** The record as the backend has it. */
  stored: () => Promise<Reviewed | null>
  /** Its name on “我的”. */
  place: string
  done: string
  /** After "修改": the second tap of a double one would send the record as it is. In milliseconds. */
  rest: number
}) {
  const editing = ref(false)
  const resting = ref(false)
  const inReview = computed(() => record.value?.auditStatus === IN_REVIEW)
  const status = computed(() => {
    const { auditStatus } = record.value ?? {}
    return auditStatus === undefined ? undefined : states[auditStatus]
  })

  const commit = useCommitment({
    key,
    action: '提交',
    resultPage: place,
    compareBy: chosen,
    send: () => send(),
    findResult: async () => (await stored())?.auditStatus === IN_REVIEW,
    onSuccess: async () => {
      toast(done, 2000)
      record.value!.auditStatus = IN_REVIEW
      await delay(1500)
      editing.value = false
      void load()
    },
  })

  const act = clickOnce(async () => {
    if (!editing.value) {
      editing.value = resting.value = true
      await delay(rest)
      resting.value = false
      return
    }
    const problem = check()
    if (problem) return toast(problem, 1500)
    await commit()
  })

  return { editing, resting, inReview, status, act }
}
