import { expect, test, vi } from 'vitest'
import { isLastTapOld } from './userIntent'

test('the last tap is old after ten minutes, and a tap on the spinner doesn’t count', () => {
  document.body.innerHTML = '<button>提交</button><div class="spinner"><p>加载中</p></div>'
  vi.useFakeTimers({ now: new Date(2050, 0, 5) })
  const tapAfter = (minutes: number, element: string) => {
    vi.setSystemTime(Date.now() + minutes * 60_000)
    document.querySelector<HTMLElement>(element)!.click()
    return isLastTapOld()
  }
  expect([tapAfter(0, 'button'), tapAfter(9, 'p'), tapAfter(2, 'p'), tapAfter(0, 'button')]).toEqual([false, false, true, false])
  vi.useRealTimers()
})
