import type { Reply } from '@/api/common/request'
import { vendorPlugin } from '@/device/vendorPlugins'
import { useIsOnTop } from '@/navigation'
import { Cancelled } from '@/utils/cancelled'
import { withSpinner } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { noteTap } from '@/utils/userIntent'

interface FaceCalls<Verdict> {
  /** Begins a check; the backend may refuse it. */
  startCheck: (metaInfo: string) => Promise<Reply<{ certifyId?: string } | null>>
  /** Asks what the backend makes of the pictures that the phone has sent. */
  fetchResult: (metaInfo: string, certifyId: string) => Promise<Reply<Verdict>>
}

/** How far the check came, and what was said there. */
export type FaceOutcome<Verdict> =
  | { stage: 'refused'; reply: Reply }
  /** By the plug-in's code. */
  | { stage: 'failedOnPhone'; code: number }
  | { stage: 'checked'; reply: Reply<Verdict> }

/** On the phone the person passed; or did not, and the backend has the last word. */
const goesOn = [1000, 2006]

/** Checks that the person before the phone is the one they say they are. Whoever leaves the page has changed their mind. */
export function useFaceCheck<Verdict>({ startCheck, fetchResult }: FaceCalls<Verdict>): () => Promise<FaceOutcome<Verdict>> {
  const isOnTop = useIsOnTop()
  return async () => {
    const plugin = vendorPlugin('FaceCheck')
    const { metaInfo } = await plugin.getMetaInfo()
    const reply = await withSpinner(() => startCheck(metaInfo), '正在调起识别程序...')
    if (!isOnTop()) throw new Cancelled()
    const certifyId = reply.data?.certifyId
    if (!isOk(reply)) return { stage: 'refused', reply }
    if (!certifyId) return { stage: 'refused', reply: { ...reply, message: '暂时无法进行人脸识别，请稍后再试' } }
    const { code } = await plugin.verify({ certifyId })
    noteTap()
    if (!goesOn.includes(Number(code))) return { stage: 'failedOnPhone', code }
    return { stage: 'checked', reply: await withSpinner(() => fetchResult(metaInfo, certifyId)) }
  }
}
