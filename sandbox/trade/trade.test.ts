// @vitest-environment node
// A load's way through the year, over the same calls as the app's.
import { expect, test } from 'vitest'
import type { Pricing } from '@/api/futures'
import type { SettlementSheet, WeighedLoad } from '@/api/settlement'
import type { OrderContract } from '@/api/summerOrder'
import { findStoredDocument } from '../pages/documents'
import { parentCode } from '../regions'
import { runPendingSteps, post, signIn, signAtAddress, useFixedClock } from '../testClient'
import { findContradictions } from './contradictions'

useFixedClock()

const order = 'order-center/api/order'
const sale = 'order-center/api/grain/personalSale'

test('a load chooses futures, is priced, confirmed and signed, and has one amount wherever it is shown', async () => {
  const farmer = await signIn('19911110001')
  const ask = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const [{ grainResult }] = (await ask(`${sale}/iWannaSettlement`, { grainType: '玉米' })).storeLocation
  const codeList = grainResult[0].detail.slice(0, 1).map(({ code }: { code: string }) => code)
  const before = await ask(`${sale}/getSettlementCount`)

  const [target] = await ask('order-center/api/basisDiffConfig/queryBasisDiff', { warehouseName: '双城库', variety: '玉米' })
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

  await signAtAddress(await ask(`${order}/futures/esgin/${id}`))
  await runPendingSteps(farmer.phone)
  expect(await ask(`${order}/futures/getContract/${id}`)).toMatchObject({ status: 8, contractNumber })

  const [{ pricingNumber }] = await ask(`${order}/pricing/applyFuturesPricing`, {
    associatedContractNumber: contractNumber,
    codeList,
    pricingPrice: '2300',
  })
  const settle = () => post('order-center/api/orderBilling/confirmSettlement', { codeList }, farmer)
  expect((await settle()).code).toBe('10001')
  await runPendingSteps(farmer.phone)

  const [pricing] = await ask(`${order}/pricing/getPriceDetailByContractNo`, { pricingNumber, contractNumber })
  const sheet = await ask(`${sale}/getSaleGrainDetail/${codeList[0]}`)
  expect(sheet.settlementPriceFinal).toBe((2300 + target.basisDiff) / 1000)
  expect(pricing).toMatchObject({ signProgress: 4, settlementAmount: sheet.settlementAmount })

  const { data: ossId } = await settle()
  expect((await settle()).code).toBe('10001')
  await signAtAddress(await ask('order-center/api/orderBilling/confirmSign', { ossId }))
  expect((await post('order-center/api/orderBilling/confirmSign', { ossId }, farmer)).message).toContain('已签署')
  await runPendingSteps(farmer.phone)
  const row = await ask(`${sale}/allSettlementReceipt`, { settlementMethod: 3, settlementStatus: 3 })
  expect(row).toContainEqual(await ask(`${sale}/getSaleGrainDetail/${codeList[0]}`))
})

test('whatever waits for a signature can be signed, and then only what needs a choice before waits', async () => {
  const farmer = await signIn('19911110002')
  const todo = async () => (await post('order-center/api/summerorder/todo', {}, farmer)).data
  const kinds = new Set<number>()
  for (let waiting = await todo(); waiting.toDoNum > 1; waiting = await todo()) {
    kinds.add(waiting.type)
    const key = waiting.settlementSignWorkFlowId ?? waiting.ossId ?? waiting.advanceNo ?? waiting.id
    const { data: address } = await post('order-center/api/orderBilling/confirmSign', { ossId: key }, farmer)
    await signAtAddress(address)
    expect((await todo()).toDoNum).toBe(waiting.toDoNum - 1)
  }
  expect([...kinds].sort((one, other) => one - other)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13])
  const { id: ossId, type } = await todo()
  const { message } = await post('order-center/api/orderBilling/confirmSign', { ossId }, farmer)
  expect([type, message]).toEqual([7, '请先选择合约及基准价'])
})

