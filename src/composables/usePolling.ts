import { onScopeDispose } from 'vue'
import { onHide, onShow, onUnload } from '@/navigation'
import { Cancelled } from '@/utils/cancelled'
import { monotonicNow } from '@/utils/monotonicNow'

interface PollOptions {
  /** Between an answer and the next question, in milliseconds. */
  pause?: number
  /** After this time the next empty answer is the last. */
  limit?: number
}

/**
 * Asks again until there is an answer, one question at a time. It rests while the page is out of sight and ends with
 * it, or when something else is asked.
 */
export function usePolling() {
  let hidden = false
  let gone = false
  let resume: (() => void) | undefined
  let stop = (): void => {}

  /** Resolves with the answer, or with nothing when the time is up; rejects with `Cancelled` once it was stopped. */
  function poll<T>(ask: () => Promise<T | null | undefined>, { pause = 1000, limit = Infinity }: PollOptions = {}) {
    stop()
    return new Promise<T | undefined>((resolve, reject) => {
      const end = monotonicNow() + limit
      let over = false
      let timer: ReturnType<typeof setTimeout> | undefined

      stop = () => {
        over = true
        resume = undefined
        clearTimeout(timer)
        reject(new Cancelled())
      }

      async function next(): Promise<void> {
        if (hidden) {
          resume = run
          return
        }
        const answer = await ask()
        if (over) return
        if (answer || monotonicNow() > end) resolve(answer || undefined)
        else timer = setTimeout(run, pause)
      }
      const run = () => next().catch(reject)

      if (gone) stop()
      else run()
    })
  }

  function leave(): void {
    gone = true
    stop()
  }

  onHide(() => (hidden = true))
  onShow(() => {
    hidden = false
    const goOn = resume
    resume = undefined
    goOn?.()
  })
  onUnload(leave)
  onScopeDispose(leave)

  return { poll, stop: () => stop() }
}
