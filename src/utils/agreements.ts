import { agreementSite } from './environment'

/** Agreements that the user accepts. Each is a page of the agreement site; routes refer to it by its key. */
export const agreements = {
  agreement: { title: '用户服务协议', url: `${agreementSite}app/agreement.html` },
  privacy: { title: '用户隐私协议', url: `${agreementSite}app/privacy.html` },
  mall: { title: 'Selvane平台服务协议', url: `${agreementSite}app/mall-protocol.html` },
}

export type AgreementType = keyof typeof agreements
export const agreementTypes = Object.keys(agreements) as AgreementType[]
