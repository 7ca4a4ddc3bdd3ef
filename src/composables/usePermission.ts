import { ref } from 'vue'
import type { PermissionKind } from '@/store/global.store'

/**
 * Asks for a permission before each use of what needs it, and says what for:
 *   const { notice, requestPermission } = usePermission('call', '用于您联系客服人员答疑解惑')
 *   if (await requestPermission()) dial(number)
 * The notice stands in the same template: `<PermissionToast v-bind="notice" />`
 */
export function usePermission(type: PermissionKind, content: string) {
  const toaster = ref<{ verify(): Promise<boolean> } | null>(null)
  const notice = { ref: toaster, type, content } as const
  return { notice, requestPermission: async () => !!(await toaster.value?.verify()) }
}
