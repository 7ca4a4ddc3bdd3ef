import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import * as api from '@/api/home'
import { getCurrentLocation } from '@/device/position'
import { useHomeStore } from './home.store'

vi.mock('@/api/home')
vi.mock('@/device/position')

const reply = (data: unknown, code = '10000') => ({ code, message: '', data }) as never
const corn = { categoryId: 5, categoryName: '玉米' }
const beans = { categoryId: 9, categoryName: '黄大豆' }
const near = { id: 1, name: '双城库', detailAddress: '' }
const far = { id: 2, name: '巴彦库', detailAddress: '' }
const platform = { id: 3, name: '海伦库', detailAddress: '', dopraFlag: 1 }
const posted = (thirtyPrice: number | undefined, activeTime: string | null = '2026-12-23 07:30:00') => ({ thirtyPrice, activeTime })

/** An answer that comes when the test wants it. */
function awaited() {
  let answer!: (value: never) => void
  return { promise: new Promise<never>((resolve) => (answer = resolve)), answer }
}

beforeEach(() => {
  vi.resetAllMocks()
  localStorage.clear()
  setActivePinia(createPinia())
  vi.mocked(api.postGrowerCategoryApi).mockResolvedValue(reply([corn, beans]))
  vi.mocked(api.postGrowerPriceListApi).mockResolvedValue(reply([posted(2.5, null), posted(undefined)]))
  vi.mocked(api.queryHomepageBasis).mockResolvedValue(reply([]))
  vi.mocked(api.getSummerOrderListByRegion).mockResolvedValue(reply([]))
})

it('shows yuan per jin, whichever way a depot posts its prices', async () => {
  const home = useHomeStore()
  await home.getWarehouseNearest(near)
  expect(home.postedPriceList).toMatchObject([{ price: '2.5000', publishTime: '' }])
  expect(home.postPriceHeader.map(({ label }) => label)).toEqual(['水分'])
  await home.changeCurrent(1)
  expect(home.postPriceHeader.map(({ label }) => label)).toEqual(['水分', '蛋白'])

  const rows = [{ thirtyPrice: 2.5 }, { grainPrice: 2.4111 }, {}]
  vi.mocked(api.getPriceFromDopra).mockResolvedValue(rows as never)
  await home.getWarehouseNearest(platform)
  expect(home.postedPriceList.map(({ price }) => price)).toEqual(['1.2500', '1.2056', undefined])
})

it('shows no price without its grain', async () => {
  const home = useHomeStore()
  const refuse = () => vi.mocked(api.postGrowerCategoryApi).mockResolvedValueOnce(reply(null, '10001'))
  refuse()
  await home.getWarehouseNearest(near)
  expect([home.priceState, home.postedPriceList]).toEqual(['failed', []])
  await home.reloadPrices()
  refuse()
  await home.reloadPrices()
  expect([home.priceState, home.categoryName, home.postedPriceList.length]).toEqual(['known', '玉米', 1])
})

it('never shows the prices of one depot or grain under the name of another', async () => {
  const home = useHomeStore()
  await home.getWarehouseNearest(near)
  const slow = awaited()
  vi.mocked(api.postGrowerPriceListApi).mockReturnValueOnce(slow.promise)
  const late = home.changeCurrent(1)
  expect([home.postedPriceList, home.priceState]).toEqual([[], 'loading'])

  vi.mocked(api.postGrowerPriceListApi).mockResolvedValueOnce(reply([posted(0.9)]))
  await home.getWarehouseNearest(far)
  slow.answer(reply([posted(2.6)]))
  await late
  expect([home.categoryName, home.postedPriceList[0].price]).toEqual(['玉米', '0.9000'])

  vi.mocked(api.postGrowerPriceListApi).mockResolvedValueOnce(reply(null, '10001'))
  await home.getWarehouseNearest(near)
  expect([home.postedPriceList, home.priceState]).toEqual([[], 'failed'])
  await home.reloadPrices()
  expect(home.postedPriceList[0].price).toBe('2.5000')
})

it('keeps the depot that was chosen while the phone was being located', async () => {
  const home = useHomeStore()
  const position = awaited()
  vi.mocked(getCurrentLocation).mockReturnValueOnce(position.promise)
  vi.mocked(api.postWarehouseNearestApi).mockResolvedValue(reply([near]))
  const located = home.getLocation()
  await home.getWarehouseNearest(far)
  position.answer({ latitude: 45, longitude: 126 } as never)
  await located
  expect(home.warehouseData.name).toBe('巴彦库')

  vi.mocked(getCurrentLocation).mockRejectedValueOnce(new Error())
  setActivePinia(createPinia())
  await useHomeStore().getLocation()
  expect(useHomeStore().warehouseData.name).toBe('双城库')
})

it('keeps the region that was chosen when the nearest one comes late', async () => {
  const home = useHomeStore()
  const nearest = awaited()
  vi.mocked(api.getCompanyNearestBylatlog).mockReturnValueOnce(nearest.promise)
  const late = home.getNearestRegion()
  await home.getSummerOrderList({ sunmmerRegion: { regionId: '2312', regionName: '绥化' } })
  nearest.answer(reply({ regionId: '2301', regionName: '哈尔滨' }))
  await late
  expect(home.sunmmerRegion.regionName).toBe('绥化')
})

it('has the menus in their order, and those of last time when none come', async () => {
  const home = useHomeStore()
  vi.mocked(api.queryMenuTree).mockResolvedValueOnce(reply([{ menuSort: 3 }, { menuSort: 1 }, { menuSort: 2 }]))
  await home.queryMenus()
  vi.mocked(api.queryMenuTree).mockResolvedValueOnce(reply(null, '10001'))
  await home.queryMenus()
  expect(home.menus.map(({ menuSort }) => menuSort)).toEqual([1, 2, 3])
  setActivePinia(createPinia())
  expect(useHomeStore().menus).toHaveLength(3)
})

it('starts without menus when something else is stored in their place', () => {
  localStorage.setItem('menus', '{"code":"500"}')
  setActivePinia(createPinia())
  expect(useHomeStore().menus).toEqual([])
})
