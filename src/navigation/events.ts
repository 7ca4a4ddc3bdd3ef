import { hasInjectionContext, inject, onScopeDispose, provide } from 'vue'
import type { InjectionKey } from 'vue'
import { topPage } from './stack'
import type { PageEvent, PageListener, StackedPage } from './stack'

const PAGE: InjectionKey<StackedPage> = Symbol('page')

export const providePage = (page: StackedPage): void => provide(PAGE, page)

/** The page that the calling component belongs to. */
export const usePage = (): StackedPage | undefined => (hasInjectionContext() ? inject(PAGE, undefined) : undefined)

/**
 * Whether the calling page is still the one on the screen: what takes long may outlast the user's patience, and must not
 * lead anywhere then. Outside a page's setup it asks about the page that is there at the call.
 */
export function useIsOnTop(): () => boolean {
  const page = usePage() ?? topPage()
  return () => page === topPage()
}

/** The values the page was opened with, decoded, all as texts: `false` is "false", an object is for `parseJson(query.order, {})`. */
export const useQuery = (): Record<string, string | undefined> => usePage()?.query ?? {}

function listen(event: PageEvent, listener: PageListener): void {
  const stop = usePage()?.on(event, listener)
  if (stop && event !== 'unload') onScopeDispose(stop)
}

/** The page comes on the screen: when it opens, when one comes back to it, and when the app comes to the front. */
export const onShow = (listener: () => unknown): void => listen('show', listener)
/** Another page covers it, or the app goes to the back. */
export const onHide = (listener: () => unknown): void => listen('hide', listener)
/** The page is closed for good. */
export const onUnload = (listener: () => unknown): void => listen('unload', listener)
/** The user pulls the page down; the mark goes when the returned promise settles. */
export const onPullDownRefresh = (listener: () => unknown): void => listen('pullDown', listener)
export const onReachBottom = (listener: () => unknown): void => listen('reachBottom', listener)
/** The user confirms the search input in the title bar. */
export const onSearch = (listener: (text: string) => unknown): void => listen('search', (text) => listener(text ?? ''))

export function setNavigationBarTitle(title: string): void {
  const page = usePage() ?? topPage()
  if (page) page.title.value = title
}

/** Whether a failure caught by `onErrorCaptured` leaves a hole in the page: the development build names the place, the other one gives its number. */
export const isRenderFailure = (place: string): boolean => /render function|component update|#runtime-15?$/.test(place)
