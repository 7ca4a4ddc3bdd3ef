/*
 * Runs the user store and the stores around it against a faked `fetch`, to check how a session
 * starts, expires and ends, and what then happens to the account's data. `responses` decides what
 * each path returns and `requests` records what was sent; a test changes `responses` just before
 * the call that it examines. `signIn` takes both steps of a sign-in: the first yields a
 * provisional token, the second the token of the session. Several tests hold a response back and
 * change the session meanwhile, because a late response must not touch the state of whoever uses
 * the app by then.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { getBankCardList } from '@/api/user'
import { getStorage, setStorage } from '@/device/storage'
import { navigateTo, reLaunch } from '@/navigation'
import { Cancelled } from '@/utils/cancelled'
import { alert, toast } from '@/utils/feedback'
import { promptSignIn } from '@/utils/promptSignIn'
import { useCropStore } from './crop.store'
import { useFarmerStore } from './farmer.store'
import { useFinanceStore } from './finance.store'
import { useGlobalStore } from './global.store'
import { useUserStore } from './user.store'

// Vitest moves these calls above the imports, so the stores also receive the mocked functions, and
// messages and prompts can be asserted.
vi.mock('@/utils/feedback')
vi.mock('@/utils/promptSignIn')

const FIRST_STEP_PATH = 'user-base/api/external-user/login/sms'
const PERSON_SIGN_IN_PATH = 'user-base/api/external-user/login/customerPersonal'
const ENTERPRISE_SIGN_IN_PATH = 'user-base/api/companyaccount/companyLogin'
const USER_RECORD_PATH = 'user-base/api/customer-personal/getCurrentUserPersonal'
const ACCOUNT_DELETION_PATH = 'user-base/api/external-user-logout-buff/logout'
const BANK_CARDS_PATH = 'user-center/api/bank/list'
const SETTINGS_PATH = 'user-center/api/sys/config/list'
const PICTURE_PATH = 'user-center/api/common/bridge/image'

const firstStep = { token: 'first', encryptUserId: 'key', phone: '13900000001', openId: 'o1' }
const ok = (data: unknown) => ({ code: '10000', success: true, message: '', data })
const refused = { code: '10001', success: false, message: '当前企业资料已停用', data: null }

/** The responses by path: an object, a promise, a function of the token, or "lost" for a broken connection. */
let responses: Record<string, unknown>
let requests: { path: string; token?: string; body?: unknown }[]

beforeEach(() => {
  // The session is kept in localStorage as well as in the store. With a new Pinia alone, the next
  // test would start signed in.
  localStorage.clear()
  setActivePinia(createPinia())
  requests = []
  // The person's reply also contains `userInfo` and `openPagesOwner`, which are names of the user
  // store's own fields. The first test expects `openPagesOwner` to stay empty all the same.
  responses = {
    [FIRST_STEP_PATH]: ok(firstStep),
    [PERSON_SIGN_IN_PATH]: ok({ token: 'person', expireTime: '2030-01-01 00:00:00', userInfo: 'of the backend', openPagesOwner: '9' }),
    [ENTERPRISE_SIGN_IN_PATH]: ok({ token: 'company', expireTime: '2030-01-01 00:00:00' }),
    [USER_RECORD_PATH]: ok({ userId: '1', hasVerify: true, ext: { userId: '7', idCardNum: '230' } }),
    [ACCOUNT_DELETION_PATH]: ok(null),
  }
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    // Keeps what follows "gw/", without the query, so that the path can be compared with the
    // constants above.
    const path = address.split('gw/')[1].split('?')[0]
    const headers = init.headers as Record<string, string>
    requests.push({ path, token: headers['X-access-token'], body: init.body && JSON.parse(String(init.body)) })
    const response = responses[path]
    // A function receives the token that was sent, so a response can differ between guests and
    // signed-in users. Awaiting a promise lets a test decide when the response arrives.
    const body = await (typeof response === 'function' ? response(headers['X-access-token']) : response)
    // A `TypeError` is what `fetch` rejects with when the connection fails.
    if (body === 'lost') throw new TypeError('Failed to fetch')
    // For a path that isn't in `responses`, `JSON.stringify(undefined)` returns undefined, and the
    // response has an empty body. The portrait tests rely on this for the picture.
    return new Response(JSON.stringify(body))
  })
})

