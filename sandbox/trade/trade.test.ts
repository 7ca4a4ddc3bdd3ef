// @vitest-environment node
// Tests a seller's contracts, loads and pricings through the same requests as the app.
import { expect, test } from 'vitest'
import type { PricingOrder } from '@/api/futures'
import type { SettlementSheet, WeighedLoad } from '@/api/settlement'
import type { OrderContract } from '@/api/summerOrder'
import { findStoredDocument } from '../pages/documents'
import { getParentCode } from '../regions'
import { runPendingSteps, post, signIn, signAtAddress, useFixedClock } from '../testClient'
import { findContradictions } from './contradictions'

// This is called at module level, outside the tests, so that it applies to all of them.
useFixedClock()

const orderPath = 'order-center/api/order'
const personalSalePath = 'order-center/api/grain/personalSale'

// Follows one load through choice, signature, pricing, settlement and payment. Each step needs the
// state that the step before left behind, so the order of the requests can't change. Between them,
// runPendingSteps lets the simulated staff do their part.
test('a load is settled by a futures contract, from the choice to the payment, with the same amount in all responses', async () => {
  const farmer = await signIn('19911110001')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const [{ grainResult }] = (await fetchData(`${personalSalePath}/iWannaSettlement`, { grainType: '玉米' })).storeLocation
  // Takes a single load but keeps it in an array, because the requests expect a list of codes.
  // With one load, the amount of the pricing can later be compared directly with that of the
  // sheet.
  const codeList = grainResult[0].detail.slice(0, 1).map(({ code }: { code: string }) => code)
  const countsBefore = await fetchData(`${personalSalePath}/getSettlementCount`)

  const [target] = await fetchData('order-center/api/basisDiffConfig/queryBasisDiff', { warehouseName: '双城库', variety: '玉米' })
  const application = {
    codeList,
    warehouseName: '双城库',
    contractedQuantity: '60',
    contractCode: target.futuresTarget,
    contractPrice: target.basisDiff,
    deliveryDeadline: '2027-02-01',
    contractEffectEndDate: target.effectEndDate,
  }
  const { id, contractNumber } = await fetchData('order-center/api/orderBilling/settlementMethod/futures', application)
  // Sending the same application again must be refused with 10001, because the load already has
  // its settlement method.
  expect((await post('order-center/api/orderBilling/settlementMethod/futures', application, farmer)).code).toBe('10001')
  const counts = await fetchData(`${personalSalePath}/getSettlementCount`)
  // The load must leave one group and enter the other. Comparing with the earlier counts keeps the
  // test independent of how many loads the sample data contains.
  expect(counts.waitChoice.carNum).toBe(countsBefore.waitChoice.carNum - 1)
  expect(counts.waitPointPrice2.carNum).toBe(countsBefore.waitPointPrice2.carNum + 1)

  await signAtAddress(await fetchData(`${orderPath}/futures/esgin/${id}`))
  // Signing only schedules the review. The contract reaches status 8 after the pending steps have
  // run.
  await runPendingSteps(farmer.phone)
  expect(await fetchData(`${orderPath}/futures/getContract/${id}`)).toMatchObject({ status: 8, contractNumber })

  const [{ pricingNumber }] = await fetchData(`${orderPath}/pricing/applyFuturesPricing`, {
    associatedContractNumber: contractNumber,
    codeList,
    pricingPrice: '2300',
  })
  // This is called three times: before the pricing is executed, when the load can be settled, and
  // once more after it was confirmed. Only the second call may succeed.
  const settle = () => post('order-center/api/orderBilling/confirmSettlement', { codeList }, farmer)
  expect((await settle()).code).toBe('10001')
  await runPendingSteps(farmer.phone)

  const [pricing] = await fetchData(`${orderPath}/pricing/getPriceDetailByContractNo`, { pricingNumber, contractNumber })
  const sheet = await fetchData(`${personalSalePath}/getSaleGrainDetail/${codeList[0]}`)
  // The price and the basis are per tonne, while the sheet shows a price per kilogram. With a
  // basis of -100, for example, 2300 becomes 2200 and the sheet shows 2.2.
  expect(sheet.settlementPriceFinal).toBe((2300 + target.basisDiff) / 1000)
  expect(pricing).toMatchObject({ signProgress: 4, settlementAmount: sheet.remainingPayableAmount })

  const { data: ossId } = await settle()
  // The first confirmation moved the load to the state toSign, so it no longer awaits confirmation
  // and can't be settled twice.
  expect((await settle()).code).toBe('10001')
  await signAtAddress(await fetchData('order-center/api/orderBilling/confirmSign', { ossId }))
  // The signature moves the load on from toSign at once, before the payment, so a second attempt
  // is refused even though no pending step has run yet.
  expect((await post('order-center/api/orderBilling/confirmSign', { ossId }, farmer)).message).toContain('已签署')
  await runPendingSteps(farmer.phone)
  const row = await fetchData(`${personalSalePath}/allSettlementReceipt`, { settlementMethod: 3, settlementStatus: 3 })
  // The row in the list of paid loads must equal the detail sheet in all fields, not just in the
  // amount.
  expect(row).toContainEqual(await fetchData(`${personalSalePath}/getSaleGrainDetail/${codeList[0]}`))
})

