import { computed, ref } from 'vue'
import type { Ref } from 'vue'
import type { Reply } from '@/api/common/request'
import { useCommitment } from '@/composables/useCommitment'
import { clickOnce } from '@/utils/clickOnce'
import { toast } from '@/utils/feedback'
import { delay } from '@/utils/delay'

interface ReviewedRecord {
  auditStatus?: number
}

const IN_REVIEW = 1
/** Values for the `status` prop of `ProcessStatus`, indexed by the backend's `auditStatus`. */
const statusNames = ['', 'process', 'success', 'fail']

/** Lets the user edit a record. Changes take effect after staff have approved them. */
export function useReviewedChange<Form extends ReviewedRecord>({
  key,
  record,
  load,
  findProblem,
  getFormValues,
  send,
  fetchSavedRecord,
  resultPageTitle,
  successText,
  pauseAfterEdit,
}: {
  /** The name of the action in the code, for `useCommitment`. */
  key: string
  record: Ref<Form | undefined>
  load: () => Promise<void>
  /** Returns an error text if the form is incomplete or wrong. */
  findProblem: () => string | undefined
  /** Returns the form's values, by which `useCommitment` recognises a repeated submission. */
  getFormValues: () => unknown
  send: () => Promise<Reply>
  fetchSavedRecord: () => Promise<ReviewedRecord | null>
  /** Name of the menu entry on “我的” where the user can check the result. */
  resultPageTitle: string
  successText: string
  /**
   * Milliseconds during which the submit button is disabled after a tap on "修改", so that a double tap doesn't submit the unchanged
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

  const submitChange = useCommitment({
    key,
    action: '提交',
    resultPageTitle,
    getInputToCompare: getFormValues,
    send: () => send(),
    findResult: async () => (await fetchSavedRecord())?.auditStatus === IN_REVIEW,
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
    const problem = findProblem()
    if (problem) return toast(problem, 1500)
    await submitChange()
  })

  return { isEditing, isPaused, isInReview, status, editOrSubmit }
}
