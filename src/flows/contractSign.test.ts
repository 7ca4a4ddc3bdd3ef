/*
 * Runs signTodo and signFuturesSecond with mocked backend calls, then checks which page is open
 * and with which query, what the subsidy callback gets, or which message is shown. In the shared
 * list, signed contracts and add-ons come before the pending ones, so a search that just takes the
 * first entry of a kind fails. The mocked file requests put the requested id into the file's id,
 * so an expected value shows both the record and the request that were used. Single tests replace
 * one default reply with a Once mock.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import * as futures from '@/api/futures'
import * as optionQuote from '@/api/optionQuote'
import * as settlement from '@/api/settlement'
import * as summerOrder from '@/api/summerOrder'
import type { OrderContract } from '@/api/summerOrder'
import { reLaunch, topPage } from '@/navigation'
import { signFuturesSecond, signTodo } from './contractSign'

vi.mock('@/api/futures')
vi.mock('@/api/optionQuote')
vi.mock('@/api/settlement')
vi.mock('@/api/summerOrder')

/**
 * Code 10000 stands for success. The tests pass 10001 for a request that failed.
 */
const reply = <T>(data: T, code = '10000', message = '') => ({ code, message, data })
const START_PAGE = '/pages-message/index'
const getOpenPage = () => ({ route: topPage()!.route, query: topPage()!.query })
const toastText = () => document.querySelector('.toast')?.textContent

/**
 * Status 1 marks an add-on that waits for the signature, and 3 one to skip. The extendId differs
 * from the id, so a test can tell which of them was used.
 */
const addOn = (id: string, status: number) => ({ id, status, firstPurchaseFlag: 0, extendId: `${id}-own` })
/**
 * The name 5 gives the ids c5 and o5 and the number N5. With showStatus 1 the seller must sign.
 */
const contract = (type: number, name: string, showStatus: number, addOns: object[]) => ({
  type,
  showStatus,
  id: `c${name}`,
  orderId: `o${name}`,
  contractNumber: `N${name}`,
  summerOrderIncreasesApiDTOList: addOns,
})
/**
 * The date change counts as pending because its own status is 4. The contract's showStatus is also
 * 4, but there it means that to-do 5 must pass over it and find c5.
 */
const delayed = { ...contract(5, 'delayed', 4, []), basisDelayApplyDTO: { id: 'd1', status: 4, contractOssId: 'stored' } }
/** For each kind of contract: first a signed contract, then one that needs a signature. */
const contracts = [1, 4, 5, 6, 7, 9].flatMap((type) => [
  ...(type === 5 ? [delayed] : []),
  contract(type, 'old', 4, [addOn('done', 3)]),
  contract(type, String(type), 1, type === 6 ? [] : [addOn('done', 3), addOn(`a${type}`, 1)]),
]) as unknown as OrderContract[]

beforeEach(() => {
  // Also drops the default implementations and unused Once replies, so the defaults are set again
  // below.
  vi.resetAllMocks()
  document.body.innerHTML = ''
  reLaunch(START_PAGE)
  vi.mocked(summerOrder.getSummerOrderList).mockResolvedValue(reply({ list: contracts }))
  vi.mocked(futures.viewContractPdf).mockImplementation(async (id) => reply({ ossId: `contract file ${id}` }))
  vi.mocked(optionQuote.getDeliveryContract).mockImplementation(async (id) => reply({ ossId: `add-on file ${id}` }))
  vi.mocked(settlement.getContractSignUrl).mockImplementation(async (number) => reply(`https://sign/${number}`))
  vi.mocked(settlement.getContractSignUrlBySignFlowId).mockImplementation(async (flow) => reply(`https://sign/${flow}`))
})

// To-dos 9 and 10 carry their own number or flow id and don't need the list. To-do 12 looks for
// contracts of type 9, hence o9.
it.each([
  [1, '/pages-summer-order/order-sign/sign/contract-confirm', { id: 'o1' }],
  [4, '/pages-autumn-order/sign/contract-info-confirm', { orderId: 'o4' }],
  [9, '/pages-autumn-order/sign/contract-sign-result', { url: 'https://sign/A1' }],
  [10, '/pages-settlement/esign-view', { url: 'https://sign/F1' }],
  [12, '/pages-summer-order/order-sign/sign/contract-confirm-futures', { id: 'o9' }],
])('to-do %i opens %s', async (type, route, query) => {
  await signTodo({ type, advanceNo: 'A1', settlementSignWorkFlowId: 'F1' })
  expect(getOpenPage()).toEqual({ route, query })
})

const TROVELL = '/pages-settlement/settle-3/transport/transport-sign-result'

// The type of a to-do is not the type of its contract: 2 searches type 1, 3 searches type 5, and
// 13 searches type 9. For 7 and 11, the add-on a7 has firstPurchaseFlag 0, so the renewal record
// a7-own is signed. To-do 6 finds no pending add-on and signs the contract c6 itself.
it.each([
  [2, 'add-on file a1', '/pages-summer-order/plumyr/sign-result?id=a1'],
  [3, 'add-on file a5', `${TROVELL}?id=a5&firstPurchaseFlag=0`],
  [5, 'contract file c5', '/pages-settlement/settle-3/sign-result?id=c5&orderNo=N5'],
  [6, 'contract file c6', '/pages-autumn-order/settle/sign-result?id=c6'],
  [7, 'add-on file a7-own', `${TROVELL}?id=a7-own&firstPurchaseFlag=0`],
  [8, 'stored', '/pages-settlement/settle-3/sign-result?delayApplyId=d1'],
  [11, 'add-on file a7-own', `${TROVELL}?id=a7-own&firstPurchaseFlag=0`],
  [13, 'add-on file a9', '/pages-summer-order/plumyr/sign-result?id=a9'],
])('to-do %i shows the %s with a sign button', async (type, id, redirect) => {
  await signTodo({ type, ossId: 'stored' })
  expect(getOpenPage()).toEqual({ route: '/pages-contract/index', query: { id, showAssignBtn: '1', redirect } })
})