test('a settlement that was paid no longer counts as under way on the order’s card', async () => {
  const farmer = await signIn('19911110005')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const fetchOrders = async (): Promise<OrderContract[]> =>
    (await fetchData('order-center/api/summerorder/querySummerOrderList')).list.filter(({ type }: OrderContract) => type === 1)
  // Looks for an order whose settlement can be confirmed and that still has grain to deliver. If
  // the sample data has no such order, the destructuring throws and the test stops here.
  const { id, contractNumber } = (await fetchOrders()).find(
    ({ showSettlementButton, undeliveredQuantity }) => showSettlementButton === '1' && undeliveredQuantity,
  )!
  // Returns the state on the order's card first and the one on the contract's page second. The two
  // agree while the settlement is under way and differ after the payment.
  const fetchStates = async () => [
    (await fetchOrders()).find((order) => order.id === id)!.showSettlementButton,
    (await fetchData(`${orderPath}/futures/getContract/${id}`)).showSettlementButton,
  ]
  const sheets: SettlementSheet[] = await fetchData(`${orderPath}/pricing/getSettlementListByContractNo`, { contractNumber })
  const codeList = sheets.map((sheet) => sheet.entryRegistrationNumber)
  await fetchData('order-center/api/orderBilling/confirmSettlement', { codeList })
  expect(await fetchStates()).toEqual(['2', '2'])
  // Sign all settlements, because the order has an older one that isn't signed yet.
  const fetchSettlementToSign = async () => (await fetchData('order-center/api/summerorder/todo')).settlementSignWorkFlowId
  // Fetches the to-do again after each signature, because it names only one settlement at a time.
  // The loop ends when no settlement is left, so a signature that had no effect would keep it
  // running.
  for (let ossId = await fetchSettlementToSign(); ossId; ossId = await fetchSettlementToSign())
    await signAtAddress(await fetchData('order-center/api/orderBilling/confirmSign', { ossId }))
  await runPendingSteps(farmer.phone, 10)
  // The settlement's page still shows the progress, which is now complete.
  expect(await fetchStates()).toEqual(['0', '2'])
})

