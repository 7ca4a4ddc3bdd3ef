import { ref, useTemplateRef } from 'vue'

/** This year and the five before it, chosen in what the page calls `filter`. */
export function useYearFilter() {
  const now = new Date().getFullYear()
  const years = Array.from({ length: 6 }, (_, ago) => ({ value: String(now - ago), text: `${now - ago}年` }))
  const filter = useTemplateRef<HTMLElement>('filter')
  return { years, year: ref(String(now)), changeYear: () => filter.value?.querySelector('button')?.click() }
}
