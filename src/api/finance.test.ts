/*
 * Calls the API functions with a stubbed fetch and checks the end of the URL or the JSON body that
 * reaches it. The last test checks the returned text instead.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { oauthToken } from './common/financeToken'
import * as api from './finance'
import { dopraForward } from './dopra'
import { warehouseReceiptQueryById } from './grainBank'

const fetch = vi.fn<(url: string, init: RequestInit) => Promise<Response>>()

beforeEach(() => {
  setActivePinia(createPinia())
  // Builds a new Response per call, because a body can be read only once. Setting it here also
  // replaces the implementation that an earlier test left behind.
  fetch.mockImplementation(async () => new Response('{"code":200}'))
  vi.stubGlobal('fetch', fetch)
})

/**
 * Lacks `productRepayDay`, which the rows add: with 0, `applyDate` must directly follow `Num=6`;
 * with 15, `Day=15` comes between them.
 */
const term = { repaymentType: 'ONCE', capital: 500, periodMonthNum: 6, applyDate: '2026-03-01', interestRate: 4 }

it.each([
  ['an enterprise id followed by the token, not encoded', () => api.getFinanceIsOpened('71&token=abc'), 'isOpend?userId=71&token=abc'],
  ['a password that is already encoded', () => oauthToken('a+b', 'x%2By%3D'), 'token?username=a%2Bb&password=x%2By%3D'],
  ['no repayment day of 0', () => api.getInterest({ ...term, productRepayDay: 0 }), 'Num=6&applyDate=2026-03-01&interestRate=4'],
  ['the repayment day', () => api.getInterest({ ...term, productRepayDay: 15 }), 'Day=15&applyDate=2026-03-01&interestRate=4'],
  ['no credit id for all credits', () => api.getApplyRecords('7', 1, 10, 'N1', '', ''), 'List=&applyNo=N1&creditId='],
  ['several receipts', () => api.releaseReceipt(['1', '2'], '9'), 'appReleasePledge?fwrIds=1,2&loanId=9'],
])('sends %s', async (_case, call, address) => {
  await call()
  const [url] = fetch.mock.lastCall!
  expect(url.endsWith(address), url).toBe(true)
})

// An id beyond Number.MAX_SAFE_INTEGER (about 9.007e15) would lose digits as a number, so the
// 19-digit one must stay text while '42' becomes 42.
it.each([
  [() => api.getEffectiveShippingContractList(81), { consignorId: '81' }],
  [() => api.getEffectiveShippingContractList(), { consignorId: '' }],
  [() => warehouseReceiptQueryById('42'), { warehouseId: 42 }],
  [() => warehouseReceiptQueryById('1700000000000000007'), { warehouseId: '1700000000000000007' }],
  [() => dopraForward(4, { appointCode: 'Y1' }), { url: 4, data: '{"appointCode":"Y1"}' }],
])('sends the body the backend expects (%#)', async (call, body) => {
  await call()
  expect(JSON.parse(fetch.mock.lastCall![1].body as string)).toEqual(body)
})

it("doesn't return a refusal as the agreement's text", async () => {
  fetch.mockImplementation(async () => new Response('<p>协议</p>'))
  expect(await api.getAgreementCredit('a/b.html')).toBe('<p>协议</p>')
  // This Response also has HTTP status 200, the default, so only its body distinguishes the
  // refusal from an agreement.
  fetch.mockImplementation(async () => new Response('{"code":500,"message":"文件不存在"}'))
  expect(await api.getAgreementCredit('a/b.html')).toBe('')
})
