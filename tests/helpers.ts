// What most roads begin with. Every phone number is a world of its own: take a fresh one for each test.
import { test as base, expect } from '@playwright/test'
import type { Locator, Page, Request } from '@playwright/test'

/** For tests whose routes call `route.fetch()`: a response that such a route still waits for when the test ends doesn't fail the test. */
export const test = base.extend({
  page: async ({ page }, use) => {
    await use(page)
    await page.unrouteAll({ behavior: 'ignoreErrors' })
  },
})

/**
 * Numbers with 199 belong to farmers who have passed the identity check, all others to newcomers. Some that go on with 6 or 7
 * belong to people of a special kind, so a number that is drawn goes on with 0.
 */
export const freshPhone = (start = '199'): string => `${start}0${String(Math.random()).slice(2)}`.padEnd(11, '0').slice(0, 11)

/** The page on the screen. */
export const topPage = (page: Page): Locator => page.locator('.page--top')

export const expectRoute = (page: Page, route: string) => expect(topPage(page)).toHaveAttribute('data-route', route)

export async function open(page: Page, route: string): Promise<void> {
  await page.goto(`/#${route}`)
  await expectRoute(page, route.split('?')[0])
}

/**
 * Returns a function that waits until the page on the screen has all its data, and has drawn it. Call `watchLoading` before the first
 * page opens.
 */
export function watchLoading(page: Page, { mayShowSpinner = false } = {}): () => Promise<void> {
  const requests = new Set<Request>()
  page.on('request', (request) => requests.add(request))
  page.on('requestfinished', (request) => requests.delete(request))
  page.on('requestfailed', (request) => requests.delete(request))
  return async () => {
    await topPage(page).waitFor()
    await expect(async () => {
      await page.evaluate(stillness)
      expect([...requests].map((request) => request.url())).toEqual([])
      if (!mayShowSpinner) expect(await topPage(page).locator('.page__wait').count(), 'spinners').toBe(0)
    }).toPass({ intervals: [0], timeout: 60_000 })
  }
}

/** Runs in the page. Waits until no elements are added or removed any more, and all animations have ended. */
async function stillness(): Promise<void> {
  await new Promise<void>((resolve) => {
    // Long lists draw some cards every 30 ms.
    const start = () => setTimeout(end, 100)
    let timer = start()
    const observer = new MutationObserver(() => {
      clearTimeout(timer)
      timer = start()
    })
    observer.observe(document, { childList: true, subtree: true })
    function end(): void {
      observer.disconnect()
      resolve()
    }
  })
  // Animations begin with the second frame: the first one only draws the new elements.
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
  const ending = document.getAnimations().filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity)
  await Promise.allSettled(ending.map(({ finished }) => finished))
}

/** A finger on a button; on the first one where several have that name. */
export const tap = (page: Page, name: string | RegExp) =>
  topPage(page).getByRole('button', { name }).filter({ visible: true }).first().click()

/** Takes an answer from a field's short list: the first where it doesn't matter which. */
export async function choose(page: Page, field: string | RegExp, answer?: string): Promise<void> {
  await tap(page, field)
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('radio', { name: answer }).first().click()
  await expect(sheet).toBeHidden()
}

/** A web page takes no tap before the question that led to it has closed. */
const questionClosed = (page: Page) => expect(page.getByRole('dialog')).toHaveCount(0)

/** Signs on the signing page, and goes back to where the signature was asked for. */
export async function signAndReturn(page: Page): Promise<void> {
  await questionClosed(page)
  const paper = topPage(page).frameLocator('iframe')
  await paper.getByRole('button', { name: '同意并签署' }).click()
  await expect(paper.getByText('签署成功')).toBeVisible()
  await tap(page, '返回')
}

