/*
 * Checks how the home store behaves when responses are refused, late or incomplete. The backend
 * and the phone's position are mocked, and each test starts with empty storage and a new Pinia, so
 * that no state carries over. The tests for late responses start an action without awaiting it,
 * make another choice, and only then send the old response, which must not replace the newer
 * choice. Creating a second Pinia within a test stands for a restart of the app: the state is lost
 * but the storage remains.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import * as api from '@/api/home'
import { getCurrentLocation } from '@/device/position'
import { useHomeStore } from './home.store'

// Vitest moves these calls above the imports, so `home.store` gets the mocks too.
vi.mock('@/api/home')
vi.mock('@/device/position')

/**
 * The code "10000" marks a success; the tests pass "10001" for a refused request. The cast to
 * `never` lets one helper serve mocks with different response types.
 */
const reply = (data: unknown, code = '10000') => ({ code, message: '', data }) as never
const corn = { categoryId: 5, categoryName: '玉米' }
const beans = { categoryId: 9, categoryName: '黄大豆' }
const nearDepot = { id: 1, name: '双城库', detailAddress: '' }
const farDepot = { id: 2, name: '巴彦库', detailAddress: '' }
/** Depots with `dopraFlag` get their prices from the warehouse platform. */
const platformDepot = { id: 3, name: '海伦库', detailAddress: '', dopraFlag: 1 }
const postedPrice = (thirtyPrice: number | undefined, activeTime: string | null = '2026-12-23 07:30:00') => ({ thirtyPrice, activeTime })

/** A response that the test sends later. */
function createLateResponse() {
  // A promise runs its callback at once, so `send` is set before the function returns.
  let send!: (value: never) => void
  return { promise: new Promise<never>((resolve) => (send = resolve)), send }
}

// The reset must come before the default responses, which it would otherwise remove. It also drops
// one-time responses that a test left unused.
beforeEach(() => {
  vi.resetAllMocks()
  localStorage.clear()
  setActivePinia(createPinia())
  vi.mocked(api.postGrowerCategoryApi).mockResolvedValue(reply([corn, beans]))
  vi.mocked(api.postGrowerPriceListApi).mockResolvedValue(reply([postedPrice(2.5, null), postedPrice(undefined)]))
  vi.mocked(api.queryHomepageBasis).mockResolvedValue(reply([]))
  vi.mocked(api.getSummerOrderListByRegion).mockResolvedValue(reply([]))
})

it('shows prices in yuan per jin for both kinds of depots', async () => {
  const home = useHomeStore()
  await home.getWarehouseNearest(nearDepot)
  // The backend sent two rows. The one without a price is dropped, and the missing time of the
  // other becomes an empty string.
  expect(home.postedPriceList).toMatchObject([{ price: '2.5000', publishTime: '' }])
  expect(home.postPriceHeader.map(({ label }) => label)).toEqual(['水分'])
  await home.changeCurrent(1)
  expect(home.postPriceHeader.map(({ label }) => label)).toEqual(['水分', '蛋白'])

  // These prices are per kilogram, so they are halved: 2.5 becomes 1.2500, and 2.4111 becomes
  // 1.20555, shown as 1.2056. Unlike the rows of other depots, a row without a price stays.
  const rows = [{ thirtyPrice: 2.5 }, { grainPrice: 2.4111 }, {}]
  vi.mocked(api.getPriceFromDopra).mockResolvedValue(rows as never)
  await home.getWarehouseNearest(platformDepot)
  expect(home.postedPriceList.map(({ price }) => price)).toEqual(['1.2500', '1.2056', undefined])
})

it('shows no prices if the grain categories fail to load', async () => {
  const home = useHomeStore()
  const refuseCategories = () => vi.mocked(api.postGrowerCategoryApi).mockResolvedValueOnce(reply(null, '10001'))
  refuseCategories()
  await home.getWarehouseNearest(nearDepot)
  expect([home.priceState, home.postedPriceList]).toEqual(['failed', []])
  // This reload gets the default response and fills the categories. When the next one is refused,
  // the store keeps them and can still load prices.
  await home.reloadPrices()
  refuseCategories()
  await home.reloadPrices()
  expect([home.priceState, home.categoryName, home.postedPriceList.length]).toEqual(['loaded', '玉米', 1])
})

