/*
 * Runs the access check, the end of a sign-in and the menu items against the page stack and the
 * user store, with the feedback, user and finance API modules mocked. Each test starts on the home
 * page with empty local storage and a new store. `signInAs` then gives the store a user, the
 * function under test runs, and the outcome is read from the page stack, the dialogs and the
 * toasts. Dialogs are accepted by default, so a test in which the user declines must override
 * `confirm`.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import * as finance from '@/api/finance'
import * as userApi from '@/api/user'
import { getStorage, setStorage } from '@/device/storage'
import { navigateBack, navigateTo, reLaunch, redirectTo, pageStack, topPage } from '@/navigation'
import type { PageRoute } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { confirm, toast, withSpinner } from '@/utils/feedback'
import { NoResponse } from '@/utils/noResponse'
import { finishSignIn, redirectAfterLogin } from './afterSignIn'
import { globalVerify } from './globalVerify'
import { routerChange } from './routerChange'

vi.mock('@/utils/feedback')
vi.mock('@/api/user')
vi.mock('@/api/finance')

const HOME = '/pages/home/index'
const LOGIN = '/platforms/app-plus/login'
const REAL_NAME = '/platforms/app-plus/realName/index'
const LIST = '/pages-appointment/appointmentList'

const route = () => topPage()?.route

/**
 * The enterprise has no `hasVerify`, yet the tests below expect it to pass as verified. The
 * unverified user differs from the farmer only in that field.
 */
const users = {
  guest: {},
  unverified: { token: 't', externalUserTypeCode: 1, userInfo: { userId: '1' } },
  farmer: { token: 't', externalUserTypeCode: 1, userInfo: { userId: '1', hasVerify: true } },
  enterprise: { token: 't', externalUserTypeCode: 2, userInfo: { userId: '5' } },
  // A deactivated enterprise has no token, but its account type is still stored.
  deactivated: { externalUserTypeCode: 2 },
}

/**
 * Puts the same user into the store, the storage and the reply of `getUserInfo`, so that loading
 * the record again doesn't change who is signed in. `Object.assign` sets only the listed fields,
 * so this relies on the new store from `beforeEach`.
 */
function signInAs(kind: keyof typeof users): void {
  const user = useUserStore()
  Object.assign(user, users[kind])
  setStorage('token', user.token)
  user.updateUserInfo(user.userInfo)
  vi.mocked(userApi.getUserInfo).mockResolvedValue({ code: '10000', message: '', data: user.userInfo })
}

beforeEach(async () => {
  localStorage.clear()
  setActivePinia(createPinia())
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(withSpinner).mockImplementation((task) => task())
  // The page stack belongs to the navigation module and outlives a test, so it has to be cut back
  // to the home page.
  await reLaunch(HOME)
})
afterEach(() => vi.resetAllMocks())

