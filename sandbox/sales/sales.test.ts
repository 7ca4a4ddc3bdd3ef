// @vitest-environment node
// Tests sale records and sale bookings, and compares them with the settlement pages.
import { expect, test } from 'vitest'
import type { SaleRecord, SaleStep } from '@/api/sellInfo'
import type { SettlementSheet } from '@/api/settlement'
import { add, sub } from '@/utils/decimal'
import { formatYuan } from '@/utils/format'
import { createCaller } from '../account'
import { getDateFromToday, getUser } from '../core'
import { runPendingSteps, callGateway, post, signAtAddress, signIn, useFixedClock } from '../testClient'
import { calculateAmounts } from '../trade/amounts'
import { createAddOn } from '../trade/createRecords'
import { listContractLoads } from '../trade/find'
import { calculateTonnesLeftToPrice, payLoads } from '../trade/progress'
import { getSalesData } from '../trade/salesData'
import { getFinanceRecords } from '../warehouse/finance'
import { calculateRemainingDebt } from '../warehouse/finance/records'
import { repay } from '../warehouse/finance/steps'

useFixedClock()

const purchasePath = 'order-center/api/financeManagePurchaseMain'

// Each test signs in with a phone number of its own. Keep it that way, because the tests change
// loads, bookings, cards and loans of their user and then compare exact quantities.
test('a load has the same weight and amount on all pages, and a confirmation applies to all of them', async () => {
  const farmer = await signIn('19911110031')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  // `saleType` is the stage that getStage calculates, from 1 to 4. The large page size keeps the
  // whole list on one page, since the checks below search it for particular loads.
  const fetchRecords = async (saleType: number) =>
    (await fetchData(`${purchasePath}/query`, { saleType, page: { pageNo: 1, pageSize: 200 } })).list
  const fetchSheet = (code: string) => fetchData(`order-center/api/grain/personalSale/getSaleGrainDetail/${code}`)

  const { backGrainSummary } = await fetchData('order-center/api/grain/personalSale/getSettlementCount')
  // Both totals are in tonnes, unlike the weight of a single record, so they are compared without
  // conversion.
  expect((await fetchData(`${purchasePath}/queryTotal`)).totalWeight).toBe(backGrainSummary.pureWeight)

  const ready = await fetchRecords(2)
  // Makes sure that the loop below has loads to compare. With an empty list it would pass without
  // checking anything.
  expect(ready.length).toBeGreaterThan(5)
  for (const { code, weightJz, moneySfkje } of ready) {
    const { pureWeight, remainingPayableAmount } = await fetchSheet(code)
    // Records give kilograms and sheets give tonnes, so 31.25 on the sheet must be 31,250 on the
    // record. Rounding removes floating-point noise from the multiplication. The code is on both
    // sides so that a failure shows which load differs.
    expect([code, weightJz, moneySfkje]).toEqual([code, Math.round(pureWeight * 1000), remainingPayableAmount])
  }

  // `settlementtype` is set for loads that are priced after delivery. The test picks one without
  // it, which is settled in a single step.
  const { code, weightJz, moneySfkje } = ready.find((record: { settlementtype?: string }) => !record.settlementtype)
  const before = await fetchData(`${purchasePath}/queryTotal`)
  const confirmSettlement = () => post('order-center/api/dopra/confirmSettlementToDopra', [{ code }], farmer)
  expect((await confirmSettlement()).code).toBe('10000')
  // The same request is refused the second time, because the first confirmation has already moved
  // the load out of the stage in which it can be confirmed.
  expect((await confirmSettlement()).code).toBe('10001')
  expect(await fetchSheet(code)).toMatchObject({ settlementConfirmStatus: 3 })
  expect((await fetchRecords(3)).map((record: { code: string }) => record.code)).toContain(code)
  await runPendingSteps(farmer.phone)
  // The record's statusFlag is the stage minus one, so stage 4 appears as 3. Weight and amount
  // must be the same as before the confirmation.
  expect(await fetchRecords(4)).toContainEqual(expect.objectContaining({ code, weightJz, moneySfkje, statusFlag: 3 }))
  const after = await fetchData(`${purchasePath}/queryTotal`)
  // totalSettlement counts every load that isn't open, so a load that goes from ready to settled
  // leaves it unchanged. totalPayment counts settled loads, so it has to rise by this payment.
  expect(after.totalSettlement).toBe(before.totalSettlement)
  expect(after.totalPayment).toBeGreaterThan(before.totalPayment)
})

