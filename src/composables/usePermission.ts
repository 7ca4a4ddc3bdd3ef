import { ref } from 'vue'
import type { PermissionKind } from '@/store/global.store'

/**
 * Asks the user for a permission of the phone, and tells them the purpose:
 *   const { notice, requestPermission } = usePermission('call', '用于您联系客服人员答疑解惑')
 *   if (await requestPermission()) dial(number)
 * The page's template must contain the notice: `<PermissionToast v-bind="notice" />`
 */
export function usePermission(kind: PermissionKind, purpose: string) {
  const toaster = ref<{ verify(): Promise<boolean> } | null>(null)
  const notice = { ref: toaster, type: kind, content: purpose } as const
  return { notice, requestPermission: async () => !!(await toaster.value?.verify()) }
}
