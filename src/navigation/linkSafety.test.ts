// Some pages sign, buy or cancel as soon as they open. No link may lead there, and no reload do it again, so the route table
// has to call them `internalOnly`. They are found by what they do: every page is opened with whatever values it asks for, and
// what it sends without a tap is looked at. So is what it shows: a link that anybody can write says nothing there.
import { createPinia, setActivePinia } from 'pinia'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { useUserStore } from '@/store/user.store'
import { providePage } from './events'
import { loadPage } from './loadPage'
import { addressValues } from './pageValues'
import { isPageRoute, routes, windowOptions } from './pageConfig'
import type { WindowOptions } from './pageOptions'
import { StackedPage, stack } from './stack'

vi.unmock('./loadPage')
/** The user is asked, and doesn't agree. */
vi.mock('@/utils/dialog', () => ({ openDialog: async () => false }))
vi.mock('@/utils/chooseAction', () => ({ chooseAction: async () => undefined }))

/** Calls that change what the user has, owes or has agreed to, by the last word of their path. */
const verbs =
  /^(apply|buy|cancel|confirm|create|launch|lock|open|pay|pledge|release|renew|revoke|sign|submit|withdraw)(?!.*(asc|check|desc|list)$)|sign$/i
/** The same among the numbered operations of the warehouse platform. */
const operations = /"url":(1|4|12|18|19|20),/

const commits = (address: string, body: unknown) =>
  verbs.test(
    address
      .split('?')[0]
      .split('/')
      .filter((word) => /[a-z]{3}/i.test(word))
      .at(-1) ?? '',
  ) || operations.test(String(body))

/** Whatever value a page asks for, except those on which it acts. Some are records. */
const anyValue = ({ actionValues = [] }: WindowOptions) =>
  new Proxy<Record<string, string>>(
    {},
    {
      get(_, key) {
        if (typeof key !== 'string' || !/^\w+$/.test(key) || actionValues.includes(key)) return undefined
        return /(data|info)$/i.test(key) ? '{"id":"1","subscribeNo":"1"}' : '1'
      },
    },
  )
let sent: string[] = []

vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
  if (commits(address, body)) sent.push(address)
  return Response.json({ code: address.includes('finance') ? 200 : '10000', success: true, message: '', data: null })
})

// What pages make of the empty answers is not the question here.
vi.spyOn(console, 'error').mockReturnValue()
const reporters = process.listeners('unhandledRejection')
process.removeAllListeners('unhandledRejection').on('unhandledRejection', () => {})
afterAll(() => {
  process.removeAllListeners('unhandledRejection')
  for (const report of reporters) process.on('unhandledRejection', report)
})

/** A sum, an account or a name: whatever a link can bring. The code by which a page looks for something may be seen there. */
const SAID = '71940023'
const linkValue = (route: string) =>
  new Proxy<Record<string, string>>(
    {},
    {
      get: (_, key) =>
        typeof key === 'string' && !/^(contractC|c)ode$/.test(key) ? addressValues(route, { [key]: SAID })[key] : undefined,
    },
  )

/** What a page commits the user to by being opened, and the text that it shows. */
async function visit(route: string, query = anyValue(windowOptions(route))): Promise<{ sent: string[]; shown: string }> {
  const component = await loadPage(route)
  const pinia = createPinia()
  setActivePinia(pinia)
  Object.assign(useUserStore(), { token: 'session', userInfo: { userId: '1', hasVerify: true } })
  const page = new StackedPage(route, query)
  stack.splice(0, stack.length, page)
  sent = []
  const app = createApp({ setup: () => (providePage(page), () => h(component)) }).use(pinia)
  Object.assign(app.config, { errorHandler: () => {}, warnHandler: () => {} })
  // Bars at the lower edge look for the frame of their page.
  const frame = document.body.appendChild(Object.assign(document.createElement('div'), { id: page.key }))
  const place = document.createElement('div')
  app.mount(place)
  page.phase.value = 'top'
  page.onMounted()
  await new Promise((resolve) => setTimeout(resolve, 5))
  const shown = `${page.title.value} ${place.textContent} ${frame.textContent}`
  app.unmount()
  frame.remove()
  return { sent, shown }
}

// Side by side, because one after the other they take longer than all that is done with them.
beforeAll(() => Promise.all(routes.map(loadPage)), 300_000)

test.each([
  ['/pages-settlement/settle-1/result', 'confirmSign'],
  ['/pages-kestrova/apply/applyResult', 'createSubscribe'],
  ['/pages-kestrova/lock/result', 'createPriceLock'],
])('the search finds what %s does', async (route, call) => {
  expect((await visit(route)).sent).toContainEqual(expect.stringContaining(call))
})

test('whoever may not open a page is led to one that exists', () => {
  const others = routes.flatMap((route) => windowOptions(route).fallbackRoute ?? [])
  const closed = others.filter((route) => !isPageRoute(route) || windowOptions(route).internalOnly)
  expect(closed, '`fallbackRoute` in a pages.ts names a page that doesn’t exist or that nobody may open from outside').toEqual([])
})

/** Every page that can be opened from outside, looked at once for both questions. */
const openAll = async () => {
  const seen: Record<string, Awaited<ReturnType<typeof visit>>> = {}
  for (const route of routes.filter((route) => !windowOptions(route).internalOnly)) seen[route] = await visit(route)
  return Object.entries(seen)
}
let opened: ReturnType<typeof openAll> | undefined

test('no page that can be opened from outside commits its visitor to anything', { timeout: 300_000 }, async () => {
  const pages = await (opened ??= openAll())
  const acting = pages.flatMap(([route, { sent }]) => sent.map((address) => `${route} sends ${address}`))
  const remedy =
    'send it at a tap, or mark the route `internalOnly`, or the value on which it acts `actionValues`, in the pages.ts of its area'
  expect(acting, `A link to these pages acts for whoever opens it: ${remedy}`).toEqual([])
})

test('no page tells whoever types its address that something was done', { timeout: 300_000 }, async () => {
  const pages = await (opened ??= openAll())
  const done = /(申请|申购|提交|预约|开通|授信|放款|续期|撤销|付款)成功|申请已提交|已确认完成/
  const claiming = pages.flatMap(([route, { shown }]) => (done.test(shown) ? route : []))
  const remedy = 'mark them `internalOnlyWithFallback`, with the page where it can be looked up, in the pages.ts of their area'
  expect(claiming, `These pages say that something was done, though nothing was: ${remedy}`).toEqual([])
})

test('no page shows as the platform’s word what a link says', { timeout: 300_000 }, async () => {
  const found: string[] = []
  for (const route of routes.filter((route) => !windowOptions(route).internalOnly)) {
    if ((await visit(route, linkValue(route))).shown.replace(/[\s,]/g, '').includes(SAID)) found.push(route)
  }
  const remedy = 'ask the backend for it, or give the value a name that no link may bring (`isPrivate` in pageValues.ts)'
  expect(found, `These pages show what anybody can write into a link as the platform’s word: ${remedy}`).toEqual([])
  // The search finds what the app's own pages hand over.
  const pledged = await visit('/pages-finance/pledgeDetail', { list: JSON.stringify([{ sn: SAID }]) })
  expect(pledged.shown).toContain(SAID)
})
