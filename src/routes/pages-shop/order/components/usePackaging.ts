import { computed } from 'vue'
import { getDictValue, queryDictList } from '@/api/common/dictionary'
import type { DictEntry } from '@/api/farmerGoods'
import { useOptionalData } from '@/composables/useOptionalData'

/** How farm inputs are packed. The lists don't wait for it: until it is there they do without. */
export function usePackaging() {
  const entries = useOptionalData(async () => {
    const list = await queryDictList('packaging_spec')
    return list.length ? list : undefined
  })
  return computed(() => entries.value ?? [])
}

export const specOf = (code: string | number = '', entries: DictEntry[] = []): string => getDictValue(code, entries, 'value')
export const unitOf = (code: string | number = '', entries: DictEntry[] = []): string => getDictValue(code, entries, 'remark')
