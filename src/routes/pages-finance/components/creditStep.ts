// How far a credit has come at its lender, for the form and for its record.
import type { qryCreditStep } from '@/api/finance'

type Step = NonNullable<Awaited<ReturnType<typeof qryCreditStep>>['data']>

export interface CreditStep {
  /** "mini": it goes on in the lender's own mini-program; "chart": the lender's way is told by a picture. */
  way: 'wait' | 'mini' | 'chart'
  /** Nothing where the lender says no more than that one has to wait. */
  tip?: string
  des?: string
}

const inReview: Record<string, string | undefined> = { FIRSTAUDITING: '授信初审中', SECONDAUDITING: '授信复审中' }

export function describeCreditStep({ creditStatus = '', funderCode, funderName = '' }: Step): CreditStep {
  const tip = inReview[creditStatus]
  if (tip) return { way: 'wait', tip }
  if (funderCode === 'HXYH') return { way: 'mini', tip: `前往${funderName}进行授信`, des: '请扫描下方二维码至华夏小程序进行授信申请' }
  if (funderCode === 'OTHER') return { way: 'chart' }
  return creditStatus === 'TOBE_SIGNED'
    ? { way: 'wait', tip: '等待签约', des: `请点开${funderName || '资方'}短信中的网址签署` }
    : { way: 'wait' }
}
