// @vitest-environment node
import { expect, test, vi } from 'vitest'
import { roundToText } from '@/utils/decimal'
import { runPendingSteps, callGateway, post, signIn, signAtAddress, useFixedClock } from '../../testClient'
import { getAccount } from '../../account'
import { getUser } from '../../core'
import { findStoredDocument } from '../../pages/documents'
import { getWarehouse } from '..'
import { createOwnerClient, findContradictions } from '../consistency'
import type { Row } from '../consistency'
import { findBrokenRules } from '../invariants'
import { operationNumbers } from '../operations'
import type { OperationName } from '../operations'

useFixedClock()

const agreementsPath = 'order-center/api/grainBank/cooperationProtocol'
const applicationsPath = 'order-center/api/grainBank/outStorageApply'
/**
 * A large page, so that the tests can search a list without turning pages.
 */
const page = { pageNo: 1, pageSize: 100 }

test('an application for cooperation is signed and in force; a too large one is refused', async () => {
  const person = await signIn('19932000001')
  // The contractStatus of this request is a group of the list and not an agreement's own status:
  // below, the agreement appears under 0 while it waits for the signature, under 1 once signed,
  // and under 2 when it is in force.
  const fetchAgreements = async (contractStatus: number) =>
    (await post(`${agreementsPath}/queryList`, { page, contractStatus }, person)).data.list
  const form = { platformId: '12', grainSub: '玉米', planAmount: 350 }
  // The quantities 300, 350 and 60,000 differ so that each application can be found by its
  // quantity; the save request isn't used to learn the id.
  await post(`${agreementsPath}/addOrSave`, { ...form, planAmount: 300, storge: 1 }, person)
  const openApplications = (await post(`${agreementsPath}/queryApplication`, { page, contractStatus: 1 }, person)).data.list
  const { id } = openApplications.find((row: { planAmount: number }) => row.planAmount === 300)
  // Change the quantity, and replace the service that was chosen first.
  await post(`${agreementsPath}/addOrSave`, { ...form, id, drying: 1 }, person)
  const { storge, drying, collection } = (await post(`${agreementsPath}/find`, { id }, person)).data
  // toEqual treats undefined like a missing property, so this also proves that storge from the
  // first form is gone and not merged with the second one.
  expect({ storge, drying, collection }).toEqual({ drying: 1 })
  // Saving succeeds even with this quantity. The limit is checked only when the scheduled step
  // runs, so the refusal can be seen after the steps below.
  await post(`${agreementsPath}/addOrSave`, { ...form, planAmount: 60_000 }, person)
  await runPendingSteps(person.phone)
  const refusedApplication = (await post(`${agreementsPath}/queryApplication`, { page, contractStatus: 2 }, person)).data.list.find(
    (row: { planAmount: number }) => row.planAmount === 60_000,
  )
  expect((await post(`${agreementsPath}/find`, { id: refusedApplication.id }, person)).data.refusedReason).toContain('5000吨')
  // Signing needs status 7, which is two steps after the application: from 0 to 6, and from 6 to
  // 7.
  await runPendingSteps(person.phone)

  const agreement = (await fetchAgreements(0)).find((row: { planAmount: number }) => row.planAmount === 350)
  const fetchSigningAddress = async () =>
    (
      await callGateway(`order-center/api/orderUser/contractSignUrl?orderNo=${agreement.protocolCode}`, {
        headers: { 'x-access-token': person.token! },
      })
    ).json()
  // There is no address before signContract was called, because getSigningUrl knows only codes
  // whose signing has started.
  expect((await fetchSigningAddress()).code).not.toBe('10000')
  // The document must have the changed quantity, not the 300 tonnes of the first submission.
  expect(findStoredDocument(agreement.originalOssId)?.paragraphs.join()).toContain('350吨')
  expect(await post(`${agreementsPath}/signContract`, { id: agreement.id }, person)).toMatchObject({ code: '10000' })
  // Signing at the address runs the callback of getSigningUrl, which sets status 9. The next
  // pending step makes it 10.
  await signAtAddress((await fetchSigningAddress()).data)
  expect((await fetchAgreements(1)).map(({ id }: { id: string }) => id)).toContain(agreement.id)
  await runPendingSteps(person.phone)
  expect((await fetchAgreements(2)).map(({ id }: { id: string }) => id)).toContain(agreement.id)
})

