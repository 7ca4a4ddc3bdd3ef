// Reports to the backend which pages the user visits, and some taps.
import { watch } from 'vue'
import { pageTracking } from '@/api/saleBook'
import type { PageVisit } from '@/api/saleBook'
import { deviceName, system } from '@/device/platform'
import { pageTitle, topPage } from '@/navigation'
import type { PageRoute } from '@/navigation'
import type { StackedPage } from '@/navigation/stackedPage'
import { useUserStore } from '@/store/user.store'
import { formatDate } from '@/utils/format'

interface TrackedRoute {
  /** Returns the name to report, if the title in the route table isn't specific enough. */
  getTitle?: (page: StackedPage, title?: string) => string | undefined
}

/** Adds the step to the reported name, because all steps of a booking have the same title. */
const withStepName = (name: string): TrackedRoute => ({ getTitle: (_, title) => `${title}-${name}` })

/** The pages whose visits are reported: the steps to a booking, to find out where farmers give up. */
const trackedRoutes: Partial<Record<PageRoute, TrackedRoute>> = {
  '/pages-sell/index': {},
  '/pages-sell/selectOrderNew': {},
  '/pages-sell/selectPointNew': {},
  '/pages-sell/selectOrder': { getTitle: ({ query }, title) => (query.type === '2' ? '选择单号' : title) },
  '/pages-sell/inputTon': {},
  '/pages-sell/selectPoint': {},
  '/pages-sell/approvalFailed': {},
  '/pages-sell/subscribeSuccess': {},
  '/pages-sell/allOrder': {},
  '/pages-sell/historyOrder': {},
  '/pages-dopra/beforehand/index': {},
  '/pages-dopra/beforehand/selectOrder': withStepName('选择协议'),
  '/pages-dopra/beforehand/inputTon': withStepName('填写吨数'),
  '/pages-dopra/beforehand/selectPoint': withStepName('选择库点'),
  '/pages-dopra/beforehand/success': withStepName('预约成功'),
}

const getTrackedRoute = (page: StackedPage) => trackedRoutes[page.route as PageRoute]

function getPageName(page: StackedPage): string | undefined {
  const title = pageTitle(page.route)
  return getTrackedRoute(page)?.getTitle?.(page, title) ?? title
}

const getPageUrl = (page: StackedPage) => page.route.slice(1)

type ReportFields = Partial<PageVisit> & { id?: string }

/** Sends a report. Failures are ignored. */
async function sendReport(page: StackedPage, fields: ReportFields) {
  try {
    const user = useUserStore()
    return await pageTracking({
      farmerId: user.token ? ((await user.awaitUserInfo()).userId ?? null) : null,
      longitude: null,
      latitude: null,
      currentPageName: getPageName(page),
      currentPageUrl: getPageUrl(page),
      visitDate: formatDate(new Date(), true),
      visitChannel: system,
      device: await deviceName(),
      ...fields,
    })
  } catch {
    return undefined
  }
}

/** Reports a tap: `elementPoint({ opertorType: '展开更多' })`. With `onlyTracked`, ignores taps on pages outside `trackedRoutes`. */
export async function elementPoint(fields: ReportFields = {}, onlyTracked = false) {
  const page = topPage()
  if (page && (!onlyTracked || getTrackedRoute(page))) return sendReport(page, fields)
}

/** Reports each visit of a tracked page twice: when it begins, and when it ends. */
export function trackVisits(): void {
  let lastPage: StackedPage | undefined
  let endVisit = () => {}

  function beginVisit(page: StackedPage): void {
    const visit: ReportFields = {
      lastPageName: lastPage && getPageName(lastPage),
      lastPageUrl: lastPage && getPageUrl(lastPage),
      visitDate: formatDate(new Date(), true),
    }
    const firstReport = getTrackedRoute(page) && sendReport(page, { ...visit, exitDate: '' })
    endVisit = async () => {
      endVisit = () => {}
      lastPage = page
      const exitDate = formatDate(new Date(), true)
      const id = (await firstReport)?.data
      if (id) sendReport(page, { ...visit, exitDate, id: String(id) })
    }
  }

  const handlePageChange = () => {
    endVisit()
    const page = topPage()
    if (page && !document.hidden) beginVisit(page)
  }
  watch(topPage, handlePageChange, { immediate: true })
  document.addEventListener('visibilitychange', handlePageChange)
}