test('whatever has to be priced soon can be priced where its to-do leads, and then the next one comes', async () => {
  const farmer = await signIn('19911110004')
  const ask = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const todo = () => ask('order-center/api/summerorder/todo')
  const kinds = new Set<number>()
  const free = new Set<number>()
  const pricingPrice = '2300'
  for (let waiting = await todo(); waiting.pricingType; waiting = await todo()) {
    const { pricingId, pricingType, contractNumber, pricingWeight, remainPricingTime } = waiting
    kinds.add(pricingType)
    if (!pricingId) {
      // Grain that came without an add-on: all of it is priced at once.
      const pricing = { associatedContractNumber: contractNumber, pricingPrice }
      const cars = await ask(`${order}/futures/getCarDetailByPriceNumber`, { associatedContractNumber: contractNumber, statusList: [2] })
      const codeList = cars.flatMap((car: WeighedLoad) => (car.trovellApplicationNumber ? [] : car.entryRegistrationNumber))
      const { type } = (await ask('order-center/api/summerorder/querySummerOrderList')).list.find(
        (row: OrderContract) => row.contractNumber === contractNumber,
      )
      const placed = type === 9 ? { summerFutureReq: [{ ...pricing, pricingQuantity: pricingWeight }] } : { ...pricing, codeList }
      expect(await post(`${order}/pricing/applyFuturesPricing`, placed, farmer)).toMatchObject({ code: '10000' })
      free.add(type)
      continue
    }
    const { contractNumber: associatedDeliveryNumber, deadline, quantity } = await ask(`${order}/futures/detail/${pricingId}`)
    expect(remainPricingTime).toBe(deadline)
    const cars = await ask(`${order}/futures/queryVehicle`, { contractNumber: associatedDeliveryNumber })
    const codeList = cars.map((car: { entryRegistrationNumber: string }) => car.entryRegistrationNumber)
    const asked =
      pricingType === 3 &&
      (await ask('order-center/api/orderBilling/queryStandardQuotedPrice', { warehouseName: '双城库', grainCategoryName: '玉米' }))
    const { code, message } =
      pricingType === 3
        ? await post('order-center/api/orderBilling/secondaryBargainingLockPrice', { contractNumber }, farmer)
        : pricingType === 5
          ? await post(
              `${order}/pricing/applyFuturesPricing`,
              {
                summerFutureReq: [
                  { associatedContractNumber: contractNumber, associatedDeliveryNumber, pricingPrice, pricingQuantity: quantity },
                ],
              },
              farmer,
            )
          : await post(
              `${order}/pricing/applyFuturesPricing`,
              { associatedContractNumber: contractNumber, associatedDeliveryNumber, pricingPrice, codeList },
              farmer,
            )
    expect([code, message]).toEqual(['10000', '成功'])
    // Each load gets the price that the question named.
    const sheets: SettlementSheet[] = asked ? await ask(`${order}/pricing/getSettlementListByContractNo`, { contractNumber }) : []
    for (const { settlementPriceSecond } of sheets) expect(asked.lockPriceMsg).toContain(`的${settlementPriceSecond}元/公斤`)
    expect((await todo()).pricingId).not.toBe(pricingId)
  }
  expect([...kinds].sort()).toEqual([1, 2, 3, 4, 5])
  expect([...free].sort()).toEqual([5, 9])
})