// In the first case the list has a date change, but for the file "stored", so it must not be used
// for "new". In the second case the list can't be loaded.
it.each([reply({ list: contracts }), reply({}, '10001')])(
  'a changed delivery date without a contract in the list shows the to-do’s own file: %#',
  async (list) => {
    vi.mocked(summerOrder.getSummerOrderList).mockResolvedValueOnce(list)
    await signTodo({ type: 8, ossId: 'new' })
    const query = { id: 'new', showAssignBtn: '1', redirect: '/pages-autumn-order/autumn-order/index?' }
    expect(getOpenPage()).toEqual({ route: '/pages-contract/index', query })
  },
)

it('asks about the subsidy first if the page passes `askSubsidy`', async () => {
  const askSubsidy = vi.fn()
  await signTodo({ type: 7 }, { askSubsidy })
  const row = { ...addOn('a7', 1), id: 'a7-own' }
  expect(askSubsidy).toHaveBeenCalledWith({ type: 7, scoreParams: { id: 'a7-own', type: 5 }, row })

  // The pending add-on a6 must be passed over, because the question about this subsidy needs the
  // contract's id.
  const listed = contract(6, 'listed', 1, [addOn('a6', 1)])
  vi.mocked(summerOrder.getSummerOrderList).mockResolvedValueOnce(reply({ list: [listed] as unknown as OrderContract[] }))
  await signTodo({ type: 6 }, { askSubsidy })
  expect(askSubsidy).toHaveBeenLastCalledWith({ type: 6, scoreParams: { id: 'clisted', type: 2 }, row: listed })
  expect(getOpenPage().route).toBe(START_PAGE)
})

// With flag 1 the add-on is part of the contract's file, so the contract's id c7 is used with
// subsidy code 1. A renewal keeps its own id r7 and has code 5.
it.each([
  ['bought with its contract', 1, 'c7', 1],
  ['renewed', 0, 'r7', 5],
])('asks about the subsidy for a second pricing that was %s with the right id', (_, firstPurchaseFlag, id, type) => {
  const askSubsidy = vi.fn()
  signFuturesSecond({ id: 'r7', futuresContractId: 'c7', firstPurchaseFlag }, askSubsidy)
  expect(askSubsidy).toHaveBeenCalledWith({ type: 7, scoreParams: { id, type }, row: expect.objectContaining({ id }) })
})

it('opens the choice of the base price if a second pricing has none', async () => {
  // There is no add-on to sign, although showStatus is 1. Status 0 together with chooseContract
  // false then opens the choice instead of showing the text.
  const withoutBasePrice = {
    ...contract(7, 'new', 1, []),
    status: 0,
    chooseContract: false,
    grainAttribute: '玉米',
    vehicleDetails: 'RC1,RC2',
  }
  vi.mocked(summerOrder.getSummerOrderList).mockResolvedValueOnce(reply({ list: [withoutBasePrice] as unknown as OrderContract[] }))
  await signTodo({ type: 7 }, { nothingFoundText: '暂无待签署合同' })
  expect(getOpenPage().route).toBe('/pages-autumn-order/settle/apply-mode-1')
  // The query holds the params as JSON text, in which the vehicle codes have been split at the
  // comma.
  expect(JSON.parse(getOpenPage().query.params!)).toMatchObject({ id: 'cnew', codeList: ['RC1', 'RC2'] })
})

it('treats a contract without a type as a summer contract', async () => {
  const withoutType = { ...contract(1, 'bare', 1, []), type: undefined }
  vi.mocked(summerOrder.getSummerOrderList).mockResolvedValueOnce(reply({ list: [withoutType] as unknown as OrderContract[] }))
  await signTodo({ type: 1 })
  expect(getOpenPage().query).toEqual({ id: 'obare' })
})

it('shows why there is nothing to sign, and opens no page', async () => {
  // No contract belongs to type 99, so the search ends with the text that was passed in.
  await signTodo({ type: 99 }, { nothingFoundText: '暂无待签署合同' })
  expect(toastText()).toBe('暂无待签署合同')

  vi.mocked(futures.viewContractPdf).mockResolvedValueOnce(reply(null, '10001', '合同生成中，请稍后再试'))
  await signTodo({ type: 5 })
  expect(toastText()).toBe('合同生成中，请稍后再试')

  // `success: false` is a refusal, even if the reply has a success code and the URL of a signing page.
  vi.mocked(settlement.getContractSignUrl).mockResolvedValueOnce({ ...reply('https://sign/A1', '10000', '预付款已作废'), success: false })
  await signTodo({ type: 9, advanceNo: 'A1' })
  expect(toastText()).toBe('预付款已作废')

  // Without a file of its own, to-do 5 can't go on when the list is missing.
  vi.mocked(summerOrder.getSummerOrderList).mockResolvedValueOnce(reply({}, '10001'))
  await signTodo({ type: 5 })
  expect(toastText()).toBe('获取订单列表失败')
  expect(getOpenPage().route).toBe(START_PAGE)
})
