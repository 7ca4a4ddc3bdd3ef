import type { Reply } from '@/api/common/request'
import { onUnload, previousPage } from '@/navigation'
import { isOk } from '@/utils/isOk'
import { UserError } from '@/utils/userError'
import { usePolling } from './usePolling'

/** What a contract needs before it can be signed. */
export interface SignatureCalls {
  /** Has the backend start the signature, where that is a call of its own. */
  start?: () => Promise<Reply>
  /** Asks for the signing address, which is `data` of the reply, or gives the one that is known. */
  address?: () => Promise<Reply | string>
  /** Whether a reply says yes, where that isn't told by its code. */
  accepts?: (reply: Reply) => boolean
  /** How often the address is asked for, a second apart, where it takes its time. */
  tries?: number
}

export function useSignature({ start, address, accepts = isOk, tries = 1 }: SignatureCalls) {
  const { poll } = usePolling()
  let started = false

  /** An accepted call says "成功" also when it lacks the address. */
  const refused = (reply: Reply) => new UserError(accepts(reply) ? '' : reply.message)

  /** Whoever had to sign in on the way and comes back goes on where they were. A refusal is thrown. */
  async function begin(): Promise<void> {
    if (!start || started) return
    const reply = await start()
    if (!accepts(reply)) throw refused(reply)
    started = true
  }

  /** Throws when there is none, and `Cancelled` when the page is left meanwhile. */
  async function findAddress(): Promise<string> {
    if (!address) throw new UserError('')
    let left = tries
    const reply = await poll(async () => {
      const reply = await address()
      left -= 1
      return typeof reply === 'string' || left <= 0 || reply.data ? reply : undefined
    })
    if (typeof reply === 'string') return reply
    if (!reply || typeof reply.data !== 'string' || !reply.data) throw reply ? refused(reply) : new UserError('')
    return reply.data
  }

  return { begin, findAddress }
}

/** Once this page is left, the page below asks again for what it shows, with its own `query`. */
export function useRefreshPreviousPage(wanted: boolean): void {
  const below = previousPage<{ query: () => unknown }>()
  onUnload(() => wanted && below?.query?.())
}
