// @vitest-environment node
// Moves grain into store and out again, through the same requests as the app.
import { expect, test } from 'vitest'
import { add, sub } from '@/utils/decimal'
import { getAccount } from '../account'
import { getUser } from '../core'
import { findStoredDocument } from '../pages/documents'
import { runPendingSteps, post, signIn, signAtAddress, useFixedClock } from '../testClient'
import { findBrokenRules } from './invariants'
import { getWarehouse } from './index'
import { reserveReceipts, releaseReceipts, splitReceipt } from './store'
import { operationNumbers } from './operations'
import type { OperationName } from './operations'

useFixedClock()

/**
 * Signs in and returns request helpers that are bound to this person. Warehouses are kept per user
 * and each test has its own phone number, so one test's changes don't reach another.
 */
async function signInOwner(phone: string) {
  const person = await signIn(phone)
  const idNumber = getAccount(getUser(phone)).person.idCardNum
  const postToGateway = (path: string, body: object = {}) => post(`order-center/${path}`, body, person)
  // All operations share one path. The operation's number goes into `url`, and its parameters
  // travel as a JSON string.
  const runOperation = (operation: OperationName, parameters: object) =>
    postToGateway('admin/grainBank/dopra/forward', { url: operationNumbers[operation], data: JSON.stringify(parameters) })
  // Sends the owner's id number under three names, so that each operation finds the one it reads.
  // `parameters` comes last and can override them. The answer's `data` is parsed as JSON, so tests
  // that expect a refusal call `runOperation` and look at the code.
  const read = async (operation: OperationName, parameters: object = {}) =>
    JSON.parse(
      (await runOperation(operation, { customerId: idNumber, licenseNum: idNumber, consigneeIdentityCardNo: idNumber, ...parameters }))
        .data,
    )
  const listStock = (): Promise<{ siteName: string; inventoryCount: number }[]> => read('listStock')
  return { idNumber, postToGateway, runOperation, read, listStock, runSteps: () => runPendingSteps(phone) }
}

test('a booking is delivered by trucks, becomes a receipt after the signature, and can be sold', async () => {
  const phone = '19920000011'
  const { idNumber, postToGateway, runOperation, read, runSteps } = await signInOwner(phone)
  const { list } = (await postToGateway('api/grainBank/cooperationProtocol/queryCooperationProtocolForDopra', { idCardNo: idNumber })).data
  const [{ protocolCode, platformId, grainSub }] = list
  // 50.5 tonnes are 50500 kilograms, more than the 36000 that one truck carries, so the booking
  // needs two trucks.
  const booking = {
    protocolCode,
    platformId,
    grainCategory: grainSub,
    deliveryQuantity: '50.5',
    deliveryDate: '2027-01-01',
    siteName: '绥棱代储库',
  }
  // The agreement belongs to someone else than this `customerId`, so the booking is refused before
  // anything is stored.
  expect((await runOperation('bookIntake', { ...booking, customerId: '230126197001011234' })).code).toBe('10001')
  await read('bookIntake', booking)
  const listBookings = async (status: number) => (await read('listBookings', { status, pageNum: 1, pageSize: 99 })).records
  // The sample data already has unconfirmed bookings at other sites, so the new one is found by
  // its site.
  const { appointCode } = (await listBookings(1)).find((booking: { siteName: string }) => booking.siteName === '绥棱代储库')
  await runSteps()
  // The steps have confirmed the booking, and only an unconfirmed one can be cancelled.
  expect(await read('cancelBooking', { appointCode })).toEqual({ canCancle: 0 })

  const contact = { name: '李建国', phone: '13904550001', licenseNum: '230126197203051195' }
  // Contacts are accepted only after the confirmation, so this has to follow `runSteps`.
  expect((await runOperation('addContacts', { appointCode, contactsInformationReqs: [contact] })).data).toBe('true')
  // Registration, 开卡, 卸车 and 入库 each schedule the next step only when they run, so the trucks need
  // several rounds.
  for (let step = 0; step < 5; step += 1) await runSteps()
  const completed = (await listBookings(3)).find((booking: { appointCode: string }) => booking.appointCode === appointCode)
  const storedTrucks = (await read('listTrucks', { appointCode, queryScenario: 2, isReturn: 2 })) as { netWeight: number }[]
  expect(storedTrucks).toHaveLength(2)
  // The total comes from the stored loads, not from the booking. Each truck is planned with 25250
  // kilograms and weighs 25240 - 140 = 25100, which makes 50.2 tonnes instead of 50.5.
  expect(completed.actualQuantity).toBe(add(...storedTrucks.map(({ netWeight }) => netWeight)))

  const site = { productCategoriesName: grainSub, siteName: '绥棱代储库' }
  // Until the quality confirmation is signed, the receipt is listed under type 2 and has no
  // number. Afterwards it is listed under type 1.
  const [openReceipt] = await read('listReceipts', { ...site, type: 2 })
  expect(openReceipt).toMatchObject({ receiptCode: '', receiptCount: completed.actualQuantity })
  const listUnsignedConfirmations = async () =>
    (await read('listQualityConfirmations', { warehouseReceipt: '' })).filter(({ status }: { status: number }) => status === 5)
  // The checks on this site's receipt below rely on the first unsigned confirmation being the one
  // that the completed booking has just created.
  const [{ code }] = await listUnsignedConfirmations()
  // Other confirmations may be waiting too, so the test compares the count before and after
  // instead of expecting none.
  const unsignedCount = (await listUnsignedConfirmations()).length
  await signAtAddress(await read('getQualitySigningUrl', { code }))
  expect(await listUnsignedConfirmations()).toHaveLength(unsignedCount - 1)
  const [receipt] = await read('listReceipts', { ...site, type: 1 })
  expect(receipt).toMatchObject({ receiptCode: expect.stringMatching(/^CD/), receiptCount: completed.actualQuantity })

  await runSteps()
  const listLetters = async (status: string, signStatus: string) =>
    (await postToGateway('admin/goodsOwnershipTransfer/getSigndByCardNumList', { firstPartyNumber: idNumber, status, signStatus })).data
  const [letter] = await listLetters('5,6', '0,1')
  expect(letter.quantity).toBe(receipt.receiptCount)
  const sign = () => postToGateway('admin/goodsOwnershipTransfer/firstSigndByid', { id: letter.id, firstPartyNumber: idNumber })
  await signAtAddress((await sign()).data)
  // A signed letter can't be signed again, so the second request for an address is refused.
  expect((await sign()).code).toBe('10001')
  await runSteps()
  await runSteps()
  expect((await listLetters('9', ''))[0].transferNo).toBe(letter.transferNo)
  // The grain now belongs to the buyer, so the owner's list for this site is empty.
  expect(await read('listReceipts', { ...site, type: 1 })).toEqual([])
  // Checks the data itself after the whole flow, because the answers could look right while the
  // records contradict each other.
  expect(findBrokenRules(getWarehouse(getUser(phone)))).toEqual([])
})