test('every to-do for a signature can be signed, except the contract that needs a choice first', async () => {
  const farmer = await signIn('19911110002')
  const fetchTodo = async () => (await post('order-center/api/summerorder/todo', {}, farmer)).data
  const kinds = new Set<number>()
  // Stops at one remaining to-do, not at zero, because the contract that needs a choice first
  // can't be signed. The list puts such contracts last, so they don't block the others.
  for (let nextTodo = await fetchTodo(); nextTodo.toDoNum > 1; nextTodo = await fetchTodo()) {
    kinds.add(nextTodo.type)
    // The kinds of documents carry different keys, and the order matters: a delay application has
    // both an ossId and an id, and the ossId is taken. Settlements have only the workflow id and
    // advances only their number, while contracts and add-ons fall through to the id.
    const key = nextTodo.settlementSignWorkFlowId ?? nextTodo.ossId ?? nextTodo.advanceNo ?? nextTodo.id
    const { data: address } = await post('order-center/api/orderBilling/confirmSign', { ossId: key }, farmer)
    await signAtAddress(address)
    // The count must fall by exactly one, so a signature neither leaves its to-do behind nor
    // removes or creates another.
    expect((await fetchTodo()).toDoNum).toBe(nextTodo.toDoNum - 1)
  }
  // Sorts by number, because the default sort compares text and would put 10 before 2.
  expect([...kinds].sort((first, second) => first - second)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13])
  const { id: ossId, type } = await fetchTodo()
  const { message } = await post('order-center/api/orderBilling/confirmSign', { ossId }, farmer)
  expect([type, message]).toEqual([7, '请先选择合约及基准价'])
})

test('every to-do for a pricing can be priced, and then the next one appears', async () => {
  const farmer = await signIn('19911110004')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const fetchTodo = () => fetchData('order-center/api/summerorder/todo')
  const kinds = new Set<number>()
  const pricedWithoutAddOn = new Set<number>()
  const pricingPrice = '2300'
  // Each round prices the to-do that is shown and fetches the next one. The loop ends when the
  // to-do no longer has a pricingType.
  for (let nextTodo = await fetchTodo(); nextTodo.pricingType; nextTodo = await fetchTodo()) {
    const { pricingId, pricingType, contractNumber, pricingWeight, remainPricingTime } = nextTodo
    kinds.add(pricingType)
    // A to-do without a pricingId has no add-on to look up, so it is handled here and skips the
    // checks below.
    if (!pricingId) {
      // Loads without an add-on are all priced together.
      const pricing = { associatedContractNumber: contractNumber, pricingPrice }
      const loads = await fetchData(`${orderPath}/futures/getCarDetailByPriceNumber`, {
        associatedContractNumber: contractNumber,
        statusList: [2],
      })
      // Returning an empty array from flatMap drops the load, so the list keeps only the codes of
      // loads that aren't tied to an add-on.
      const codeList = loads.flatMap((load: WeighedLoad) => (load.trovellApplicationNumber ? [] : load.entryRegistrationNumber))
      const { type } = (await fetchData('order-center/api/summerorder/querySummerOrderList')).list.find(
        (row: OrderContract) => row.contractNumber === contractNumber,
      )
      // Contracts of type 9 are priced by quantity, in a list of requests. The others name the
      // loads that the price applies to.
      const pricingRequest = type === 9 ? { summerFutureReq: [{ ...pricing, pricingQuantity: pricingWeight }] } : { ...pricing, codeList }
      expect(await post(`${orderPath}/pricing/applyFuturesPricing`, pricingRequest, farmer)).toMatchObject({ code: '10000' })
      pricedWithoutAddOn.add(type)
      continue
    }
    // Two numbers are in play here. The contractNumber from the to-do belongs to the contract,
    // while the one in this detail belongs to the add-on and is sent as associatedDeliveryNumber.
    const { contractNumber: associatedDeliveryNumber, deadline, quantity } = await fetchData(`${orderPath}/futures/detail/${pricingId}`)
    expect(remainPricingTime).toBe(deadline)
    const loads = await fetchData(`${orderPath}/futures/queryVehicle`, { contractNumber: associatedDeliveryNumber })
    const codeList = loads.map((load: { entryRegistrationNumber: string }) => load.entryRegistrationNumber)
    // The quote is fetched before the price is locked, so that the text of the dialog can be
    // compared with the prices that the loads really get. For other types this is false and no
    // sheets are compared.
    const quotedPrices =
      pricingType === 3 &&
      (await fetchData('order-center/api/orderBilling/queryStandardQuotedPrice', { warehouseName: '双城库', grainCategoryName: '玉米' }))
    // The type decides the request: type 3 locks the quoted price and sends no price of its own,
    // type 5 prices the quantity of the add-on, and the rest price the listed loads.
    const { code, message } =
      pricingType === 3
        ? await post('order-center/api/orderBilling/secondaryBargainingLockPrice', { contractNumber }, farmer)
        : pricingType === 5
          ? await post(
              `${orderPath}/pricing/applyFuturesPricing`,
              {
                summerFutureReq: [
                  { associatedContractNumber: contractNumber, associatedDeliveryNumber, pricingPrice, pricingQuantity: quantity },
                ],
              },
              farmer,
            )
          : await post(
              `${orderPath}/pricing/applyFuturesPricing`,
              { associatedContractNumber: contractNumber, associatedDeliveryNumber, pricingPrice, codeList },
              farmer,
            )
    // Compares the message together with the code, so that a failure shows the reason for the
    // refusal.
    expect([code, message]).toEqual(['10000', '成功'])
    // Each load gets the price that the confirmation dialog showed.
    const sheets: SettlementSheet[] = quotedPrices
      ? await fetchData(`${orderPath}/pricing/getSettlementListByContractNo`, { contractNumber })
      : []
    for (const { settlementPriceSecond } of sheets) expect(quotedPrices.lockPriceMsg).toContain(`的${settlementPriceSecond}元/公斤`)
    // Without progress to another pricing the loop would request the same one again.
    expect((await fetchTodo()).pricingId).not.toBe(pricingId)
  }
  expect([...kinds].sort()).toEqual([1, 2, 3, 4, 5])
  // Both ways of pricing without an add-on must have occurred: by loads for type 5 and by quantity
  // for type 9.
  expect([...pricedWithoutAddOn].sort()).toEqual([5, 9])
})