afterEach(() => {
  vi.unstubAllGlobals()
  // Calls of `toast`, `alert` and `promptSignIn` would otherwise add up, and assertions such as
  // "exactly once" or "not called" would depend on earlier tests.
  vi.clearAllMocks()
})

const requestsTo = (path: string) => requests.filter((request) => request.path === path)

/**
 * Signs in as a person with type 1 and as an enterprise with type 2. When it resolves, the request
 * for the user's record has ended too, so tests can look at the record at once.
 */
async function signIn(externalUserTypeCode: number | string = 1) {
  const user = useUserStore()
  await user.doLogin({ loginType: 'sms', mobile: '13900000001', validCode: '123456' })
  await user.doSecondLogin({ externalUserTypeCode, customerId: '5', encryptUserId: 'key' })
  return user
}

describe('signing in', () => {
  it('as a person removes the token of the first step before the second request', async () => {
    const user = await signIn()
    // The header and the body are both checked: the person's request must carry the first token in
    // neither, while the enterprise's request below needs it in the header.
    expect(requestsTo(PERSON_SIGN_IN_PATH)[0]).toMatchObject({ token: undefined, body: { encryptUserId: 'key', token: '' } })
    expect(user).toMatchObject({ token: 'person', externalUserTypeCode: 1, authorizedToken: '', isRealName: true, openPagesOwner: '' })
    // The exact list of keys also proves that nothing else is written, for example the
    // identity-card number from the record.
    const stored = ['actingAs', 'authorizedInfo', 'authorizedToken', 'expireTime', 'externalUserTypeCode', 'token']
    expect(Object.keys(localStorage).sort()).toEqual(stored)
    // The record's own fields take precedence over those in `ext`.
    expect(useFarmerStore().farmerInfo).toMatchObject({ userId: '1', idCardNum: '230' })
  })

  it('succeeds even if the user’s record can’t be loaded', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    responses[USER_RECORD_PATH] = 'lost'
    expect((await signIn()).token).toBe('person')
    expect(toast).toHaveBeenCalledWith('网络连接不上，请检查信号后再试')
  })

  it('as an enterprise keeps the token of the first step, and counts as verified', async () => {
    responses[USER_RECORD_PATH] = ok({ userId: '5', companyName: '丰盈合作社' })
    // The type is passed as text here, and the store is expected to hold the number 2.
    const user = await signIn('2')
    expect(requestsTo(ENTERPRISE_SIGN_IN_PATH)[0]).toMatchObject({ token: 'first', body: { customerId: '5', encryptUserId: 'key' } })
    expect(user).toMatchObject({ token: 'company', externalUserTypeCode: 2, authorizedToken: 'first' })
    expect(useCropStore()).toMatchObject({ isRealName: true, cropInfo: { companyName: '丰盈合作社' } })
  })

  it('stays after a restart of the app', async () => {
    await signIn()
    // A new Pinia drops everything in memory, as a restart does, so the session can only come from
    // localStorage.
    setActivePinia(createPinia())
    expect(useUserStore()).toMatchObject({ token: 'person', externalUserTypeCode: 1, authorizedInfo: { openId: 'o1' } })
  })

  it.each([
    ['refused', 1, PERSON_SIGN_IN_PATH],
    ['refused', 2, ENTERPRISE_SIGN_IN_PATH],
    ['lost', 1, PERSON_SIGN_IN_PATH],
    ['lost', 2, ENTERPRISE_SIGN_IN_PATH],
  ])('that is %s in the second step (type %i) changes nothing', async (outcome, type, path) => {
    const user = useUserStore()
    await user.doLogin({ loginType: 'sms' })
    // The snapshot is taken between the two steps and covers state and storage, so the first
    // step's token must survive as well and the user can try the second step again.
    const before = JSON.stringify([user.$state, { ...localStorage }])
    responses[path] = outcome === 'lost' ? 'lost' : refused
    // Whether the call rejects doesn't matter here, only what it leaves behind.
    await user.doSecondLogin({ externalUserTypeCode: type, encryptUserId: 'other' }).catch(() => undefined)
    expect(JSON.stringify([user.$state, { ...localStorage }])).toBe(before)
    if (outcome === 'refused') expect(toast).toHaveBeenCalledWith('当前企业资料已停用')
  })

  it('ignores the response to an earlier request if the user has left the sign-in', async () => {
    const user = useUserStore()
    const firstStepResult = user.doLogin({ loginType: 'sms' })
    // The user leaves while the request is still pending. Its response would otherwise store the
    // token "first" after the tokens were cleared.
    user.clearToken()
    await expect(firstStepResult).rejects.toThrow(Cancelled)
    expect(user.authorizedToken).toBe('')

    await user.doLogin({ loginType: 'sms' })
    // The same holds for the second step, where a late response would sign in a user who has
    // already left.
    const secondStepResult = user.doSecondLogin({ externalUserTypeCode: 1 })
    user.clearToken()
    await expect(secondStepResult).rejects.toThrow(Cancelled)
    expect(user).toMatchObject({ token: '', authorizedToken: '' })
  })

  // The order of precedence, one case each: the record's own `idCardNum` beats the one in `ext`;
  // an empty one gives way to `identityCardNo`; if both are null, the value in `ext` counts.
  it.each([
    { idCardNum: '230', ext: { idCardNum: '1' } },
    { idCardNum: '', identityCardNo: '230' },
    { idCardNum: null, identityCardNo: null, ext: { idCardNum: '230' } },
  ])('finds the identity-card number in %j', async (record) => {
    responses[USER_RECORD_PATH] = ok({ userId: '1', ...record })
    expect((await signIn()).userInfo.idCardNum).toBe('230')
  })

  it('fails if the backend refuses the user’s record', async () => {
    // A refusal is an answer about this account, so the sign-in is undone. A lost connection says
    // nothing about it, and the next test expects the token to stay.
    responses[USER_RECORD_PATH] = refused
    const user = await signIn()
    expect(user.token).toBe('')
    expect(promptSignIn).toHaveBeenCalledExactlyOnceWith('获取用户信息失败，请重新登录')
  })

  it.each(['lost', ok(null)])('succeeds without the record, which is loaded later: %j', async (response) => {
    vi.spyOn(console, 'error').mockReturnValue()
    responses[USER_RECORD_PATH] = response
    const user = await signIn()
    expect(user.token).not.toBe('')
    // The record is requested again on demand. This attempt gets the same response as before and
    // rejects; the next one succeeds without another sign-in.
    await expect(user.awaitUserInfo()).rejects.toBeTruthy()
    responses[USER_RECORD_PATH] = ok({ userId: '1' })
    expect(await user.awaitUserInfo()).toMatchObject({ userId: '1' })
  })
})