test('an application to take out grain reserves its receipts, and trucks fetch them after the approval', async () => {
  const person = await signIn('19932000002')
  const [{ platformId }] = (await post(`${applicationsPath}/selectPlatformId`, {}, person)).data
  const [{ grainId }] = (await post(`${applicationsPath}/selectThreeGrain`, { platformId }, person)).data
  const points = (await post(`${applicationsPath}/selectWareHouseInfo`, { platformId, grainSortId: grainId }, person)).data
  const [receipt] = points[0].warehouseReceiptDTOList
  // Status 4 marks a receipt as chosen. It is set on the object inside points, so the form below
  // carries it although it passes the whole list.
  receipt.status = '4'
  // The quantity is sent as text with decimals on purpose: it must be compared as a number, so
  // that 30000.00 equals a receipt of 30,000 kg.
  const form = { companyId: platformId, grainSortName: grainId, applyOutCount: `${receipt.warehouseAmount}.00`, list: points }
  // Refused because the quantity doesn't match the chosen receipt. This must not reserve anything,
  // otherwise the correct application in the next line would fail.
  expect(await post(`${applicationsPath}/save`, { ...form, applyOutCount: 1 }, person)).toMatchObject({ success: false })
  expect(await post(`${applicationsPath}/save`, form, person)).toMatchObject({ success: true })
  // The same form a second time: the receipt is now held by the first application, so it can't be
  // claimed again.
  expect((await post(`${applicationsPath}/save`, form, person)).message).toContain('出库')
  const fetchState = async () =>
    (await post(`${applicationsPath}/queryByUserId`, { outStorageStsType: '' }, person)).data[0].outStorageStsName
  expect(await fetchState()).toBe('待处置')
  await runPendingSteps(person.phone)
  expect(await fetchState()).toBe('已通过')
  const [{ aggregateAmount }] = (
    await post('order-center/api/grainBank/settlementRecord/settlementRecordList', { settlementRecordType: 2 }, person)
  ).data
  // The cost is 0.0015 per kilogram, or 1.5 per tonne, rounded to two decimals: 30,000 kg cost 45.
  expect(aggregateAmount).toBe(Number(roundToText(receipt.warehouseAmount * 0.0015, 2)))

  // The owner sends trucks and signs for each load.
  const run = async (operation: OperationName, parameters: object) =>
    JSON.parse(
      (
        await post(
          'order-center/admin/grainBank/dopra/forward',
          { url: operationNumbers[operation], data: JSON.stringify(parameters) },
          person,
        )
      ).data,
    )
  const consigneeIdentityCardNo = getAccount(getUser(person.phone)).person.idCardNum
  const [{ warehouseOrderConsigneeId, planQuantity }] = (await run('listOutboundOrders', { consigneeIdentityCardNo, status: 0 })).records
  expect(planQuantity).toBe(receipt.warehouseAmount)
  // Repeats until the order is complete, because the test doesn't presume how many loads the grain
  // needs. The counter gives every truck its own plate, 黑A10001, 黑A10002 and so on.
  for (let number = 1; (await fetchState()) !== '已完成'; number += 1) {
    const days = { predictStartDate: '2027-01-01', predictEndDate: '2027-01-02' }
    await run('addDriver', { warehouseOrderConsigneeId, driver: '王师傅', carType: '1', carNumber: `黑A1000${number}`, ...days })
    // The truck has to arrive first, since only drivers who have entered are requested next.
    await runPendingSteps(person.phone)
    const [
      {
        outboundConfirmOrderList: [load],
      },
    ] = await run('listDrivers', { warehouseOrderConsigneeId, inHouseStatus: '已入场' })
    const confirmation = { ossId: '1', checkWeighingCode: load.checkWeighingCode }
    await signAtAddress((await post('order-center/api/dopra/outboundConfirm/launchOutboundConfirmOrder', confirmation, person)).data)
  }
  // Checks the stock as a whole after the grain has left, beyond the answers that the requests
  // above gave.
  expect(findBrokenRules(getWarehouse(getUser(person.phone)))).toEqual([])
})

