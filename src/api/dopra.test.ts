/*
 * Feeds getOutboundDrivers a stubbed fetch response to check how the JSON text nested in `data` is
 * parsed.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { getOutboundDrivers } from './dopraOutbound'

it('removes the null fields of the warehouse platform’s responses', async () => {
  setActivePinia(createPinia())
  const data = JSON.stringify([{ carNumber: '黑A12345', status: 3, inHouseStatus: null, predictStartDate: null }])
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify({ code: '10000', data })))
  const reply = await getOutboundDrivers({ warehouseOrderConsigneeId: '1', commandId: '', inHouseStatus: '' })
  // toStrictEqual also fails on keys that are present but undefined, so the null fields must be
  // gone entirely.
  expect(reply.data).toStrictEqual([{ carNumber: '黑A12345', status: 3 }])
})
