/*
 * Gives the component stored region codes and lets one level fail, then checks that the missing
 * name appears by itself after a while.
 */
import { expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import { getRegions } from '@/api/basics'
import ProvinceCityArea from './ProvinceCityArea.vue'

vi.mock('@/api/basics')

it('shows the names of a stored region, and retries those that failed to load', async () => {
  // Has to come before mounting, so that the component's timers are fake ones.
  vi.useFakeTimers()
  // The key is the code whose regions are requested, the value the name returned: '23' yields
  // 2301, 哈尔滨市.
  const tree: Record<string, string> = { '': '黑龙江省', 23: '哈尔滨市', 2301: '宾县' }
  const reply = (code = '') => ({
    code: '10000',
    message: '',
    data: [{ code: { '': '23', 23: '2301', 2301: '230125' }[code]!, name: tree[code] }],
  })
  let isOffline = true
  vi.mocked(getRegions).mockImplementation(async (code) => {
    // Only the last level fails, so the two names above it still appear.
    if (isOffline && code === '2301') throw new Error('lost')
    return reply(code) as never
  })
  const root = document.createElement('div')
  const app = createApp(() => h(ProvinceCityArea, { levelCount: 3, modelValue: ['23', '2301', '230125'] }))
  app.mount(root)
  // The async variant also lets promises settle between timers.
  await vi.advanceTimersByTimeAsync(100)
  expect(root.textContent).toBe('黑龙江省哈尔滨市')
  isOffline = false
  await vi.advanceTimersByTimeAsync(5000)
  expect(root.textContent).toBe('黑龙江省哈尔滨市宾县')
  app.unmount()
  vi.useRealTimers()
})