test('an application for grain at two depots creates an order for each depot', async () => {
  const person = await signIn('19932000005')
  const points = (await post(`${applicationsPath}/selectWareHouseInfo`, { platformId: '12', grainSortId: '玉米' }, person)).data
  const receipts = ['北林库', '海伦库'].map((depot) => {
    const point = points.find(({ warehousePoint }: Row) => warehousePoint.startsWith(depot))
    // Object.assign returns the same object that it marks, so receipts refers to entries within
    // points and the marks are submitted with the list.
    return Object.assign(point.warehouseReceiptDTOList[0], { status: '4' })
  })
  // Must be the sum over both depots, because the application is refused if its quantity differs
  // from the weight of the chosen receipts.
  const applyOutCount = receipts.reduce((sum, { warehouseAmount }) => sum + warehouseAmount, 0)
  await post(`${applicationsPath}/save`, { companyId: '12', grainSortName: '玉米', applyOutCount, list: points }, person)
  await runPendingSteps(person.phone)
  const owner = createOwnerClient(person, getAccount(getUser(person.phone)).person.idCardNum!)
  // The new orders are expected at the front of the list; the slice cuts off older ones behind
  // them.
  const orders: Row[] = (await owner.fetchFromPlatform('listOutboundOrders', { status: 0 })).records.slice(0, 2)
  // Sorted, so that the test doesn't depend on which depot's order was created first.
  expect(orders.map(({ siteName, planQuantity }) => [siteName, planQuantity]).sort()).toEqual([
    ['北林库', receipts[0].warehouseAmount],
    ['海伦库', receipts[1].warehouseAmount],
  ])
  expect(await findContradictions(owner, ['outgoing', 'costs'])).toEqual([])
})

test('a payment with a wrong amount is rejected, and can be submitted again', async () => {
  const person = await signIn('19932000003')
  const list = async () => (await post('order-center/api/grainBank/settlementRecord/settlementRecordList', {}, person)).data
  const unpaid = (await list()).find((row: { settlementRecordStsName: string }) => row.settlementRecordStsName === '待支付')
  // Looks the record up by its id each time, because its state changes and it could no longer be
  // found as unpaid.
  const fetchState = async () => (await list()).find(({ id }: { id: string }) => id === unpaid.id).settlementRecordStsName
  const pay = (settledAmount: number) =>
    post(
      'order-center/api/grainBank/transferAccountInfo/save',
      { grainBankSettlementId: unpaid.id, settledAmount, transferImageList: ['1'] },
      person,
    )
  // Submitting is accepted with any amount here; the amount is judged in the steps that run
  // afterwards. The second payment for the same record shows that a rejection isn't final.
  await pay(1)
  await runPendingSteps(person.phone)
  expect(await fetchState()).toBe('已驳回')
  await pay(unpaid.aggregateAmount)
  await runPendingSteps(person.phone)
  expect(await fetchState()).toBe('已支付')
})