describe('isVerified', () => {
  const verified = ok({ userId: '1', hasVerify: true })

  it('loads the record if it is missing', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    responses[USER_RECORD_PATH] = 'lost'
    const user = await signIn()
    // Without a record the answer is unknown, so the call rejects instead of returning false.
    await expect(user.isVerified()).rejects.toThrow()
    responses[USER_RECORD_PATH] = verified
    expect(await user.isVerified()).toBe(true)
  })

  it('refetches the record until the user is verified', async () => {
    responses[USER_RECORD_PATH] = ok({ userId: '1', hasVerify: false })
    // The sign-in has loaded a record with `hasVerify: false`. That answer may become outdated, so
    // it is not reused, whereas a positive one is.
    const user = await signIn()
    responses[USER_RECORD_PATH] = verified
    expect(await user.isVerified()).toBe(true)
    const { length } = requestsTo(USER_RECORD_PATH)
    // The elements are evaluated in order, so the number of requests is read after the second
    // call. It equals `length` only if that call sent nothing.
    expect([await user.isVerified(), requestsTo(USER_RECORD_PATH).length]).toEqual([true, length])
  })

  it('rejects for guests, and is true for enterprises', async () => {
    await expect(useUserStore().isVerified()).rejects.toEqual({ code: '401' })
    await expect(useUserStore().awaitUserInfo()).rejects.toEqual({ code: '401' })
    responses[USER_RECORD_PATH] = ok({ userId: '5', companyName: '丰盈合作社' })
    // The enterprise's record has no `hasVerify`; the type alone makes the result true.
    expect(await (await signIn(2)).isVerified()).toBe(true)
  })
})

