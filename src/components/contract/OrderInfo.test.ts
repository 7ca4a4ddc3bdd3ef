/*
 * Mounts the order card with `@/api/home` mocked, then checks the text on the screen, the page
 * that its button opens and what stays after a failed reload. Each test starts with a new Pinia
 * store that holds a token, and with a new app that is unmounted afterwards. `show` sets the
 * replies before it mounts, since the component requests its data while mounting. It keeps the
 * instance in `card`, so that a test can load again with `query`.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import type { App } from 'vue'
import * as api from '@/api/home'
import type { ContractedGrain, SellerTodo } from '@/api/home'
import { topPage } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import OrderInfo from './OrderInfo.vue'

vi.mock('@/api/home')
const reply = <T>(data: T) => ({ code: '10000', message: '', data })
/**
 * A timer's callback runs after the promise callbacks that are already queued, so the mocked
 * requests and the rendering that follows them are done by then.
 */
const flushPromises = () => new Promise((resolve) => setTimeout(resolve))
const emptyTodo = { toDoNum: 0, settlementNum: 0, pricingNum: 0, listingNum: 0 }

let app: App
let card: { query: () => Promise<void> }
beforeEach(() => {
  vi.resetAllMocks()
  document.body.innerHTML = '<main></main>'
  const pinia = createPinia()
  setActivePinia(pinia)
  useUserStore().token = 'session'
  app = createApp(OrderInfo).use(pinia)
})
afterEach(() => app.unmount())

async function show(todo: Partial<SellerTodo>, contracted: Partial<ContractedGrain> = {}): Promise<string> {
  vi.mocked(api.queryOrderContractExistexport).mockResolvedValue(reply(true))
  vi.mocked(api.queryTodo).mockResolvedValue(reply({ ...emptyTodo, ...todo }))
  vi.mocked(api.queryContractedInfo).mockResolvedValue(reply({ contractedInfoList: [], ...contracted }))
  card = app.mount('main') as unknown as typeof card
  await flushPromises()
  return document.body.textContent!
}

it('shows the contracted grain, and keeps the figures if reloading fails', async () => {
  const weights = { pureWeightTotal: '86.4', netWeightTotal: '101.2', vehiclesNum: '3' }
  const corn = { grainAttribute: '二等玉米', ...weights }
  const text = await show({}, { dealLine: '2026-11-30', unDeliveredQuantity: 35.6, contractedInfoList: [corn] })
  for (const part of ['玉米3车', '86.4吨', '101.2吨', '大豆0车', '35.6吨', '11月30日']) expect(text).toContain(part)

  // Only this one request fails; the others still give their first replies. The whole text must
  // stay equal, so neither empty figures nor an added error text would pass.
  vi.mocked(api.queryContractedInfo).mockRejectedValue(new Error('offline'))
  await card.query()
  expect(document.body.textContent).toBe(text)
})

it('offers the most urgent signature, and opens its page', async () => {
  const basisDelayApplyDTO = { id: '3', contractOssId: 'F3' }
  const text = await show({ toDoNum: 2, settlementNum: 4, basisDelayApplyDTO, summerContractDTO: { orderId: 'O7' } })
  expect(text).toContain('您有[夏季一口价合同]待签署2')
  document.querySelector('button')!.click()
  await flushPromises()
  expect(topPage()).toMatchObject({ route: '/pages-summer-order/order-sign/sign/contract-confirm', query: { id: 'O7' } })
})

it('shows loads that wait for a decision if nothing has to be signed', async () => {
  expect(await show({ pricingNum: 3, listingNum: 1 })).toContain('近5天内，您有3车期货待点价车辆到期，请尽快点价去点价')
})

it('is hidden if the user has no contracts', async () => {
  // `show` would reply that contracts exist, so this test mounts the app itself.
  vi.mocked(api.queryOrderContractExistexport).mockResolvedValue(reply(false))
  app.mount('main')
  await flushPromises()
  expect(document.body.textContent).toBe('')
  expect(api.queryTodo).not.toHaveBeenCalled()
})
