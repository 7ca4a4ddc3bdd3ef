// The outcome of an identity check follows from the last digit of the number that was typed:
//   even  passes; the photo of a card always gives such a number   230126197203051080
//   1     the name doesn't fit; a person may look at it            230126197203051021
//   3     the face doesn't fit; a person may look at it            230126197203051013
//   5     no further attempts today                                230126197203051195
//   7     passes, but the phone belongs to somebody else           230126197203051187
//   9     the card isn't valid                                     230126197203051099
//   X     the card belongs to another account                      23012619720305103X
import { ok, refuse } from './core'
import type { Handler } from './core'

const refusals: Record<string, ReturnType<typeof refuse>> = {
  1: refuse('姓名与身份证号码不一致', '202'),
  3: refuse('人脸与身份证照片比对未通过', '209'),
  5: refuse('今日认证次数已用完，请明天再试', '418'),
  9: refuse('身份证已过有效期，请核对后重新填写', '210'),
  X: refuse('该身份证已被其他账号绑定，是否退出当前账号？', '0035'),
}

const lastDigit = (idNo = '') => idNo.slice(-1).toUpperCase()

/** Before the face check; only a card in use elsewhere stops it. */
export const refusalBeforeFaceCheck = (idNo: string) => (lastDigit(idNo) === 'X' ? refusals.X : undefined)

/** After it. Nothing when the check has passed. */
export const refusalAfterFaceCheck = (idNo: string) => refusals[lastDigit(idNo)]

const issued = new Set<string>()

export function issueCertificate() {
  const certifyId = crypto.randomUUID()
  issued.add(certifyId)
  return ok({ certifyId })
}

const failed = new Set<string>()

/** The face wasn't recognised on the phone; the backend has its pictures and comes to the same end. */
export const recordFailedFaceCheck: Handler = ({ body }) => {
  failed.add(body.certifyId)
  return ok()
}

/** A certificate serves once. */
export function redeemCertificate(certifyId: string) {
  if (!issued.delete(certifyId)) return refuse('认证已过期，请重新认证', '211')
  return failed.delete(certifyId) ? refusals[3] : undefined
}
