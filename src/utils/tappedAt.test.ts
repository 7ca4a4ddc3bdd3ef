/*
 * Taps three places at intervals of one hour and compares the recorded times.
 */
import { expect, test, vi } from 'vitest'
import { tappedAt } from './tappedAt'

test('what lands on the loading mark is no tap', () => {
  document.body.innerHTML = '<button>提交</button><div class="loading-mark"><p>加载中</p></div>'
  vi.useFakeTimers({ now: new Date(2050, 0, 5) })
  const taps = ['button', 'p', 'button'].map((place) => {
    vi.setSystemTime(Date.now() + 3_600_000)
    document.querySelector<HTMLElement>(place)!.click()
    return tappedAt()
  })
  vi.useRealTimers()
  // The tap on the mark leaves the first time in place, so the third is two hours after it.
  expect(taps.map((at) => at - taps[0])).toEqual([0, 0, 7_200_000])
})