test('the sale steps say how much more or less a load brings than at the price of its delivery day', async () => {
  const farmer = await signIn('19911110037')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const { list } = await fetchData(`${purchasePath}/query`, { page: { pageSize: 200 } })
  // getSaleRecord adds moneyJzprice to loads that are priced after delivery, once their price is
  // known. Other loads have no secondSettlement step and so no income to compare.
  const codeList = list.filter(({ moneyJzprice }: SaleRecord) => moneyJzprice).map(({ code }: SaleRecord) => code)
  const sheets: SettlementSheet[] = await fetchData('order-center/api/grain/personalSale/getNeedConfirmSettlementReceiptList', { codeList })
  const differences: number[] = []
  for (const sheet of sheets) {
    const steps: SaleStep[] = await fetchData(`${purchasePath}/saleProcess`, { code: sheet.entryRegistrationNumber })
    const { remainingPayableAmount, advancePaymentAmount, penaltyAmount, agriculturalRewardPoints, pureWeight, settlementPrice } = sheet
    // Rebuilds the plain value of the grain from the sheet: the advance and the penalty were taken
    // off the remaining amount, so they are added back, and the reward points were added to it, so
    // they are subtracted.
    const total = sub(add(remainingPayableAmount, advancePaymentAmount, penaltyAmount), agriculturalRewardPoints)
    // Weight in kilograms times the sheet's price gives the value to compare with. For 30 tonnes
    // at 2.3 yuan that is 69,000 yuan, so a total of 70,500 yuan gives a difference of 1,500.
    differences.push(sub(total, pureWeight! * 1000 * settlementPrice!))
    // One decimal place tolerates a difference below 0.05 yuan, which leaves room for amounts that
    // were rounded to fen. A missing step gives undefined and fails.
    expect(steps.find(({ key }) => key === 'secondSettlement')?.income).toBeCloseTo(differences.at(-1)!, 1)
  }
  // The sample loads must include a loss and a gain, or a wrong sign could go unnoticed. This also
  // fails if there are no sheets, because Math.min() of nothing is Infinity.
  expect([Math.min(...differences) < 0, Math.max(...differences) > 0]).toEqual([true, true])
})

test('a message about a load to settle names the seller’s next step', async () => {
  const farmer = await signIn('19911110039')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  // Fetches the list anew on each call and reads its first entry, so the message about the load
  // being settled has to stay on top through all three steps.
  const fetchFirstMessage = async () =>
    (await fetchData('misc-center/api/notice/noticeGroupByCategoryList?categoryId=1')).noticeList[0].message
  expect(await fetchFirstMessage()).toContain('“待结算”')
  const { list } = await fetchData(`${purchasePath}/query`, { saleType: 2, page: { pageNo: 1, pageSize: 200 } })
  // Keeps the loads with a single settlement. Loads that are priced later and ready to settle
  // carry their status in secondSettlementDocstate, so they have no 17 here.
  const codeList = list.filter((sale: SaleRecord) => sale.settlementDocstate === 17).map(({ code }: SaleRecord) => code)
  // Agreeing and signing are separate steps. The id returned here is needed to request the address
  // at which the sheet is signed, so the order of these calls matters.
  const ossId = await fetchData('order-center/api/orderBilling/confirmSettlement', { codeList })
  expect(await fetchFirstMessage()).toMatch(/您已同意结算。.+签署结算单/)
  await signAtAddress(await fetchData('order-center/api/orderBilling/confirmSign', { ossId }))
  // The `$` is the point of this check: after signing, the message must end with the agreement and
  // no longer name a next step.
  expect(await fetchFirstMessage()).toMatch(/您已同意结算。$/)
})

