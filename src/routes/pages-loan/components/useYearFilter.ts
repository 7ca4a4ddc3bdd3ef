import { ref } from 'vue'

/** This year and the five before it. */
export function useYearFilter() {
  const now = new Date().getFullYear()
  const years = Array.from({ length: 6 }, (_, ago) => ({ value: String(now - ago), text: `${now - ago}年` }))
  return { years, year: ref(String(now)) }
}
