// Compares the figures that different pages show an owner of stored grain. Tests call `findContradictions` after each step.
import { inspect, isDeepStrictEqual } from 'node:util'
import { add, mul, sub } from '@/utils/decimal'
import { findStoredDocument } from '../pages/documents'
import { callGateway, post } from '../testClient'
import type { ApiResponse, TestUser } from '../testClient'
import { operationNumbers } from './operations'
import type { OperationName } from './operations'

// Each check reads a few fields of many different responses, so rows have no type.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Row = any

/**
 * Takes a field name or a getter. A missing or null value counts as 0 and numeric text is
 * converted, so rows that carry amounts as strings add up too. With no rows the sum is that of the
 * leading 0.
 */
const sumField = (rows: Row[], fieldOrGetter: string | ((row: Row) => number)) =>
  add(0, ...rows.map((row) => Number((typeof fieldOrGetter === 'string' ? row[fieldOrGetter] : fieldOrGetter(row)) ?? 0)))
/**
 * The tolerance absorbs binary rounding: 0.29 * 100 gives 28.999999999999996, which still passes,
 * while 12.345 gives 1234.5, half a cent from the nearest whole one, and fails.
 */
const isWholeCents = (amount: number) => Math.abs(amount * 100 - Math.round(amount * 100)) < 1e-6
/**
 * The sums below need whole lists, so one page of 999 rows is requested. They hold as long as an
 * owner has no more rows than that.
 */
const allRows = { page: { pageNo: 1, pageSize: 999 } }

/** Sends the app's requests as one owner of grain. `idNumber`: a person's identity number or a company's credit code. */
export function createOwnerClient(person: TestUser, idNumber: string) {
  // Needed for the GET requests, which go through `callGateway`; `post` gets the person instead.
  // The person must already have a token when the client is created.
  const headers = { 'x-access-token': person.token! }
  const postToGateway = (path: string, body: object = {}): Promise<ApiResponse> => post(`order-center/${path}`, body, person)
  const getFromGateway = async (path: string): Promise<ApiResponse> => (await callGateway(path, { headers })).json()
  // Wraps an operation of the platform in a gateway request. The owner's number goes along under
  // four names, so a check needn't know which one an operation reads. `parameters` is spread last
  // and can replace any of these defaults. The answer stays unopened, for checks that need its
  // `code`.
  const runOperation = (operation: OperationName, parameters: object = {}) =>
    postToGateway('admin/grainBank/dopra/forward', {
      url: operationNumbers[operation],
      data: JSON.stringify({
        customerId: idNumber,
        licenseNum: idNumber,
        consigneeIdentityCardNo: idNumber,
        idCardNum: idNumber,
        pageNum: 1,
        pageSize: 999,
        ...parameters,
      }),
    })
  return {
    idNumber,
    postToGateway,
    getFromGateway,
    runOperation,
    // Opens the answer down to its `data`. Fields of `body` win over the default page.
    fetchFromBank: async (path: string, body: object = {}): Promise<Row> =>
      (await postToGateway(`api/grainBank/${path}`, { ...allRows, ...body })).data,
    // The platform's `data` is itself JSON text, hence the second parse. Text that doesn't parse
    // throws and ends the run instead of being noted as a contradiction.
    fetchFromPlatform: async (operation: OperationName, parameters: object = {}): Promise<Row> =>
      JSON.parse((await runOperation(operation, parameters)).data),
    // A path may already have a query, in which case the page parameters must follow with `&`
    // rather than start a second `?`.
    fetchFromLender: async (path: string): Promise<Row> =>
      (await getFromGateway(`finance-platform/${path}${path.includes('?') ? '&' : '?'}current=1&size=999`)).data,
    postToLender: (path: string, body: object = {}): Promise<ApiResponse> =>
      post(`finance-platform/${path}`, { current: 1, size: 999, ...body }, person),
    fetchFromMall: async (path: string, kind = 'api'): Promise<Row> =>
      (await post(`product-center/${kind}/farmerGoods/${path}`, {}, person)).data,
    fetchFromKestrova: async (path: string, body: object = {}): Promise<Row> => (await postToGateway(`api/${path}`, body)).data,
  }
}
export type OwnerClient = ReturnType<typeof createOwnerClient>

