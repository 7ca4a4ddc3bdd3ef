import type { Position } from '@/api/home'
import { system } from '@/device/platform'
import { isPositionAllowed } from '@/device/position'
import { useGlobalStore } from '@/store/global.store'
import { useHomeStore } from '@/store/home.store'
import { clickOnce } from '@/utils/clickOnce'
import { alert, toast, withSpinner } from '@/utils/feedback'
import { usePermission } from './usePermission'

/**
 * Locates the phone, which also makes the nearest depot the current one, and goes on with the position, or with `lost`.
 * The page holds the notice that says what for: `<PermissionToast v-bind="notice" />`.
 */
export function useLocate(purpose: string, next?: (position: Position) => unknown, lost: () => unknown = tellLost) {
  const home = useHomeStore()
  const { setPermission, permissions } = useGlobalStore()
  const { notice, requestPermission } = usePermission('location', purpose)

  /** The position may have been allowed elsewhere: on another page, or in the phone's settings. */
  async function isAllowed(): Promise<boolean> {
    if (permissions.location !== 1 && (await isPositionAllowed())) setPermission('location', 1)
    return permissions.location === 1
  }
  isAllowed()

  const locate = clickOnce(async () => {
    if (!(await requestPermission())) {
      // Prices can be read all the same: the backend names a depot.
      if (!home.warehouseData.id) await home.getWarehouseNearest()
      return
    }
    const position = await withSpinner(() => home.getLocation(), '正在定位', false)
    // Only Android answers beforehand; elsewhere the outcome tells whether it is allowed.
    if (system !== 'android') setPermission('location', position.latitude ? 1 : 0)
    await (position.latitude ? next?.(position) : lost())
  })

  return { locate, isAllowed, notice }
}

const tellLost = () =>
  system === 'ios'
    ? alert({ title: '提示', content: '您已拒绝授权位置权限，请前往设置页面开启定位权限' })
    : toast('没有获取到您的位置，请打开定位后再试')
