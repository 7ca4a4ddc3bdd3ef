export {
  browserSteps,
  followLink,
  forgetClosedPages,
  navigateBack,
  navigateTo,
  openRoute,
  pageBelow,
  plainRoute,
  redirectTo,
  reLaunch,
  routeText,
  stack,
  switchTab,
  topPage,
} from './stack'
export type { PageQuery } from './stack'
export {
  isDrawingFailure,
  onHide,
  onPullDownRefresh,
  onReachBottom,
  onSearch,
  onShow,
  onUnload,
  setNavigationBarTitle,
  useIsOnTop,
  usePage,
  useQuery,
} from './events'
export { onOverlayOpen } from './overlays'
export { isPageRoute, isTabRoute, titleOf } from './pageConfig'
export type { PageRoute } from './pageConfig'