test('a paper says what it is about, stays as it was signed, and moves on what it changes', async () => {
  const farmer = await signIn('19911110003')
  const ask = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const signOnce = async (ossId: string) => {
    await signAtAddress(await ask('order-center/api/orderBilling/confirmSign', { ossId }))
    await runPendingSteps(farmer.phone)
  }
  const textOf = (fileId: string) => findStoredDocument(fileId)!.paragraphs.join('')
  const rows = async (): Promise<OrderContract[]> => (await ask('order-center/api/summerorder/querySummerOrderList')).list

  const late = (await rows()).find(({ basisDelayApplyDTO }) => basisDelayApplyDTO?.status === 4)!
  const { id, contractOssId = '' } = late.basisDelayApplyDTO!
  await signOnce(id)
  const { deliveryDeadline = '', basisDelayApplyDTO } = (await rows()).find((row) => row.id === late.id)!
  expect(deliveryDeadline > late.deliveryDeadline!).toBe(true)
  // Another delay may be asked for.
  expect(basisDelayApplyDTO).toBeUndefined()
  expect(textOf(contractOssId)).toContain(`由${late.deliveryDeadline!.slice(0, 10)}变更为${deliveryDeadline.slice(0, 10)}`)
  expect(await ask(`order-center/api/basisDelayApply/getBasisDelayApply/${late.contractNumber}`)).toMatchObject([{ contractOssId }])

  const second = (await rows()).find(({ type, showStatus, chooseContract }) => type === 7 && showStatus === 1 && chooseContract)!
  const [bought] = second.summerOrderIncreasesApiDTOList!
  const { canUseScore } = await ask(`${order}/score/judgeOrderScoreConfirm`, { id: second.id, type: 1 })
  await ask(`${order}/score/confirmOrderScore/${bought.id}`)
  const { ossId } = await ask(`${order}/futures/viewContractPdf/${second.id}`)
  expect(textOf(ossId)).toContain(`${canUseScore.toFixed(2)}元由定价成本补贴支付`)
  await signOnce(second.id)
  const { contractNumber } = second
  await ask(`${order}/pricing/applyFuturesPricing`, {
    associatedContractNumber: contractNumber,
    associatedDeliveryNumber: bought.contractNumber,
    pricingPrice: '2400',
  })
  await runPendingSteps(farmer.phone)

  const sheets: SettlementSheet[] = await ask(`${order}/pricing/getSettlementListByContractNo`, { contractNumber })
  const gain = 2400 - bought.basePrice - bought.deliveryPrice!
  expect(sheets[0].trovellSettlementPrice).toBeCloseTo(gain, 1)
  expect(sheets.reduce((sum, { orderScoreDeduction = 0 }) => sum + orderScoreDeduction, 0)).toBeCloseTo(canUseScore, 1)
  const fileId = await ask('order-center/api/orderBilling/confirmSettlement', {
    codeList: sheets.map((sheet) => sheet.entryRegistrationNumber),
  })
  for (const { licensePlateNumber, pureWeight, remainingPayableAmount } of sheets) {
    for (const fact of [licensePlateNumber, `纯重${pureWeight}吨`, `应付${remainingPayableAmount!.toFixed(2)}元`])
      expect(textOf(fileId)).toContain(fact)
  }
  await signOnce(fileId)
  expect((await rows()).find((row) => row.id === second.id)).toMatchObject({ status: 10 })
})

test('what was cancelled on another phone is told as cancelled, and a paper names the address as it was chosen', async () => {
  const farmer = await signIn('19911110008')
  const ask = (path: string, body: object = {}) => post(`order-center/api/${path}`, body, farmer)
  const { list } = (await ask('summerorder/querySummerOrderList')).data as { list: OrderContract[] }
  const { id, orderId } = list.find(({ type, showStatus }) => type === 1 && showStatus === 1)!
  const address = {
    supplierAddressProvinceId: parentCode('231200'),
    supplierAddressCityId: '231200',
    supplierAddressDistrictId: '231202',
    supplierAddressDetail: '永安村4号',
  }
  const { data: fileId } = await ask('orderUser/confirmContract', { id: orderId, ...address })
  expect(findStoredDocument(fileId)!.paragraphs.join()).toMatch(/联络地址：黑龙江省.+北林区永安村4号/)
  expect((await ask('orderUser/refuseOrCancel', { id })).code).toBe('10000')
  for (const path of ['orderUser/signContract', 'orderUser/confirmContract', `order/progress/${orderId}`])
    expect((await ask(path, { id })).message).toContain('已取消')
  expect((await ask('orderBilling/confirmSign', { ossId: id })).message).toContain('已取消')
})

test('a load that several pricings have priced is paid for once, and each of them names its protection', async () => {
  const farmer = await signIn('19911110009')
  const ask = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const { list } = (await ask('order-center/api/summerorder/querySummerOrderList')) as { list: OrderContract[] }
  const { contractNumber, summerOrderIncreasesApiDTOList: covers = [] } = list.find(
    ({ type, showStatus }) => type === 9 && showStatus !== 1,
  )!
  const { contractNumber: associatedDeliveryNumber, quantity } = covers.find(({ status }) => Number(status) === 3)!
  const placed = { associatedContractNumber: contractNumber, associatedDeliveryNumber, pricingPrice: '2400', pricingQuantity: quantity }
  const [{ pricingNumber }] = await ask(`${order}/pricing/applyFuturesPricing`, { summerFutureReq: [placed] })
  await runPendingSteps(farmer.phone)

  const pricings: Pricing[] = await ask(`${order}/pricing/getPriceListByStatus`, { contractNumber })
  expect(pricings.length).toBeGreaterThan(1)
  expect(pricings.find((one) => one.pricingNumber === pricingNumber)?.trovellList).toMatchObject([
    { contractNumber: associatedDeliveryNumber },
  ])
  expect(await findContradictions(ask)).toEqual([])
})
