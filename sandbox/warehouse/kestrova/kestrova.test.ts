// @vitest-environment node
// Tests price protections from the inquiry to the settlement, through the same requests as the app.
import { beforeAll, expect, test } from 'vitest'
import { add } from '@/utils/decimal'
import { getAccount } from '../../account'
import { getUser } from '../../core'
import { runPendingSteps, callGateway, post, signIn, signAtAddress, useInstantTimers, useFixedClock } from '../../testClient'
import type { TestUser } from '../../testClient'
import { findBrokenRules } from '../invariants'
import { getWarehouse } from '../index'
import { reserveReceipts, listReservedReceipts, releaseReceipts, sumKilograms } from '../store'

useFixedClock()
useInstantTimers()

/**
 * All tests share this farmer and the same records, so each starts from what the one before left
 * behind. Their order matters: the first expects an exact total of sold grain.
 */
let farmer: TestUser
beforeAll(async () => {
  farmer = await signIn('19900005208')
})

/**
 * Hands back only the data and drops the code and message. Checks of a refusal therefore call post
 * directly.
 */
const request = async (path: string, body: object = {}) => (await post(`order-center/api/${path}`, body, farmer)).data
const fetchHome = async () => {
  const response = await callGateway('order-center/admin/kestrovaTradeContract/kestrovaFirst', {
    headers: { 'x-access-token': farmer.token! },
  })
  return (await response.json()).data
}
/**
 * These words are put into the request paths of the letter lists, so they must match the
 * endpoints.
 */
const kinds = ['price', 'quantity', 'difference', 'settlement']

/**
 * Signs the unsigned letters of one operation, one after another, and returns how many there were.
 * The letters carry the operation's number in subscribeNo even for a lock or a settlement, so
 * callers pass lockNo or settlementNo as well.
 */
async function signAll(number: string): Promise<number> {
  let count = 0
  for (const kind of kinds) {
    for (const letter of await request(`kestrova/${kind}ConfirmationLetterList`)) {
      if (letter.subscribeNo !== number) continue
      // A letter without a signUrl gets its address from a separate request first.
      await signAtAddress(letter.signUrl || (await request(`kestrova/customerSign/${letter.id}`)))
      count += 1
    }
  }
  return count
}

/** Creates an inquiry and repeats the request until the quote is ready. */
async function requestQuote(tradeContract: { tradeNo: string }, subscribePrice: number, subscribeQuantity = 50, lockId?: string) {
  // The option search and the inquiry share these fields, so the inquiry asks for the same
  // quantity that the option was found for.
  const query = { tradeContractNo: tradeContract.tradeNo, subscribeMode: 1, subscribeVariety: 1, subscribeQuantity }
  const [option] = await request('kestrova/getContract', query)
  const { subscribeNo } = await request('kestrova/inquiry', {
    ...query,
    subscribePrice,
    contract: option.underlyingCode,
    contractExpireDate: option.endDate.slice(0, 10),
  })
  // Status 1 means that the quote isn't ready. Any other status ends the loop, including a
  // failure, so callers that need a usable quote must not assume one.
  let quote
  do quote = await request('kestrova/getInquiryResult', { subscribeNo, lockId })
  while (quote.status === 1)
  return quote
}
/**
 * The names shift here: the quote's own subscribeNo is sent as inquiryNo, while subscribeNo names
 * the protection being renewed. Type 1 buys a new protection and type 2 renews one.
 */
const createAcceptance = (quote: Record<string, unknown>, type: number, subscribeNo = '') => ({
  agreedPrice: quote.agreedPrice,
  totalMargin: quote.marginTotalAmount,
  inquiryNo: quote.subscribeNo,
  inquiryId: quote.id,
  type,
  subscribeNo,
})

