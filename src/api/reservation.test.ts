/*
 * Checks what the API functions put on the wire and what they hand back, without a network. A stub
 * replaces the global `fetch` before each test, so the real request code runs up to that call. One
 * table-driven test compares method, end of the URL and body of the request; the other swaps in
 * different replies and compares the returned rows.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { getPriceFromDopra, getSummerOrderListByRegion, getSystemDate, postWarehouseNearestApi } from './home'
import { delMsgById } from './notice'
import { getOrderInfo } from './saleBook'
import { delDetail, getPassed, getPassedBankGrain, getPassedGrain, queryOrderInfo } from './reservation'
import { confirmSettlementToDopra, getCheckWeight, getScrollList } from './sellInfo'

const fetch = vi.fn<(url: string, init: RequestInit) => Promise<Response>>()

beforeEach(() => {
  setActivePinia(createPinia())
  // A response body can be read only once, so the stub builds a new `Response` for each call.
  fetch.mockImplementation(async () => new Response('{"code":"10000","data":[]}'))
  vi.stubGlobal('fetch', fetch)
})

const place = { userId: 7, warehouseId: 9 }
const settlement = {
  code: 'A1',
  settlementNum: '1',
  settlementCode: 'S1',
  identityCardNo: '',
  grainCollectionTime: '2026',
  settlementType: '0',
} as const

// Each row holds the title, the call, the method with the end of the URL, and the expected body;
// `undefined` means that no body is sent.
it.each([
  ['a GET without a query', () => getSystemDate(), 'GET /gw/order-center/api/orderBilling/newDate', undefined],
  ['an empty object without a position', () => postWarehouseNearestApi(), 'POST /recentWarehouse', {}],
  ['region before variety', () => getSummerOrderListByRegion({ regionId: '2301', grainVariety: 5 }), 'POST /getWarehouse/2301/5', {}],
  ['an id that would change the query', () => delMsgById('7&x=1'), 'POST /delete?noticeId=7%26x%3D1', {}],
  ['no kind for ordinary grain', () => getPassed(place), 'GET /canUserGreenChannel/7/9', undefined],
  ['2 for grain of an order', () => getPassedGrain(place), 'GET /canUserGreenChannel/7/9/2', undefined],
  ['3 for grain of a cooperation agreement', () => getPassedBankGrain(place), 'GET /canUserGreenChannel/7/9/3', undefined],
  ['the trailing space of the path', () => queryOrderInfo(), 'POST /order/queryOrderInfo%20', {}],
  ['no trailing space for `getOrderInfo`', () => getOrderInfo(), 'POST /order/queryOrderInfo', {}],
  ['two slashes after the base URL', () => getScrollList(), 'POST /gw//order-center/api/financeManagePurchaseMain/saleScroll', {}],
  ['the closing of a booking as a GET', () => delDetail('81'), 'GET /saleBook/close/81', undefined],
  ['a plain array', () => confirmSettlementToDopra([settlement]), 'POST /confirmSettlementToDopra', [settlement]],
])('sends %s', async (_case, call, request, body) => {
  await call()
  const [url, init] = fetch.mock.lastCall!
  const [method, address] = request.split(' ')
  expect(init.method).toBe(method)
  // Comparing the end leaves the host open but still catches extra segments:
  // `/canUserGreenChannel/7/9` doesn't match a URL that ends in `/7/9/2`.
  expect(url.endsWith(address), url).toBe(true)
  // Without a body, `&&` yields `undefined` and `JSON.parse` is skipped.
  expect(init.body && JSON.parse(init.body as string)).toEqual(body)
})

it('returns only the rows, not the response', async () => {
  fetch.mockImplementation(async () => new Response('{"code":"10000","data":[{"grainPrice":2.3}]}'))
  expect(await getPriceFromDopra({ warehouseId: 101, grainCategoryId: 5 })).toEqual([{ grainPrice: 2.3 }])

  // Here the reply is a bare array, with no `code` or `data` around it.
  fetch.mockImplementation(async () => new Response('[{"weightJz":30120}]'))
  expect(await getCheckWeight({ code: 'A1' })).toEqual([{ weightJz: 30120 }])

  // `getCheckWeight` must also give an empty list for code 20001, which comes without `data`, and
  // unwrap the rows when they are inside `data`.
  for (const [body, rows] of [
    ['{"code":"20001","message":"没有这条记录"}', []],
    ['{"code":"10000","data":[{"weightJz":30120}]}', [{ weightJz: 30120 }]],
  ] as const) {
    fetch.mockImplementation(async () => new Response(body))
    expect(await getCheckWeight({ code: 'A1' })).toEqual(rows)
  }
})
