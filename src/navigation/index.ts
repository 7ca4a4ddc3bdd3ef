export { navigateBack, navigateTo, pageStack, previousPage, redirectTo, reLaunch, switchTab, topPage } from './stack'
export { decodeRoute, openLink, openRoute, serializeRoute } from './openRoute'
export { browserNavigationCount } from './browserNavigation'
export { forgetClosedPages } from './pageKeys'
export type { PageQuery } from './pageValues'
export {
  isRenderFailure,
  onHide,
  onPullDownRefresh,
  onReachBottom,
  onSearch,
  onShow,
  onUnload,
  setNavigationBarTitle,
  useIsCurrentPage,
  usePage,
  useQuery,
} from './events'
export { onOverlayOpen } from './overlays'
export { isPageRoute, isTabRoute, pageTitle } from './pageConfig'
export type { PageRoute } from './pageConfig'
