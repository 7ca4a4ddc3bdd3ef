/*
 * Calls the methods that the component exposes and reads what they put on the screen: a popup with
 * a table, or a toast. The API modules are mocked, so each test sets the replies before it calls a
 * method. A fresh component is mounted for each test and fills `records`. Taps on a row are
 * checked through the mocked `navigateTo`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import type { App } from 'vue'
import * as futures from '@/api/futures'
import * as covers from '@/api/optionQuote'
import { navigateTo } from '@/navigation'
import ContractRecords from './ContractRecords.vue'

vi.mock('@/api/futures')
vi.mock('@/api/optionQuote')
// Keeps the rest of the module and replaces only `navigateTo`, so no page is opened.
vi.mock('@/navigation', async (original) => ({ ...(await original<object>()), navigateTo: vi.fn() }))
const reply = <T>(data: T, code = '10000', message = '') => ({ code, message, data })

const records = ref<InstanceType<typeof ContractRecords>>()
let app: App
beforeEach(() => {
  // Also drops the replies set by the previous test, which clearing the calls alone would not do.
  vi.resetAllMocks()
  document.body.innerHTML = '<main></main>'
  app = createApp(() => h(ContractRecords, { ref: records, protectionHeading: '关联编号' }))
  app.mount('main')
})
afterEach(() => app.unmount())

/**
 * Without a popup this gives '', so a check for '' holds whether it is absent or empty.
 */
const popup = () => document.querySelector<HTMLElement>('.van-popup')?.textContent ?? ''
const getToastText = () => document.querySelector('.toast')?.textContent

// Method and expected toast; `undefined` means that the popup opens with an empty table instead.
it.each([
  ['getForwardLinkCarList', '暂无相关数据'],
  ['queryCarList', '暂无数据'],
  ['getOfferCarList', undefined],
  ['deliveryCarList', undefined],
] as const)('%s shows a message or an empty table if there are no records', async (member, text) => {
  // All three requests return an empty list, so a row needn't say which of them its method uses.
  for (const request of [futures.getCarDetail, futures.queryDeliveryVehicle, futures.getCarDetailByPriceNumber]) {
    vi.mocked(request).mockResolvedValue(reply([]))
  }
  // One argument serves all four methods; `as never` makes it fit their different types.
  await records.value![member]({ pricingNumber: 'DJ1', contractNumber: 'QH1' } as never)
  if (!text) return vi.waitFor(() => expect(popup()).toContain('暂无数据'))
  expect(getToastText()).toBe(text)
  // Gives a popup time to appear before its absence is checked.
  await nextTick()
  expect(popup()).toBe('')
})

it('shortens the numbers of protections, and opens a load’s settlement sheet', async () => {
  const load = { entryRegistrationNumber: 'RC7', licensePlateNumber: '12345', tareInspectionTime: '2026-10-08 09:12:00', pureWeight: 30.5 }
  vi.mocked(futures.queryDeliveryVehicle).mockResolvedValue(reply([{ ...load, trovellApplicationNumber: 'QH-1-20261008-1177' }]))
  await records.value!.deliveryCarList({ contractNumber: 'TR1' })
  // The cells run together in the text: 26.10.08, 12345, 30.5, 20261008-1177 and 详情. The number
  // has lost its leading "QH-1-".
  await vi.waitFor(() => expect(popup()).toContain('关联编号26.10.081234530.520261008-1177详情'))
  document.querySelector<HTMLElement>('tbody tr')!.click()
  expect(navigateTo).toHaveBeenCalledWith('/pages-settlement/settle-detail', { code: 'RC7' })
})

it('opens no page for a changed agreement without a file', async () => {
  // The record has no file, so the row is shown but a tap on it does nothing.
  vi.mocked(futures.getBasisDelayApply).mockResolvedValue(reply([{ applyTime: '2026-10-08', changeContractNumber: 'BG1' }]))
  await records.value!.getForwardRecordList('QH1')
  await vi.waitFor(() => expect(popup()).toContain('26.10.08BG1'))
  document.querySelector<HTMLElement>('tbody tr')!.click()
  expect(navigateTo).not.toHaveBeenCalled()

  // With this code, the user sees the message from the reply, not a text about missing records.
  vi.mocked(covers.getTrovellRecord).mockResolvedValue(reply([], '10001', '系统繁忙'))
  await records.value!.getDeliveryRecordList('QH1')
  expect(getToastText()).toBe('系统繁忙')
})
