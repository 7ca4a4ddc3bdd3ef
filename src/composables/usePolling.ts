import { onScopeDispose } from 'vue'
import { onHide, onShow, onUnload } from '@/navigation'
import { Cancelled } from '@/utils/cancelled'
import { monotonicNow } from '@/utils/monotonicNow'

interface PollOptions {
  /** Milliseconds between a response and the next request. */
  pause?: number
  /** Milliseconds after which polling gives up. It still waits for the response to the current request. */
  timeLimit?: number
}

/**
 * Repeats a request until it returns a result. Only one request runs at a time. Polling pauses while the page is hidden, and stops when the
 * page closes or `poll` is called again.
 */
export function usePolling() {
  let isHidden = false
  let isPageClosed = false
  let resume: (() => void) | undefined
  let stop = (): void => {}

  /** Resolves with the result, or with undefined after the time limit. Rejects with `Cancelled` when polling is stopped. */
  function poll<T>(sendRequest: () => Promise<T | null | undefined>, { pause = 1000, timeLimit = Infinity }: PollOptions = {}) {
    stop()
    return new Promise<T | undefined>((resolve, reject) => {
      const end = monotonicNow() + timeLimit
      let isStopped = false
      let timer: ReturnType<typeof setTimeout> | undefined

      stop = () => {
        isStopped = true
        resume = undefined
        clearTimeout(timer)
        reject(new Cancelled())
      }

      async function next(): Promise<void> {
        if (isHidden) {
          resume = run
          return
        }
        const result = await sendRequest()
        if (isStopped) return
        if (result || monotonicNow() > end) resolve(result || undefined)
        else timer = setTimeout(run, pause)
      }
      const run = () => next().catch(reject)

      if (isPageClosed) stop()
      else run()
    })
  }

  function close(): void {
    isPageClosed = true
    stop()
  }

  onHide(() => (isHidden = true))
  onShow(() => {
    isHidden = false
    const resumePolling = resume
    resume = undefined
    resumePolling?.()
  })
  onUnload(close)
  onScopeDispose(close)

  return { poll, stop: () => stop() }
}