test('a document contains its terms, and signing it applies them', async () => {
  const farmer = await signIn('19911110003')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  // Runs the pending steps after the signature, because the terms are applied only when the review
  // is over. A delay, for example, changes the deadline of its contract in that step.
  const signOnce = async (ossId: string) => {
    await signAtAddress(await fetchData('order-center/api/orderBilling/confirmSign', { ossId }))
    await runPendingSteps(farmer.phone)
  }
  const getDocumentText = (fileId: string) => findStoredDocument(fileId)!.paragraphs.join('')
  const fetchContracts = async (): Promise<OrderContract[]> => (await fetchData('order-center/api/summerorder/querySummerOrderList')).list

  // Status 4 marks a delay application that waits for the seller's signature.
  const delayedContract = (await fetchContracts()).find(({ basisDelayApplyDTO }) => basisDelayApplyDTO?.status === 4)!
  const { id, contractOssId = '' } = delayedContract.basisDelayApplyDTO!
  await signOnce(id)
  const { deliveryDeadline = '', basisDelayApplyDTO } = (await fetchContracts()).find((row) => row.id === delayedContract.id)!
  // Comparing the dates as text works because they begin with the year, followed by month and day.
  expect(deliveryDeadline > delayedContract.deliveryDeadline!).toBe(true)
  // The seller can apply for another delay.
  expect(basisDelayApplyDTO).toBeUndefined()
  expect(getDocumentText(contractOssId)).toContain(
    `由${delayedContract.deliveryDeadline!.slice(0, 10)}变更为${deliveryDeadline.slice(0, 10)}`,
  )
  // An array in toMatchObject must also match in length, so the history holds exactly this one
  // application, still with the document that was signed.
  expect(await fetchData(`order-center/api/basisDelayApply/getBasisDelayApply/${delayedContract.contractNumber}`)).toMatchObject([
    { contractOssId },
  ])

  const secondPricing = (await fetchContracts()).find(
    ({ type, showStatus, chooseContract }) => type === 7 && showStatus === 1 && chooseContract,
  )!
  const [addOn] = secondPricing.summerOrderIncreasesApiDTOList!
  const { canUseScore } = await fetchData(`${orderPath}/score/judgeOrderScoreConfirm`, { id: secondPricing.id, type: 1 })
  // The points have to be confirmed before the document is fetched, because its text must state
  // the amount that they pay.
  await fetchData(`${orderPath}/score/confirmOrderScore/${addOn.id}`)
  const { ossId } = await fetchData(`${orderPath}/futures/viewContractPdf/${secondPricing.id}`)
  expect(getDocumentText(ossId)).toContain(`${canUseScore.toFixed(2)}元由定价成本补贴支付`)
  await signOnce(secondPricing.id)
  const { contractNumber } = secondPricing
  await fetchData(`${orderPath}/pricing/applyFuturesPricing`, {
    associatedContractNumber: contractNumber,
    associatedDeliveryNumber: addOn.contractNumber,
    pricingPrice: '2400',
  })
  await runPendingSteps(farmer.phone)

  const sheets: SettlementSheet[] = await fetchData(`${orderPath}/pricing/getSettlementListByContractNo`, { contractNumber })
  // The gain is what the new price adds over the base price and the add-on's deliveryPrice. With a
  // base of 2300 and a deliveryPrice of 20, for example, a price of 2400 gives 80 per tonne.
  const gain = 2400 - addOn.basePrice - addOn.deliveryPrice!
  expect(sheets[0].trovellSettlementPrice).toBeCloseTo(gain, 1)
  // The points are spread over the loads, so only the sum of the deductions is compared. The
  // tolerance of one decimal allows for rounding on the single sheets.
  expect(sheets.reduce((sum, { orderScoreDeduction = 0 }) => sum + orderScoreDeduction, 0)).toBeCloseTo(canUseScore, 1)
  const fileId = await fetchData('order-center/api/orderBilling/confirmSettlement', {
    codeList: sheets.map((sheet) => sheet.entryRegistrationNumber),
  })
  for (const { licensePlateNumber, pureWeight, remainingPayableAmount } of sheets) {
    for (const fact of [licensePlateNumber, `纯重${pureWeight}吨`, `应付${remainingPayableAmount!.toFixed(2)}元`])
      expect(getDocumentText(fileId)).toContain(fact)
  }
  await signOnce(fileId)
  // Once the loads are paid, the contract must have moved on to status 10.
  expect((await fetchContracts()).find((row) => row.id === secondPricing.id)).toMatchObject({ status: 10 })
})

