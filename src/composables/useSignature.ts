import type { Reply } from '@/api/common/request'
import { onUnload, previousPage } from '@/navigation'
import { isOk } from '@/utils/isOk'
import { UserError } from '@/utils/userError'
import { usePolling } from './usePolling'

/** The requests that are needed before a contract can be signed. */
export interface SignatureCalls {
  /** Lets the backend start the signature, if that needs a separate request. */
  start?: () => Promise<Reply>
  /** Returns the URL of the signing page, or a reply with the URL as `data`. */
  address?: () => Promise<Reply | string>
  /** Whether a reply means success, if its code doesn't say so. */
  isAccepted?: (reply: Reply) => boolean
  /** Maximum number of requests for the URL, one per second. The backend may need time to create the URL. */
  tries?: number
}

export function useSignature({ start, address, isAccepted = isOk, tries = 1 }: SignatureCalls) {
  const { poll } = usePolling()
  let isStarted = false

  /** A successful reply without URL has the message "成功", which must not be shown as an error. */
  const toError = (reply: Reply) => new UserError(isAccepted(reply) ? '' : reply.message)

  /** Starts the signature. Does nothing if it has started already, as when the user returns to the page. Throws a refusal. */
  async function begin(): Promise<void> {
    if (!start || isStarted) return
    const reply = await start()
    if (!isAccepted(reply)) throw toError(reply)
    isStarted = true
  }

  /** Returns the URL of the signing page. Throws if there is none, and `Cancelled` if the user leaves the page first. */
  async function findAddress(): Promise<string> {
    if (!address) throw new UserError('')
    let triesLeft = tries
    const reply = await poll(async () => {
      const reply = await address()
      triesLeft -= 1
      return typeof reply === 'string' || triesLeft <= 0 || reply.data ? reply : undefined
    })
    if (typeof reply === 'string') return reply
    if (!reply || typeof reply.data !== 'string' || !reply.data) throw reply ? toError(reply) : new UserError('')
    return reply.data
  }

  return { begin, findAddress }
}

/** Lets the previous page reload its data when this page closes, by calling the `query` function that it exposes. */
export function useRefreshPreviousPage(isEnabled: boolean): void {
  const previous = previousPage<{ query: () => unknown }>()
  onUnload(() => isEnabled && previous?.query?.())
}
