// The words in which each area writes its route table, see routes/*/pages.ts.

export interface WindowOptions {
  navigationBarTitleText?: string
  /** What a page without a title of its own is called by whoever hears it, and by the browser. */
  name?: string
  navigationBarBackgroundColor?: string
  navigationBarTextStyle?: 'black' | 'white'
  /** "custom": the page draws its own bar. */
  navigationStyle?: 'custom'
  enablePullDownRefresh?: boolean
  /** Distance from the bottom, in px, at which the next part of a list is asked for. */
  onReachBottomDistance?: number
  popGesture?: 'close' | 'none'
  /** The title bar holds a search input with this placeholder. */
  searchPlaceholder?: string
  /**
   * Opened by the app's own pages only, never by a link, a message or a reload: it signs, buys or pays, or says that
   * something was done.
   */
  internalOnly?: boolean
  /** Does nothing by being opened, and has things to do that are nowhere else: a reload leads back to it all the same. */
  survivesReload?: boolean
  /** Where whoever comes to such a page from outside, or loads it again, is led instead of the home tab. */
  fallbackRoute?: string
  /** Values on which the page acts as it opens. A link or a reload opens it without them. */
  actionValues?: string[]
  /** Values that a link may bring though they are more than references: the page trusts none of them. */
  allowedInLinks?: string[]
}

export interface Page<Path extends string = string> {
  path: Path
  style: WindowOptions
}

export interface SubPackage<Root extends string = string, Path extends string = string> {
  root: Root
  name: string
  pages: Page<Path>[]
}

export const customBar = { navigationStyle: 'custom' } as const
export const redBar = { navigationBarBackgroundColor: '#D80C1E', navigationBarTextStyle: 'white' } as const
export const redBarBlackText = { navigationBarBackgroundColor: '#D80C1E' } as const
export const deepRedBar = { navigationBarBackgroundColor: '#c10a1a', navigationBarTextStyle: 'white' } as const
export const whiteBar = { navigationBarBackgroundColor: '#FFFFFF', navigationBarTextStyle: 'black' } as const
export const pullDownRefresh = { enablePullDownRefresh: true } as const
export const reachBottomAt150px = { onReachBottomDistance: 150 } as const
export const noSwipeBack = { popGesture: 'none' } as const
export const internalOnly = { internalOnly: true } as const
export const internalOnlyWithFallback = (fallbackRoute: string): WindowOptions => ({ internalOnly: true, fallbackRoute })
export const survivesReload = { survivesReload: true } as const
export const searchBar = (placeholder: string): WindowOptions => ({ searchPlaceholder: placeholder })

/** A page by its path and title; without a title it carries the app's name. */
export function page<const Path extends string>(path: Path, title?: string, ...options: WindowOptions[]): Page<Path> {
  return { path, style: Object.assign(title === undefined ? {} : { navigationBarTitleText: title }, ...options) }
}

/** Nothing stands in its title bar, unless the page itself writes it there. */
export const untitledPage = <const Path extends string>(path: Path, name: string, ...options: WindowOptions[]): Page<Path> =>
  page(path, '', { name }, ...options)

export function subPackage<const Root extends string, Path extends string>(
  root: Root,
  name: string,
  pages: Page<Path>[],
): SubPackage<Root, Path> {
  return { root, name, pages }
}
