import type { Reply } from '@/api/common/request'
import { getVendorPlugin } from '@/device/vendorPlugins'
import { useIsCurrentPage } from '@/navigation'
import { Cancelled } from '@/utils/cancelled'
import { withSpinner } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { recordTap } from '@/utils/userIntent'

interface FaceCheckRequests<Verdict> {
  /** Asks the backend to start a check. `certifyId` is the id of the check. */
  startCheck: (metaInfo: string) => Promise<Reply<{ certifyId?: string } | null>>
  /** Asks the backend for the result, after the plug-in has sent it the pictures. */
  fetchResult: (metaInfo: string, certifyId: string) => Promise<Reply<Verdict>>
}

/** The step at which the check ended, and the result of that step. */
export type FaceOutcome<Verdict> =
  | { stage: 'refused'; reply: Reply }
  /** `code` is the result code of the face-check plug-in. */
  | { stage: 'failedOnPhone'; code: number }
  | { stage: 'checked'; reply: Reply<Verdict> }

/** The plug-in's codes after which the backend decides: 1000 passed, 2006 failed on the phone. */
const codesDecidedByBackend = [1000, 2006]

/** Checks with the camera whether the user is the person they claim to be. Leaving the page before the camera starts cancels the check. */
export function useFaceCheck<Verdict>({ startCheck, fetchResult }: FaceCheckRequests<Verdict>): () => Promise<FaceOutcome<Verdict>> {
  const isCurrentPage = useIsCurrentPage()
  return async () => {
    const plugin = getVendorPlugin('FaceCheck')
    const { metaInfo } = await plugin.getMetaInfo()
    const reply = await withSpinner(() => startCheck(metaInfo), '正在调起识别程序...')
    if (!isCurrentPage()) throw new Cancelled()
    const certifyId = reply.data?.certifyId
    if (!isOk(reply)) return { stage: 'refused', reply }
    if (!certifyId) return { stage: 'refused', reply: { ...reply, message: '暂时无法进行人脸识别，请稍后再试' } }
    const { code } = await plugin.verify({ certifyId })
    // The page doesn't receive the user's taps in the plug-in's view, so record one here.
    recordTap()
    if (!codesDecidedByBackend.includes(Number(code))) return { stage: 'failedOnPhone', code }
    return { stage: 'checked', reply: await withSpinner(() => fetchResult(metaInfo, certifyId)) }
  }
}