/** The same from the paper, which is read first and says `terms`. */
export async function readAndSign(page: Page, terms = ''): Promise<void> {
  await expectRoute(page, '/pages-contract/index')
  await questionClosed(page)
  const paper = topPage(page).frameLocator('iframe')
  await expect(paper.locator('body')).toContainText(terms)
  await paper.getByRole('button', { name: '签署', exact: true }).click()
  await signAndReturn(page)
}

// ---- the sandbox ----

/** The newest code that was sent to a phone. */
export async function smsCode(page: Page, phone: string): Promise<string> {
  return (await page.request.get('/__sandbox/code', { params: { phone } })).text()
}

/** What an operator would do in the next minutes happens now. */
export const advanceSandbox = (page: Page, phone: string, minutes?: number) =>
  page.request.post('/__sandbox/advance', { data: { phone, minutes } })

/** How long the app looks for the outcome of a lost request before it counts as failed. */
export const lostResponseTimeout = { timeout: 45_000 }

/**
 * Sends a request that gets lost, and skips the time for which the app looks for its outcome. The test has to call
 * `page.clock.install()` before the first page opens.
 */
export async function loseRequest(page: Page, path: string, send: () => Promise<void>): Promise<void> {
  const failure = page.waitForEvent('requestfailed', (request) => request.url().includes(path))
  await send()
  await failure
  await page.clock.fastForward(lostResponseTimeout.timeout)
}

/** The next call whose path holds `match` goes wrong. */
export const failNext = (
  page: Page,
  phone: string,
  fault: {
    match: string
    effect?: 'refuse' | 'late' | 'lost' | 'unheard'
    code?: string
    message?: string
    times?: number
  },
) => page.request.post('/__sandbox/next', { data: { phone, ...fault } })

/** Lets the requests through that `failNext` has made late. They wait for this, however slow the machine is. */
export const releaseLate = (page: Page, phone: string) => page.request.post('/__sandbox/release', { data: { phone } })

// ---- signing in ----

async function ask<T>(page: Page, path: string, data: object, token = ''): Promise<T> {
  const reply = await page.request.post(`/gw/user-base/api/${path}`, { data, headers: { 'X-access-token': token } })
  return (await reply.json()).data
}

/**
 * The app starts with somebody signed in: the person, or the first of their enterprises. Call it before the first page
 * opens.
 */
export async function signIn(page: Page, phone = freshPhone(), as: 'person' | 'enterprise' = 'person'): Promise<string> {
  const first = await ask<{ token: string }>(page, 'external-user/login/pwd', { mobile: phone, password: 'Tillmora1' })
  const session: Record<string, unknown> = { authorizedInfo: { ...first, token: '' }, externalUserTypeCode: 1 }
  if (as === 'person') {
    Object.assign(session, await ask(page, 'external-user/login/customerPersonal', first))
  } else {
    const [{ customerId }] = await ask<{ customerId: string }[]>(page, 'companyaccount/get', first, first.token)
    const opened = await ask<object>(page, 'companyaccount/companyLogin', { ...first, customerId }, first.token)
    Object.assign(session, opened, { authorizedInfo: first, authorizedToken: first.token, externalUserTypeCode: 2 })
  }
  await page.addInitScript((keys) => {
    // Only at the start: a sign-out outlives a reload.
    if (sessionStorage.started) return
    sessionStorage.started = true
    for (const [key, value] of Object.entries(keys)) localStorage.setItem(key, JSON.stringify(value))
  }, session)
  return phone
}

/** Signs in as a user does, up to the choice of the identity. */
export async function signInByCode(page: Page, phone: string): Promise<void> {
  await topPage(page).getByLabel('手机号').fill(phone)
  await topPage(page).getByLabel('阅读并同意').check()
  await topPage(page).getByRole('button', { name: '获取验证码' }).click()
  await expect(topPage(page).getByText(`已发送验证码至86${phone}`)).toBeVisible()
  await topPage(page)
    .getByLabel('短信验证码')
    .fill(await smsCode(page, phone))
}
