// Shared by the browser tests. The sandbox keeps separate data for each phone number, so each test uses a new number.
import { test as base, expect } from '@playwright/test'
import type { Locator, Page, Request } from '@playwright/test'

/** Use this `test` in files that call `page.route`. */
export const test = base.extend({
  context: async ({ context }, use) => {
    // Playwright stops intercepting requests when the last route is removed, and a request that starts at that moment never gets a
    // response. This route matches no request and is never removed.
    await context.route('**/never', (route) => route.abort())
    await use(context)
  },
  page: async ({ page }, use) => {
    await use(page)
    // A test may end before the response to its `route.fetch()` arrives.
    await page.unrouteAll({ behavior: 'ignoreErrors' })
  },
})

let phoneCount = 0

/**
 * Returns a phone number that no other test uses. Numbers that start with 199 belong to farmers with a verified identity, all others to
 * new users. The digit after `prefix` is 0, because some numbers with a 6 or 7 there have special sample data.
 */
export function freshPhone(prefix = '199'): string {
  // Each worker process of Playwright has its own index.
  const uniqueNumber = Number(process.env.TEST_WORKER_INDEX) * 1000 + ++phoneCount
  return `${prefix}0${String(uniqueNumber).padStart(10 - prefix.length, '0')}`
}

/** The visible page. */
export const topPage = (page: Page): Locator => page.locator('.page--top')

export const expectRoute = (page: Page, route: string) => expect(topPage(page)).toHaveAttribute('data-route', route)

export async function open(page: Page, route: string): Promise<void> {
  await page.goto(`/#${route}`)
  await expectRoute(page, route.split('?')[0])
}

/**
 * Returns a function that waits until the visible page has loaded and rendered all its data. Call `watchLoading` before the first page
 * opens.
 */
export function watchLoading(page: Page, { mayShowSpinner = false } = {}): () => Promise<void> {
  const requests = new Set<Request>()
  let endedRequests = 0
  const endRequest = (request: Request) => {
    requests.delete(request)
    endedRequests++
  }
  page.on('request', (request) => requests.add(request))
  page.on('requestfinished', endRequest)
  page.on('requestfailed', endRequest)
  return async () => {
    await topPage(page).waitFor()
    await expect(async () => {
      const endedBefore = endedRequests
      await page.evaluate(waitUntilStill)
      expect([...requests].map((request) => request.url())).toEqual([])
      // If a request has ended during the wait, wait again: the page may not have rendered its response yet.
      expect(endedRequests, 'ended requests').toBe(endedBefore)
      if (!mayShowSpinner) expect(await topPage(page).locator('.page__spinner').count(), 'spinners').toBe(0)
    }).toPass({ intervals: [0], timeout: 60_000 })
  }
}

/** Runs in the browser. Waits until no more elements are added or removed, and all visible animations have ended. */
async function waitUntilStill(): Promise<void> {
  await new Promise<void>((resolve) => {
    // Wait for 100 ms without changes, because long lists render a few cards every 30 ms.
    const startTimer = () => setTimeout(finish, 100)
    let timer = startTimer()
    const observer = new MutationObserver(() => {
      clearTimeout(timer)
      timer = startTimer()
    })
    observer.observe(document, { childList: true, subtree: true })
    function finish(): void {
      observer.disconnect()
      resolve()
    }
  })
  // Animations start in the second frame after new elements are rendered.
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
  const visibleAnimations = document.getAnimations().filter((animation) => animation.effect?.getComputedTiming().endTime !== Infinity)
  await Promise.allSettled(visibleAnimations.map(({ finished }) => finished))
}

/** Taps a button of the visible page; the first one if several have that name. */
export const tap = (page: Page, name: string | RegExp) =>
  topPage(page).getByRole('button', { name }).filter({ visible: true }).first().click()

/** Selects an option in the sheet that a field opens; the first option if `option` is missing. */
export async function chooseOption(page: Page, field: string | RegExp, option?: string): Promise<void> {
  await tap(page, field)
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('radio', { name: option }).first().click()
  await expect(sheet).toBeHidden()
}

/** Waits until no dialog or spinner covers the iframe. Playwright doesn't check that before it clicks inside an iframe. */
const waitForFrame = (page: Page) => topPage(page).locator('iframe').click({ trial: true })

/** Signs on the signing page, and returns to the page that opened it. */
export async function signAndReturn(page: Page): Promise<void> {
  await waitForFrame(page)
  const contractFrame = topPage(page).frameLocator('iframe')
  await contractFrame.getByRole('button', { name: '同意并签署' }).click()
  await expect(contractFrame.getByText('签署成功')).toBeVisible()
  await tap(page, '返回')
}

