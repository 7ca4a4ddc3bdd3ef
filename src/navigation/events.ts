import { hasInjectionContext, inject, onScopeDispose, provide } from 'vue'
import type { InjectionKey } from 'vue'
import { topPage } from './stack'
import type { PageEvent, PageListener, StackedPage } from './stackedPage'

const PAGE: InjectionKey<StackedPage> = Symbol('page')

export const providePage = (page: StackedPage): void => provide(PAGE, page)

/** Returns the page that contains the calling component. */
export const usePage = (): StackedPage | undefined => (hasInjectionContext() ? inject(PAGE, undefined) : undefined)

/**
 * Returns a function that says whether the calling page is still the current page, on top of the stack. Check it after a request: if the
 * user has left the page, don't navigate. Outside a component's setup it refers to the page that is on top at the call.
 */
export function useIsCurrentPage(): () => boolean {
  const page = usePage() ?? topPage()
  return () => page === topPage()
}

/** Returns the values with which the page was opened. All are strings: false is "false", and an object is JSON text for `parseJson`. */
export const useQuery = (): Record<string, string | undefined> => usePage()?.query ?? {}

function listen(event: PageEvent, listener: PageListener): void {
  const removeListener = usePage()?.on(event, listener)
  if (removeListener && event !== 'unload') onScopeDispose(removeListener)
}

/** Called when the page appears: it was opened, the user returned to it, or the app came to the foreground. */
export const onShow = (listener: () => unknown): void => listen('show', listener)
/** Called when another page covers the page, or the app goes to the background. */
export const onHide = (listener: () => unknown): void => listen('hide', listener)
/** Called when the page is closed. */
export const onUnload = (listener: () => unknown): void => listen('unload', listener)
/** Called when the user pulls the page down. The spinner stays until the returned promise settles. */
export const onPullDownRefresh = (listener: () => unknown): void => listen('pullDown', listener)
export const onReachBottom = (listener: () => unknown): void => listen('reachBottom', listener)
/** Called when the user searches in the title bar, and with an empty text when the field is cleared. */
export const onSearch = (listener: (text: string) => unknown): void => listen('search', (text) => listener(text ?? ''))

export function setNavigationBarTitle(title: string): void {
  const page = usePage() ?? topPage()
  if (page) page.title.value = title
}

/**
 * Whether an error caught by `onErrorCaptured` happened while rendering, so that a part of the page is missing. `source` is Vue's third
 * argument: a text in the development build, a link with an error code in the production build.
 */
export const isRenderFailure = (source: string): boolean => /render function|component update|#runtime-15?$/.test(source)