test('notices appear when a loan on grain is paid out, and when it is repaid', async () => {
  const person = await signIn('19932000004')
  const listNotices = async (kind: string) => (await post(`order-center/api/finance/${kind}`, { size: 100 }, person)).data.data.records
  const fetchFromLender = async (path: string) =>
    (await (await callGateway(`finance-platform/api/${path}`, { headers: { 'x-access-token': person.token! } })).json()).data
  const [receipt] = (await fetchFromLender('finCredit/warehouse/list?current=1&size=9')).records
  // The sample data may already contain releases, so the test compares with this number instead of
  // expecting exactly one.
  const before = (await listNotices('releasePledgeNoticeDesc')).length
  const listPledgedNumbers = async () => (await listNotices('pledgeConfirmDesc')).flatMap(({ snList }: { snList: string[] }) => snList)
  const loan = {
    productId: '7001',
    interestRate: 4.35,
    loanLife: 12,
    remark: '买种子',
    capital: 20_000,
    warehouseReceiptList: [{ id: receipt.id }],
  }
  expect(await post('finance-platform/api/finLoan', loan, person)).toMatchObject({ code: 200 })
  // Applying alone must not produce a pledge notice. It appears only after the steps up to the
  // payout have run.
  expect(await listPledgedNumbers()).not.toContain(receipt.sn)
  for (let step = 0; step < 4; step += 1) await runPendingSteps(person.phone)
  expect(await listPledgedNumbers()).toContain(receipt.sn)
  // The sandbox repays a loan after its details were requested.
  const [{ id }] = (await fetchFromLender('finLoan/getFinLoanPageByStatus?current=1&size=1')).records
  await fetchFromLender(`finLoan/${id}`)
  await runPendingSteps(person.phone, 5)
  await runPendingSteps(person.phone)
  const releases = await listNotices('releasePledgeNoticeDesc')
  expect(releases).toHaveLength(before + 1)
  // The repaid amount includes interest for the full term: 20,000 at 4.35 percent for 12 months is
  // 870, together 20,870. The newest release is expected first.
  expect(releases[0]).toMatchObject({ loanMoney: 20_000, repaidMoney: 20_870, releasePledgeAmount: receipt.amount })
})

test('sample lists of the current month aren’t empty just after midnight on its first day', async () => {
  const now = Date.now()
  // One minute past midnight on 1 January 2027; months count from 0. The clock has to be set
  // before signing in, because sample data is created from then on with dates relative to now, and
  // a date a day back would fall into December.
  vi.setSystemTime(new Date(2027, 0, 1, 0, 1))
  const person = await signIn('19932000099')
  // Each path with the names of the two parameters that limit its dates, since these differ
  // between the lists.
  const lists = {
    [`${agreementsPath}/queryApplication`]: ['applyDateStart', 'applyDateEnd'],
    'order-center/api/grainBank/warehouseReceipt/pageForApp': ['testDatetimeStartTime', 'testDatetimeEndTime'],
    'order-center/api/grainBank/syntheticalEnterQuality/page': ['testDatetimeStartTime', 'testDatetimeEndTime'],
    [`${applicationsPath}/queryByUserId`]: ['beginDate', 'endDate'],
    'order-center/api/finance/pledgeConfirmDesc': ['pledgeConfirmStart', 'pledgeConfirmEnd'],
    'order-center/api/finance/releasePledgeNoticeDesc': ['releaseDateStart', 'releaseDateEnd'],
    'order-center/api/finance/closeOutNoticeDesc': ['sellDateStart', 'sellDateEnd'],
    'order-center/api/finance/superviseContract': ['signDateStart', 'signDateEnd'],
  }
  // Collected instead of checked one by one, so that a failure names every empty list at once.
  const emptyLists = []
  for (const [path, [from, to]] of Object.entries(lists)) {
    const { data } = await post(path, { page, [from]: '2027-01-01', [to]: '2027-01-31' }, person)
    // The answers have three forms: a page with list, a nested page with records, or a plain
    // array.
    if (!(data.list ?? data.data?.records ?? data).length) emptyLists.push(path)
  }
  // Restored before the expectation, so that a failure doesn't leave the clock changed.
  vi.setSystemTime(now)
  expect(emptyLists).toEqual([])
})
