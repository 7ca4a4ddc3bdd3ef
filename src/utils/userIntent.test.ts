/*
 * Moves a fake clock between taps to check when `require` starts to throw.
 */
import { expect, test, vi } from 'vitest'
import { trackIntent } from './userIntent'

test('a submission is cancelled ten minutes after the last tap, and taps on the spinner don’t count', () => {
  document.body.innerHTML = '<button>提交</button><div class="spinner"><p>加载中</p></div>'
  vi.useFakeTimers({ now: new Date(2050, 0, 5) })
  const { require } = trackIntent('预约')
  // Returns `require` uncalled, so that `expect` can catch its error. The minutes add up: 9 and 2
  // make 11 since the last button tap, because taps on the spinner don't count.
  const tapAfter = (minutes: number, element: string) => {
    vi.setSystemTime(Date.now() + minutes * 60_000)
    document.querySelector<HTMLElement>(element)!.click()
    return require
  }
  expect(tapAfter(0, 'button')).not.toThrow()
  expect(tapAfter(9, 'p')).not.toThrow()
  expect(tapAfter(2, 'p')).toThrow('等的时间太长，这一次没有预约，请再试一次')
  expect(tapAfter(0, 'button')).not.toThrow()
  vi.useRealTimers()
})