test('a protection is bought, locked, renewed and settled, and no step works twice', async () => {
  // Read before anything is bought, because the amounts at the end are compared with these.
  const before = await fetchHome()
  const tradeContract = before.kestrovaTradeContractDTOList[0]
  const availableBefore = tradeContract.kestrovaCommonDTO.remanderAmount
  expect((await requestQuote(tradeContract, 4000)).status).toBe(5)

  const quote = await requestQuote(tradeContract, 2300)
  const subscription = await request('kestrovaSubscribe/createSubscribe', createAcceptance(quote, 1))
  expect(subscription).toMatchObject({ statusValue: '申购中', agreedPrice: quote.agreedPrice, subscribeQuantity: 50 })
  // The same quote is accepted again on purpose: a quote is used up by its first acceptance.
  const secondAttempt = await post('order-center/api/kestrovaSubscribe/createSubscribe', createAcceptance(quote, 1), farmer)
  expect(secondAttempt.message).toContain('报价已失效')
  const warehouse = getWarehouse(getUser(farmer.phone))
  // The grain is reserved on acceptance, before any letter is signed: 50 t are 50,000 kg under the
  // first number.
  expect(sumKilograms(listReservedReceipts(warehouse, subscription.firstNo))).toBe(50_000)

  // The same order is refused here and accepted in kind later. The subscription must first get
  // through its pending steps and have both letters signed.
  const order = { lockType: 1, subscribeNo: subscription.subscribeNo, pointPrice: '2250' }
  expect((await post('order-center/api/kestrovaPriceLock/createPriceLock', order, farmer)).code).toBe('10001')
  await runPendingSteps(farmer.phone)
  expect(await signAll(subscription.subscribeNo)).toBe(2)

  // If the market doesn't reach the price, the lock fails and the protection stays in force.
  await request('kestrovaPriceLock/createPriceLock', { ...order, pointPrice: '1500' })
  // The order at 1500 has to fail before the next one is placed, since an order is refused while
  // another is under way, as the check after the renewal shows.
  await runPendingSteps(farmer.phone)
  const renewal = await request('kestrovaPriceLock/createPriceLock', { ...order, lockType: 2 })
  expect((await post('order-center/api/kestrovaPriceLock/createPriceLock', order, farmer)).code).toBe('10001')
  await runPendingSteps(farmer.phone)
  expect(await signAll(renewal.lockNo)).toBe(1)

  // The lockId ties the new quote to the finished lock, so that what the lock earned can be used
  // for the renewal.
  const { lockId } = await request('kestrovaSubscribe/querySubscribeDetailInfo', { subscribeNo: subscription.subscribeNo })
  const second = await requestQuote(tradeContract, 2300, 50, lockId)
  // A lock that lost money offers nothing instead of a negative amount: -500 would give 0.
  expect(second.availableSpreads).toBe(Math.max(0, renewal.spreadsAll))
  const renewed = await request('kestrovaSubscribe/createSubscribe', createAcceptance(second, 2, subscription.subscribeNo))
  expect(renewed).toMatchObject({ isXqsg: 1, firstNo: subscription.firstNo })
  await runPendingSteps(farmer.phone)
  await signAll(renewed.subscribeNo)

  // The spread keeps lockType 1, but the number must be replaced, as the renewed subscription has
  // its own.
  const locked = await request('kestrovaPriceLock/createPriceLock', { ...order, subscribeNo: renewed.subscribeNo, pointPrice: '2240' })
  await runPendingSteps(farmer.phone)
  await signAll(locked.lockNo)
  // The estimate is taken before the settlement, at the same price of 2200, so both must arrive at
  // the same average.
  const estimate = await request('kestrovaSubscribe/querySubscribeExerciseInfo', { subscribeNo: renewed.subscribeNo, pointPrice: 2200 })
  const settlement = await request('kestrovaPriceLock/createSettle', { lockNo: locked.lockNo, pointPrice: 2200 })
  expect(settlement.settleAveragePrice).toBe(estimate.estimatedSettlementPrice)
  expect((await post('order-center/api/kestrovaPriceLock/createSettle', { lockNo: locked.lockNo, pointPrice: 2200 }, farmer)).code).toBe(
    '10001',
  )
  await runPendingSteps(farmer.phone)
  await signAll(settlement.settlementNo)

  // Two subscriptions were made, yet the available amount falls by 50 and not 100, because the
  // renewal belongs to the same chain under one first number.
  const after = (await fetchHome()).kestrovaTradeContractDTOList[0].kestrovaCommonDTO
  expect(after).toMatchObject({ remanderAmount: availableBefore - 50, settleAmount: tradeContract.kestrovaCommonDTO.settleAmount + 50 })
  // The grain belongs to the company now, and the former owner sees this in the list of events.
  expect(listReservedReceipts(warehouse, subscription.firstNo)).toEqual([])
  expect(sumKilograms(warehouse.receipts.filter(({ ownerId }) => ownerId === '12'))).toBe(50_000)
  // An event keeps the owner from before the sale, whereas the receipt itself already names the
  // new one.
  const settlementEvents = warehouse.receipts.flatMap(({ history }) => history).filter(({ kind }) => kind === 'settled')
  expect([sumKilograms(settlementEvents), settlementEvents[0].ownerId]).toEqual([
    50_000,
    getAccount(getUser(farmer.phone)).person.idCardNum,
  ])
  expect(findBrokenRules(warehouse)).toEqual([])
})

