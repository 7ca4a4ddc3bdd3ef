import { readFileSync } from 'node:fs'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import * as api from '@/api/user'
import type { OneTapEvent } from '@/device/vendorPlugins'
import { withSpinner } from '@/utils/feedback'
import { prevfastLogin } from './fastLogin'

const plugin = vi.hoisted(() => ({
  setAuthSDKInfo: vi.fn(),
  getLoginToken: vi.fn<(options: object, onNews: (news: OneTapEvent) => void) => void>(),
  quitLoginPage: vi.fn(),
  showToast: vi.fn(),
}))
vi.mock('@/device/vendorPlugins', () => ({ vendorPlugin: () => plugin }))
vi.mock('@/api/user')
vi.mock('@/utils/feedback')

beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  vi.mocked(withSpinner).mockImplementation((task) => task())
})

const reply = { code: '10001', message: '号码认证失败', data: null }

it.each<[string, OneTapEvent[], unknown]>([
  ['a token signs in', [{ code: '600001' }, { code: '600000' }, { code: '600000', token: 't' }], reply],
  ['another way to sign in is chosen', [{ code: '600001' }, { code: '700001' }], undefined],
  ['the phone’s back key', [{ code: '700011' }], undefined],
  ['no mobile network', [{ code: '600008' }], '暂时不能用本机号码登录，请使用验证码登录'],
])('%s, and the sheet closes', async (_, news, outcome) => {
  vi.mocked(api.userLogin).mockResolvedValue(reply)
  plugin.getLoginToken.mockImplementation((_, onNews) => news.forEach(onNews))
  expect(await prevfastLogin().catch(({ message }) => message)).toEqual(outcome)
  expect(plugin.quitLoginPage).toHaveBeenCalledOnce()
  expect(vi.mocked(api.userLogin).mock.calls).toEqual(outcome === reply ? [['mobile', { accessToken: 't' }]] : [])
})

it('asks for the agreement before it signs in', () => {
  plugin.getLoginToken.mockImplementation((_, onNews) => {
    onNews({ code: '700002', isChecked: true })
    expect(plugin.showToast).not.toHaveBeenCalled()
    onNews({ code: '700002', isChecked: false })
  })
  prevfastLogin()
  return vi.waitFor(() => expect(plugin.showToast).toHaveBeenCalledWith({ text: '请阅读并同意一键登录协议' }))
})

it.each(['android', 'ios'])('its pictures are in the app on %s', async (name) => {
  vi.resetModules()
  vi.stubGlobal('tillmoraSandbox', { getPlatform: () => name })
  const { buildSheet } = await import('./fastLogin')
  const pictures = new Set(JSON.stringify(buildSheet()).match(/static\/\w+\.png/g))
  expect(pictures.size).toBe(6)
  for (const path of pictures) expect(readFileSync(`public/${path}`, 'latin1')).toContain('PNG')
})