describe('the data of an account is removed', () => {
  // Both keys match the exceptions in `resetAccount`: one by its ending `_permission`, the other
  // by its full name.
  const phoneSettings = { location_permission: 1, financeBaffle: 1 }

  it('after a sign-out', async () => {
    const user = await signIn()
    for (const [key, value] of Object.entries(phoneSettings)) setStorage(key, value)
    // Neither this key nor the next one is among the exceptions, so both must disappear.
    setStorage('auth', 'Bearer finance')
    setStorage('appointment_seller_context', { idCardNum: '230' })
    useFarmerStore().bankInfo = { bankType: '1' }
    useFinanceStore().userInfo.customerId = '9'

    useFarmerStore().logout()
    expect(user).toMatchObject({ token: '', authorizedInfo: {}, externalUserTypeCode: 0, userInfo: {}, isRealName: false })
    expect(useFarmerStore()).toMatchObject({ farmerInfo: {}, bankInfo: {} })
    expect(useFinanceStore().userInfo.customerId).toBe('')
    // The session's own keys may remain with empty values, stored as `""`, `{}` or `0`. They are
    // left out, so that just the values with content are compared.
    const remaining = Object.fromEntries(Object.entries(localStorage).filter(([, value]) => !['""', '{}', '0'].includes(value)))
    expect(remaining).toEqual({ location_permission: '1', financeBaffle: '1' })
    // Signing out must not delete the account.
    expect(requestsTo(ACCOUNT_DELETION_PATH)).toEqual([])
  })

  it('after a switch to another identity', async () => {
    const user = await signIn()
    setStorage('auth', 'Bearer finance')
    responses[USER_RECORD_PATH] = ok({ userId: '5', companyName: '丰盈合作社' })
    // The second step is repeated without a sign-out in between, so the switch itself has to
    // remove the previous identity's data.
    await user.doSecondLogin({ externalUserTypeCode: 2, customerId: '5' })
    expect(useFarmerStore().farmerInfo).toEqual({ userId: '5', companyName: '丰盈合作社', headUrl: '' })
    expect(localStorage.getItem('auth')).toBeNull()
  })

  it('and the owner of pages that are still open is remembered, even without a record', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    responses[USER_RECORD_PATH] = 'lost'
    const user = await signIn()
    await reLaunch('/pages/my/index')
    user.logout()
    // Tab pages don't belong to an account.
    expect(user.openPagesOwner).toBe('')

    await signIn()
    await navigateTo('/pages-my/personal')
    user.logout()
    // The record was never loaded, so the owner can't come from it: "5" is the `customerId` that
    // `signIn` passed to the second step.
    expect(user.openPagesOwner).toBe('5')
  })

  it('even if the record arrives after the sign-out', async () => {
    const user = await signIn()
    let respond!: (response: unknown) => void
    // Keeps the response open until `respond` is called, which happens after the session has been
    // cleared.
    responses[USER_RECORD_PATH] = new Promise((resolve) => (respond = resolve))
    const lateResult = user.getUserInfo()
    user.clearToken()
    respond(ok({ userId: '1', idCardNum: '230' }))
    await expect(lateResult).rejects.toThrow(Cancelled)
    expect([user.userInfo, useFarmerStore().farmerInfo]).toEqual([{}, {}])
  })
})

