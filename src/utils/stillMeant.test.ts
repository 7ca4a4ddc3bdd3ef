/*
 * Moves a fake clock between taps and reads `hasSlept` after each one.
 */
import { expect, test, vi } from 'vitest'
import { hasSlept } from './stillMeant'

test('only a tap tells a phone that slept that its owner is there, and none on the loading mark', () => {
  document.body.innerHTML = '<button>提交</button><div class="loading-mark"><p>加载中</p></div>'
  vi.useFakeTimers({ now: new Date(2050, 0, 5) })
  // Ten minutes exceed `ASLEEP`, and that tap lands on the mark, so the state stays true until the
  // last button tap.
  const states = [0, 2, 10, 0].map((minutes, step) => {
    vi.setSystemTime(Date.now() + minutes * 60_000)
    document.querySelector<HTMLElement>(step === 2 ? 'p' : 'button')!.click()
    return hasSlept()
  })
  vi.useRealTimers()
  expect(states).toEqual([false, false, true, false])
})
