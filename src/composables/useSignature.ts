import type { Reply } from '@/api/common/request'
import { onUnload, previousPage } from '@/navigation'
import { isOk } from '@/utils/isOk'
import { UserError } from '@/utils/userError'
import { usePolling } from './usePolling'

/** The requests that are needed before a contract can be signed. */
export interface SigningRequests {
  /** Lets the backend start the signature, if that needs a separate request. */
  startSigning?: () => Promise<Reply>
  /** Returns the URL of the signing page, or a reply with the URL as `data`. */
  fetchSigningUrl?: () => Promise<Reply | string>
  /** Whether a reply means success. By default, its code decides. */
  isAccepted?: (reply: Reply) => boolean
  /** Maximum number of requests for the URL, one per second. The backend may need time to create the URL. */
  maxUrlRequests?: number
}

export function useSignature({ startSigning, fetchSigningUrl, isAccepted = isOk, maxUrlRequests = 1 }: SigningRequests) {
  const { poll } = usePolling()
  let isStarted = false

  /** A successful reply without URL has the message "成功", which must not be shown as an error. */
  const toError = (reply: Reply) => new UserError(isAccepted(reply) ? '' : reply.message)

  /** Starts the signature, unless that was done before the user returned to this page. Throws if the backend refuses. */
  async function ensureStarted(): Promise<void> {
    if (!startSigning || isStarted) return
    const reply = await startSigning()
    if (!isAccepted(reply)) throw toError(reply)
    isStarted = true
  }

  /** Returns the URL of the signing page. Throws if there is none, and `Cancelled` if the user leaves the page first. */
  async function awaitSigningUrl(): Promise<string> {
    if (!fetchSigningUrl) throw new UserError('')
    let requestsLeft = maxUrlRequests
    const reply = await poll(async () => {
      const reply = await fetchSigningUrl()
      requestsLeft -= 1
      return typeof reply === 'string' || requestsLeft <= 0 || reply.data ? reply : undefined
    })
    if (typeof reply === 'string') return reply
    if (!reply || typeof reply.data !== 'string' || !reply.data) throw reply ? toError(reply) : new UserError('')
    return reply.data
  }

  return { ensureStarted, awaitSigningUrl }
}

/** Lets the previous page reload its data when this page closes, by calling the `query` function that it exposes. */
export function useRefreshPreviousPage(isEnabled: boolean): void {
  const previous = previousPage<{ query: () => unknown }>()
  onUnload(() => isEnabled && previous?.query?.())
}
