// @vitest-environment node
// A load's way through the year, over the same calls as the app's.
import { expect, test } from 'vitest'
import { advance, post, signIn, signOn, useSandbox } from '../testClient'

useSandbox()

const order = 'order-center/api/order'
const sale = 'order-center/api/grain/personalSale'

test('a load chooses futures, is priced, confirmed and signed, and has one amount wherever it is shown', async () => {
  const farmer = await signIn('19911110001')
  const ask = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const [{ grainResult }] = (await ask(`${sale}/iWannaSettlement`)).storeLocation
  const codeList = grainResult[0].detail.slice(0, 1).map(({ code }: { code: string }) => code)
  const before = await ask(`${sale}/getSettlementCount`)

  const [target] = await ask('order-center/api/basisDiffConfig/queryBasisDiff', { variety: '玉米' })
  const application = {
    codeList,
    warehouseName: '双城库',
    contractedQuantity: '60',
    contractCode: target.futuresTarget,
    contractPrice: target.basisDiff,
    deliveryDeadline: '2027-02-01',
    contractEffectEndDate: target.effectEndDate,
  }
  const { id, contractNumber } = await ask('order-center/api/orderBilling/settlementMethod/futures', application)
  expect((await post('order-center/api/orderBilling/settlementMethod/futures', application, farmer)).code).toBe('10001')
  const counts = await ask(`${sale}/getSettlementCount`)
  expect(counts.waitChoice.carNum).toBe(before.waitChoice.carNum - 1)
  expect(counts.waitPointPrice2.carNum).toBe(before.waitPointPrice2.carNum + 1)

  await signOn(await ask(`${order}/futures/esgin/${id}`))
  await advance(farmer.phone)
  expect(await ask(`${order}/futures/getContract/${id}`)).toMatchObject({ status: '8', contractNumber })

  const [{ pricingNumber }] = await ask(`${order}/pricing/applyFuturesPricing`, {
    associatedContractNumber: contractNumber,
    codeList,
    pricingPrice: '2300',
  })
  const settle = () => post('order-center/api/orderBilling/confirmSettlement', { codeList }, farmer)
  expect((await settle()).code).toBe('10001')
  await advance(farmer.phone)

  const [pricing] = await ask(`${order}/pricing/getPriceDetailByContractNo`, { pricingNumber, contractNumber })
  const sheet = await ask(`${sale}/getSaleGrainDetail/${codeList[0]}`)
  expect(sheet.settlementPriceFinal).toBe((2300 + target.basisDiff) / 1000)
  expect(pricing).toMatchObject({ signProgress: 4, settlementAmount: sheet.settlementAmount })

  const { data: ossId } = await settle()
  expect((await settle()).code).toBe('10001')
  await signOn(await ask('order-center/api/orderBilling/confirmSign', { ossId }))
  expect((await post('order-center/api/orderBilling/confirmSign', { ossId }, farmer)).message).toContain('已签署')
  await advance(farmer.phone)
  const row = await ask(`${sale}/allSettlementReceipt`, { settlementMethod: 3, settlementStatus: 3 })
  expect(row).toContainEqual(await ask(`${sale}/getSaleGrainDetail/${codeList[0]}`))
})

test('whatever waits for a signature can be signed, and then nothing waits', async () => {
  const farmer = await signIn('19911110002')
  const todo = async () => (await post('order-center/api/summerorder/todo', {}, farmer)).data
  const kinds = new Set<number>()
  for (let waiting = await todo(); waiting.toDoNum; waiting = await todo()) {
    kinds.add(waiting.type)
    const key = waiting.settlementSignWorkFlowId ?? waiting.ossId ?? waiting.advanceNo ?? waiting.id
    const { data: address } = await post('order-center/api/orderBilling/confirmSign', { ossId: key }, farmer)
    await signOn(address)
    expect((await todo()).toDoNum).toBe(waiting.toDoNum - 1)
  }
  expect([...kinds].sort((one, other) => one - other)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13])
})
