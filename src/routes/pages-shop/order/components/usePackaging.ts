import { shallowRef } from 'vue'
import { getDictValue, queryDictList } from '@/api/common/dictionary'
import type { DictEntry } from '@/api/farmerGoods'

/** How farm inputs are packed. The lists don't wait for it: until it is there they do without. */
export function usePackaging() {
  const entries = shallowRef<DictEntry[]>([])
  queryDictList('packaging_spec').then((list) => (entries.value = list))
  return entries
}

export const specOf = (code: string | number = '', entries: DictEntry[] = []): string => getDictValue(code, entries, 'value')
export const unitOf = (code: string | number = '', entries: DictEntry[] = []): string => getDictValue(code, entries, 'remark')
