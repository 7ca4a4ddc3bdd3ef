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

vi.mock('@/utils/feedback')
vi.mock('@/utils/promptSignIn')

const FIRST = 'user-base/api/external-user/login/sms'
const PERSON = 'user-base/api/external-user/login/customerPersonal'
const COMPANY = 'user-base/api/companyaccount/companyLogin'
const RECORD = 'user-base/api/customer-personal/getCurrentUserPersonal'
const DELETION = 'user-base/api/external-user-logout-buff/logout'
const CARDS = 'user-center/api/bank/list'
const SETTINGS = 'user-center/api/sys/config/list'
const PICTURE = 'user-center/api/common/bridge/image'

const firstStep = { token: 'first', encryptUserId: 'key', phone: '13900000001', openId: 'o1' }
const ok = (data: unknown) => ({ code: '10000', success: true, message: '', data })
const refused = { code: '10001', success: false, message: '当前企业资料已停用', data: null }

let answers: Record<string, unknown>
let calls: { path: string; token?: string; body?: unknown }[]

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  calls = []
  answers = {
    [FIRST]: ok(firstStep),
    [PERSON]: ok({ token: 'person', expireTime: '2030-01-01 00:00:00', userInfo: 'of the backend', openPagesOwner: '9' }),
    [COMPANY]: ok({ token: 'company', expireTime: '2030-01-01 00:00:00' }),
    [RECORD]: ok({ userId: '1', hasVerify: true, ext: { userId: '7', idCardNum: '230' } }),
    [DELETION]: ok(null),
  }
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    const path = address.split('gw/')[1].split('?')[0]
    const headers = init.headers as Record<string, string>
    calls.push({ path, token: headers['X-access-token'], body: init.body && JSON.parse(String(init.body)) })
    const given = answers[path]
    const answer = await (typeof given === 'function' ? given(headers['X-access-token']) : given)
    if (answer === 'lost') throw new TypeError('Failed to fetch')
    return new Response(JSON.stringify(answer))
  })
})

afterEach(() => {
  vi.unstubAllGlobals()
  vi.clearAllMocks()
})

const sent = (path: string) => calls.filter((call) => call.path === path)

async function signIn(externalUserTypeCode: number | string = 1) {
  const user = useUserStore()
  await user.doLogin({ loginType: 'sms', mobile: '13900000001', validCode: '123456' })
  await user.doSecondLogin({ externalUserTypeCode, customerId: '5', encryptUserId: 'key' })
  return user
}

describe('signing in', () => {
  it('as a person drops the token of the first step, before the second call goes out', async () => {
    const user = await signIn()
    expect(sent(PERSON)[0]).toMatchObject({ token: undefined, body: { encryptUserId: 'key', token: '' } })
    expect(user).toMatchObject({ token: 'person', externalUserTypeCode: 1, authorizedToken: '', isRealName: true, openPagesOwner: '' })
    const stored = ['actingAs', 'authorizedInfo', 'authorizedToken', 'expireTime', 'externalUserTypeCode', 'token']
    expect(Object.keys(localStorage).sort()).toEqual(stored)
    // The record's own fields count before those of its extension.
    expect(useFarmerStore().farmerInfo).toMatchObject({ userId: '1', idCardNum: '230' })
  })

  it('is done once there is a session, even if the record got lost', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    answers[RECORD] = 'lost'
    expect((await signIn()).token).toBe('person')
    expect(toast).toHaveBeenCalledWith('网络连接不上，请检查信号后再试')
  })

  it('as an enterprise keeps it, and counts as verified', async () => {
    answers[RECORD] = ok({ userId: '5', companyName: '丰盈合作社' })
    const user = await signIn('2')
    expect(sent(COMPANY)[0]).toMatchObject({ token: 'first', body: { customerId: '5', encryptUserId: 'key' } })
    expect(user).toMatchObject({ token: 'company', externalUserTypeCode: 2, authorizedToken: 'first' })
    expect(useCropStore()).toMatchObject({ isRealName: true, cropInfo: { companyName: '丰盈合作社' } })
  })

  it('outlives a restart of the app', async () => {
    await signIn()
    setActivePinia(createPinia())
    expect(useUserStore()).toMatchObject({ token: 'person', externalUserTypeCode: 1, authorizedInfo: { openId: 'o1' } })
  })

  it.each([
    ['refused', 1, PERSON],
    ['refused', 2, COMPANY],
    ['lost', 1, PERSON],
    ['lost', 2, COMPANY],
  ])('that is %s in the second step (type %i) leaves everything as it was', async (outcome, type, path) => {
    const user = useUserStore()
    await user.doLogin({ loginType: 'sms' })
    const before = JSON.stringify([user.$state, { ...localStorage }])
    answers[path] = outcome === 'lost' ? 'lost' : refused
    await user.doSecondLogin({ externalUserTypeCode: type, encryptUserId: 'other' }).catch(() => undefined)
    expect(JSON.stringify([user.$state, { ...localStorage }])).toBe(before)
    if (outcome === 'refused') expect(toast).toHaveBeenCalledWith('当前企业资料已停用')
  })

  it('that was left, or begun anew, takes nothing from the answer to an earlier call', async () => {
    const user = useUserStore()
    const early = user.doLogin({ loginType: 'sms' })
    user.clearToken()
    await expect(early).rejects.toThrow(Cancelled)
    expect(user.authorizedToken).toBe('')

    await user.doLogin({ loginType: 'sms' })
    const second = user.doSecondLogin({ externalUserTypeCode: 1 })
    user.clearToken()
    await expect(second).rejects.toThrow(Cancelled)
    expect(user).toMatchObject({ token: '', authorizedToken: '' })
  })

  it.each([
    { idCardNum: '230', ext: { idCardNum: '1' } },
    { idCardNum: '', identityCardNo: '230' },
    { idCardNum: null, identityCardNo: null, ext: { idCardNum: '230' } },
  ])('finds the identity-card number in %j', async (record) => {
    answers[RECORD] = ok({ userId: '1', ...record })
    expect((await signIn()).userInfo.idCardNum).toBe('230')
  })

  it('ends where the backend refuses the record', async () => {
    answers[RECORD] = refused
    const user = await signIn()
    expect(user.token).toBe('')
    expect(promptSignIn).toHaveBeenCalledExactlyOnceWith('获取用户信息失败，请重新登录')
  })

  it.each(['lost', ok(null)])('goes on when the record doesn’t come: %j', async (answer) => {
    vi.spyOn(console, 'error').mockReturnValue()
    answers[RECORD] = answer
    const user = await signIn()
    expect(user.token).not.toBe('')
    await expect(user.awaitUserInfo()).rejects.toBeTruthy()
    answers[RECORD] = ok({ userId: '1' })
    expect(await user.awaitUserInfo()).toMatchObject({ userId: '1' })
  })
})

