// What the backend makes of an identity check, wherever it was begun.
import type { Reply } from '@/api/common/request'
import { navigateBack, onShow } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { alert, confirm, underLoading } from '@/utils/feedback'

/** The backend can't tell; a person may. */
const doubtful = ['202', '203', '205', '209']
/** No further attempt for now. */
const final = ['418', '420']

async function tellReview(): Promise<void> {
  await alert('您已提交人工审核，将在24小时内处理！')
  await navigateBack()
}

export function useRealName() {
  const user = useUserStore()
  // While somebody looks at the papers nothing else can be handed in.
  onShow(() => user.userInfo.blockFlag && tellReview())

  /** Tells a refusal and offers what can be done about it. */
  async function tellRefusal({ code, message }: Reply, review: () => Promise<Reply>): Promise<void> {
    if (final.includes(String(code))) {
      await alert(message)
      await navigateBack()
    } else if (!doubtful.includes(String(code))) {
      await confirm({ content: message, confirmText: '重新填写' })
    } else if (await confirm({ content: message, confirmText: '人工审核' })) {
      const { success } = await underLoading(review)
      if (success) await tellReview()
    }
  }

  return { tellRefusal }
}
