import type { Position } from '@/api/home'
import { system } from '@/device/platform'
import { isPositionAllowed } from '@/device/position'
import { useGlobalStore } from '@/store/global.store'
import { useHomeStore } from '@/store/home.store'
import { clickOnce } from '@/utils/clickOnce'
import { alert, toast, withSpinner } from '@/utils/feedback'
import { usePermission } from './usePermission'

/**
 * Locates the phone and selects the nearest depot. Then calls `onLocated`, or `onFailed` if the phone has no position. The page must contain
 * the notice that tells the user the purpose: `<PermissionToast v-bind="notice" />`.
 */
export function useLocate(purpose: string, onLocated?: (position: Position) => unknown, onFailed: () => unknown = showFailedText) {
  const home = useHomeStore()
  const { setPermission, permissions } = useGlobalStore()
  const { notice, requestPermission } = usePermission('location', purpose)

  /** Checks the phone's settings too, because the user may have given the app access to the position there. */
  async function isAllowed(): Promise<boolean> {
    if (permissions.location !== 1 && (await isPositionAllowed())) setPermission('location', 1)
    return permissions.location === 1
  }
  isAllowed()

  const locate = clickOnce(async () => {
    if (!(await requestPermission())) {
      // Without a position, the backend chooses a depot, so that the page can show prices.
      if (!home.warehouseData.id) await home.getWarehouseNearest()
      return
    }
    const position = await withSpinner(() => home.getLocation(), '正在定位', false)
    // Only Android reports the permission beforehand. On other systems, the app has it if it receives a position.
    if (system !== 'android') setPermission('location', position.latitude ? 1 : 0)
    await (position.latitude ? onLocated?.(position) : onFailed())
  })

  return { locate, isAllowed, notice }
}

const showFailedText = () =>
  system === 'ios'
    ? alert({ title: '提示', content: '您已拒绝授权位置权限，请前往设置页面开启定位权限' })
    : toast('没有获取到您的位置，请打开定位后再试')