describe('whether somebody is verified', () => {
  const verified = ok({ userId: '1', hasVerify: true })

  it('is known to nobody but the backend while the record is missing', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    answers[RECORD] = 'lost'
    const user = await signIn()
    await expect(user.isVerified()).rejects.toThrow()
    answers[RECORD] = verified
    expect(await user.isVerified()).toBe(true)
  })

  it('is asked again until they are, and not any more then', async () => {
    answers[RECORD] = ok({ userId: '1', hasVerify: false })
    const user = await signIn()
    answers[RECORD] = verified
    expect(await user.isVerified()).toBe(true)
    const { length } = sent(RECORD)
    expect([await user.isVerified(), sent(RECORD).length]).toEqual([true, length])
  })

  it('is no question for guests, who have no record, nor for enterprises', async () => {
    await expect(useUserStore().isVerified()).rejects.toEqual({ code: '401' })
    await expect(useUserStore().awaitUserInfo()).rejects.toEqual({ code: '401' })
    answers[RECORD] = ok({ userId: '5', companyName: '丰盈合作社' })
    expect(await (await signIn(2)).isVerified()).toBe(true)
  })
})

describe('of one account nothing reaches the next', () => {
  const settingsOfThePhone = { location_permission: 1, financeBaffle: 1 }

  it('after a sign-out', async () => {
    const user = await signIn()
    for (const [key, value] of Object.entries(settingsOfThePhone)) setStorage(key, value)
    setStorage('auth', 'Bearer finance')
    setStorage('appointment_seller_context', { idCardNum: '230' })
    useFarmerStore().bankInfo = { bankType: '1' }
    useFinanceStore().userInfo.customerId = '9'

    useFarmerStore().logout()
    expect(user).toMatchObject({ token: '', authorizedInfo: {}, externalUserTypeCode: 0, userInfo: {}, isRealName: false })
    expect(useFarmerStore()).toMatchObject({ farmerInfo: {}, bankInfo: {} })
    expect(useFinanceStore().userInfo.customerId).toBe('')
    const kept = Object.fromEntries(Object.entries(localStorage).filter(([, value]) => !['""', '{}', '0'].includes(value)))
    expect(kept).toEqual({ location_permission: '1', financeBaffle: '1' })
    // Only the user's own wish deletes an account.
    expect(sent(DELETION)).toEqual([])
  })

  it('when another identity is taken', async () => {
    const user = await signIn()
    setStorage('auth', 'Bearer finance')
    answers[RECORD] = ok({ userId: '5', companyName: '丰盈合作社' })
    await user.doSecondLogin({ externalUserTypeCode: 2, customerId: '5' })
    expect(useFarmerStore().farmerInfo).toEqual({ userId: '5', companyName: '丰盈合作社', headUrl: '' })
    expect(localStorage.getItem('auth')).toBeNull()
  })

  it('with the pages that are still open, also before the record has come', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    answers[RECORD] = 'lost'
    const user = await signIn()
    await reLaunch('/pages/my/index')
    user.logout()
    // Tabs are everybody's.
    expect(user.openPagesOwner).toBe('')

    await signIn()
    await navigateTo('/pages-my/personal')
    user.logout()
    expect(user.openPagesOwner).toBe('5')
  })

  it('when a record arrives after its owner has left', async () => {
    const user = await signIn()
    let arrive!: (answer: unknown) => void
    answers[RECORD] = new Promise((resolve) => (arrive = resolve))
    const late = user.getUserInfo()
    user.clearToken()
    arrive(ok({ userId: '1', idCardNum: '230' }))
    await expect(late).rejects.toThrow(Cancelled)
    expect([user.userInfo, useFarmerStore().farmerInfo]).toEqual([{}, {}])
  })
})