it('never shows prices of the previous depot or grain after a change', async () => {
  const home = useHomeStore()
  await home.getWarehouseNearest(nearDepot)
  const latePrices = createLateResponse()
  vi.mocked(api.postGrowerPriceListApi).mockReturnValueOnce(latePrices.promise)
  // Not awaited: the action runs up to its first wait, so the grain has already changed and the
  // request counts as running, while the old prices no longer match the selection.
  const change = home.changeCurrent(1)
  expect([home.postedPriceList, home.priceState]).toEqual([[], 'loading'])

  vi.mocked(api.postGrowerPriceListApi).mockResolvedValueOnce(reply([postedPrice(0.9)]))
  await home.getWarehouseNearest(farDepot)
  // This response belongs to depot 1 and grain 9. The selection is now depot 2 and grain 5, so the
  // store discards it.
  latePrices.send(reply([postedPrice(2.6)]))
  await change
  expect([home.categoryName, home.postedPriceList[0].price]).toEqual(['玉米', '0.9000'])

  vi.mocked(api.postGrowerPriceListApi).mockResolvedValueOnce(reply(null, '10001'))
  await home.getWarehouseNearest(nearDepot)
  expect([home.postedPriceList, home.priceState]).toEqual([[], 'failed'])
  await home.reloadPrices()
  expect(home.postedPriceList[0].price).toBe('2.5000')
})

it('keeps a depot that the user chose while the phone was being located', async () => {
  const home = useHomeStore()
  const position = createLateResponse()
  vi.mocked(getCurrentLocation).mockReturnValueOnce(position.promise)
  vi.mocked(api.postWarehouseNearestApi).mockResolvedValue(reply([nearDepot]))
  const search = home.getLocation()
  // This choice raises `depotChoiceCount` from 0 to 1, so the search that began at 0 ends without
  // asking for the nearest depot.
  await home.getWarehouseNearest(farDepot)
  position.send({ latitude: 45, longitude: 126 } as never)
  await search
  expect(home.warehouseData.name).toBe('巴彦库')

  vi.mocked(getCurrentLocation).mockRejectedValueOnce(new Error())
  // The first store already has a depot and wouldn't search without a position. A new one has
  // none, so it accepts whichever depot the backend returns.
  setActivePinia(createPinia())
  await useHomeStore().getLocation()
  expect(useHomeStore().warehouseData.name).toBe('双城库')
})

it('keeps the chosen region if the response with the nearest one is late', async () => {
  const home = useHomeStore()
  const nearest = createLateResponse()
  vi.mocked(api.getCompanyNearestBylatlog).mockReturnValueOnce(nearest.promise)
  const search = home.getNearestRegion()
  await home.getSummerOrderList({ sunmmerRegion: { regionId: '2312', regionName: '绥化' } })
  nearest.send(reply({ regionId: '2301', regionName: '哈尔滨' }))
  await search
  expect(home.sunmmerRegion.regionName).toBe('绥化')
})

it('sorts the menus, and shows the previous ones if the response has none', async () => {
  const home = useHomeStore()
  vi.mocked(api.queryMenuTree).mockResolvedValueOnce(reply([{ menuSort: 3 }, { menuSort: 1 }, { menuSort: 2 }]))
  await home.queryMenus()
  vi.mocked(api.queryMenuTree).mockResolvedValueOnce(reply(null, '10001'))
  await home.queryMenus()
  expect(home.menus.map(({ menuSort }) => menuSort)).toEqual([1, 2, 3])
  // The new store has made no request, so its three menus can only come from the storage that
  // `queryMenus` filled.
  setActivePinia(createPinia())
  expect(useHomeStore().menus).toHaveLength(3)
})

it('starts without menus if the stored value isn’t a list', () => {
  // This must happen before the store is created, because the stored menus are read only then.
  localStorage.setItem('menus', '{"code":"500"}')
  setActivePinia(createPinia())
  expect(useHomeStore().menus).toEqual([])
})
