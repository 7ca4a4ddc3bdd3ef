/*
 * Mounts the to-do component with a mocked API and checks which text it shows for an add-on.
 */
import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { getSummerorderTodo } from '@/api/summerOrder'
import type { OrderContract } from '@/api/summerOrder'
import MostUrgentTodo from './MostUrgentTodo.vue'

vi.mock('@/api/summerOrder')

const contract = (type: number, status: number) => ({ type, summerOrderIncreasesApiDTOList: [{ id: 'A', status }] }) as OrderContract

// Both rows get the same reply, type 3 with two to-dos. Only the add-on status of the second
// contract differs, 3 or 1, so the text has to come from the contracts.
it.each([
  ['an add-on that waits for its price', [contract(1, 3), contract(5, 3)], '您有 [Plumyr合同] 待点价2去点价'],
  ['a protection that waits for its signature', [contract(1, 3), contract(5, 1)], '您有 [Trovell合同] 待签署2去签署'],
])('the same code can mean %s', async (_what, contracts, text) => {
  vi.mocked(getSummerorderTodo).mockResolvedValue({ code: '10000', message: '', data: { type: 3, toDoNum: 2 } })
  document.body.innerHTML = '<main></main>'
  const app = createApp(MostUrgentTodo, { contracts })
  await (app.mount('main') as unknown as { queryTodo: () => Promise<void> }).queryTodo()
  expect(document.body.textContent).toContain(text)
  app.unmount()
})
