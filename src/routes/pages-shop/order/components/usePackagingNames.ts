import { computed } from 'vue'
import { getDictValue, queryDictList } from '@/api/common/dictionary'
import type { DictEntry } from '@/api/farmerGoods'
import { useOptionalData } from '@/composables/useOptionalData'

/** Returns the names of the packagings. The list is empty until it is loaded, and the pages don't wait for it. */
export function usePackagingNames() {
  const entries = useOptionalData(async () => {
    const list = await queryDictList('packaging_spec')
    return list.length ? list : undefined
  })
  return computed(() => entries.value ?? [])
}

export const getSpec = (code: string | number = '', entries: DictEntry[] = []): string => getDictValue(code, entries, 'value')
export const getUnit = (code: string | number = '', entries: DictEntry[] = []): string => getDictValue(code, entries, 'remark')