describe('the access check', () => {
  // The last column is `true` for access, or else the page that the accepted dialog opens. Checks
  // of `undefined` select the default, which requires both sign-in and verification.
  it.each<[keyof typeof users, [boolean, boolean] | undefined, true | PageRoute]>([
    ['guest', [true, true], LOGIN],
    ['guest', undefined, LOGIN],
    ['guest', [false, false], true],
    ['unverified', [true, false], true],
    ['unverified', [true, true], REAL_NAME],
    ['farmer', undefined, true],
    ['enterprise', undefined, true],
    ['deactivated', [true, false], LOGIN],
  ])('for the user "%s" with the checks %o: %s', async (kind, checks, outcome) => {
    signInAs(kind)
    // The result is false even though the user agreed to the dialog: agreeing only opens the next
    // page, and the caller must not go on yet.
    expect(await globalVerify(checks)).toBe(outcome === true)
    expect(route()).toBe(outcome === true ? HOME : outcome)
    expect(confirm).toHaveBeenCalledTimes(outcome === true ? 0 : 1)
  })

  it('shows no dialog if `prompt` is false', async () => {
    expect(await globalVerify([true, false], undefined, {}, false)).toBe(false)
    expect(confirm).not.toHaveBeenCalled()
    expect(route()).toBe(HOME)
  })

  it('loads the user’s record if it is missing', async () => {
    // The empty `userInfo` comes last and replaces the farmer's record, while the token stays. The
    // check therefore gets past the sign-in and has to fetch the record.
    Object.assign(useUserStore(), users.farmer, { userInfo: {} })
    vi.mocked(userApi.getUserInfo).mockResolvedValue({ code: '10000', message: '', data: users.farmer.userInfo })
    expect(await globalVerify()).toBe(true)
  })

  it('throws if `prompt` is false and the user’s record can’t be loaded, because the user may have access', async () => {
    Object.assign(useUserStore(), users.farmer, { userInfo: {} })
    vi.mocked(userApi.getUserInfo).mockRejectedValue(new NoResponse('offline'))
    await expect(globalVerify([true, true], undefined, {}, false)).rejects.toThrow(NoResponse)
    expect(confirm).not.toHaveBeenCalled()
  })

  it('closes the page and shows an error if the user’s record can’t be loaded', async () => {
    Object.assign(useUserStore(), users.farmer, { userInfo: {} })
    vi.spyOn(console, 'error').mockReturnValue()
    vi.mocked(userApi.getUserInfo).mockRejectedValue(new NoResponse('offline'))
    // The page must be open and its route passed as `returnUrl`, because the check closes the top
    // page only if the two match.
    await navigateTo(LIST)
    expect(await globalVerify([true, true], LIST)).toBe(false)
    expect(route()).toBe(HOME)
    expect(toast).toHaveBeenCalledWith('网络连接不上，请检查信号后再试')
  })

  it('closes the page if the user declines to sign in', async () => {
    await navigateTo(LIST)
    vi.mocked(confirm).mockResolvedValue(false)
    await globalVerify([true, false], LIST, {})
    expect(route()).toBe(HOME)
  })

  it.each([
    ['without verification', users.unverified, HOME],
    ['verified', users.farmer, LIST],
  ])('opens the right page when the user returns %s', async (_, { userInfo }, outcome) => {
    signInAs('unverified')
    await navigateTo(LIST)
    const page = topPage()!
    // No app renders the page in this test, so its mounted hook is called by hand.
    page.onMounted()
    await globalVerify([true, true], LIST, {})
    expect(route()).toBe(REAL_NAME)
    // Changes the record while the identity page is open. Going back then shows the list page,
    // whose listener repeats the check without a dialog: it reopens the page for the verified user
    // and closes it for the other.
    useUserStore().updateUserInfo(userInfo)
    await navigateBack()
    // The listener works asynchronously, so the test waits for it. It compares page objects, not
    // routes, because the verified user gets a new page with the same route.
    await vi.waitFor(() => expect(topPage()).not.toBe(page))
    expect(route()).toBe(outcome)
  })

  it('shows an error if the user returns from the identity check and the record can’t be loaded', async () => {
    signInAs('unverified')
    await navigateTo(LIST)
    topPage()!.onMounted()
    await globalVerify([true, true], LIST, {})
    vi.spyOn(console, 'error').mockReturnValue()
    // Set only now, because the first check still had to find the user unverified. Only the check
    // on return is meant to fail.
    vi.mocked(userApi.getUserInfo).mockRejectedValue(new NoResponse('offline'))
    await navigateBack()
    await vi.waitFor(() => expect(route()).toBe(HOME))
    expect(toast).toHaveBeenCalledWith('网络连接不上，请检查信号后再试')
  })
})

describe('after the sign-in', () => {
  // Plays the end of a sign-in: the role page replaces the sign-in page before `finishSignIn`
  // runs.
  async function chooseRole(): Promise<void> {
    await redirectTo('/pages-my/changeRole/index')
    await finishSignIn('5')
  }

  it('opens the page that asked for it again, with its query', async () => {
    await navigateTo(LIST, { status: '2' })
    await globalVerify([true, false], LIST, { status: '2' })
    await chooseRole()
    // Comparing the whole stack also shows that no sign-in page and no second copy of the list is
    // left to go back to.
    expect(pageStack.map((page) => [page.route, page.query])).toEqual([[LIST, { status: '2' }]])
  })

  it('doesn’t open a page for which the user cancelled an earlier sign-in', async () => {
    await navigateTo(LIST)
    await globalVerify([true, false], LIST, {})
    // Leaves the sign-in page without signing in. The list page remembered by the check must not
    // be opened by the later sign-in, which starts from another tab.
    await reLaunch('/pages/my/index')
    await navigateTo(LOGIN)
    await chooseRole()
    expect(route()).toBe('/pages/my/index')
  })

  it('returns to the finance entry page once', async () => {
    setStorage('financeBaffle', 1)
    await navigateTo(LOGIN)
    await chooseRole()
    expect(route()).toBe('/pages-finance/baffleface')
    // The flag is back to 0, so it can't send the next sign-in to the finance page too.
    expect(getStorage('financeBaffle')).toBe(0)
  })

  // The first query is cut-off JSON that can't be parsed, and the second route doesn't exist.
  // Either way the user must end on a usable page instead of staying on the sign-in page.
  it.each([
    [LIST, '{"status":'],
    ['/no/such/page', '{}'],
  ])('opens the home tab instead of %s with the query %s', async (returnUrl, query) => {
    await navigateTo(LOGIN)
    await redirectAfterLogin(null, returnUrl, query)
    expect(pageStack.map((page) => page.route)).toEqual([HOME])
  })
})

