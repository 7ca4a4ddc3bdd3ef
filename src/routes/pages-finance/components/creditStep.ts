// Describes how far the lender's review of a credit application has got.
import type { qryCreditStep } from '@/api/finance'
import type { StatusBlock } from './states'

type Step = NonNullable<Awaited<ReturnType<typeof qryCreditStep>>['data']>

/** The current step of the lender's review. Without the headline `tip`, the page tells the user to wait for the review. */
export interface CreditStep extends Pick<StatusBlock, 'tip' | 'des'> {
  /**
   * What the page shows. "wait": a status text; "mini": the QR code of the lender's mini-program, where the user continues;
   * "chart": a picture of the lender's process.
   */
  progressView: 'wait' | 'mini' | 'chart'
}

const reviewTexts: Record<string, string | undefined> = { FIRSTAUDITING: '授信初审中', SECONDAUDITING: '授信复审中' }

export function describeCreditStep({ creditStatus = '', funderCode, funderName = '' }: Step): CreditStep {
  const tip = reviewTexts[creditStatus]
  if (tip) return { progressView: 'wait', tip }
  if (funderCode === 'HXYH')
    return { progressView: 'mini', tip: `前往${funderName}进行授信`, des: '请扫描下方二维码至华夏小程序进行授信申请' }
  if (funderCode === 'OTHER') return { progressView: 'chart' }
  return creditStatus === 'TOBE_SIGNED'
    ? { progressView: 'wait', tip: '等待签约', des: `请点开${funderName || '资方'}短信中的网址签署` }
    : { progressView: 'wait' }
}
