import { navigateTo, redirectTo, serializeRoute, stack } from '@/navigation'
import type { PageQuery, PageRoute } from '@/navigation'

/** What a record of the backend has of its contract, whatever the fields are called there. */
export interface ContractLocation {
  fileId?: string | null
  signingAddress?: string | null
}

interface Ways {
  /** Where the sign button under the file leads; without it the file is only there to be read. */
  signAt?: [route: PageRoute, query?: PageQuery]
  /** Takes the signing address of a contract without a file, as a rule in `url`. */
  signView?: PageRoute
  addressKey?: string
  title?: string
  /** `redirectTo` gives the contract the present page's place. */
  open?: typeof navigateTo
}

/** Shows a contract as a file, or else at the signing service. False when there is neither, or not yet. */
export function openContract({ fileId, signingAddress }: ContractLocation, ways: Ways = {}): boolean {
  const { signAt, signView, addressKey = 'url', title, open = navigateTo } = ways
  if (fileId) {
    const signing = signAt && { showAssignBtn: 1, redirect: serializeRoute(...signAt) }
    open('/pages-contract/index', { id: fileId, barTitle: title, ...signing })
    return true
  }
  if (signingAddress && signView) {
    open(signView, { [addressKey]: signingAddress })
    return true
  }
  return false
}

/**
 * The signing page takes the present page's place, and that of the file that was read before it: whoever comes back has
 * signed, and sees what that has changed.
 */
export const openSigningPage = (route: PageRoute, query: PageQuery): Promise<void> =>
  redirectTo(route, query, stack.at(-2)?.route === '/pages-contract/index' ? 2 : 1)