describe('a menu item', () => {
  const item = (menuUrl: string) => ({ menuUrl, needLogin: 1, needRealName: 1 })

  // An outcome of `HOME` means that the item opened nothing. The same route can differ by user:
  // the farmer gets `/pages-sell/index`, the enterprise is refused it, and the deactivated account
  // has to sign in first.
  it.each<[keyof typeof users, string, string]>([
    ['farmer', '/pages-sell/index', '/pages-sell/index'],
    ['unverified', '/pages-settlement/home/index', REAL_NAME],
    ['enterprise', '/pages-settlement/home/index', '/pages-settlement/home/index'],
    ['enterprise', '/pages-sell/index', HOME],
    ['enterprise', '/pages-dopra/index?tab=1', HOME],
    ['deactivated', '/pages-sell/index', LOGIN],
    ['farmer', '/pages-gone/index', HOME],
  ])('for the user "%s" and the route %s opens %s', async (kind, menuUrl, outcome) => {
    signInAs(kind)
    await routerChange(item(menuUrl))
    expect(route()).toBe(outcome)
    // If no page opens, a message says why.
    expect(toast).toHaveBeenCalledTimes(outcome === HOME ? 1 : 0)
  })

  const customer = { id: '9', customerName: '王建国', customerPhone: '139', customerNumber: '230', customerType: 'NATURAL_PERSON' }

  it.each([
    [customer, '/pages-finance/index', '"9"'],
    [null, '/pages-finance/openservice/index', null],
  ])('of the finance portal signs in once, even if it is tapped twice (customer %o)', async (data, outcome, customerId) => {
    signInAs('farmer')
    // Creates a new `Response` for each call, because a body can be read only once.
    const fetchMock = vi.fn<(url: string) => Promise<Response>>(async () => new Response('{"code":200,"access_token":"granted"}'))
    vi.stubGlobal('fetch', fetchMock)
    vi.mocked(finance.getFinanceIsOpened).mockResolvedValue({ code: 200, message: '', data })
    // The second tap starts before the first has finished. One new page on the stack and a single
    // token request show that the two taps share one sign-in.
    await Promise.all([routerChange(item('/pages-finance/index')), routerChange(item('/pages-finance/index'))])
    expect(pageStack.map((page) => page.route)).toEqual([HOME, outcome])
    // The finance platform expects the session token "t" as the user name.
    expect(fetchMock.mock.calls.map(([url]) => url)).toEqual([expect.stringMatching(/oauth\/token\?username=t&password=[\w%.-]+$/)])
    expect(finance.getFinanceIsOpened).toHaveBeenCalledWith('1')
    // Reads the raw storage, where values are kept as JSON, hence the inner quotes. Without a
    // customer the key is absent, so `getItem` returns null.
    expect([localStorage.getItem('auth'), localStorage.getItem('customerId')]).toEqual(['"Bearer granted"', customerId])
  })

  it('of the finance portal opens no page if the platform refuses the sign-in', async () => {
    signInAs('farmer')
    // A token from an earlier sign-in, which must be gone after the refusal.
    setStorage('auth', 'Bearer old')
    vi.mocked(finance.getFinanceIsOpened).mockResolvedValue({ code: 200, message: '', data: customer })
    // The HTTP status is 200 here, so the refusal can be recognised only by the `code` in the
    // body.
    vi.stubGlobal('fetch', async () => new Response('{"code":400,"message":"系统维护中"}'))
    await routerChange(item('/pages-finance/index'))
    expect(vi.mocked(toast).mock.lastCall![0]).toBe('系统维护中')
    expect([route(), localStorage.getItem('auth')]).toEqual([HOME, null])
  })
})