/** Checks that the contract page contains `terms`, then signs and returns. */
export async function readAndSign(page: Page, terms = ''): Promise<void> {
  await expectRoute(page, '/pages-contract/index')
  await waitForFrame(page)
  const contractFrame = topPage(page).frameLocator('iframe')
  await expect(contractFrame.locator('body')).toContainText(terms)
  await contractFrame.getByRole('button', { name: '签署', exact: true }).click()
  await signAndReturn(page)
}

// ---- the sandbox ----

/** The latest SMS code that was sent to a phone number. */
export async function fetchSmsCode(page: Page, phone: string): Promise<string> {
  return (await page.request.get('/__sandbox/code', { params: { phone } })).text()
}

/** Runs the steps at once that the backend's staff would do in the next minutes, such as approvals. */
export const advanceSandbox = (page: Page, phone: string, minutes?: number) =>
  page.request.post('/__sandbox/advance', { data: { phone, minutes } })

/** The app looks for the outcome of a request without a response for up to 45 s, then reports a failure. */
export const lostResponseTimeout = { timeout: 45_000 }

/**
 * Sends a request that `failNextRequest` lets get lost, and skips the time for which the app looks for its outcome. The test has to call
 * `page.clock.install()` before the first page opens.
 */
export async function sendLostRequest(page: Page, path: string, send: () => Promise<void>): Promise<void> {
  const failure = page.waitForEvent('requestfailed', (request) => request.url().includes(path))
  await send()
  await failure
  await page.clock.fastForward(lostResponseTimeout.timeout)
}

/**
 * Makes the next request fail whose "METHOD path" contains `match`. The default effect is `refuse`: a reply with an error code.
 * `delay` holds the request back until `releaseDelayedRequests`. `loseRequest` and `loseResponse` break the connection before or after the
 * backend processes the request.
 */
export const failNextRequest = (
  page: Page,
  phone: string,
  fault: {
    match: string
    effect?: 'refuse' | 'delay' | 'loseRequest' | 'loseResponse'
    code?: string
    message?: string
    times?: number
  },
) => page.request.post('/__sandbox/next', { data: { phone, ...fault } })

/** Lets the requests continue that `failNextRequest` delays. */
export const releaseDelayedRequests = (page: Page, phone: string) => page.request.post('/__sandbox/release', { data: { phone } })

// ---- signing in ----

async function postUserApi<T>(page: Page, path: string, data: object, token = ''): Promise<T> {
  const response = await page.request.post(`/gw/user-base/api/${path}`, { data, headers: { 'X-access-token': token } })
  return (await response.json()).data
}

/** Starts the app with a signed-in user: the person, or the person's first enterprise. Call it before the first page opens. */
export async function signIn(page: Page, phone = freshPhone(), identity: 'person' | 'enterprise' = 'person'): Promise<string> {
  const login = await postUserApi<{ token: string }>(page, 'external-user/login/pwd', { mobile: phone, password: 'Tillmora1' })
  const session: Record<string, unknown> = { authorizedInfo: { ...login, token: '' }, externalUserTypeCode: 1 }
  if (identity === 'person') {
    Object.assign(session, await postUserApi(page, 'external-user/login/customerPersonal', login))
  } else {
    const [{ customerId }] = await postUserApi<{ customerId: string }[]>(page, 'companyaccount/get', login, login.token)
    const company = await postUserApi<object>(page, 'companyaccount/companyLogin', { ...login, customerId }, login.token)
    Object.assign(session, company, { authorizedInfo: login, authorizedToken: login.token, externalUserTypeCode: 2 })
  }
  await page.addInitScript((storedValues) => {
    // Store the session only before the first page loads. Otherwise, a reload after a sign-out would sign the user in again.
    if (sessionStorage.started) return
    sessionStorage.started = true
    for (const [key, value] of Object.entries(storedValues)) localStorage.setItem(key, JSON.stringify(value))
  }, session)
  return phone
}

/** Signs in with an SMS code on the sign-in page, up to the choice between person and enterprise. */
export async function signInByCode(page: Page, phone: string): Promise<void> {
  await topPage(page).getByLabel('手机号').fill(phone)
  await topPage(page).getByLabel('阅读并同意').check()
  await topPage(page).getByRole('button', { name: '获取验证码' }).click()
  await expect(topPage(page).getByText(`已发送验证码至86${phone}`)).toBeVisible()
  await topPage(page)
    .getByLabel('短信验证码')
    .fill(await fetchSmsCode(page, phone))
}

/** Lets the session expire at the next matching request, which `act` causes. Then the same person signs in again. */
export async function expireSession(page: Page, phone: string, match: string, act: () => Promise<unknown>): Promise<void> {
  await failNextRequest(page, phone, { match, code: '401' })
  await act()
  await page.getByRole('button', { name: '去登录' }).click()
  await signInByCode(page, phone)
  await expectRoute(page, '/pages-my/changeRole/index')
  await topPage(page).getByRole('listitem').first().getByRole('button').click()
}

/** Tells the app that it is in the foreground again, as after the user has paid or signed in another app. */
export const returnToApp = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