test('a contract contains the chosen address, and can no longer be signed after it was cancelled on another phone', async () => {
  const farmer = await signIn('19911110008')
  // Unlike in the other tests, this returns the whole response, because the checks below need the
  // code and the message of refusals.
  const fetchData = (path: string, body: object = {}) => post(`order-center/api/${path}`, body, farmer)
  const { list } = (await fetchData('summerorder/querySummerOrderList')).data as { list: OrderContract[] }
  const { id, orderId } = list.find(({ type, showStatus }) => type === 1 && showStatus === 1)!
  const address = {
    supplierAddressProvinceId: getParentCode('231200'),
    supplierAddressCityId: '231200',
    supplierAddressDistrictId: '231202',
    supplierAddressDetail: '永安村4号',
  }
  const { data: fileId } = await fetchData('orderUser/confirmContract', { id: orderId, ...address })
  // The document must spell out the names that belong to the region codes, followed by the detail
  // as it was entered.
  expect(findStoredDocument(fileId)!.paragraphs.join()).toMatch(/联络地址：黑龙江省.+北林区永安村4号/)
  expect((await fetchData('orderUser/refuseOrCancel', { id })).code).toBe('10000')
  // The cancelled contract must be refused by each endpoint that a page opened earlier could still
  // call, and the message has to give the cancellation as the reason.
  for (const path of ['orderUser/signContract', 'orderUser/confirmContract', `order/progress/${orderId}`])
    expect((await fetchData(path, { id })).message).toContain('已取消')
  // The general signing endpoint also treats a cancelled contract as no longer signable, but its
  // message must come from the contract and not be the usual one about a repeated signature.
  expect((await fetchData('orderBilling/confirmSign', { ossId: id })).message).toContain('已取消')
})

