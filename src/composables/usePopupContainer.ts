import { shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import { usePage } from '@/navigation'

/** Where a pop-up hangs. Inside content that slides or is pulled down it would be fixed to that, not to the screen. */
export function usePopupContainer(visible: Ref<boolean>) {
  const { key = '' } = usePage() ?? {}
  const container = shallowRef<Element | null>()
  watch(visible, () => (container.value ??= document.getElementById(key)))
  return container
}