test('refuses to exercise pledged grain, and to protect more than the available grain', async () => {
  const [{ tradeNo, kestrovaCommonDTO }] = (await fetchHome()).kestrovaTradeContractDTOList
  const available = kestrovaCommonDTO.remanderAmount
  // Each attempt asks for its own quote, since one can be accepted only once. The refusal is
  // expected from the acceptance, not from the inquiry.
  const buy = async (tonnes: number) =>
    post('order-center/api/kestrovaSubscribe/createSubscribe', createAcceptance(await requestQuote({ tradeNo }, 2300, tonnes), 1), farmer)
  expect((await buy(available + 10)).message).toContain(`最多可申购${available}吨`)
  const { data: subscription } = await buy(available)
  await runPendingSteps(farmer.phone)
  await signAll(subscription.subscribeNo)
  const warehouse = getWarehouse(getUser(farmer.phone))
  const grain = listReservedReceipts(warehouse, subscription.firstNo)
  // Only the last receipt is pledged: one pledged receipt is enough to stop the sale of all the
  // protected grain. A pledge may stand beside a subscription.
  reserveReceipts(grain.slice(-1), 'pledge', 'JK1')
  const exercise = () =>
    post(
      'order-center/api/kestrovaPriceLock/createPriceLock',
      { lockType: 3, subscribeNo: subscription.subscribeNo, pointPrice: 2200, futuresPointPrice: 2250 },
      farmer,
    )
  expect((await exercise()).message).toContain('已质押，解押后才能办理')
  releaseReceipts(grain, 'JK1')
  // The pending steps aren't run after this, so the sale is still under way and the grain is
  // reserved for transfer. That is why the next pledge is refused.
  expect((await exercise()).code).toBe('10000')
  expect(reserveReceipts(grain, 'pledge', 'JK2')).toContain('货权转移')
})

test('the home page counts unsigned letters, and unpaid margin is paid', async () => {
  // Despite its name, signedCount is compared with the letters still to be signed, over all four
  // lists.
  const { signedCount, marginMount } = await fetchHome()
  const lists = await Promise.all(kinds.map((kind) => request(`kestrova/${kind}ConfirmationLetterList`)))
  expect(lists.flat()).toHaveLength(signedCount)
  const unpaid: { marginCredit: number }[] = await request('kestrovaSubscribe/selectCreditPage')
  expect(add(...unpaid.map(({ marginCredit }) => marginCredit))).toBe(marginMount)
  // Without this check the test could pass for a farmer who owes no margin, and the payment below
  // would prove nothing.
  expect(marginMount).toBeGreaterThan(0)
  await runPendingSteps(farmer.phone)
  expect((await fetchHome()).marginMount).toBe(0)
})
