// @vitest-environment node
// A price protection from the question for its price to the money, as the app asks for it.
import { beforeAll, expect, test } from 'vitest'
import { accountOf } from '../../account'
import { getWorld } from '../../core'
import { runPendingSteps, callGateway, post, signIn, signAtAddress, useInstantTimers, useFixedClock } from '../../testClient'
import type { TestUser } from '../../testClient'
import { disorder } from '../check'
import { warehouseOf } from '../index'
import { claim, heldBy, release, weigh } from '../store'

useFixedClock()
useInstantTimers()

let farmer: TestUser
beforeAll(async () => {
  farmer = await signIn('19900005208')
})

const ask = async (path: string, body: object = {}) => (await post(`order-center/api/${path}`, body, farmer)).data
const home = async () => {
  const reply = await callGateway('order-center/admin/kestrovaTradeContract/kestrovaFirst', {
    headers: { 'x-access-token': farmer.token! },
  })
  return (await reply.json()).data
}
const kinds = ['price', 'quantity', 'difference', 'settlement']

async function signAll(number: string): Promise<number> {
  let count = 0
  for (const kind of kinds) {
    for (const letter of await ask(`kestrova/${kind}ConfirmationLetterList`)) {
      if (letter.subscribeNo !== number) continue
      await signAtAddress(letter.signUrl || (await ask(`kestrova/customerSign/${letter.id}`)))
      count += 1
    }
  }
  return count
}

/** Asks for a price until it stands. */
async function quoteFor(deal: { tradeNo: string }, subscribePrice: number, subscribeQuantity = 50, lockId?: string) {
  const query = { tradeContractNo: deal.tradeNo, subscribeMode: 1, subscribeVariety: 1, subscribeQuantity }
  const [option] = await ask('kestrova/getContract', query)
  const { subscribeNo } = await ask('kestrova/inquiry', {
    ...query,
    subscribePrice,
    contract: option.underlyingCode,
    contractExpireDate: option.endDate.slice(0, 10),
  })
  let quote
  do quote = await ask('kestrova/getInquiryResult', { subscribeNo, lockId })
  while (quote.status === 1)
  return quote
}
const acceptance = (quote: Record<string, unknown>, type: number, subscribeNo = '') => ({
  agreedPrice: quote.agreedPrice,
  totalMargin: quote.marginTotalAmount,
  inquiryNo: quote.subscribeNo,
  inquiryId: quote.id,
  type,
  subscribeNo,
})