describe('an expired session', () => {
  const expired = { code: '401', message: '' }

  it('is told once and leaves a guest', async () => {
    const user = await signIn(2)
    answers[RECORD] = expired
    const outcomes = await Promise.allSettled([user.getUserInfo(1), user.getUserInfo(2)])
    expect(outcomes).toMatchObject([{ reason: new Cancelled() }, { reason: new Cancelled() }])
    expect(vi.mocked(promptSignIn).mock.calls).toEqual([['登录已过期，请重新登录']])
    expect([user.token, user.authorizedToken, useFarmerStore().farmerInfo]).toEqual(['', '', {}])
  })

  it.each([
    ['401', 1],
    ['501', 2],
  ])('(%s) still lets the user read what guests may, and asks for nothing else as a guest', async (code, type) => {
    const user = await signIn(type)
    const forGuests = (data: unknown) => (token?: string) => (token ? { code, message: '' } : ok(data))
    answers[SETTINGS] = forGuests([{ configKey: 'shop', configValue: '1' }])
    await useGlobalStore().initConfig()
    expect([useGlobalStore().shopSwitch, user.token, user.authorizedToken]).toEqual([true, '', ''])

    user.storeSession({ token: 'next' })
    answers[CARDS] = forGuests([])
    await expect(getBankCardList()).rejects.toThrow(Cancelled)
    expect(sent(CARDS)).toHaveLength(1)
  })

  it('of somebody who has left doesn’t end the next one', async () => {
    const user = await signIn()
    answers[RECORD] = new Promise((resolve) => setTimeout(resolve, 5, expired))
    const late = user.getUserInfo()
    user.storeSession({ token: 'next' })
    await expect(late).rejects.toThrow(Cancelled)
    expect(user.token).toBe('next')
    expect(promptSignIn).not.toHaveBeenCalled()
  })

  it('leaves the session that another tab has begun meanwhile', async () => {
    const user = await signIn()
    setStorage('token', 'of the other tab')
    user.tokenError()
    expect([user.token, getStorage('token')]).toEqual(['', 'of the other tab'])
  })

  it('is none where nobody was signed in, or the finance platform alone refuses', async () => {
    useGlobalStore().netWorkError('401')
    const user = await signIn()
    useGlobalStore().netWorkError(401)
    expect(promptSignIn).not.toHaveBeenCalled()
    expect(user.token).toBe('person')
  })
})

it('deletes the account only when the backend says so with its text', async () => {
  const user = await signIn()
  answers[DELETION] = { code: 10000, message: '稍后再试' }
  await user.logoff()
  expect(alert).toHaveBeenCalledWith({ title: '注销用户失败', content: '稍后再试' })
  expect(user.token).toBe('person')
  answers[DELETION] = ok(null)
  await user.logoff()
  expect(user.token).toBe('')
})

describe('a portrait', () => {
  const withPortrait = (headId?: string) => ok({ userId: '1', headId })

  it('is fetched once, and the one before is let go', async () => {
    const revoke = vi.spyOn(URL, 'revokeObjectURL')
    answers[RECORD] = withPortrait('a')
    const user = await signIn()
    const farmer = useFarmerStore()
    await Promise.all([farmer.getHeadImg('a'), farmer.getHeadImg()])
    await farmer.getHeadImg('a')
    expect(sent(PICTURE)).toHaveLength(1)
    const first = farmer.farmerInfo.headUrl
    expect(first).toBeTruthy()

    answers[RECORD] = withPortrait('b')
    await user.getUserInfo()
    expect(farmer.farmerInfo.headUrl).toBe('')
    await farmer.getHeadImg('b')
    expect(farmer.farmerInfo.headUrl).toBeTruthy()
    expect(revoke).toHaveBeenCalledWith(first)
    user.clearToken()
    expect([farmer.farmerInfo, farmer.portrait]).toEqual([{}, { id: '', url: '' }])
  })

  it('is never that of another record, however late it comes', async () => {
    answers[RECORD] = withPortrait('a')
    const user = await signIn()
    const farmer = useFarmerStore()
    const answer = answers[PICTURE]
    let arrive!: (answer: unknown) => void
    answers[PICTURE] = new Promise((resolve) => (arrive = resolve))
    const late = farmer.getHeadImg('a')

    answers[RECORD] = withPortrait('b')
    await user.getUserInfo()
    answers[PICTURE] = answer
    await farmer.getHeadImg('b')
    const newer = farmer.farmerInfo.headUrl
    arrive(answer)
    await late
    expect(newer).toBeTruthy()
    expect(farmer.farmerInfo.headUrl).toBe(newer)

    // Who has none is shown none.
    answers[RECORD] = withPortrait()
    await user.getUserInfo()
    expect(farmer.farmerInfo.headUrl).toBe('')
  })
})
