// The route table: the pages of all areas.
import adviser from '@/routes/pages-adviser/pages'
import agreement from '@/routes/pages-agreement/pages'
import appointment from '@/routes/pages-appointment/pages'
import autumnOrder from '@/routes/pages-autumn-order/pages'
import bank from '@/routes/pages-bank/pages'
import chart from '@/routes/pages-chart/pages'
import contract from '@/routes/pages-contract/pages'
import dopra from '@/routes/pages-dopra/pages'
import finance from '@/routes/pages-finance/pages'
import g7 from '@/routes/pages-g7/pages'
import home from '@/routes/pages-home/pages'
import info from '@/routes/pages-info/pages'
import insurance from '@/routes/pages-insurance/pages'
import kestrova from '@/routes/pages-kestrova/pages'
import land from '@/routes/pages-land/pages'
import loan from '@/routes/pages-loan/pages'
import message from '@/routes/pages-message/pages'
import mp from '@/routes/pages-mp/pages'
import my from '@/routes/pages-my/pages'
import reservation from '@/routes/pages-reservation/pages'
import sell from '@/routes/pages-sell/pages'
import settlement from '@/routes/pages-settlement/pages'
import shop from '@/routes/pages-shop/pages'
import summerOrder from '@/routes/pages-summer-order/pages'
import { mainPages } from '@/routes/pages'
import type { SubPackage, PageOptions } from './pageOptions'

const subPackages = [
  home,
  my,
  reservation,
  land,
  autumnOrder,
  bank,
  finance,
  loan,
  adviser,
  g7,
  sell,
  message,
  agreement,
  contract,
  chart,
  insurance,
  info,
  mp,
  shop,
  settlement,
  dopra,
  appointment,
  kestrova,
  summerOrder,
]

export const APP_NAME = 'Tillmora'
export const HOME_ROUTE = '/pages/home/index'

/** The pages of the tab bar, from left to right. */
export const tabBar = [
  { pagePath: HOME_ROUTE, text: '首页' },
  { pagePath: '/pages/consult/index', text: '资讯' },
  { pagePath: '/pages/my/index', text: '我的' },
] as const

export const pageConfig = {
  pages: mainPages,
  globalStyle: {
    navigationBarTextStyle: 'black',
    navigationBarTitleText: APP_NAME,
    navigationBarBackgroundColor: '#F8F8F8',
  } satisfies PageOptions,
  subPackages,
  /** Which areas are preloaded while a page is open. The key is the route of the open page. */
  preloadRule: { [HOME_ROUTE]: ['pages-my', 'pages-home'] } as Record<string, string[]>,
  tabBar,
}

type RoutesOf<Package> = Package extends SubPackage<infer Root, infer Path> ? `/${Root}/${Path}` : never
/** Every route of the app, with its leading "/". */
export type PageRoute = `/${(typeof mainPages)[number]['path']}` | RoutesOf<(typeof subPackages)[number]>
export type TabRoute = (typeof tabBar)[number]['pagePath']

const optionsByRoute = new Map<string, PageOptions>()
for (const { path, style } of mainPages) optionsByRoute.set(`/${path}`, style)
for (const { root, pages } of subPackages) {
  for (const { path, style } of pages) optionsByRoute.set(`/${root}/${path}`, style)
}

export const routes = [...optionsByRoute.keys()] as PageRoute[]
export const isPageRoute = (text: string): text is PageRoute => optionsByRoute.has(text)
export const isTabRoute = (route: string): route is TabRoute => tabBar.some(({ pagePath }) => pagePath === route)

/** The options of a page; those that it doesn't set come from `globalStyle`. */
export const getPageOptions = (route: string): PageOptions => ({ ...pageConfig.globalStyle, ...optionsByRoute.get(route) })

/** The title of a page in the route table, or undefined if it has none. */
export const pageTitle = (route: string): string | undefined => optionsByRoute.get(route)?.navigationBarTitleText || undefined
