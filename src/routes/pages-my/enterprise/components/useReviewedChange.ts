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
/** Keyed by `auditStatus`. */
const statusNames = ['', 'process', 'success', 'fail']

/** Edits a record whose changes only take effect after staff have reviewed them. */
export function useReviewedChange<Form extends Reviewed>({
  key,
  record,
  load,
  check,
  getFormValues,
  send,
  fetchStored,
  resultPage,
  successText,
  pauseAfterEdit,
}: {
  /** See `useCommitment`. */
  key: string
  record: Ref<Form | undefined>
  load: () => Promise<void>
  /** Returns the reason why the change can't be sent yet, if any. */
  check: () => string | undefined
  /** The values of the form. They show whether a submission repeats the previous one. */
  getFormValues: () => unknown
  send: () => Promise<Reply>
  /** Fetches the stored record from the backend. */
  fetchStored: () => Promise<Reviewed | null>
  /** The title of this page on “我的”. */
  resultPage: string
  successText: string
  /**
   * Milliseconds for which the button is disabled after a tap on "修改", so that a double tap doesn't submit the unchanged
   * record.
   */
  pauseAfterEdit: number
}) {
  const isEditing = ref(false)
  const isPaused = ref(false)
  const isInReview = computed(() => record.value?.auditStatus === IN_REVIEW)
  const status = computed(() => {
    const { auditStatus } = record.value ?? {}
    return auditStatus === undefined ? undefined : statusNames[auditStatus]
  })

  const commit = useCommitment({
    key,
    action: '提交',
    resultPage,
    compareBy: getFormValues,
    send: () => send(),
    findResult: async () => (await fetchStored())?.auditStatus === IN_REVIEW,
    onSuccess: async () => {
      toast(successText, 2000)
      record.value!.auditStatus = IN_REVIEW
      await delay(1500)
      isEditing.value = false
      void load()
    },
  })

  const editOrSubmit = clickOnce(async () => {
    if (!isEditing.value) {
      isEditing.value = isPaused.value = true
      await delay(pauseAfterEdit)
      isPaused.value = false
      return
    }
    const problem = check()
    if (problem) return toast(problem, 1500)
    await commit()
  })

  return { isEditing, isPaused, isInReview, status, editOrSubmit }
}
