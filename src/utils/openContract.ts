import { navigateTo, redirectTo, serializeRoute, pageStack } from '@/navigation'
import type { PageQuery, PageRoute } from '@/navigation'

/** Where a contract can be opened. The backend's records have different names for these fields. */
export interface ContractLocation {
  fileId?: string | null
  signingUrl?: string | null
}

interface OpenOptions {
  /** For a contract with a file: the page that a sign button below the file opens. Without this option there is no sign button. */
  fileSigningPage?: [route: PageRoute, query?: PageQuery]
  /** For a contract without a file: the page that opens the signing service's website. */
  urlSigningPage?: PageRoute
  /** The query field in which `urlSigningPage` expects the website's URL; `url` if omitted. */
  signingUrlField?: string
  title?: string
  /** Pass `redirectTo` to replace the current page. */
  open?: typeof navigateTo
}

/** Opens the contract's file, or the signing service if there is no file. Returns false if the contract has neither yet. */
export function openContract({ fileId, signingUrl }: ContractLocation, options: OpenOptions = {}): boolean {
  const { fileSigningPage, urlSigningPage, signingUrlField = 'url', title, open = navigateTo } = options
  if (fileId) {
    const signing = fileSigningPage && { showAssignBtn: 1, redirect: serializeRoute(...fileSigningPage) }
    open('/pages-contract/index', { id: fileId, barTitle: title, ...signing })
    return true
  }
  if (signingUrl && urlSigningPage) {
    open(urlSigningPage, { [signingUrlField]: signingUrl })
    return true
  }
  return false
}

/**
 * Replaces the current page by the signing page, and also the contract file if that lies directly below. So going back after signing
 * leads to the page from which the contract was opened, which then shows the new state.
 */
export const openSigningPage = (route: PageRoute, query: PageQuery): Promise<void> =>
  redirectTo(route, query, pageStack.at(-2)?.route === '/pages-contract/index' ? 2 : 1)
