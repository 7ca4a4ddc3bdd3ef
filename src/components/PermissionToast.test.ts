/*
 * Runs `verify` with a simulated answer from the system and checks its result, the answer kept in
 * the store and what the user gets to see. In these cases the earlier answer decides the display:
 * 0 brings the banner, 1 neither, and -1 the settings dialog. The new answer then replaces the
 * earlier one in the store.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { requestPermissions } from '@/device/permissions'
import type { PermissionResult } from '@/device/permissions'
import { useGlobalStore } from '@/store/global.store'
import type { PermissionAnswer } from '@/store/global.store'
import { confirm } from '@/utils/feedback'
import './PermissionBanner.vue'
import PermissionToast from './PermissionToast.vue'

vi.mock('@/device/permissions')
vi.mock('@/device/platform', () => ({ system: 'android' }))
vi.mock('@/utils/feedback')
vi.mock('vant/es/icon/style/index', () => ({}))

// The case "no response" logs an error.
vi.spyOn(console, 'error').mockReturnValue()

const camera = ['android.permission.CAMERA', 'android.permission.READ_EXTERNAL_STORAGE']
/**
 * Fills the lists a case doesn't name with empty ones.
 */
const createResult = (given: Partial<PermissionResult>) => ({ granted: [], deniedOnce: [], deniedAlways: [], ...given })

/**
 * Title, earlier answer, outcome of the request, answer stored afterwards, and what is shown. An
 * `Error` as the outcome is thrown instead of returned.
 */
type Case = [string, PermissionAnswer, PermissionResult | Error, PermissionAnswer, { banner: boolean; settings: boolean }]

it.each<Case>([
  ['everything allowed', 0, createResult({ granted: camera }), 1, { banner: true, settings: false }],
  ['one of two refused', 1, createResult({ granted: [camera[0]], deniedOnce: [camera[1]] }), 0, { banner: false, settings: false }],
  ['refused for good', 0, createResult({ deniedAlways: camera }), -1, { banner: true, settings: false }],
  ['refused for good before', -1, createResult({ deniedAlways: camera }), -1, { banner: false, settings: true }],
  ['no response', 0, new Error('gone'), 0, { banner: true, settings: false }],
])('%s', async (_, earlier, result, later, shown) => {
  // The dialog's calls are counted below, so those of earlier rows must go.
  vi.mocked(confirm).mockClear()
  setActivePinia(createPinia())
  const store = useGlobalStore()
  store.permissions.carmer = earlier
  const host = document.createElement('div')
  // The type of a mounted component doesn't include `verify`, hence the cast.
  const toast = createApp(PermissionToast, { type: 'carmer', content: '用于您进行真人活体识别' }).mount(host) as unknown as {
    verify(): Promise<boolean>
  }
  let banner = false
  vi.mocked(requestPermissions).mockImplementation(async () => {
    // Gives Vue time to render the banner, which is looked for while the request is still running.
    await new Promise((resolve) => setTimeout(resolve))
    banner = !!host.textContent?.includes('用于您进行真人活体识别')
    if (result instanceof Error) throw result
    return result
  })

  // Only 1 counts as allowed: with one of two permissions refused, `verify` returns false and 0 is
  // stored.
  expect(await toast.verify()).toBe(later === 1)
  expect(store.permissions.carmer).toBe(later)
  expect({ banner, settings: vi.mocked(confirm).mock.calls.length === 1 }).toEqual(shown)
})
