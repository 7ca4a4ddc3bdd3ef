import { agreementSite } from './environment'

/** What a user agrees to: pages of the agreement site, by the names that routes use. */
export const agreements = {
  agreement: { title: '用户服务协议', address: `${agreementSite}app/agreement.html` },
  privacy: { title: '用户隐私协议', address: `${agreementSite}app/privacy.html` },
  mall: { title: 'Selvane平台服务协议', address: `${agreementSite}app/mall-protocol.html` },
}

export type AgreementType = keyof typeof agreements
export const agreementTypes = Object.keys(agreements) as AgreementType[]
