// Lists that the group's people keep at the backend: limits, units, kinds of packaging.
import { queryDictByKey } from '@/api/farmerGoods'
import type { DictEntry } from '@/api/farmerGoods'

/** The entries under a key; none where there are none or they are refused, so that a form goes on with what it holds itself. */
export async function queryDictList(dictKey: string): Promise<DictEntry[]> {
  const { data } = await queryDictByKey(dictKey)
  return Array.isArray(data) ? data : []
}

export const getDictValue = (code: string | number, entries: DictEntry[], field: 'value' | 'remark'): string =>
  entries.find(({ key }) => String(key) === String(code))?.[field] ?? ''
