/*
 * Takes a scanned code through binding the adviser and then reporting the code, with the backend
 * and dialogs mocked but the stores real. The stored `scanInfo` shows the outcome: it is emptied
 * after both steps succeed and kept if either fails.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import * as adviser from '@/api/adviser'
import { getUserInfo, scanCode } from '@/api/user'
import { useFarmerStore } from '@/store/farmer.store'
import { useGlobalStore } from '@/store/global.store'
import { useUserStore } from '@/store/user.store'
import { alert, confirm, withSpinner } from '@/utils/feedback'
import { handleScanEntry } from './scanEntry'

vi.mock('@/api/adviser')
vi.mock('@/api/user')
vi.mock('@/utils/feedback')

const ok = <T>(data: T) => ({ code: '10000', message: '', data })
/**
 * Has both `consultantId` and `scanCode`, because each step returns early without its own field.
 */
const entry = { consultantId: '1001', scanCode: 'S1', from: 'poster' }
const farmer = { userId: '1', realName: '王建国', mobile: '139', hasVerify: true }

beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  useGlobalStore().scanInfo = entry
  Object.assign(useUserStore(), { token: 't', externalUserTypeCode: 1, userInfo: farmer })
  useFarmerStore().isComplete = true
  // The mock has to run the task itself, or `scanCode` would never be called.
  vi.mocked(withSpinner).mockImplementation((task) => task())
  // `scanForConsultant` calls `then` on the result, so this must be a promise. `false` also keeps
  // the adviser page from opening.
  vi.mocked(confirm).mockResolvedValue(false)
  vi.mocked(adviser.bindFarmerAdviser).mockResolvedValue(ok(null))
  vi.mocked(adviser.getFarmerAdviser).mockResolvedValue(ok({ phone: '138', username: '李建国' } as adviser.Adviser))
  vi.mocked(scanCode).mockResolvedValue(ok(null))
})

/**
 * Lists confirmations before alerts, whatever order they were shown in.
 */
const dialogs = () => [...vi.mocked(confirm).mock.calls, ...vi.mocked(alert).mock.calls].map(([texts]) => Object(texts))

it('binds the adviser, then reports the code once with the adviser’s name', async () => {
  await handleScanEntry(entry)
  const report = { farmerId: '1', farmerName: '王建国', farmerPhone: '139', consultantName: '李建国' }
  expect(scanCode).toHaveBeenCalledExactlyOnceWith({ ...entry, ...report })
  await vi.waitFor(() => expect(dialogs().map(({ title }) => title)).toEqual(['绑定成功', '扫码成功']))
  expect(useGlobalStore().scanInfo).toEqual({})
})

// Each row has the expected error text and the setup that causes it. The first fails while
// binding, the other two only afterwards, while preparing the report.
it.each([
  [
    '没有找到这位服务顾问',
    () => vi.mocked(adviser.bindFarmerAdviser).mockResolvedValue({ code: '1', message: '没有找到这位服务顾问', data: null }),
  ],
  [
    '请先完成实名认证再扫描',
    () => {
      useUserStore().userInfo = {}
      vi.mocked(getUserInfo).mockResolvedValue(ok({ ...farmer, hasVerify: false }))
    },
  ],
  ['请先绑定服务顾问在扫描', () => vi.mocked(adviser.getFarmerAdviser).mockResolvedValue(ok(null))],
])('shows "%s" and keeps the scanned code for another try', async (content, prepareFailure) => {
  // In the later rows the binding has already shown its own dialog, so the error is looked for
  // among the dialogs instead of being the only one.
  prepareFailure()
  await handleScanEntry(entry)
  await vi.waitFor(() => expect(dialogs()).toContainEqual({ title: '错误', content }))
  expect(useGlobalStore().scanInfo).toEqual(entry)
  expect(scanCode).not.toHaveBeenCalled()
})
