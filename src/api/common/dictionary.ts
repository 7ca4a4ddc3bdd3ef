// Dictionaries that the group's staff maintain in the backend: limits, units, kinds of packaging.
import { queryDictByKey } from '@/api/farmerGoods'
import type { DictEntry } from '@/api/farmerGoods'

/** Returns an empty list if the request is refused, so that forms fall back to their default values. */
export async function queryDictList(dictKey: string): Promise<DictEntry[]> {
  const { data } = await queryDictByKey(dictKey)
  return Array.isArray(data) ? data : []
}

export const getDictValue = (code: string | number, entries: DictEntry[], field: 'value' | 'remark'): string =>
  entries.find(({ key }) => String(key) === String(code))?.[field] ?? ''