describe('an expired session', () => {
  const expired = { code: '401', message: '' }

  it('is shown once, and the user becomes a guest', async () => {
    const user = await signIn(2)
    responses[USER_RECORD_PATH] = expired
    // Both requests are under way when the session turns out to be expired. Each caller gets
    // `Cancelled`, but the user sees a single prompt.
    const outcomes = await Promise.allSettled([user.getUserInfo(1), user.getUserInfo(2)])
    expect(outcomes).toMatchObject([{ reason: new Cancelled() }, { reason: new Cancelled() }])
    expect(vi.mocked(promptSignIn).mock.calls).toEqual([['登录已过期，请重新登录']])
    expect([user.token, user.authorizedToken, useFarmerStore().farmerInfo]).toEqual(['', '', {}])
  })

  it.each([
    ['401', 1],
    ['501', 2],
  ])('(%s) repeats requests that guests may send, but no others', async (code, type) => {
    const user = await signIn(type)
    // Refuses as long as a token is sent and answers without one. The data can therefore arrive
    // only if the request is repeated after the token was removed.
    const forGuests = (data: unknown) => (token?: string) => (token ? { code, message: '' } : ok(data))
    responses[SETTINGS_PATH] = forGuests([{ configKey: 'shop', configValue: '1' }])
    await useGlobalStore().initConfig()
    expect([useGlobalStore().shopSwitch, user.token, user.authorizedToken]).toEqual([true, '', ''])

    // The first half of the test ended the session. With a new token, the bank cards are again
    // requested by a signed-in user, and the single request shows that it wasn't repeated.
    user.storeSession({ token: 'next' })
    responses[BANK_CARDS_PATH] = forGuests([])
    await expect(getBankCardList()).rejects.toThrow(Cancelled)
    expect(requestsTo(BANK_CARDS_PATH)).toHaveLength(1)
  })

  it('doesn’t end the session of the next user', async () => {
    const user = await signIn()
    // `setTimeout` passes `expired` to `resolve` after 5 ms. By then the next token is stored, so
    // the refusal concerns a session that is already over.
    responses[USER_RECORD_PATH] = new Promise((resolve) => setTimeout(resolve, 5, expired))
    const lateResult = user.getUserInfo()
    user.storeSession({ token: 'next' })
    await expect(lateResult).rejects.toThrow(Cancelled)
    expect(user.token).toBe('next')
    expect(promptSignIn).not.toHaveBeenCalled()
  })

  describe('and a declined sign-in hide the stored input from guests', () => {
    const key = 'sellIptBack-玉米'
    const input = { planSell: '20' }

    async function expireSession() {
      const user = await signIn()
      useFinanceStore().userInfo.customerId = '9'
      setStorage(key, input)
      setStorage('auth', 'Bearer finance')
      user.tokenError()
      // While the user is asked to sign in again, the input is still readable, but the finance
      // token is gone at once. Only declining the sign-in hides the input.
      expect([getStorage(key), getStorage('auth')]).toEqual([input, ''])
      user.leaveSignIn()
      expect(getStorage(key)).toBe('')
    }

    it('until the same account signs in', async () => {
      await expireSession()
      await signIn()
      // The phone number and the type are the same as before, so the hidden input returns and the
      // finance store keeps its customer.
      expect([getStorage(key), useFinanceStore().userInfo.customerId]).toEqual([input, '9'])
    })

    // Each case changes one thing: the phone number with the same type, or the type with the same
    // phone number. Either is enough to count as another account.
    it.each([
      ['phone number', { phone: '13900000002' }, 1],
      ['identity', {}, 2],
    ])('and it is deleted when another %s signs in', async (_, otherFields, type) => {
      await expireSession()
      responses[FIRST_STEP_PATH] = ok({ ...firstStep, ...otherFields })
      await signIn(type)
      // Searching the whole storage as text also covers the key under which hidden values are
      // kept.
      expect([useFinanceStore().userInfo.customerId, JSON.stringify({ ...localStorage })]).toEqual([
        '',
        expect.not.stringContaining('planSell'),
      ])
    })
  })

  it('doesn’t remove a new session of another tab', async () => {
    const user = await signIn()
    // Written past the store, as another tab would do it: the store still holds "person" while the
    // storage holds a different token. Only the store's own session may end.
    setStorage('token', 'of the other tab')
    user.tokenError()
    expect([user.token, getStorage('token')]).toEqual(['', 'of the other tab'])
  })

  it('isn’t reported for guests, or if only the finance platform refuses', async () => {
    // The text "401" arrives while nobody is signed in; the number 401 below arrives during a
    // session. Neither may open the prompt, and the second must leave the token alone.
    useGlobalStore().netWorkError('401')
    const user = await signIn()
    useGlobalStore().netWorkError(401)
    expect(promptSignIn).not.toHaveBeenCalled()
    expect(user.token).toBe('person')
  })
})

