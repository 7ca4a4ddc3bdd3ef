/*
 * Mounts the to-do list with mocked APIs and taps the pricing button of its first entry twice. The
 * first time the contract list can't be loaded, so the error must reach Vue's handler and the page
 * must stay; the second time the summer futures contract is found and its pricing page must open.
 */
import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { checkTradeTime } from '@/api/optionQuote'
import { getSummerorderTodo, getSummerOrderList, getSystemDate } from '@/api/summerOrder'
import type { OrderContract } from '@/api/summerOrder'
import { topPage } from '@/navigation'
import { ContractKind } from '@/utils/enums'
import TodoList from './TodoList.vue'

vi.mock('@/api/optionQuote')
vi.mock('@/api/summerOrder')
const reply = <T>(data: T) => ({ code: '10000', message: '', data })

it('opens the per-tonne pricing for a summer contract, and nothing while the kind of contract is unknown', async () => {
  const todo = { pricingType: 5, associatedContractNumber: 'N', remainPricingTime: '2026-12-24 15:00:00' }
  const summerContract = { type: ContractKind.summerFutures, contractNumber: 'N' } as OrderContract
  vi.mocked(getSummerorderTodo).mockResolvedValue(reply(todo))
  vi.mocked(getSystemDate).mockResolvedValue(reply({ newDate: '2026-12-24 08:00:00' }))
  vi.mocked(checkTradeTime).mockResolvedValue(reply(true))
  // The order matters: only the first request fails, and every later one returns the contract.
  vi.mocked(getSummerOrderList)
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue(reply({ list: [summerContract] }))

  document.body.innerHTML = '<main></main>'
  const handleError = vi.fn()
  const app = createApp(TodoList)
  // Set before mounting, so that the rejected click handler is recorded here.
  app.config.errorHandler = handleError
  await (app.mount('main') as unknown as { query: () => Promise<void> }).query()
  // Remembered after loading, so the comparison covers only the effect of the tap.
  const pageBefore = topPage()
  const goPricing = () => document.querySelector<HTMLElement>('li button')!.click()
  goPricing()
  await vi.waitFor(() => expect(handleError).toHaveBeenCalledOnce())
  expect(topPage()).toBe(pageBefore)

  goPricing()
  await vi.waitFor(() => expect(topPage()?.route).toBe('/pages-settlement/settle-3/offer/apply-for-summer-futures'))
  app.unmount()
})