test('a load that Plumyr covers can be settled only after Plumyr is priced, and a message says so', async () => {
  const farmer = await signIn('19911110038')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  // The test changes the same sales data that the requests read, so changes made directly to it
  // show up in the next response.
  const salesData = getSalesData(createCaller(getUser(farmer.phone), ''))
  const order = salesData.contracts.find(({ kind, addOns }) => kind === 1 && addOns.length)!
  const { code } = listContractLoads(salesData, order).find(({ state }) => state === 'ready')!
  // Returns the stage (statusFlag plus one), whether an amount is due, and the message whose id is
  // the load's code. The message is undefined if the load has none.
  const fetchStage = async () => {
    const { list } = await fetchData(`${purchasePath}/query`, { code, page: { pageNo: 1, pageSize: 1 } })
    const { noticeList } = await fetchData('misc-center/api/notice/noticeGroupByCategoryList?categoryId=1')
    return [list[0].statusFlag + 1, list[0].moneySfkje > 0, noticeList.find(({ id }: { id: string }) => id === code)?.message]
  }
  expect(await fetchStage()).toEqual([2, true, undefined])
  // The quantity is all that is left to price on the order, so that the new Plumyr covers the
  // load. awaitsPrice then becomes true, which sends the stage back to 1 and sets the amount to 0
  // in getSaleRecord.
  const plumyr = createAddOn(salesData, order, { quantity: calculateTonnesLeftToPrice(salesData, order) })
  expect(await fetchStage()).toEqual([1, false, expect.stringContaining('要等Plumyr点价')])
  // Prices the Plumyr directly on the record instead of through a request. The load returns to
  // stage 2 with an amount, and this time it has a message.
  Object.assign(plumyr, { status: 6, pricing: 2326, settlementPrice: 13.5 })
  expect(await fetchStage()).toEqual([2, true, expect.stringContaining('“待结算”')])
})

test('a message about a payment says how much of it repaid a loan', async () => {
  const farmer = await signIn('19911110030')
  const caller = createCaller(getUser(farmer.phone), '')
  const salesData = getSalesData(caller)
  const { loans } = getFinanceRecords(caller)
  const load = salesData.loads.find(({ paysLoan, state }) => paysLoan && state === 'ready')!
  const payAndFetchMessage = async () => {
    // The extra digit gives the load a new code before each payment. One load can thus be paid
    // three times with the same amount, while the debt shrinks in between.
    Object.assign(load, { code: `${load.code}0` })
    payLoads(salesData, [load])
    const { data } = await post('misc-center/api/notice/noticeGroupByCategoryList?categoryId=1', {}, farmer)
    return data.noticeList[0].message
  }
  // Calculated before the first payment and reused for the later ones. The first check needs a
  // debt at least as large as this amount, because the whole payment must go to the loan.
  const amount = calculateAmounts(salesData, load).amountDue
  expect(await payAndFetchMessage()).toContain(`粮款${formatYuan(amount)}已全部用于归还借款`)

  // Filtered after the first payment, so the debts already reflect it. Loans that are not paid out
  // or have nothing left to repay are skipped.
  const [lastLoan, ...otherLoans] = loans.filter((loan) => loan.paidOutOn && calculateRemainingDebt(loan))
  for (const loan of otherLoans) repay(caller.user, loan, calculateRemainingDebt(loan))
  // Leaves exactly 100 yuan of debt in total. A payment of 60,000 yuan would then split into 100
  // for the loan and 59,900 for the card, and the payment after that goes to the card in full.
  repay(caller.user, lastLoan, sub(calculateRemainingDebt(lastLoan), 100))
  expect(await payAndFetchMessage()).toContain(`中的￥100.00已用于归还借款，剩余的${formatYuan(sub(amount, 100))}已打到尾号`)
  expect(await payAndFetchMessage()).toContain('粮款已打到尾号')
})

