// Some pages sign, buy or cancel something as soon as they open. The route table must mark them `internalOnly`, so that no link and no
// reload opens them. To find such pages, these tests open every page with a value for each query parameter, and check which requests
// the page sends before the user taps. They also check that no page shows a text from a link as if it came from the platform.
import { createPinia, setActivePinia } from 'pinia'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { useUserStore } from '@/store/user.store'
import { providePage } from './events'
import { loadPage } from './loadPage'
import { pickUrlValues } from './pageValues'
import { isPageRoute, routes, getPageOptions } from './pageConfig'
import type { PageOptions } from './pageOptions'
import { pageStack } from './stack'
import { StackedPage } from './stackedPage'

vi.unmock('./loadPage')
// The user declines every dialog.
vi.mock('@/utils/dialog', () => ({ openDialog: async () => false }))
vi.mock('@/utils/chooseAction', () => ({ chooseAction: async () => undefined }))

/** Matches the last word of a request's path if the request signs, buys, pays or cancels something. */
const submissionVerbs =
  /^(apply|buy|cancel|confirm|create|launch|lock|open|pay|pledge|release|renew|revoke|sign|submit|withdraw)(?!.*(asc|check|desc|list)$)|sign$/i
/** Matches the numbers of those operations of the warehouse platform that sign, buy, pay or cancel something. */
const submissionOperations = /"url":(1|4|12|18|19|20),/

const isSubmission = (address: string, body: unknown) =>
  submissionVerbs.test(
    address
      .split('?')[0]
      .split('/')
      .filter((word) => /[a-z]{3}/i.test(word))
      .at(-1) ?? '',
  ) || submissionOperations.test(String(body))

/** A query with a value for every parameter except `triggerParams`. Parameters that end in "data" or "info" get JSON text. */
const createFullQuery = ({ triggerParams = [] }: PageOptions) =>
  new Proxy<Record<string, string>>(
    {},
    {
      get(_, key) {
        if (typeof key !== 'string' || !/^\w+$/.test(key) || triggerParams.includes(key)) return undefined
        return /(data|info)$/i.test(key) ? '{"id":"1","subscribeNo":"1"}' : '1'
      },
    },
  )
/** The addresses of the requests that sign, buy, pay or cancel something. */
let sentRequests: string[] = []

vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
  if (isSubmission(address, body)) sentRequests.push(address)
  return Response.json({ code: address.includes('finance') ? 200 : '10000', success: true, message: '', data: null })
})

// Pages may fail because of the empty responses. These tests ignore that.
vi.spyOn(console, 'error').mockReturnValue()
const rejectionListeners = process.listeners('unhandledRejection')
process.removeAllListeners('unhandledRejection').on('unhandledRejection', () => {})
afterAll(() => {
  process.removeAllListeners('unhandledRejection')
  for (const listener of rejectionListeners) process.on('unhandledRejection', listener)
})

/** A recognisable text, used in links as an amount, an account or a name. */
const LINK_TEXT = '71940023'
/** A query with `LINK_TEXT` for every parameter that a link may contain, except codes: a search page may show the code. */
const createLinkQuery = (route: string) =>
  new Proxy<Record<string, string>>(
    {},
    {
      get: (_, key) =>
        typeof key === 'string' && !/^(contractC|c)ode$/.test(key) ? pickUrlValues(route, { [key]: LINK_TEXT })[key] : undefined,
    },
  )

/** Opens a page. Returns the text that it shows, and the requests with which it signs, buys, pays or cancels without a tap. */
async function visit(
  route: string,
  query = createFullQuery(getPageOptions(route)),
): Promise<{ sentRequests: string[]; shownText: string }> {
  const component = await loadPage(route)
  const pinia = createPinia()
  setActivePinia(pinia)
  Object.assign(useUserStore(), { token: 'session', userInfo: { userId: '1', hasVerify: true } })
  const page = new StackedPage(route, query)
  pageStack.splice(0, pageStack.length, page)
  sentRequests = []
  const app = createApp({ setup: () => (providePage(page), () => h(component)) }).use(pinia)
  Object.assign(app.config, { errorHandler: () => {}, warnHandler: () => {} })
  // Action bars teleport into the frame of their page.
  const frame = document.body.appendChild(Object.assign(document.createElement('div'), { id: page.key }))
  const container = document.createElement('div')
  app.mount(container)
  page.phase.value = 'top'
  page.onMounted()
  await new Promise((resolve) => setTimeout(resolve, 5))
  const shownText = `${page.title.value} ${container.textContent} ${frame.textContent}`
  app.unmount()
  frame.remove()
  return { sentRequests, shownText }
}