it('signs out after a deletion request only if the backend confirms it with the text "10000"', async () => {
  const user = await signIn()
  // The code is a number here, so this reply counts as a failure in spite of its value: its
  // message is shown and the user stays signed in.
  responses[ACCOUNT_DELETION_PATH] = { code: 10000, message: '稍后再试' }
  await user.logoff()
  expect(alert).toHaveBeenCalledWith({ title: '注销用户失败', content: '稍后再试' })
  expect(user.token).toBe('person')
  responses[ACCOUNT_DELETION_PATH] = ok(null)
  await user.logoff()
  expect(user.token).toBe('')
})

describe('a portrait', () => {
  // Without an argument `headId` is undefined, and `JSON.stringify` drops the field, as in a
  // record without a portrait.
  const withPortrait = (headId?: string) => ok({ userId: '1', headId })

  it('is loaded once, and its object URL is revoked when it is replaced', async () => {
    const revoke = vi.spyOn(URL, 'revokeObjectURL')
    responses[USER_RECORD_PATH] = withPortrait('a')
    const user = await signIn()
    const farmer = useFarmerStore()
    // Two simultaneous calls, one with the id and one relying on the record, must share a request;
    // the later call must reuse the result.
    await Promise.all([farmer.getHeadImg('a'), farmer.getHeadImg()])
    await farmer.getHeadImg('a')
    expect(requestsTo(PICTURE_PATH)).toHaveLength(1)
    const first = farmer.farmerInfo.headUrl
    expect(first).toBeTruthy()

    responses[USER_RECORD_PATH] = withPortrait('b')
    // A record with another `headId` empties the address at once, so the old portrait isn't shown
    // until the new one is loaded.
    await user.getUserInfo()
    expect(farmer.farmerInfo.headUrl).toBe('')
    await farmer.getHeadImg('b')
    expect(farmer.farmerInfo.headUrl).toBeTruthy()
    expect(revoke).toHaveBeenCalledWith(first)
    user.clearToken()
    expect([farmer.farmerInfo, farmer.portrait]).toEqual([{}, { id: '', url: '' }])
  })

  it('is never replaced by a previous one that arrives late', async () => {
    responses[USER_RECORD_PATH] = withPortrait('a')
    const user = await signIn()
    const farmer = useFarmerStore()
    // No response is set for this path, so `picture` is undefined and stands for the empty body,
    // which is enough for an object URL.
    const picture = responses[PICTURE_PATH]
    let respond!: (response: unknown) => void
    responses[PICTURE_PATH] = new Promise((resolve) => (respond = resolve))
    const lateResult = farmer.getHeadImg('a')

    responses[USER_RECORD_PATH] = withPortrait('b')
    await user.getUserInfo()
    responses[PICTURE_PATH] = picture
    await farmer.getHeadImg('b')
    const newerPortraitUrl = farmer.farmerInfo.headUrl
    // The picture of "a" arrives only now, after "b" is already shown, and must be ignored.
    respond(picture)
    await lateResult
    expect(newerPortraitUrl).toBeTruthy()
    expect(farmer.farmerInfo.headUrl).toBe(newerPortraitUrl)

    // Without a portrait in the record none is shown.
    responses[USER_RECORD_PATH] = withPortrait()
    await user.getUserInfo()
    expect(farmer.farmerInfo.headUrl).toBe('')
  })
})
