import { shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import { usePage } from '@/navigation'

/** Returns the page's element, to which pop-ups are moved. Inside content with a CSS transform, they wouldn't cover the whole page. */
export function usePopupContainer(visible: Ref<boolean>) {
  const { key = '' } = usePage() ?? {}
  const container = shallowRef<Element | null>()
  watch(visible, () => (container.value ??= document.getElementById(key)))
  return container
}