test('trucks fetch an outbound order, each load is signed for, and the stock decreases', async () => {
  const phone = '19920000012'
  const { postToGateway, read, runOperation, listStock, runSteps } = await signInOwner(phone)
  const [order] = (await read('listOutboundOrders', { status: 0, pageNum: 1, pageSize: 10 })).records
  const key = { warehouseOrderConsigneeId: order.warehouseOrderConsigneeId }
  // Other orders take grain from other storage sites at the same time, so compare only this site.
  const sumStoredKilograms = async () =>
    (await listStock()).filter((row) => row.siteName === order.siteName).reduce((sum, { inventoryCount }) => sum + inventoryCount * 1000, 0)
  const stockBefore = await sumStoredKilograms()
  const fetchOrder = async () => read('getOutboundOrder', key)
  // Sends one truck per round until the order reaches status 2. The order is fetched again each
  // time, because every signed load changes it.
  for (let number = 1; (await fetchOrder()).status !== 2; number += 1) {
    const driver = {
      ...key,
      driver: '王师傅',
      carType: '1',
      carNumber: `黑A1000${number}`,
      predictStartDate: '2027-01-01',
      predictEndDate: '2027-01-02',
    }
    expect((await runOperation('addDriver', driver)).code).toBe('10000')
    await runSteps()
    // Earlier trucks stay in the list, so this relies on the latest driver being listed first.
    const [{ outboundConfirmOrderList: loads, inHouseStatus }] = await read('listDrivers', { ...key, inHouseStatus: '' })
    expect(inHouseStatus).toBe('已入场')
    // Earlier loads were signed for in their own rounds, so only the current one is still
    // unsigned.
    expect((await fetchOrder()).unsignedQuantity).toBe(loads[0].netWeight)
    const confirm = { ossId: '1', checkWeighingCode: loads[0].checkWeighingCode }
    await signAtAddress((await postToGateway('api/dopra/outboundConfirm/launchOutboundConfirmOrder', confirm)).data)
  }
  expect(await fetchOrder()).toMatchObject({ unsignedQuantity: 0, realQuantity: order.planQuantity })
  // Tonnes times 1000 can leave a tiny binary remainder, as 1.005 * 1000 does, so the difference
  // is rounded before it is compared with the planned kilograms.
  expect(Math.round(stockBefore - (await sumStoredKilograms()))).toBe(order.planQuantity)
  expect(findBrokenRules(getWarehouse(getUser(phone)))).toEqual([])
})