test('a booking reduces the quota until it is delivered or closed, and becomes a load of its order', async () => {
  const farmer = await signIn('19911110032')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const fetchCornQuota = async () =>
    (await fetchData('order-center/api/grain/saleBook/getFarmerGrainReturn')).quotaRatioDTOS.find(
      (quota: { grainVarietyName: string }) => quota.grainVarietyName === '玉米',
    )
  const book = {
    grainType: 1,
    grainCategoryDesc: '玉米',
    grainWeight: '20',
    pickupDate: '2026-12-28',
    warehouseId: 101,
    warehouseName: '双城库',
    orderNo: '',
  }
  // Read before the two refused requests, so the check after the valid booking also proves that a
  // refused booking takes nothing from the quota.
  const before = await fetchCornQuota()
  const save = 'order-center/api/grain/saleBook/savePreGrainSaleBook'
  expect((await post(save, { ...book, grainWeight: '0' }, farmer)).code).toBe('10001')
  expect((await post(save, { ...book, warehouseId: 142 }, farmer)).message).toContain('暂不收购')
  await fetchData(save, book)
  expect(await fetchCornQuota()).toMatchObject({ grainBooking: before.grainBooking + 20, grainSurplus: sub(before.grainSurplus, 20) })
  await runPendingSteps(farmer.phone)
  const after = await fetchCornQuota()
  // The weighed quantity is a little less than the booked one.
  expect([after.grainBooking, after.grainCompleted - before.grainCompleted]).toEqual([before.grainBooking, expect.closeTo(19.8, 5)])
})

test('a newcomer without a bank card is paid to the card that the depot has recorded', async () => {
  const newcomer = await signIn('13911110038')
  // Unlike the helper in most other tests, this one returns the whole response, because code and
  // message are checked below.
  const fetchData = async (path: string, body: object = {}) => post(path, body, newcomer)
  const fetchCards = async (): Promise<{ id: string }[]> =>
    (await (await callGateway('user-center/api/bank/list', { headers: { 'x-access-token': newcomer.token! } })).json()).data
  const fetchRecordsToSettle = async () => (await fetchData(`${purchasePath}/query`, { saleType: 2 })).data.list
  await fetchData('order-center/api/grain/saleBook/savePreGrainSaleBook', {
    grainType: 1,
    grainCategoryDesc: '玉米',
    // More tonnes than a single truck can carry.
    grainWeight: '60',
    pickupDate: getDateFromToday(4),
    warehouseId: 101,
    orderNo: '',
  })
  expect(await fetchCards()).toEqual([])
  for (let step = 0; step < 3; step += 1) await runPendingSteps(newcomer.phone)
  const { books } = (await fetchData('order-center/api/grain/saleBook/grainList', { completeFlag: 2 })).data
  // The pickup was booked for four days ahead, but delivery through the pending steps moves it to
  // today.
  expect(books).toMatchObject([{ pickupStartDate: `${getDateFromToday()} 00:00:00` }])
  // A newcomer has no coupons or subsidy from earlier seasons, even after delivering grain.
  expect((await fetchData('order-center/api/mall/promotion-coupon/currentUserList')).data).toEqual([])
  expect((await fetchData('order-center/api/grain/saleBook/getApprovedCropSubsidyArea')).data.cornSubsidyArea).toBe(0)

  // The 60 tonnes arrive as two loads. One is used for a payment to the recorded card, the other
  // for a confirmation without any card.
  const [first, second] = await fetchRecordsToSettle()
  // Kilograms times yuan per kilogram must give the amount due, for example 29,700 × 2.3 = 68,310.
  // No loan, advance or deduction may change it for a newcomer.
  for (const { weightJz, moneyJzdjje, moneySfkje } of [first, second]) expect(weightJz * moneyJzdjje).toBeCloseTo(moneySfkje, 2)
  const fetchMessages = async (): Promise<string[]> => {
    const { data: senders } = await fetchData('misc-center/api/notice/noticeGroupByCategory')
    const { data: settlement } = await fetchData(`misc-center/api/notice/noticeGroupByCategoryList?categoryId=${senders[0].id}`)
    return settlement.noticeList.map(({ message }: { message: string }) => message)
  }
  const isPriced = expect.stringContaining('已经算好金额')
  expect(await fetchMessages()).toEqual([isPriced, isPriced])

  // The load is sent in an object with the key 0, while the first test sends an array. The
  // endpoint has to accept both forms.
  expect((await fetchData('order-center/api/dopra/confirmSettlementToDopra', { 0: { code: first.code } })).code).toBe('10000')
  await runPendingSteps(newcomer.phone)
  expect(await fetchMessages()).toContainEqual(expect.stringContaining('粮款已打到'))
  // The payment adds a message to the two about the amounts and replaces neither.
  expect(await fetchMessages()).toHaveLength(3)
  // The list was empty before the delivery, so this is the card that the depot recorded. Removing
  // it sets up the refusal below.
  const [card] = await fetchCards()
  await fetchData('user-center/api/bank/remove', { id: card.id })
  expect((await fetchData('order-center/api/dopra/confirmSettlementToDopra', { 0: { code: second.code } })).message).toContain(
    '还没有绑定银行卡',
  )
  // The refused confirmation must leave the second load ready to settle. The first one has left
  // this stage because it was paid.
  expect(await fetchRecordsToSettle()).toMatchObject([{ code: second.code }])
})

