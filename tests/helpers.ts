// What most roads begin with. Every phone number is a world of its own: take a fresh one for each test.
import { expect } from '@playwright/test'
import type { Locator, Page } from '@playwright/test'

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

/** How long a lost answer is looked for before it counts as failed. */
export const lostResponseTimeout = { timeout: 45_000 }

/** The next call whose path holds `match` goes wrong. */
export const failNext = (
  page: Page,
  phone: string,
  fault: {
    match: string
    effect?: 'refuse' | 'late' | 'lost' | 'unheard'
    seconds?: number
    code?: string
    message?: string
    times?: number
  },
) => page.request.post('/__sandbox/next', { data: { phone, ...fault } })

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
