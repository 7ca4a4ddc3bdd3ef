// The result of an identity check depends on the last digit of the identity number. Examples:
//   even  passes; numbers read from a card's photo are always even  230126197203051080
//   1     the name doesn't match; a manual review is possible       230126197203051021
//   3     the face doesn't match; a manual review is possible       230126197203051013
//   5     no more attempts today                                    230126197203051195
//   7     passes, but the phone number belongs to another person    230126197203051187
//   9     the card has expired                                      230126197203051099
//   X     the card belongs to another account                       23012619720305103X
import { ok, refuse } from './core'
import type { Handler } from './core'

const refusals: Record<string, ReturnType<typeof refuse>> = {
  1: refuse('姓名与身份证号码不一致', '202'),
  3: refuse('人脸与身份证照片比对未通过', '209'),
  5: refuse('今日认证次数已用完，请明天再试', '418'),
  9: refuse('身份证已过有效期，请核对后重新填写', '210'),
  X: refuse('该身份证已被其他账号绑定，是否退出当前账号？', '0035'),
}

const getLastDigit = (idNo = '') => idNo.slice(-1).toUpperCase()

/** Returns a refusal if the identity card belongs to another account. The face check then doesn't start. */
export const refuseBeforeFaceCheck = (idNo: string) => (getLastDigit(idNo) === 'X' ? refusals.X : undefined)

/** Returns the reason why the identity check failed, or undefined if it has passed. */
export const refuseAfterFaceCheck = (idNo: string) => refusals[getLastDigit(idNo)]

const validCertificates = new Set<string>()

export function issueCertificate() {
  const certifyId = crypto.randomUUID()
  validCertificates.add(certifyId)
  return ok({ certifyId })
}

const failedCertificates = new Set<string>()

/** Handles the phone's report that the face check failed. The certificate is then refused. */
export const recordFailedFaceCheck: Handler = ({ body }) => {
  failedCertificates.add(body.certifyId)
  return ok()
}

/** Deletes a certificate, because it is valid for one identity check. Returns a refusal if it is invalid or the face check failed. */
export function redeemCertificate(certifyId: string) {
  if (!validCertificates.delete(certifyId)) return refuse('认证已过期，请重新认证', '211')
  return failedCertificates.delete(certifyId) ? refusals[3] : undefined
}