test('a booking reduces the order’s remaining quantity on all pages, and closing it restores the quantity', async () => {
  const farmer = await signIn('19911110033')
  const fetchData = async (path: string, body: object = {}) => (await post(`order-center/api/grain/saleBook/${path}`, body, farmer)).data
  const fetchGreenTonnes = async () =>
    (await fetchData('getGreenChannelMsg', { grainCategoryDesc: '黄大豆', warehouseName: '巴彦库' })).greenChannelQuantity
  const fetchOrder = async () =>
    (await fetchData('getFarmerGrainReturn')).orderFarmerDTOS.find(
      (order: { grainCategoryName: string }) => order.grainCategoryName === '黄大豆',
    )
  const before = await fetchGreenTonnes()
  expect((await fetchOrder()).grainRemaining).toBe(before)
  // This field counts 2,000 units per tonne, so 40 tonnes appear as 80,000.
  expect((await fetchData('greenQuotaRatio', { grainCategoryId: 9, graintype: 1, warehouseId: '102' })).greenInCompleted).toBe(
    before * 2000,
  )
  const book = {
    grainType: 1,
    grainCategoryDesc: '黄大豆',
    grainWeight: '30.5',
    pickupDate: '2026-12-28',
    warehouseId: 102,
    warehouseName: '巴彦库',
    orderNo: '',
  }
  const { id } = await fetchData('savePreGrainSaleBook', book)
  // The booking has an empty order number, yet it must reduce what remains of the soybean order,
  // by the same 30.5 tonnes on both pages.
  expect([await fetchGreenTonnes(), (await fetchOrder()).grainRemaining]).toEqual([sub(before, 30.5), sub(before, 30.5)])
  const { orderNo } = await fetchOrder()
  // Asks for the full quantity from before the first booking. If that was 100 tonnes, 69.5 are
  // left, so the request must be refused.
  expect(
    (await post('order-center/api/grain/saleBook/savePreGrainSaleBook', { ...book, orderNo, grainWeight: before }, farmer)).message,
  ).toContain('数量不足')
  await callGateway(`order-center/api/grain/saleBook/close/${id}`, { headers: { 'x-access-token': farmer.token! } })
  // The exact original quantity shows two things: closing gives back all 30.5 tonnes, and the
  // refused booking took none.
  expect(await fetchGreenTonnes()).toBe(before)
})

test('a large sale is delivered by several trucks, and bookings above the quota are refused at every depot', async () => {
  const farmer = await signIn('19911110035')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, farmer)).data
  const book = { grainCategoryDesc: '玉米', grainWeight: '130', pickupDate: '2026-12-28', warehouseId: 103, orderNo: '' }
  const save = (more: object = {}) => post('order-center/api/grain/saleBook/savePreGrainSaleBook', { ...book, ...more }, farmer)
  const fetchWeights = async () =>
    (await fetchData(`${purchasePath}/query`, { companypurchaseplacename: '五常库', page: { pageSize: 99 } })).list.map(
      (load: { weightJz: number }) => load.weightJz,
    )
  // A booking alone creates no load. The empty list also shows that the seller had none at this
  // depot, so the weights below all come from this booking.
  expect([(await save()).code, await fetchWeights()]).toEqual(['10000', []])
  await runPendingSteps(farmer.phone)
  const weights = await fetchWeights()
  // 130 tonnes on two trucks would be 65 each. Three trucks bring it to about 43 each, below the
  // 50,000 kilograms checked here.
  expect([weights.length, Math.max(...weights) < 50_000]).toEqual([3, true])
  const { grainSurplus } = (await fetchData('order-center/api/grain/saleBook/getFarmerGrainReturn')).quotaRatioDTOS.find(
    (quota: { grainVarietyName: string }) => quota.grainVarietyName === '玉米',
  )
  // One tonne above the surplus that is left after the delivery is the smallest whole step that
  // must be refused.
  expect((await save({ grainWeight: grainSurplus + 1 })).message).toContain('数量不足')
})

