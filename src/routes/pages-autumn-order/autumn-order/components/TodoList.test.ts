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

it('a summer contract is priced by the tonne, also where nobody could tell at first that it is one', async () => {
  const waiting = { pricingType: 5, associatedContractNumber: 'N', remainPricingTime: '2026-12-24 15:00:00' }
  const summer = { type: ContractKind.summerFutures, contractNumber: 'N' } as OrderContract
  vi.mocked(getSummerorderTodo).mockResolvedValue(reply(waiting))
  vi.mocked(getSystemDate).mockResolvedValue(reply({ newDate: '2026-12-24 08:00:00' }))
  vi.mocked(checkTradeTime).mockResolvedValue(reply(true))
  vi.mocked(getSummerOrderList)
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue(reply({ list: [summer] }))

  document.body.innerHTML = '<main></main>'
  const failed = vi.fn()
  const app = createApp(TodoList)
  app.config.errorHandler = failed
  await (app.mount('main') as unknown as { query: () => Promise<void> }).query()
  const before = topPage()
  const goPricing = () => document.querySelector<HTMLElement>('li button')!.click()
  goPricing()
  await vi.waitFor(() => expect(failed).toHaveBeenCalledOnce())
  expect(topPage()).toBe(before)

  goPricing()
  await vi.waitFor(() => expect(topPage()?.route).toBe('/pages-settlement/settle-3/offer/apply-for-summer-futures'))
  app.unmount()
})
