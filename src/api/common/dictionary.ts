// Dictionaries are lists that the group's staff maintain in the backend, for example of packaging or units.
import { queryDictByKey } from '@/api/farmerGoods'
import type { DictEntry } from '@/api/farmerGoods'

/** Returns the codes and names of a dictionary. If the backend refuses, the list is empty, and forms use their default values. */
export async function queryDictList(dictKey: string): Promise<DictEntry[]> {
  const { data } = await queryDictByKey(dictKey)
  return Array.isArray(data) ? data : []
}

export const getDictValue = (code: string | number, entries: DictEntry[], field: 'value' | 'remark'): string =>
  entries.find(({ key }) => String(key) === String(code))?.[field] ?? ''
