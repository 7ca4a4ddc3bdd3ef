import { ref, useTemplateRef } from 'vue'

/**
 * Returns the options of a year picker: this year and the five years before it. `changeYear` opens the picker, which must be inside
 * the page's element with ref="filter".
 */
export function useYearFilter() {
  const currentYear = new Date().getFullYear()
  const years = Array.from({ length: 6 }, (_, yearsAgo) => ({ value: String(currentYear - yearsAgo), text: `${currentYear - yearsAgo}年` }))
  const filter = useTemplateRef<HTMLElement>('filter')
  return { years, year: ref(String(currentYear)), changeYear: () => filter.value?.querySelector('button')?.click() }
}
