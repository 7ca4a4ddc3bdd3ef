// Tells the backend which pages are visited and what is tapped in them.
import { watch } from 'vue'
import { pageTracking } from '@/api/saleBook'
import type { PageVisit } from '@/api/saleBook'
import { deviceName, system } from '@/device/platform'
import { pageTitle, topPage } from '@/navigation'
import type { PageRoute } from '@/navigation'
import type { StackedPage } from '@/navigation/stack'
import { useUserStore } from '@/store/user.store'
import { formatDate } from '@/utils/format'

interface TrackedRoute {
  /** Where the title of the route table doesn't say enough. */
  getTitle?: (page: StackedPage, title?: string) => string | undefined
}

const step = (name: string): TrackedRoute => ({ getTitle: (_, title) => `${title}-${name}` })

/** Pages whose visits are reported: the ways to a booking, on which farmers may give up. */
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
  // One title for all of them.
  '/pages-dopra/beforehand/index': {},
  '/pages-dopra/beforehand/selectOrder': step('选择协议'),
  '/pages-dopra/beforehand/inputTon': step('填写吨数'),
  '/pages-dopra/beforehand/selectPoint': step('选择库点'),
  '/pages-dopra/beforehand/success': step('预约成功'),
}

const tracked = (page: StackedPage) => trackedRoutes[page.route as PageRoute]

function nameOf(page: StackedPage): string | undefined {
  const title = pageTitle(page.route)
  return tracked(page)?.getTitle?.(page, title) ?? title
}

const urlOf = (page: StackedPage) => page.route.slice(1)

type Fields = Partial<PageVisit> & { id?: string }

/** Nobody waits for a report, and nobody is told when one gets lost. */
async function report(page: StackedPage, fields: Fields) {
  try {
    const user = useUserStore()
    return await pageTracking({
      farmerId: user.token ? ((await user.awaitUserInfo()).userId ?? null) : null,
      longitude: null,
      latitude: null,
      currentPageName: nameOf(page),
      currentPageUrl: urlOf(page),
      visitDate: formatDate(new Date(), true),
      visitChannel: system,
      device: await deviceName(),
      ...fields,
    })
  } catch {
    return undefined
  }
}

/** Reports a tap, for instance `elementPoint({ opertorType: '展开更多' })`. */
export async function elementPoint(fields: Fields = {}, onlyTracked = false) {
  const page = topPage()
  if (page && (!onlyTracked || tracked(page))) return report(page, fields)
}

/** Reports each visit twice: as it begins, and again with its end. */
export function trackVisits(): void {
  let last: StackedPage | undefined
  let leave = () => {}

  function enter(page: StackedPage): void {
    const visit: Fields = {
      lastPageName: last && nameOf(last),
      lastPageUrl: last && urlOf(last),
      visitDate: formatDate(new Date(), true),
    }
    const begun = tracked(page) && report(page, { ...visit, exitDate: '' })
    leave = async () => {
      leave = () => {}
      last = page
      const exitDate = formatDate(new Date(), true)
      const id = (await begun)?.data
      if (id) report(page, { ...visit, exitDate, id: String(id) })
    }
  }

  const change = () => {
    leave()
    const page = topPage()
    if (page && !document.hidden) enter(page)
  }
  watch(topPage, change, { immediate: true })
  document.addEventListener('visibilitychange', change)
}
