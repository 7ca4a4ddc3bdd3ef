/*
 * Runs the page tracking against a mocked backend function and reads what it was sent. Navigation
 * decides which page a report names, and the user store decides whether it carries a user id. The
 * mocked platform module supplies the fixed channel and device values.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { pageTracking } from '@/api/saleBook'
import { navigateBack, navigateTo, reLaunch } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { elementPoint, trackVisits } from './pageTracking'

vi.mock('@/api/saleBook')
vi.mock('@/device/platform', () => ({ system: 'android', deviceName: async () => 'Maker Model android 14' }))

const reports = () => vi.mocked(pageTracking).mock.calls.map(([visit]) => visit)

beforeEach(() => {
  setActivePinia(createPinia())
  vi.mocked(pageTracking).mockReset().mockResolvedValue({ code: '10000', message: '', data: 'visit-7' })
})

it('reports taps on any page; for guests without a user id', async () => {
  await reLaunch('/pages-message/index')
  await elementPoint({ opertorType: '展开更多' })
  // The message page isn't in `trackedRoutes`, so with `onlyTracked` this tap is dropped and one
  // report remains.
  await elementPoint({ opertorType: '展开更多' }, true)
  expect(reports()).toEqual([
    expect.objectContaining({
      farmerId: null,
      currentPageUrl: 'pages-message/index',
      opertorType: '展开更多',
      visitChannel: 'android',
      device: 'Maker Model android 14',
    }),
  ])
  useUserStore().$patch({ token: 't', userInfo: { userId: '1' } })
  await elementPoint()
  expect(reports()[1].farmerId).toBe('1')
})

it('reports the beginning and end of a visit, even if the first response is late', async () => {
  await reLaunch('/pages/my/index')
  trackVisits()
  let sendResponse!: () => void
  // Holds back the response to the first report, so the visit ends before its id is known.
  vi.mocked(pageTracking).mockImplementationOnce(
    () => new Promise((resolve) => (sendResponse = () => resolve({ code: '10000', message: '', data: 'visit-8' }))),
  )
  // `/pages/my/index` isn't tracked, so it causes no report itself, but it still becomes the last
  // page of this visit.
  await navigateTo('/pages-dopra/beforehand/selectOrder')
  await vi.waitFor(() => expect(reports()).toHaveLength(1))
  await navigateBack()
  sendResponse()
  await vi.waitFor(() => expect(reports()).toHaveLength(2))

  const visit = { currentPageName: '预约入粮-选择协议', lastPageName: '我的', lastPageUrl: 'pages/my/index' }
  expect(reports()[0]).toMatchObject({ ...visit, exitDate: '' })
  // The end report must wait for the delayed response, because it needs that id: `visit-8`, not
  // the default `visit-7`.
  expect(reports()[1]).toMatchObject({ ...visit, id: 'visit-8', exitDate: expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:/) })
})
