// The functions and options with which each area defines its pages, see routes/*/pages.ts.

export interface PageOptions {
  navigationBarTitleText?: string
  /** The name of a page without a title, for screen readers and the browser's title. */
  name?: string
  navigationBarBackgroundColor?: string
  navigationBarTextStyle?: 'black' | 'white'
  /** "custom": the page has its own title bar. */
  navigationStyle?: 'custom'
  enablePullDownRefresh?: boolean
  /** Distance from the bottom, in px, at which a list loads its next page. */
  onReachBottomDistance?: number
  /** "none": an iPhone's swipe from the left edge doesn't go back. */
  popGesture?: 'close' | 'none'
  /** Shows a search field with this placeholder in the title bar. */
  searchPlaceholder?: string
  /**
   * Only the app's own pages can open this page, never a link, a message or a reload. It signs, buys or pays as soon as it opens, or
   * confirms that something was done.
   */
  internalOnly?: boolean
  /** Lets a reload open this `internalOnly` page: opening it changes nothing, and the user couldn't continue on another page. */
  survivesReload?: boolean
  /** The route that a link or reload opens instead of an `internalOnly` page. By default the home tab. */
  fallbackRoute?: string
  /** Query values that make the page sign, buy or submit something as soon as it opens. Links and reloads open it without them. */
  triggerParams?: string[]
  /** Query values that links may contain besides ids and codes. The page must check these values before it uses them. */
  allowedInLinks?: string[]
}

export interface Page<Path extends string = string> {
  path: Path
  style: PageOptions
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
/** For a page that only the app itself can open: links and reloads open this route instead. */
export const redirectLinksTo = (fallbackRoute: string): PageOptions => ({ internalOnly: true, fallbackRoute })
export const survivesReload = { survivesReload: true } as const
export const searchBar = (placeholder: string): PageOptions => ({ searchPlaceholder: placeholder })

/** Defines a page. Without a title it shows the app's name. */
export function page<const Path extends string>(path: Path, title?: string, ...options: PageOptions[]): Page<Path> {
  return { path, style: Object.assign(title === undefined ? {} : { navigationBarTitleText: title }, ...options) }
}

/** Defines a page with an empty title bar. The page can set a title itself. */
export const untitledPage = <const Path extends string>(path: Path, name: string, ...options: PageOptions[]): Page<Path> =>
  page(path, '', { name }, ...options)

export function subPackage<const Root extends string, Path extends string>(
  root: Root,
  name: string,
  pages: Page<Path>[],
): SubPackage<Root, Path> {
  return { root, name, pages }
}