test('a load with several pricings is paid once, and each pricing shows its price protection', async () => {
  const farmer = await signIn('19911110009')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const { list } = (await fetchData('order-center/api/summerorder/querySummerOrderList')) as { list: OrderContract[] }
  const { contractNumber, summerOrderIncreasesApiDTOList: addOns = [] } = list.find(
    ({ type, showStatus }) => type === 9 && showStatus !== 1,
  )!
  // The status is converted before the comparison, since it may be text or a number. An add-on
  // gets status 3 when the review of its signature is over.
  const { contractNumber: associatedDeliveryNumber, quantity } = addOns.find(({ status }) => Number(status) === 3)!
  const pricingRequest = {
    associatedContractNumber: contractNumber,
    associatedDeliveryNumber,
    pricingPrice: '2400',
    pricingQuantity: quantity,
  }
  const [{ pricingNumber }] = await fetchData(`${orderPath}/pricing/applyFuturesPricing`, { summerFutureReq: [pricingRequest] })
  await runPendingSteps(farmer.phone)

  const pricings: PricingOrder[] = await fetchData(`${orderPath}/pricing/getPriceListByStatus`, { contractNumber })
  // The sample data must already contain another pricing of this contract, because the case needs
  // several of them.
  expect(pricings.length).toBeGreaterThan(1)
  expect(pricings.find((pricing) => pricing.pricingNumber === pricingNumber)?.trovellList).toMatchObject([
    { contractNumber: associatedDeliveryNumber },
  ])
  // This pricing covers one load and a part of the next one. The fee is 8 yuan for each of its tonnes.
  const { pricingQuantity, pricingPrice, contractPrice, settlementAmount } = pricings.find(({ trovellList }) => !trovellList?.length)!
  // For example, 10 tonnes at 2300 with a contractPrice of -100 give 10 × (2300 - 100 - 8) = 21920
  // yuan.
  expect(settlementAmount).toBeCloseTo(pricingQuantity * (pricingPrice + contractPrice! - 8), 2)
  expect(await findContradictions(fetchData)).toEqual([])
})

test('a pricing that can’t be settled yet says whether its execution, another pricing or the delivery is missing', async () => {
  const farmer = await signIn('19911110010')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const { list } = (await fetchData('order-center/api/summerorder/querySummerOrderList')) as { list: OrderContract[] }
  const { contractNumber } = list.find(({ type, showStatus }) => type === 9 && showStatus !== 1)!
  // Orders a pricing by quantity without naming an add-on or any loads, and returns its number for
  // the later checks.
  const orderPricing = async (pricingQuantity: number): Promise<string> => {
    const summerFutureReq = [{ associatedContractNumber: contractNumber, pricingPrice: '2300', pricingQuantity }]
    return (await fetchData(`${orderPath}/pricing/applyFuturesPricing`, { summerFutureReq }))[0].pricingNumber
  }
  const checkSettlement = async (pricingNumber: string) =>
    (await post(`${orderPath}/pricing/CheckFuturesPriceSettlement`, { pricingNumber }, farmer)).message
  // The 5 tonnes cover only a part of a load. The same pricing is then checked three times, while
  // the reason that blocks it changes.
  const partOfLoad = await orderPricing(5)
  expect(await checkSettlement(partOfLoad)).toContain('尚未成交')
  await runPendingSteps(farmer.phone)
  // The pricing is now executed, but the rest of its load has no price yet, and a load is settled
  // only as a whole.
  expect(await checkSettlement(partOfLoad)).toContain('还有一部分没有点价')
  // These 100 tonnes are enough to price the rest of that load, so the first pricing can be
  // settled although nothing about it has changed.
  await orderPricing(100)
  await runPendingSteps(farmer.phone)
  expect(await checkSettlement(partOfLoad)).toBe('成功')
  // The delivered grain is used up by the pricings above, so these 30 tonnes have no load. Even
  // after the execution, the check must ask for the delivery.
  const undelivered = await orderPricing(30)
  await runPendingSteps(farmer.phone)
  expect(await checkSettlement(undelivered)).toContain('粮食送到库点后才能结算')
})
