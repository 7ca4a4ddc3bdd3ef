/*
 * Plays scripted plug-in events to `prevfastLogin` and checks its result, that the sheet closes,
 * and whether the backend gets a sign-in request. The plug-in, API and feedback modules are
 * mocked, and `beforeEach` resets them, so each test sets the replies it needs. The last test
 * instead builds the sheet for each system and looks up its pictures on disk.
 */
import { readFileSync } from 'node:fs'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import * as api from '@/api/user'
import type { OneTapEvent } from '@/device/vendorPlugins'
import { withSpinner } from '@/utils/feedback'
import { prevfastLogin } from './fastLogin'

/**
 * Hoisted because `vi.mock` moves above the imports. `userControlAuthPageCancel` is absent:
 * `preparePlugin` calls it only on Android, so the sign-in tests need another `system`.
 */
const plugin = vi.hoisted(() => ({
  setAuthSDKInfo: vi.fn(),
  getLoginToken: vi.fn<(options: object, onEvent: (event: OneTapEvent) => void) => void>(),
  quitLoginPage: vi.fn(),
  showToast: vi.fn(),
}))
vi.mock('@/device/vendorPlugins', () => ({ getVendorPlugin: () => plugin }))
vi.mock('@/api/user')
vi.mock('@/utils/feedback')

beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  vi.mocked(withSpinner).mockImplementation((task) => task())
})

const reply = { code: '10001', message: '号码认证失败', data: null }

// In the first row, a `600000` without a token neither resolves nor rejects, so the sign-in waits
// for the second one, which brings `t`.
it.each<[string, OneTapEvent[], unknown]>([
  ['the sheet returns a token', [{ code: '600001' }, { code: '600000' }, { code: '600000', token: 't' }], reply],
  ['the user chooses another way to sign in', [{ code: '600001' }, { code: '700001' }], undefined],
  ['the user presses the back key', [{ code: '700011' }], undefined],
  ['there is no mobile network', [{ code: '600008' }], '暂时不能用本机号码登录，请使用验证码登录'],
])('closes the sheet after this: %s', async (_, events, outcome) => {
  vi.mocked(api.userLogin).mockResolvedValue(reply)
  plugin.getLoginToken.mockImplementation((_, onEvent) => events.forEach(onEvent))
  expect(await prevfastLogin().catch(({ message }) => message)).toEqual(outcome)
  expect(plugin.quitLoginPage).toHaveBeenCalledOnce()
  expect(vi.mocked(api.userLogin).mock.calls).toEqual(outcome === reply ? [['mobile', { accessToken: 't' }]] : [])
})

it('reminds the user to accept the agreements', () => {
  plugin.getLoginToken.mockImplementation((_, onEvent) => {
    onEvent({ code: '700002', isChecked: true })
    expect(plugin.showToast).not.toHaveBeenCalled()
    onEvent({ code: '700002', isChecked: false })
  })
  // Not awaited, because neither event settles the sign-in and the test would hang.
  prevfastLogin()
  return vi.waitFor(() => expect(plugin.showToast).toHaveBeenCalledWith({ text: '请阅读并同意一键登录协议' }))
})

it.each(['android', 'ios'])('the pictures of the sheet exist on %s', async (name) => {
  // Without the reset, the import below would return the module loaded at the top, with its
  // earlier `system`.
  vi.resetModules()
  vi.stubGlobal('tillmoraSandbox', { getPlatform: () => name })
  const { buildSheet } = await import('./fastLogin')
  const pictures = new Set(JSON.stringify(buildSheet()).match(/static\/\w+\.png/g))
  // The return picture occurs twice in the layout, but the set counts it once.
  expect(pictures.size).toBe(6)
  for (const path of pictures) expect(readFileSync(`public/${path}`, 'latin1')).toContain('PNG')
})