/**
 * A check reports through `expectSame`, which notes a difference and returns, so the comparisons
 * after it still run. An exception does end the check.
 */
type Check = (owner: OwnerClient, expectSame: (description: string, first: unknown, second: unknown) => void) => Promise<void>

/**
 * The keys are the names that `findContradictions` accepts, and their order is the order in which
 * the checks run by default.
 */
const checks: Record<string, Check> = {
  // Follows the same grain through three sources: the platform's stock against its own receipts
  // site by site, then the totals against the bank and the lender. The platform and the lender
  // count in tonnes, the bank in kilograms, hence the divisions by 1000.
  async stock({ fetchFromPlatform, fetchFromBank, fetchFromLender, idNumber }, expectSame) {
    const stock: Row[] = await fetchFromPlatform('listStock')
    // Several stock rows can share a grain and a site, so the pairs are made unique. The pair is
    // split at the space again below, which requires that neither name contains one.
    const sites = [...new Set(stock.map((row) => `${row.productCategoriesName} ${row.siteName}`))]
    let storedTonnes = 0
    for (const site of sites) {
      const [productCategoriesName, siteName] = site.split(' ')
      // The order of the types matters for the destructuring: 1 gives what is in store, 2 what is
      // arriving.
      const [inStore, arriving] = await Promise.all(
        [1, 2].map((type) => fetchFromPlatform('listReceipts', { productCategoriesName, siteName, type })),
      )
      expectSame(
        `stock of ${site}`,
        sumField(
          stock.filter((row) => `${row.productCategoriesName} ${row.siteName}` === site),
          'inventoryCount',
        ),
        sumField([...inStore, ...arriving], 'receiptCount'),
      )
      // Arriving grain is part of the platform's stock figure above but is left out here, because
      // this total is compared with the bank's receipts.
      storedTonnes = add(storedTonnes, sumField(inStore, 'receiptCount'))
    }
    const receipts: Row[] = (await fetchFromBank('warehouseReceipt/pageForApp')).list
    // Receipts of status 5 no longer count towards the stored or the pledged weight.
    const openReceipts = receipts.filter(({ status }) => status !== 5)
    expectSame('receipts of the platform and of the bank', storedTonnes, sumField(openReceipts, 'warehouseAmount') / 1000)
    expectSame(
      'sum over the receipts',
      (await fetchFromBank('warehouseReceipt/getStatusAmount')).doingAmount,
      sumField(openReceipts, 'warehouseAmount'),
    )
    const counts: Row[] = await fetchFromLender(`api/warehouseReceipt/pledgeCount/${idNumber}`)
    // Two figures are held against the same one, so the expected value is repeated: receipts with
    // 3000 kg pledged expect [3, 3].
    expectSame(
      'pledged',
      [sumField(stock, 'pledgeStockNum'), sumField(counts, 'pledged')],
      Array(2).fill(sumField(openReceipts, 'pledgeAmount') / 1000),
    )
    expectSame(
      'grain that can be pledged',
      sumField(counts, 'noPledge'),
      sumField((await fetchFromLender('api/finCredit/warehouse/list')).records, 'amount'),
    )
  },

  // Compares the agreements in the bank's two lists, then the end and weight of each one in force,
  // and at last whether stored and booked grain together fit into the planned amounts.
  async agreements({ fetchFromBank, fetchFromPlatform, fetchFromLender, idNumber }, expectSame) {
    const offeredAgreements: Row[] = (await fetchFromBank('cooperationProtocol/queryCooperationProtocolForDopra', { idCardNo: idNumber }))
      .list
    const listedAgreements: Row[] = (await fetchFromBank('cooperationProtocol/queryList', { contractStatus: 2 })).list
    const agreementEnds: Row[] = await fetchFromLender('api/finance/getAllCoopProtocolbyPhone')
    const bookings: Row[] = (await Promise.all([1, 2].map((status) => fetchFromPlatform('listBookings', { status })))).flatMap(
      ({ records }) => records,
    )
    // The two lists may come in different orders, so the codes are sorted before comparing. `map`
    // makes new arrays, which leaves the rows as they were.
    expectSame(
      'agreements in force',
      offeredAgreements.map((row) => row.protocolCode).sort(),
      listedAgreements.map((row) => row.protocolCode).sort(),
    )
    for (const row of listedAgreements) {
      const { delegateEndDate } = await fetchFromBank('cooperationProtocol/find', { id: row.id })
      // An agreement that the lender doesn't list yields undefined here, which is reported as soon
      // as the bank names an end date.
      expectSame(
        `end of ${row.protocolCode}`,
        agreementEnds.find(({ protocolCode }) => protocolCode === row.protocolCode)?.delegateEndDate,
        delegateEndDate,
      )
      expectSame(
        `weight under ${row.protocolCode}`,
        await fetchFromBank(`cooperationProtocol/getWeightJz/${row.protocolCode}`),
        row.allAmount,
      )
    }
    for (const grain of new Set(offeredAgreements.map(({ grainSub }) => grainSub))) {
      const grainAgreements = listedAgreements.filter((row) => row.grainVariety === grain)
      // Counts what is still to come of each booking. The floor of 0 keeps an overfilled booking
      // from making room for others: 30 booked and 32 brought adds 0, not -2.
      const expectedTonnes = sumField(
        bookings.filter((row) => row.grainCategory === grain),
        (row) => Math.max(0, sub(row.deliveryQuantity, row.actualQuantity)),
      )
      const plannedTonnes = sumField(grainAgreements, 'planAmount')
      // Stored kilograms become tonnes before the bookings are added. With 40,000 kg stored, 15
      // tonnes expected and 60 planned, 55 <= 60 holds.
      expectSame(
        `${grain} within its agreements`,
        add(sumField(grainAgreements, 'allAmount') / 1000, expectedTonnes) <= plannedTonnes,
        true,
      )
    }
  },

  async bookings({ fetchFromPlatform }, expectSame) {
    for (const status of [2, 3]) {
      for (const booking of (await fetchFromPlatform('listBookings', { status })).records as Row[]) {
        const { appointCode, actualQuantity, deliveryQuantity, returnCarNum, contactsInformation } = booking
        // Here 2 asks for trucks that were unloaded and 1 for those sent back, in the order of the
        // destructuring. The first list is compared by weight, the second by the number of trucks.
        const [storedTrucks, returnedTrucks] = await Promise.all(
          [2, 1].map((isReturn) => fetchFromPlatform('listTrucks', { appointCode, queryScenario: 2, isReturn })),
        )
        expectSame(`${appointCode} brought`, sumField(storedTrucks, 'netWeight'), actualQuantity)
        expectSame(`${appointCode} brought no more than was booked`, actualQuantity <= deliveryQuantity, true)
        expectSame(`${appointCode} sent back`, returnedTrucks.length, returnCarNum)
        for (const { phone, textStatus } of contactsInformation) {
          // The other query scenario finds trucks by the phone of a contact. `textStatus` must be
          // 2 exactly when that contact has at least one truck.
          const trucks: Row[] = await fetchFromPlatform('listTrucks', { appointCode, queryScenario: 1, contactsPhone: phone })
          expectSame(`trucks of ${phone}`, trucks.length > 0, textStatus === 2)
        }
      }
    }
  },

  async qualities({ fetchFromPlatform, fetchFromBank, runOperation }, expectSame) {
    const confirmations: Row[] = await fetchFromPlatform('listQualityConfirmations', { warehouseReceipt: '' })
    const unsigned = confirmations.filter(({ status }) => status === 5)
    const atBank: Row[] = (await fetchFromBank('syntheticalEnterQuality/page', { status: '6' })).list
    // The bank's list is compared with the confirmations of type 1 alone; the loop below tries the
    // unsigned ones of all types.
    expectSame(
      'qualities to be signed',
      unsigned
        .filter(({ type }) => type === 1)
        .map(({ code }) => code)
        .sort(),
      atBank.map((row) => row.identityConfirmCode).sort(),
    )
    // Uses `runOperation` rather than `fetchFromPlatform` because the result code matters here,
    // not the data. It is text, so '10000' has to be compared as a string.
    for (const { code, type } of unsigned)
      expectSame(`${code} can be signed`, (await runOperation('startQualitySignature', { code, type })).code, '10000')
  },

  // Checks each transfer letter against its stored document and the receipt that the document
  // names. A letter without a document, or a document without a receipt number, throws.
  async letters({ postToGateway, fetchFromBank, idNumber }, expectSame) {
    const request = async (path: string, body = {}) =>
      postToGateway(`admin/goodsOwnershipTransfer/${path}`, { firstPartyNumber: idNumber, ...body })
    const letters: Row[] = (await request('getSigndByCardNumList', { status: '5,6', signStatus: '0,1' })).data
    expectSame('letters to sign', (await request('getSigndCountByCardNum')).data, letters.length)
    // Collects the receipt numbers over all letters, so that the same receipt turning up in a
    // second letter is noticed.
    const soldReceiptNumbers: string[] = []
    const receipts: Row[] = (await fetchFromBank('warehouseReceipt/pageForApp')).list
    for (const { id, fileId, quantity, includeTaxAmount, transferNo, transferType } of letters) {
      expectSame(`letter ${transferNo} can be signed`, (await request('firstSigndByid', { id })).code, '10000')
      const text = findStoredDocument(fileId)!.paragraphs.join()
      // `join` puts a comma between paragraphs, and `\w+` stops there, so the number can't run
      // into the next paragraph.
      const number = /仓单编号(\w+)/.exec(text)![1]
      expectSame(`grain of letter ${transferNo} in another one`, soldReceiptNumbers.includes(number), false)
      soldReceiptNumbers.push(number)
      // Except for transfer type 1, a letter must cover its whole receipt: 12,500 kg needs a
      // quantity of 12.5. A receipt that isn't found counts as 0 tonnes.
      if (transferType !== 1)
        expectSame(
          `grain of letter ${transferNo}`,
          (receipts.find((row) => row.warehouseOrderNumber === number)?.warehouseAmount ?? 0) / 1000,
          quantity,
        )
      // The document must print the amount just as JavaScript does: 1234.5 is looked for as
      // 1234.5, not as 1234.50.
      expectSame(
        `sum of letter ${transferNo}`,
        [isWholeCents(includeTaxAmount), text.includes(`总金额${includeTaxAmount}元`)],
        [true, true],
      )
    }
  },

  async outgoing({ fetchFromPlatform, fetchFromBank }, expectSame) {
    const rows: Row[] = (await fetchFromPlatform('listOutboundOrders', { status: '' })).records
    for (const row of rows) {
      const key = { warehouseOrderConsigneeId: row.warehouseOrderConsigneeId }
      const [summary, drivers] = await Promise.all([
        fetchFromPlatform('getOutboundOrder', key),
        fetchFromPlatform('listDrivers', { ...key, inHouseStatus: '' }),
      ])
      const loads: Row[] = drivers.flatMap((driver: Row) => driver.outboundConfirmOrderList)
      // Laying the row over the summary changes nothing if the summary has all fields of the row
      // with equal values. The summary may have more: {a: 1} agrees with {a: 1, b: 2}, but {a: 3}
      // doesn't.
      expectSame(`order ${row.commandId}`, { ...summary, ...row }, summary)
      expectSame(`loads of ${row.commandId}`, sumField(loads, 'netWeight'), row.realQuantity)
      expectSame(
        `unsigned loads of ${row.commandId}`,
        sumField(
          loads.filter(({ signStatus }) => signStatus !== 2),
          'netWeight',
        ),
        row.unsignedQuantity,
      )
      // An order has status 2 exactly when the planned quantity has gone out and no load is left
      // unsigned.
      expectSame(`${row.commandId} done`, row.status === 2, row.realQuantity === row.planQuantity && !row.unsignedQuantity)
    }
    const range = { beginDate: '', endDate: '9999' }
    for (const type of [0, 1]) {
      for (const row of (await fetchFromBank('outStorageApply/queryByUserId', { ...range, outStorageStsType: type })) as Row[]) {
        const detail = await fetchFromBank('outStorageApply/queryByApplyId', { outStorageApplyId: row.id })
        // For applications of type 0 just the receipts with status '4' count towards the amount,
        // for type 1 all of them do.
        const chosenReceipts = detail.list
          .flatMap((point: Row) => point.warehouseReceiptDTOList)
          .filter(({ status }: Row) => type === 1 || status === '4')
        expectSame(`state of ${row.outStorageApplyNumber}`, detail.outStorageStsType, String(type))
        expectSame(
          `receipts of ${row.outStorageApplyNumber}`,
          [sumField(chosenReceipts, 'warehouseAmount'), Number(detail.applyOutCount)],
          [row.applyOutCount, row.applyOutCount],
        )
        // The part of a command id before its first hyphen is the number of the application, so
        // A12-1 and A12-2 both belong to A12. Applications without orders skip the comparison of
        // planned quantities.
        const orders = rows.filter(({ commandId }) => commandId.split('-')[0] === row.outStorageApplyNumber)
        if (orders.length) expectSame(`orders of ${row.outStorageApplyNumber}`, sumField(orders, 'planQuantity'), row.applyOutCount)
        for (const { commandId, siteName, planQuantity } of orders) {
          const pointsAtSite = detail.list.filter(({ warehousePoint }: Row) => warehousePoint.startsWith(siteName))
          const amount = sumField(pointsAtSite, (point) => sumField(point.warehouseReceiptDTOList, 'warehouseAmount'))
          expectSame(`grain that ${commandId} fetches in ${siteName}`, planQuantity, amount)
        }
      }
    }
  },

  async costs({ fetchFromBank }, expectSame) {
    for (const row of (await fetchFromBank('settlementRecord/settlementRecordList')) as Row[]) {
      const detail = await fetchFromBank('settlementRecord/settlementDetailById', { settlementRecordId: row.id })
      expectSame(
        `statement ${row.id}`,
        add(sumField(detail.list, 'amount'), sumField(detail.adjustList, 'adjustAmount')),
        row.aggregateAmount,
      )
      const payment = await fetchFromBank('transferAccountInfo/queryBySettlementId', { settlementId: row.id })
      // Without a payment the sum is compared with itself and passes. Whether there should be one
      // is decided by the next comparison, against the state that means "to be paid".
      expectSame(`payment of ${row.id}`, payment ? payment.amount : row.aggregateAmount, row.aggregateAmount)
      expectSame(`${row.id} is paid or not`, !!payment, row.settlementRecordStsName !== '待支付')
    }
  },

  async protections({ getFromGateway, fetchFromKestrova, fetchFromBank }, expectSame) {
    const platforms: Row[] = await fetchFromBank('outStorageApply/selectPlatformId')
    // Finds the counterparty's platform by name and adds up the owner's receipts there, in tonnes.
    // Variety 1 is asked for as maize, others as soybeans. A counterparty without a platform gives
    // 0.
    const fetchStoredTonnes = async ({ counterpartiesName, variety }: Row) => {
      const { platformId } = platforms.find(({ platformName }) => platformName === counterpartiesName) ?? {}
      const points: Row[] = platformId
        ? await fetchFromBank('outStorageApply/selectWareHouseInfo', { platformId, grainSortId: variety === 1 ? '玉米' : '黄大豆' })
        : []
      return (
        sumField(
          points.flatMap(({ warehouseReceiptDTOList }) => warehouseReceiptDTOList),
          'warehouseAmount',
        ) / 1000
      )
    }
    const home = (await getFromGateway('order-center/admin/kestrovaTradeContract/kestrovaFirst')).data
    const letters: Row[] = (
      await Promise.all(
        ['price', 'quantity', 'difference', 'settlement'].map((kind) => fetchFromKestrova(`kestrova/${kind}ConfirmationLetterList`)),
      )
    ).flat()
    expectSame('letters of protections', home.signedCount, letters.length)
    expectSame(
      'margin that is due',
      home.marginMount,
      sumField(await fetchFromKestrova('kestrovaSubscribe/selectCreditPage'), 'marginCredit'),
    )
    for (const { fileId, id } of letters) expectSame(`letter ${id} isn't signed`, findStoredDocument(fileId)?.signedOn, undefined)
    const unsignedFileIds = new Set(letters.map(({ fileId }) => fileId))
    for (const tradeContract of home.kestrovaTradeContractDTOList as Row[]) {
      const { tradeNo, amount, status, kestrovaCommonDTO: totals } = tradeContract
      const protections: Row[] = await fetchFromKestrova('kestrovaSubscribe/querySubscribeList', { tradeContractNo: tradeNo })
      // A protection stays open while at least one of its records is in none of the four final
      // states: expired, defaulted, finished or exercised.
      const openProtections = protections.filter((protection) =>
        protection.kestrovaSubscribeInfoList.some(
          ({ statusValue }: Row) => !['已失效', '已违约', '已完结', '已行权'].includes(statusValue),
        ),
      )
      expectSame(`protected under ${tradeNo}`, sumField(openProtections, 'subscribeQuantity'), totals.subscribeQuantity)
      const agreed = status === 1 ? sub(amount, totals.subscribeQuantity, totals.settleAmount) : 0
      // For trade type 1 the stored grain also sets a limit, rounded down to full tens: with 120
      // tonnes agreed and 87.4 stored, 80 remain. Other types keep the agreed remainder.
      expectSame(
        `remaining tonnes of ${tradeNo}`,
        totals.remanderAmount,
        tradeContract.tradeType === 1 ? Math.min(agreed, Math.floor((await fetchStoredTonnes(tradeContract)) / 10) * 10) : agreed,
      )
      for (const record of protections.flatMap((protection) => protection.kestrovaSubscribeInfoList) as Row[]) {
        const { subscribeNo, lockNo, settlementNo, typeValue } = record
        // A settlement is looked up by its own number. Other records go by the lock number if they
        // have one, otherwise by the subscription number.
        const key = typeValue === '结算' ? { settleNo: settlementNo } : lockNo ? { lockNo } : { subscribeNo }
        const detail = await fetchFromKestrova('kestrovaSubscribe/querySubscribeDetailInfo', key)
        expectSame(`${typeValue} ${subscribeNo}`, { ...detail, ...record }, detail)
        for (const file of [detail.priceFileId, detail.quantityFileId, detail.spreadsFileId, detail.settleAckFileId]) {
          // Documents must be signed unless their id is in the list of letters that wait for a
          // signature. Ids that the detail lacks are skipped.
          if (file)
            expectSame(`letter of ${typeValue} ${subscribeNo} signed`, !!findStoredDocument(file)?.signedOn, !unsignedFileIds.has(file))
        }
      }
    }
  },

  async credits({ fetchFromLender }, expectSame) {
    const creditLines: Row[] = (await fetchFromLender('api/finance/hasCredit/page')).records.filter(
      (row: Row) => row.creditStatus === 'EFFECTIVE',
    )
    const agreements: Row[] = await fetchFromLender('api/finance/getAllCoopProtocolbyPhone')
    expectSame(
      'available on all credit lines',
      await fetchFromLender('api/finCredit/getCreditUnused'),
      sumField(creditLines, 'creditUnused'),
    )
    for (const creditLine of creditLines) {
      const { product } = await fetchFromLender(`api/finCredit/${creditLine.id}`)
      expectSame(`credit ${creditLine.productName}`, product, creditLine)
      // The limit splits into what can still be borrowed, what is to be repaid and what is applied
      // for: 60,000 + 30,000 + 10,000 make a limit of 100,000.
      expectSame(
        `sums of credit ${creditLine.productName}`,
        add(creditLine.canLoanAmount, creditLine.waitRefundAmount, creditLine.applyLoanAmount),
        creditLine.passCreditLimit,
      )
      const agreementEnd = agreements.find(({ protocolCode }) => protocolCode === creditLine.agreementSn)?.delegateEndDate
      if (agreementEnd) expectSame(`${creditLine.productName} ends with its agreement`, creditLine.creditEndDate <= agreementEnd, true)
    }
  },

  // Compares the lender's loan list with the portal, the totals, the details of each loan, the
  // pledge confirmations and the contracts. Loans are matched by id across the lists, since each
  // source returns its own rows.
  async loans({ fetchFromLender, postToLender, postToGateway, fetchFromBank }, expectSame) {
    const receipts: Row[] = (await fetchFromBank('warehouseReceipt/pageForApp')).list
    const loans: Row[] = (await fetchFromLender('api/finLoan/getFinLoanPageByStatus')).records
    const paidOutLoans = loans.filter(({ loanStatus }) => ['SUCCESS', 'OVERDUE', 'PARTCLOSEOFF'].includes(loanStatus))
    const portalLoans: Row[] = (await postToLender('api/finLoan/getLoansForMobile', { type: 1 })).data.records
    const overdue = loans.filter(({ loanStatus }) => loanStatus === 'OVERDUE').map(({ id }) => id)
    const totals = (await postToLender('api/finLoan/myLoanDetail')).data
    expectSame('capital that is owed', totals.remainNeedPay, sumField(portalLoans, 'remainNeedPay'))
    expectSame(
      'overdue capital',
      totals.overdueCapital,
      sumField(
        portalLoans.filter(({ id }) => overdue.includes(id)),
        'remainNeedPay',
      ),
    )
    const statistics = await fetchFromLender('api/finRepaymentExpired/statistics')
    expectSame(
      'overdue loans',
      [statistics.expiredNum, statistics.expiredTotal],
      [
        overdue.length,
        sumField(
          paidOutLoans.filter(({ id }) => overdue.includes(id)),
          'remainNeedPay',
        ),
      ],
    )
    // The portal should show exactly the loans that have a `replyLoanDate`.
    expectSame(
      'loans in the portal',
      portalLoans.map(({ id }) => id).sort(),
      loans
        .filter(({ replyLoanDate }) => replyLoanDate)
        .map(({ id }) => id)
        .sort(),
    )
    for (const loan of loans) {
      const detail = await fetchFromLender(`api/finLoan/${loan.id}`)
      expectSame(`loan ${loan.loanNo}`, { ...detail, ...loan }, detail)
      const [repaid, sum] = [sumField(detail.finRepaymentRegisterList, 'repaymentTotal'), add(loan.replyCapital ?? 0, loan.interest)]
      expectSame(`repaid of ${loan.loanNo}`, repaid, loan.repaymentTotalAmount)
      // Holds for loans that were paid out: 10,000 granted with 300 interest and 4,000 repaid
      // leaves 6,300. `includes` compares by identity, which works because `filter` kept the same
      // row objects.
      if (paidOutLoans.includes(loan)) expectSame(`owed on ${loan.loanNo}`, loan.remainNeedPay, sub(sum, repaid))
    }
    for (const { pledgeConfirmNo, pledgePrice, pledgeBorrowAmount, snList } of (await postToGateway('api/finance/pledgeConfirmDesc')).data
      .data.records as Row[]) {
      const tonnes =
        sumField(
          receipts.filter((row) => snList.includes(row.warehouseOrderNumber)),
          'warehouseAmount',
        ) / 1000
      // A price rounded to cents is off by up to 0.005 per tonne, and the sum by a cent more.
      // Borrowing 10,000 on 7 tonnes gives 1428.57, which comes back as 9999.99, within the 0.045
      // allowed.
      expectSame(`price in ${pledgeConfirmNo}`, Math.abs(mul(pledgePrice, tonnes) - pledgeBorrowAmount) <= tonnes * 0.005 + 0.01, true)
    }
    const applications: Row[] = (await fetchFromLender('api/finLoan/applyRecords')).records
    for (const contract of (await fetchFromLender('api/contract')) as Row[]) {
      // Contracts carry the application number inside their name. If no application matches, the
      // status is undefined and the contract must not be waiting for a signature.
      const { applyStatus } = applications.find(({ applyNo }) => contract.contractName.includes(applyNo)) ?? {}
      expectSame(
        `${contract.contractName} is to be signed`,
        contract.bizStatus === 'TO_BE_SIGNED',
        ['NEEDSIGN', 'TOBE_SIGNED'].includes(applyStatus),
      )
      const document = findStoredDocument(contract.id)!
      expectSame(`${contract.contractName} signed`, !!document.signedOn, contract.bizStatus === 'SIGNATURE_COMPLETED')
      expectSame(`${contract.contractName} mentions the loan`, /借款|贷款|授信/.test(document.paragraphs.join()), true)
    }
  },

  async mall({ fetchFromMall }, expectSame) {
    const [orders, payments, points] = await Promise.all([
      fetchFromMall('order/myOrders'),
      fetchFromMall('order/myGoods'),
      fetchFromMall('equity/queryByIdCardNum/1', 'admin'),
    ])
    // Orders of status 5 are left out of the totals, though their goods and contracts are still
    // checked below.
    const openOrders = orders.filter(({ status }: Row) => status !== 5)
    expectSame('farm inputs', payments.goodsTotalAmount, sumField(openOrders, 'totalAmount'))
    expectSame(
      'paid for farm inputs',
      payments.lockedAmount,
      sumField(openOrders, (row) => row.paidAdvanceAmount + row.paidFinalPayment),
    )
    for (const order of orders) {
      expectSame(
        `goods of ${order.orderNo}`,
        sumField(order.orderDetails, (line) => mul(line.salesPrice, line.reserveNum)),
        order.totalAmount,
      )
      const contractText = findStoredDocument(order.fileOssId)?.paragraphs.join()
      // An order without a stored contract passes; where there is one, it must state the order's
      // total.
      expectSame(`contract of ${order.orderNo}`, !contractText || contractText.includes(`总金额${order.totalAmount}元`), true)
    }
    // Changes with an empty or zero `equityType` are the ones that add to the total.
    const earnedPoints = sumField(
      points.changeList.filter(({ equityType }: Row) => !equityType),
      'changePoint',
    )
    expectSame(
      'points',
      [points.cerealPointTotal, points.cerealPointUnused],
      [earnedPoints, points.cerealPointEffective - points.cerealPointUsed],
    )
  },
}

export const checkNames = Object.keys(checks)

/** Returns a message for each pair of figures that should be equal but differ. */
export async function findContradictions(owner: OwnerClient, names = checkNames): Promise<string[]> {
  const contradictions: string[] = []
  const expectSame = (description: string, first: unknown, second: unknown) => {
    // The comparison is strict and deep: 1 and '1' differ, and so do arrays in another order. That
    // is why checks convert and sort before they compare.
    if (!isDeepStrictEqual(first, second)) contradictions.push(`${description}: ${inspect(first)} and ${inspect(second)}`)
  }
  // One check at a time keeps the messages in order and the requests of different checks from
  // mixing. A name that isn't among `checkNames` throws.
  for (const name of names) await checks[name](owner, expectSame)
  return contradictions
}