test('a load that is delivered under a storage agreement is stored, not sold', async () => {
  const phone = '19920000013'
  const { idNumber, postToGateway, read, runSteps } = await signInOwner(phone)
  const { plantingInfo, cooperationProtocols } = (await postToGateway('api/grain/control/init')).data
  const [{ orderNo, companyId, undeliveredQuantity: availableTonnes }] = cooperationProtocols
  const getAvailableTonnes = async () => (await postToGateway('api/grain/control/init')).data.cooperationProtocols[0].undeliveredQuantity
  const { seasonDeliveryCode } = plantingInfo.farmerInfoList.find((farmer: { companyId: string }) => farmer.companyId === companyId)
  const listTrips = async () => (await postToGateway('api/grain/control/detail/list', { idCard: [idNumber], status: '' })).data.list
  // `contractNo` holds the number of the cooperation agreement. That link makes the gate store the
  // load instead of selling it.
  await postToGateway('api/grain/control/save', {
    grainSaleBook: { farmerType: 1, grainType: '7', contractNo: orderNo, mobile: phone, idCardNum: idNumber },
    grainSaleBookDetailList: [{ mobile: '13800000001', mount: 30, seasonDeliveryCode, companyId, variety: '玉米', status: '1' }],
  })
  await runSteps()
  const [{ id }] = await listTrips()
  await postToGateway('api/grain/control/detail/update', { id, status: '3' })
  // Recorded before the truck arrives, so that the check below can show that its entry is new.
  const stepsBefore = await read('listProgress', { queryDate: '' })
  expect(await getAvailableTonnes()).toBe(sub(availableTonnes, 30))
  await runSteps()
  const [{ weighed, cardNo }] = await listTrips()
  // The weighed amount replaces the planned one. Of 100 available tonnes, 70 remain while the
  // truck is on its way, and 70.5 if it then weighs 29.5.
  expect(await getAvailableTonnes()).toBe(sub(availableTonnes, weighed))
  const storedTrucks = (await read('listProgress', { queryDate: '' })).filter(
    ({ licenseplatenumber }: { licenseplatenumber: string }) => licenseplatenumber === cardNo,
  )
  expect(stepsBefore).not.toContainEqual(storedTrucks[0])
  // A list must also match in length, so the truck was stored exactly once.
  expect(storedTrucks).toMatchObject([{ worklink: '入库', netweight: weighed }])
  const sold = (await postToGateway('api/grain/personalSale/allSettlementReceipt', {})).data
  // Searches the whole answer as text, so the truck's number may not appear in any field of a
  // settlement.
  expect(JSON.stringify(sold)).not.toContain(storedTrucks[0].entryregistrationno)
  expect((await read('listQualityConfirmations', { warehouseReceipt: '' }))[0]).toMatchObject({ status: 5, type: 1 })
})

test('a transfer letter can’t be signed while its grain is reserved for something else, even with an earlier signing address', async () => {
  const phone = '19920000015'
  const { idNumber, postToGateway } = await signInOwner(phone)
  const query = { firstPartyNumber: idNumber, status: '5,6', signStatus: '0,1' }
  const [letter] = (await postToGateway('admin/goodsOwnershipTransfer/getSigndByCardNumList', query)).data
  // The address is requested while the grain is still free. The signing itself must therefore
  // check the reservation again.
  const { data: address } = await postToGateway('admin/goodsOwnershipTransfer/firstSigndByid', { ...query, id: letter.id })
  const sign = async () => (await signAtAddress(address)).json()
  const warehouse = getWarehouse(getUser(phone))
  // The receipts are found by their numbers in the letter's text. Every text includes the empty
  // string, so a receipt without a number would match if `number` were used directly.
  const grain = warehouse.receipts.filter(({ number }) =>
    findStoredDocument(letter.fileId)!
      .paragraphs.join()
      .includes(number || '-'),
  )
  reserveReceipts(grain, 'outbound', 'CK1')
  expect(await sign()).toMatchObject({ success: false, message: expect.stringContaining('不能转移货权') })
  // A refused signature must leave no trace on the document.
  expect(findStoredDocument(letter.fileId)!.signedOn).toBeUndefined()
  releaseReceipts(grain, 'CK1')
  // The same address works once the grain is released, so the refusal hasn't used it up.
  expect(await sign()).toMatchObject({ success: true })
  expect(findStoredDocument(letter.fileId)!.signedOn).toBeDefined()
})

test('a receipt that was split off shows the quality confirmation of the original', async () => {
  const phone = '19920000014'
  const { idNumber, read } = await signInOwner(phone)
  const warehouse = getWarehouse(getUser(phone))
  // Takes a receipt without reservations, so that nothing else has a claim on the grain that is
  // split.
  const original = warehouse.receipts.find(
    ({ ownerId, state, reservations }) => ownerId === idNumber && state === 'stored' && !reservations.length,
  )!
  const splitOff = splitReceipt(warehouse, original, 1000)!
  const confirmations = await read('listQualityConfirmations', { warehouseReceipt: original.number })
  expect(confirmations).toHaveLength(1)
  // The new receipt has a number of its own, yet the lookup must lead to the examination of the
  // grain it came from.
  expect(await read('listQualityConfirmations', { warehouseReceipt: splitOff.number })).toEqual(confirmations)
})
