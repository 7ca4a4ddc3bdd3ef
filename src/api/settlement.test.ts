/*
 * Runs API functions against a stubbed `fetch` and compares the request each one sends with an
 * expected URL ending and JSON body. Each table row supplies a call and both expectations; the
 * replies themselves aren't checked.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { applyFuturesPricing } from './futures'
import { preSettleEsginCheck, querySettleInfo, sendSettleInfo } from './settlement'
import { getSummerOrderList, querySignQuantityLimit } from './summerOrder'

/**
 * Builds a new `Response` per call, because a response body can be read only once.
 */
const fetch = vi.fn<(url: string, init: RequestInit) => Promise<Response>>(async () => new Response('{"code":"10000"}'))

beforeEach(() => {
  setActivePinia(createPinia())
  vi.stubGlobal('fetch', fetch)
})

it.each([
  ['several ids in one path value', () => preSettleEsginCheck(['A/1', 'B2', 'C3']), '/preSettleEsginCheck/A%2F1,B2,C3', {}],
  ['an id that would change the query', () => querySettleInfo('7/1&x'), '/querySettleInfo?id=7%2F1%26x', undefined],
  ['no id', () => querySettleInfo(), '/querySettleInfo?id=', undefined],
  ['an empty list without loads', () => sendSettleInfo(), '/sendSettleInfo', []],
  [
    'manual pricing by default',
    () => applyFuturesPricing({ pricingPrice: 2300 }),
    '/applyFuturesPricing',
    { pricingMethod: 1, pricingPrice: 2300 },
  ],
  ["the caller's pricing method", () => applyFuturesPricing({ pricingMethod: '2' }), '/applyFuturesPricing', { pricingMethod: '2' }],
  ['a first purchase', () => querySignQuantityLimit('N1', false), '/queryQuantity', { contractNumber: 'N1', renewal: false }],
  ['all contracts at once', () => getSummerOrderList(), '/querySummerOrderList', { page: { pageNo: 1, pageSize: 999 } }],
])('sends %s', async (_case, call, address, body) => {
  await call()
  const [url, init] = fetch.mock.lastCall!
  // Comparing only the ending leaves out the host and leading path, but covers the encoding: `A/1`
  // must arrive as `A%2F1`, while the commas between ids stay.
  expect(url.endsWith(address), url).toBe(true)
  // Without a body, `&&` yields `undefined` and skips parsing, so rows expecting `undefined`
  // require that none was sent.
  expect(init.body && JSON.parse(init.body as string)).toEqual(body)
})