// Load all pages in parallel: loading them one after the other would take longer than all the tests.
beforeAll(() => Promise.all(routes.map(loadPage)), 300_000)

test.each([
  ['/pages-settlement/settle-1/result', 'confirmSign'],
  ['/pages-kestrova/apply/applyResult', 'createSubscribe'],
  ['/pages-kestrova/lock/result', 'createPriceLock'],
])('detects the request that %s sends without a tap', async (route, path) => {
  expect((await visit(route)).sentRequests).toContainEqual(expect.stringContaining(path))
})

test('every fallback route exists and can be opened by a link', () => {
  const fallbackRoutes = routes.flatMap((route) => getPageOptions(route).fallbackRoute ?? [])
  const invalidRoutes = fallbackRoutes.filter((route) => !isPageRoute(route) || getPageOptions(route).internalOnly)
  expect(invalidRoutes, '`fallbackRoute` in a pages.ts names a page that doesn’t exist or that a link can’t open').toEqual([])
})

/** Opens every page that a link can open. Two tests use the result. */
const visitAll = async () => {
  const visits: Record<string, Awaited<ReturnType<typeof visit>>> = {}
  for (const route of routes.filter((route) => !getPageOptions(route).internalOnly)) visits[route] = await visit(route)
  return Object.entries(visits)
}
let allVisits: ReturnType<typeof visitAll> | undefined

test('no page that a link can open commits the user to anything', { timeout: 300_000 }, async () => {
  const pages = await (allVisits ??= visitAll())
  const submittingPages = pages.flatMap(([route, { sentRequests }]) => sentRequests.map((address) => `${route} sends ${address}`))
  const remedy =
    'send it after a tap, mark the route `internalOnly`, or list the value that causes it in `triggerParams`, in the pages.ts of its area'
  expect(submittingPages, `A link to these pages commits the user who opens it: ${remedy}`).toEqual([])
})

test('no page that a link can open confirms that something was done', { timeout: 300_000 }, async () => {
  const pages = await (allVisits ??= visitAll())
  const successMessage = /(申请|申购|提交|预约|开通|授信|放款|续期|撤销|付款)成功|申请已提交|已确认完成/
  const confirmingPages = pages.flatMap(([route, { shownText }]) => (successMessage.test(shownText) ? route : []))
  const remedy = 'add `redirectLinksTo` to them, with the page where the user can check it, in the pages.ts of their area'
  expect(confirmingPages, `These pages confirm something that wasn’t done: ${remedy}`).toEqual([])
})

test('no page shows a text from a link as if it came from the platform', { timeout: 300_000 }, async () => {
  const pagesShowingLinkText: string[] = []
  for (const route of routes.filter((route) => !getPageOptions(route).internalOnly)) {
    if ((await visit(route, createLinkQuery(route))).shownText.replace(/[\s,]/g, '').includes(LINK_TEXT)) pagesShowingLinkText.push(route)
  }
  const remedy = 'fetch it from the backend, or give the value a name that no link may contain (`isForbiddenInUrl` in pageValues.ts)'
  expect(pagesShowingLinkText, `These pages show a text that anybody can write into a link: ${remedy}`).toEqual([])
  // Check that this test can find the text: if the app itself passes the text to a page, the page shows it.
  const pledgePage = await visit('/pages-finance/pledgeDetail', { list: JSON.stringify([{ sn: LINK_TEXT }]) })
  expect(pledgePage.shownText).toContain(LINK_TEXT)
})