test('a sale booking also reduces the quantity that can be booked for trucks, for orders and for loan agreements', async () => {
  const farmer = await signIn('19911110034')
  const fetchData = async (path: string, body: object = {}) => (await post(`order-center/api/grain/${path}`, body, farmer)).data
  const fetchAgreements = async () => {
    const { autumnOrders, loanProtocols } = await fetchData('control/init')
    return [autumnOrders[0], loanProtocols[0]]
  }
  // Returns the order first and the loan agreement second. The checks below rely on this order.
  const fetchRemaining = async () => (await fetchAgreements()).map(({ undeliveredQuantity }) => undeliveredQuantity)
  const [order, loan] = await fetchAgreements()
  const before = await fetchRemaining()
  await fetchData('saleBook/savePreGrainSaleBook', {
    grainCategoryDesc: '玉米',
    grainWeight: '20',
    pickupDate: '2026-12-28',
    warehouseId: 101,
    orderNo: order.orderNo,
  })
  // Bookings against a loan agreement go through another endpoint, with the agreement's number in
  // `booknum` and 3 as the kind of sale.
  await fetchData('saleBook/insert', {
    graintype: 3,
    booknum: loan.orderNo,
    grainCategoryDesc: '玉米',
    grainWeight: '30',
    warehouseId: '111',
  })
  // Each booking must reduce its own agreement and leave the other alone: 20 tonnes from the order
  // and 30 from the loan.
  expect(await fetchRemaining()).toEqual([sub(before[0], 20), sub(before[1], 30)])
  await runPendingSteps(farmer.phone)
  // After delivery the weighed 29.7 tonnes count instead of the booked 30, so 0.3 tonnes return to
  // the agreement.
  expect((await fetchRemaining())[1]).toBeCloseTo(sub(before[1], 29.7), 5)
})

test('loads that aren’t confirmed yet are paid to a card that still exists', async () => {
  const farmer = await signIn('19911110036')
  const get = async (path: string) => (await callGateway(path, { headers: { 'x-access-token': farmer.token! } })).json()
  // Fetched once, before the card is removed. Removing a card doesn't change the stage of a load,
  // so the list stays usable for both lookups.
  const { list } = (await post(`${purchasePath}/query`, { page: { pageSize: 200 } }, farmer)).data as {
    list: { code: string; statusFlag: number }[]
  }
  const fetchCardPrefix = async (statusFlag: number) => {
    const { code } = list.find((record) => record.statusFlag === statusFlag)!
    const [{ salePersonnelYhkh }] = (await post(
      'order-center/api/vqFinanceManagePurchaseActivateCard/query',
      { code },
      farmer,
    )) as unknown as { salePersonnelYhkh: string }[]
    // The middle of the card number is masked, so the first four digits identify the card. This
    // works as long as the seller's two cards begin differently.
    return salePersonnelYhkh.slice(0, 4)
  }
  const [removedCard, otherCard] = (await get('user-center/api/bank/list')).data as { id: string; cardNo: string }[]
  await post('user-center/api/bank/remove', { id: removedCard.id }, farmer)
  // A load that is ready to settle (1) switches to the remaining card, while a settled one (3)
  // still shows the card that received the money, even though it was removed.
  expect([await fetchCardPrefix(1), await fetchCardPrefix(3)]).toEqual([otherCard.cardNo.slice(0, 4), removedCard.cardNo.slice(0, 4)])
})
