// Cooperation agreements ("protocols" in the backend) and their changes: status names, documents and signatures.
import type { CooperationAgreement } from '@/api/grainBank'
import { toast } from '@/utils/feedback'
import { openContract } from '@/utils/openContract'
import { sameId } from '@/utils/sameId'

/** Names for the `contractStatus` of an agreement or a change. Lists of applications use other names. */
export const protocolStatusNames: Record<number, string | undefined> = {
  0: '待查看',
  1: '待审批',
  2: '已驳回',
  3: '已撤销',
  4: '已完成',
  5: '待处置',
  6: '审批中',
  7: '待签字',
  8: '签字中',
  9: '用印中',
  10: '已生效',
  11: '已作废',
  12: '已过期',
}

export const AWAITING_SIGNATURE = 7
export const IN_FORCE = 10

/** Whether a code belongs to an agreement, such as "a-b-c". The code of a change to an agreement has a fourth part. */
export const isAgreementCode = (code = ''): boolean => code.split('-').length === 3

/** Finds an application by its id. Skips changes to agreements, because a change can have the same id as an application. */
export const findApplication = (records: CooperationAgreement[], id: string): CooperationAgreement | undefined =>
  records.find((record) => isAgreementCode(record.protocolCode) && sameId(record.id, id))

/** Returns the id of the document to show: the original until the signature begins, then the latest version. */
export function getDocumentId(record: CooperationAgreement): string | undefined {
  const isUnsigned = Number(record.contractStatus) < 8
  if (isAgreementCode(record.protocolCode)) return isUnsigned ? record.originalOssId : record.latestOssId
  return isUnsigned ? record.originalModifyOssId : record.latestModifyOssId
}

/** Opens the document of an agreement or a change, with a button to sign it. */
export function openProtocolToSign(record: CooperationAgreement): void {
  const { id, protocolCode } = record
  const type = isAgreementCode(protocolCode) ? 0 : 1
  showDocument(getDocumentId(record), { fileSigningPage: ['/pages-bank/esign/sign-result', { id, type, protocolCode }] })
}

export const showProtocol = (record: CooperationAgreement): void => showDocument(getDocumentId(record))

/** Opens a document, or tells the user that it doesn't exist yet, as the backend creates it some time after the record. */
export function showDocument(fileId?: string | null, options?: Parameters<typeof openContract>[1]): void {
  if (!openContract({ fileId }, options)) toast('文件还没有生成，请稍后再试')
}

/** Returns tonnes with at most two decimals, rounded down. */
export const kgToTons = (kilograms?: number | string | null): number => Math.floor(Number(kilograms || 0) / 10) / 100
