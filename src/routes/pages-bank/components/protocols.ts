// Cooperation protocols and their changes: how they stand, which paper belongs to them, and where they are signed.
import type { Cooperation } from '@/api/grainBank'
import { toast } from '@/utils/feedback'
import { openContract } from '@/utils/openContract'
import { sameId } from '@/utils/sameId'

/** As protocols and changes are shown; the lists of applications have words of their own. */
export const protocolStatus: Record<number, string | undefined> = {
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

export const TO_SIGN = 7
export const IN_FORCE = 10

/** The code of a change has a further part. */
export const isOriginal = (code = ''): boolean => code.split('-').length === 3

/** Finds an application in a list that also contains changes. Changes are numbered separately, so one can have the same id. */
export const findApplication = (records: Cooperation[], id: string): Cooperation | undefined =>
  records.find((record) => isOriginal(record.protocolCode) && sameId(record.id, id))

/** The first version until it is being signed, the latest one afterwards. */
export function documentOf(record: Cooperation): string | undefined {
  const isFirst = Number(record.contractStatus) < 8
  if (isOriginal(record.protocolCode)) return isFirst ? record.originalOssId : record.latestOssId
  return isFirst ? record.originalModifyOssId : record.latestModifyOssId
}

/** Shows the paper with its sign button. */
export function signProtocol(record: Cooperation): void {
  const { id, protocolCode } = record
  const type = isOriginal(protocolCode) ? 0 : 1
  showPaper(documentOf(record), { signAt: ['/pages-bank/esign/sign-result', { id, type, protocolCode }] })
}

export const readProtocol = (record: Cooperation): void => showPaper(documentOf(record))

/** Any paper of the bank's pages. A record may be there before its file. */
export function showPaper(fileId?: string | null, ways?: Parameters<typeof openContract>[1]): void {
  if (!openContract({ fileId }, ways)) toast('文件还没有生成，请稍后再试')
}

/** Tonnes with at most two decimals, cut, not rounded. */
export const kgToTons = (kilograms?: number | string | null): number => Math.floor(Number(kilograms || 0) / 10) / 100
