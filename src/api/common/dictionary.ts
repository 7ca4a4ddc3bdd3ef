// Lists that the group's people keep at the backend: limits, units, kinds of packaging.
import { queryDictByKey } from '@/api/farmerGoods'
import type { DictEntry } from '@/api/farmerGoods'

/** The entries under a key; none when they don't come, so that a form goes on with what it holds itself. */
export async function queryDictList(dictKey: string): Promise<DictEntry[]> {
  const reply = await queryDictByKey(dictKey).catch(() => undefined)
  return Array.isArray(reply?.data) ? reply.data : []
}

export const getDictValue = (code: string | number, entries: DictEntry[], field: 'value' | 'remark'): string =>
  entries.find(({ key }) => String(key) === String(code))?.[field] ?? ''