test('a protection is bought, locked, renewed, exercised and settled, each once', async () => {
  const before = await home()
  const deal = before.kestrovaTradeContractDTOList[0]
  const left = deal.kestrovaCommonDTO.remanderAmount
  expect((await quoteFor(deal, 4000)).status).toBe(5)

  const quote = await quoteFor(deal, 2300)
  const bought = await ask('kestrovaSubscribe/createSubscribe', acceptance(quote, 1))
  expect(bought).toMatchObject({ statusValue: '申购中', agreedPrice: quote.agreedPrice, subscribeQuantity: 50 })
  const again = await post('order-center/api/kestrovaSubscribe/createSubscribe', acceptance(quote, 1), farmer)
  expect(again.message).toContain('报价已失效')
  const warehouse = warehouseOf(getWorld(farmer.phone))
  expect(weigh(heldBy(warehouse, bought.firstNo))).toBe(50_000)

  const order = { lockType: 1, subscribeNo: bought.subscribeNo, pointPrice: '2250' }
  expect((await post('order-center/api/kestrovaPriceLock/createPriceLock', order, farmer)).code).toBe('10001')
  await runPendingSteps(farmer.phone)
  expect(await signAll(bought.subscribeNo)).toBe(2)

  // A price that the market doesn't come to locks nothing, and the protection goes on.
  await ask('kestrovaPriceLock/createPriceLock', { ...order, pointPrice: '1500' })
  await runPendingSteps(farmer.phone)
  const renewal = await ask('kestrovaPriceLock/createPriceLock', { ...order, lockType: 2 })
  expect((await post('order-center/api/kestrovaPriceLock/createPriceLock', order, farmer)).code).toBe('10001')
  await runPendingSteps(farmer.phone)
  expect(await signAll(renewal.lockNo)).toBe(1)

  const { lockId } = await ask('kestrovaSubscribe/querySubscribeDetailInfo', { subscribeNo: bought.subscribeNo })
  const second = await quoteFor(deal, 2300, 50, lockId)
  expect(second.availableSpreads).toBe(Math.max(0, renewal.spreadsAll))
  const renewed = await ask('kestrovaSubscribe/createSubscribe', acceptance(second, 2, bought.subscribeNo))
  expect(renewed).toMatchObject({ isXqsg: 1, firstNo: bought.firstNo })
  await runPendingSteps(farmer.phone)
  await signAll(renewed.subscribeNo)

  const locked = await ask('kestrovaPriceLock/createPriceLock', { ...order, subscribeNo: renewed.subscribeNo, pointPrice: '2240' })
  await runPendingSteps(farmer.phone)
  await signAll(locked.lockNo)
  const estimate = await ask('kestrovaSubscribe/querySubscribeExerciseInfo', { subscribeNo: renewed.subscribeNo, pointPrice: 2200 })
  const settled = await ask('kestrovaPriceLock/createSettle', { lockNo: locked.lockNo, pointPrice: 2200 })
  expect(settled.settleAveragePrice).toBe(estimate.estimatedSettlementPrice)
  expect((await post('order-center/api/kestrovaPriceLock/createSettle', { lockNo: locked.lockNo, pointPrice: 2200 }, farmer)).code).toBe(
    '10001',
  )
  await runPendingSteps(farmer.phone)
  await signAll(settled.settlementNo)

  const after = (await home()).kestrovaTradeContractDTOList[0].kestrovaCommonDTO
  expect(after).toMatchObject({ remanderAmount: left - 50, settleAmount: deal.kestrovaCommonDTO.settleAmount + 50 })
  // The grain is the company's now, and its owner is told.
  expect(heldBy(warehouse, bought.firstNo)).toEqual([])
  expect(weigh(warehouse.receipts.filter(({ owner }) => owner === '12'))).toBe(50_000)
  const event = warehouse.receipts.flatMap(({ history }) => history).filter(({ kind }) => kind === 'settled')
  expect([weigh(event), event[0].owner]).toEqual([50_000, accountOf(getWorld(farmer.phone)).person.idCardNum])
  expect(disorder(warehouse)).toEqual([])
})

test('grain that is pledged can’t be exercised, and more than lies free in store can’t be protected', async () => {
  const [{ tradeNo, kestrovaCommonDTO }] = (await home()).kestrovaTradeContractDTOList
  const free = kestrovaCommonDTO.remanderAmount
  const buy = async (tonnes: number) =>
    post('order-center/api/kestrovaSubscribe/createSubscribe', acceptance(await quoteFor({ tradeNo }, 2300, tonnes), 1), farmer)
  expect((await buy(free + 10)).message).toContain(`最多可申购${free}吨`)
  const { data: bought } = await buy(free)
  await runPendingSteps(farmer.phone)
  await signAll(bought.subscribeNo)
  const warehouse = warehouseOf(getWorld(farmer.phone))
  const grain = heldBy(warehouse, bought.firstNo)
  claim(grain.slice(-1), 'pledge', 'JK1')
  const exercise = () =>
    post(
      'order-center/api/kestrovaPriceLock/createPriceLock',
      { lockType: 3, subscribeNo: bought.subscribeNo, pointPrice: 2200, futuresPointPrice: 2250 },
      farmer,
    )
  expect((await exercise()).message).toContain('已质押，解押后才能办理')
  release(grain, 'JK1')
  expect((await exercise()).code).toBe('10000')
  expect(claim(grain, 'pledge', 'JK2')).toContain('货权转移')
})

test('the letters that wait are counted, and margin that was due is paid', async () => {
  const { signedCount, marginMount } = await home()
  const lists = await Promise.all(kinds.map((kind) => ask(`kestrova/${kind}ConfirmationLetterList`)))
  expect(lists.flat()).toHaveLength(signedCount)
  const due: { marginCredit: number }[] = await ask('kestrovaSubscribe/selectCreditPage')
  expect(due.reduce((total, { marginCredit }) => total + marginCredit, 0)).toBe(marginMount)
  expect(marginMount).toBeGreaterThan(0)
  await runPendingSteps(farmer.phone)
  expect((await home()).marginMount).toBe(0)
})
