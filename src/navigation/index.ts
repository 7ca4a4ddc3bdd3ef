export {
  browserNavigationCount,
  openLink,
  forgetClosedPages,
  navigateBack,
  navigateTo,
  openRoute,
  previousPage,
  decodeRoute,
  redirectTo,
  reLaunch,
  serializeRoute,
  pageStack,
  switchTab,
  topPage,
} from './stack'
export type { PageQuery } from './stack'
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
