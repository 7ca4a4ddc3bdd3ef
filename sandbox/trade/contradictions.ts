// Compares the responses about one seller's sales: a value that several responses contain must be the same in all of them.
// The tests run this check after random sequences of user actions.
import { add, div, mul, sub } from '@/utils/decimal'
import { findStoredDocument } from '../pages/documents'

// These checks read a few fields of many different responses, so rows have no type.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Row = any
/**
 * Resolves to the content of a response's data field, without the code around it. A request that
 * rejects ends the whole comparison.
 */
type FetchData = (path: string, body?: object) => Promise<Row>

const orderPath = 'order-center/api/order'
const personalSalePath = 'order-center/api/grain/personalSale'
const purchasePath = 'order-center/api/financeManagePurchaseMain'
const grainControlPath = 'order-center/api/grain/control'

/**
 * One page has to hold all records: the contract checks look up each load's sheet among those that
 * were fetched with this page.
 */
const allRows = { page: { pageNo: 1, pageSize: 999 } }
/**
 * Starts from 0, so an empty list has the sum 0 and is still compared with the other responses.
 */
const sumBy = (rows: Row[], value: (row: Row) => number) => add(0, ...rows.map(value))
/**
 * Numbers may differ by less than 0.000001, which absorbs the tails of unit conversions. Other
 * values are compared as text, so a status of 8 equals '8'.
 */
const isSame = (first: unknown, second: unknown) =>
  typeof first === 'number' && typeof second === 'number' ? Math.abs(first - second) < 1e-6 : String(first) === String(second)

/** Remembers the first value of each figure, and records every response that contains another value. */
class Comparison {
  /**
   * Collects the messages of record and check in the order in which they were found. It stays
   * empty if all responses agree.
   */
  readonly contradictions: string[] = []
  /**
   * All sources share this map. Two checks are compared with each other only if they use the same
   * record key and the same figure name, so renaming a figure in one place silently ends its
   * comparison.
   */
  private values = new Map<string, { value: unknown; source: string }>()

  /** Compares a record's figures with those of earlier responses. Empty figures are ignored. */
  record(source: string, recordKey: string, figures: Record<string, unknown>): void {
    for (const [name, value] of Object.entries(figures)) {
      // Zero and false are real values and are compared. A source that lacks a figure neither sets
      // the reference nor contradicts it.
      if (value === undefined || value === null || value === '') continue
      const figureKey = `${recordKey}: ${name}`
      const firstEntry = this.values.get(figureKey)
      // The first value stays the reference. If three sources say 5, 6 and 6, the second and the
      // third are both reported, although the first may be the wrong one.
      if (!firstEntry) this.values.set(figureKey, { value, source })
      else if (!isSame(firstEntry.value, value))
        this.contradictions.push(`${figureKey} is ${firstEntry.value} in ${firstEntry.source}, and ${value} in ${source}`)
    }
  }

  /**
   * For rules that aren't a plain comparison of two sources, such as an order of times or a fact
   * in a document.
   */
  check(isCorrect: boolean, problem: string): void {
    if (!isCorrect) this.contradictions.push(problem)
  }
}

/**
 * Flattens depots, their grains and their loads into one list. Each load gets a copy of its depot
 * and grain, which the response states only on the outer levels. A response without depots gives
 * an empty list.
 */
const listLoadsIn = (depots: Row[] = []): Row[] =>
  depots.flatMap(({ storeLocation, grainResult }) =>
    grainResult.flatMap(({ grainType, detail }: Row) => detail.map((load: Row) => ({ ...load, storeLocation, grainType }))),
  )

/**
 * Cuts a time to its date, so '2030-05-01 15:00:00' and '2030-05-01' count as the same day. A
 * missing time gives an empty text, which record ignores.
 */
const getDay = (time = '') => time.slice(0, 10)

/** Checks that all lists and settlement sheets show the same data for each load. */
async function checkLoads(fetchData: FetchData, comparison: Comparison) {
  const { list: records } = await fetchData(`${purchasePath}/query`, allRows)
  // The sheets are requested by the codes of the sales records. They are the first source for
  // every load, so later messages about a load usually name the sheet as the reference.
  const sheets: Row[] = await fetchData(`${personalSalePath}/getNeedConfirmSettlementReceiptList`, {
    codeList: records.map(({ code }: Row) => code),
  })
  for (const sheet of sheets) {
    // The price is per kilogram and the weight in tonnes. At 2.35 and 40 t the amount should be
    // 2.35 * 40 * 1000 = 94000, with a tolerance of 0.005 * 40 + 0.01 = 0.21. A sheet without a
    // settlementStatus must have no amount at all.
    const { entryRegistrationNumber: code, settlementStatus, settlementPriceFinal: price, pureWeight, settlementAmount: amount } = sheet
    comparison.record('the settlement sheet', code, {
      plate: sheet.licensePlateNumber,
      depot: sheet.storageLocation,
      grain: sheet.grainAttribute,
      weight: pureWeight,
      net: sheet.netWeight,
      arrival: sheet.tareInspectionTime,
      price,
      due: settlementStatus ? sheet.remainingPayableAmount : undefined,
      isPaid: settlementStatus === 4,
      paidAt: sheet.settlementTime,
    })
    // The order of this array is the order in which a load passes through these steps.
    const steps = [
      'cardOpeningTime',
      'inspectionTime',
      'grossInspectionTime',
      'tareInspectionTime',
      'pricingApplicationTime',
      'settlementConfirmationTime',
      'settlementTime',
    ]
    // Steps that haven't happened yet have no time and are left out.
    const times = steps.map((step) => sheet[step]).filter(Boolean)
    // Sorting as text gives the order in time because the times begin with the year. The copy
    // matters, since sort changes its array and would otherwise compare it with itself. Equal
    // times pass.
    comparison.check(times.join() === [...times].sort().join(), `${code} has its steps in the wrong order: ${times.join(', ')}`)
    // The price is rounded, so the amount may differ a little from weight times price.
    comparison.check(
      settlementStatus ? Math.abs(sub(amount, mul(price, pureWeight, 1000))) <= 0.005 * pureWeight + 0.01 : amount === undefined,
      `${code} has the amount ${amount} for ${pureWeight} t at ${price}`,
    )
  }

  for (const record of records) {
    // weightJz is in kilograms: 39640 becomes 39.64 t. An amount of 0 is turned into undefined, so
    // that it isn't compared with the sheet. Paid is 3 here, but 4 on the sheet and 1 in the
    // settlement of appointments.
    comparison.record('the sales records', record.code, {
      plate: record.salePersonnelCph,
      grain: record.goodsname,
      weight: div(record.weightJz, 1000),
      due: record.moneySfkje || undefined,
      isPaid: record.statusFlag === 3,
      paidAt: record.dateFkrq,
    })
  }

  // The same load may stand in several of these lists. They go into one array, and every
  // occurrence is compared under the load's code.
  const loadLists = [await fetchData(`${personalSalePath}/iWannaSettlement`)]
  for (const [settlementType, status] of [
    [1, 1],
    [2, 1],
    [2, 2],
  ])
    loadLists.push(await fetchData(`${personalSalePath}/getSettlementInfo`, { settlementType, status }))
  for (const load of loadLists.flatMap(({ storeLocation }) => listLoadsIn(storeLocation))) {
    comparison.record('the selection lists', load.code, {
      plate: load.salePersonnelCph,
      depot: load.storeLocation,
      grain: load.grainType,
      weight: load.pureWeight,
      arrival: load.datePjrq,
      price: load.moneyDjje,
    })
  }

  // The data field of this response is itself JSON text and has to be parsed first. Its weights
  // are in kilograms.
  const { settlementList } = JSON.parse((await fetchData(`${grainControlPath}/settlement/list`, { pageSize: 999 })).data)
  for (const load of settlementList) {
    comparison.record('the settlement of appointments', load.settlementCode, {
      plate: load.licensePlateNumber,
      grain: load.productCategoriesName,
      weight: div(load.pureWeight, 1000),
      due: load.amountActuallyPaid,
      isPaid: load.state === 1,
    })
  }
  return {
    sheets: new Map(sheets.map((sheet) => [sheet.entryRegistrationNumber, sheet])),
    listed: new Set<string>(settlementList.map((load: Row) => load.settlementCode)),
  }
}

/** Checks that the contract list, the add-on pages and the documents show the same figures for a contract's add-ons. */
async function checkAddOns(fetchData: FetchData, comparison: Comparison, contract: Row): Promise<void> {
  // Reads the card and the page through the same mapping, so both use the same figure names. The
  // checks of pricings and of the contract page use some of these names too, and are compared with
  // them.
  const getFigures = (addOn: Row) => ({
    quantity: addOn.quantity,
    base: addOn.basePrice,
    cost: addOn.deliveryPrice,
    deadline: addOn.deadline,
    gain: addOn.settlementPrice,
    price: addOn.pricing,
    status: addOn.status,
  })
  /** After an add-on was split, its parts share one signed document, which states their total quantity. */
  const tonnesByDocument = new Map<string, number>()
  for (const addOn of contract.summerOrderIncreasesApiDTOList) {
    const { contractNumber: number, id, status } = addOn
    // The key is the add-on's own number, not that of the contract to which it belongs.
    comparison.record('the card', number, getFigures(addOn))
    const detail = await fetchData(`${orderPath}/futures/detail/${id}`)
    comparison.record('the page', number, getFigures(detail))
    const priceHistory: Row[] = detail.orderFuturesTrovellRecordBargainingDetailDTOList ?? []
    // The last entry of the history must show the add-on's current status. An empty history gives
    // undefined and is skipped.
    comparison.record('the price history', number, { status: priceHistory.at(-1)?.currentStatus })
    const document = findStoredDocument(detail.contractLink)
    // Except with status 8, a document must be signed exactly if the status is above 1. A missing
    // document counts as unsigned, and its empty text then fails the search for facts below.
    const text = document?.paragraphs.join('') ?? ''
    comparison.check(
      Number(status) === 8 || !!document?.signedOn === Number(status) > 1,
      `${number} is ${status}, and its document was signed ${document?.signedOn}`,
    )
    // Adds up the parts that share a document. The first part finds no entry yet, so add has to
    // count undefined as zero.
    tonnesByDocument.set(detail.contractLink, add(tonnesByDocument.get(detail.contractLink), addOn.quantity))
    if (Number(status) < 7)
      for (const fact of [`基准价${addOn.basePrice}元`, `截止日：${getDay(addOn.deadline)}`])
        comparison.check(text.includes(fact), `the document of ${number} doesn't say ${fact}`)
    // With status 3 a countdown is running, in seconds. A deadline in one hour should give 3600,
    // and 3600 * 1000 ms added to the present must meet the deadline. The 2 seconds of tolerance
    // cover the time that the requests take. Without an answer the rest counts as 0.
    if (Number(status) === 3) {
      const { remainingPricingPeriod = 0 } = (await fetchData(`${orderPath}/pricing/income/queryCountdown/${number}`)) ?? {}
      comparison.check(
        Math.abs(Date.parse(addOn.deadline.replace(' ', 'T')) - Date.now() - remainingPricingPeriod * 1000) < 2000,
        `${number} counts down to another end than ${addOn.deadline}`,
      )
    }
  }
  // Runs after all add-ons are added up. If 50 t were split into 30 and 20, the shared document
  // must still say 50吨, and neither part alone would match it.
  for (const [fileId, quantity] of tonnesByDocument) {
    comparison.check(
      !!findStoredDocument(fileId)?.paragraphs.join('').includes(`${quantity}吨`),
      `a document of ${contract.contractNumber} is for something else than ${quantity} t`,
    )
  }
}

/** Compares the tonnes for which the seller can buy price add-ons: on the contract's card and on the purchase page. */
async function checkPurchasableTonnes(fetchData: FetchData, comparison: Comparison, contract: Row): Promise<void> {
  const { contractNumber, type, status, notBuyIncreasesQuantity: purchasable, renewalIncreasesQuantity: renewable } = contract
  // Other contracts are skipped: the comparison covers types 1 and 9 with status 8.
  if (Number(status) !== 8 || ![1, 9].includes(type)) return
  comparison.record('the card', contractNumber, { purchasable, renewable })
  const { limitMax } = await fetchData(`${orderPath}/futures/increases/queryQuantity`, { contractNumber })
  // The same request with the renewal flag gives the tonnes whose add-ons can be renewed, which
  // the card shows as a separate figure.
  const renewal = await fetchData(`${orderPath}/futures/increases/queryQuantity`, { contractNumber, renewal: true })
  comparison.record('the purchase page', contractNumber, { purchasable: limitMax, renewable: renewal.limitMax })
  // For type 9 a third page shows the tonnes without a price, and they must equal the purchasable
  // tonnes.
  if (type === 9)
    comparison.record('the pricing page', contractNumber, {
      purchasable: (await fetchData(`${orderPath}/pricing/queryPricingParameter/${contractNumber}`)).unPricedQuantity,
    })
}

/** Compares a depot's basis (difference to the futures price) and its deadline on all pages that show them. */
async function checkBasis(fetchData: FetchData, comparison: Comparison): Promise<void> {
  const [warehouseName, variety] = ['双城库', '玉米']
  // Two pages ask by the depot's name and the order form by its id. Both must stand for the same
  // depot, or the comparison would mix two depots.
  const offers = {
    'the home page': await fetchData(`${personalSalePath}/queryHomepageBasis`, { warehouseName, variety }),
    'the contract application': await fetchData('order-center/api/basisDiffConfig/queryBasisDiff', { warehouseName, variety }),
    'the order form': await fetchData('order-center/admin/order/summer/getEffectiveBasisDiff', { warehouseId: '90101', variety }),
  }
  for (const [source, list] of Object.entries(offers)) {
    // Offers are matched by futuresTarget. One that a single page shows has no counterpart and
    // isn't reported. The deadline is cut to the day, because the pages take it from different
    // fields.
    for (const offer of list)
      comparison.record(source, offer.futuresTarget, {
        basis: offer.basisDiff,
        until: getDay(offer.effectEndDate ?? offer.lastTradingDay),
      })
  }
}

/** Compares the delivery quota of each grain on all booking pages. */
async function checkQuotas(fetchData: FetchData, comparison: Comparison): Promise<void> {
  const { quotaRatioDTOS } = await fetchData('order-center/api/grain/saleBook/getFarmerGrainReturn')
  const { farmerInfoList } = (await fetchData(`${grainControlPath}/init`)).plantingInfo
  const notices = await fetchData(`${purchasePath}/saleScroll`)
  for (const { grainVarietyName: grain, grainTotal: limit, grainSurplus: remaining } of quotaRatioDTOS) {
    comparison.record('the sale quotas', grain, { limit, remaining })
    const bookingForm = await fetchData('order-center/api/grain/saleBook/getReturnedLimit', { grainType: 1, grainCategoryName: grain })
    // The reservation form counts 2000 units to the tonne, so 152000 stands for 76 t. The notices
    // below use the same unit.
    comparison.record('the reservation form', grain, {
      limit: div(bookingForm.grainReturnedLimit, 2000),
      remaining: div(bookingForm.grainRemaining, 2000),
    })
    // The variety can be shorter than the quota's grain name, so the end of the name is compared.
    // Each quota needs an entry here and a notice below; without one, reading its figures throws.
    const plantingEntry = farmerInfoList.find(({ variety }: Row) => grain.endsWith(variety))
    // This page gives the used tonnes, so the remaining ones have to be calculated before they can
    // be compared.
    comparison.record('the truck booking', grain, {
      limit: plantingEntry.recycleLimit,
      remaining: sub(plantingEntry.recycleLimit, plantingEntry.recycledTonnage),
    })
    const notice = notices.find(({ saleType, returnName }: Row) => saleType === 1 && returnName === grain)
    comparison.record('the notice', grain, { remaining: div(notice.grainSurplus, 2000) })
  }
}

/** Checks that all bookings give a driver the same name, and a truck the same driver. */
async function checkDrivers(fetchData: FetchData, comparison: Comparison): Promise<void> {
  // The bookings are requested for the ID numbers of all planting entries, because an account can
  // have more than one.
  const { plantingInfo } = await fetchData(`${grainControlPath}/init`)
  const idCard = plantingInfo.farmerInfoList.map((farmer: Row) => farmer.partnersLicenseNum)
  const { list } = await fetchData(`${grainControlPath}/detail/list`, { ...allRows, idCard })
  for (const { mobile, name, cardNo } of list) {
    // Recorded once under the phone number and once under the plate. A booking whose driver hasn't
    // accepted has no plate yet, and without the condition all of these would share one empty key.
    comparison.record('the bookings', mobile, { name })
    if (cardNo) comparison.record('the bookings', cardNo, { name })
  }
}

async function checkContracts(
  fetchData: FetchData,
  comparison: Comparison,
  { sheets, listed }: Awaited<ReturnType<typeof checkLoads>>,
): Promise<void> {
  const { list } = await fetchData('order-center/api/summerorder/querySummerOrderList')
  // Filled in the order of the list, which is compared at the end. Sorting the list earlier would
  // make that check useless.
  const signingTimes: string[] = []
  const bookingOptions = await fetchData(`${grainControlPath}/init`)
  for (const { orderNo, contractedQuantity, deliveredQuantity, undeliveredQuantity: bookable, companyName } of [
    ...bookingOptions.summerOrders,
    ...bookingOptions.autumnOrders,
  ]) {
    // The bookable tonnes have their own name, so they are compared among the booking pages and
    // not with the undelivered tonnes on the card.
    comparison.record('the truck booking', orderNo, {
      quantity: contractedQuantity,
      delivered: deliveredQuantity,
      bookable,
      'receiving company': companyName,
    })
  }
  const { orderFarmerDTOS } = await fetchData('order-center/api/grain/saleBook/getFarmerGrainReturn')
  for (const { orderNo, grainRemaining: bookable } of orderFarmerDTOS) comparison.record('the sale booking', orderNo, { bookable })
  // Notices with saleType 1 are about quotas and are compared in checkQuotas. The others name an
  // order.
  for (const { saleType, order, grainSurplus } of await fetchData(`${purchasePath}/saleScroll`))
    if (saleType !== 1) comparison.record('the notice', order, { bookable: div(grainSurplus, 2000) })
  for (const { orderNo, undeliveredQuantity: bookable } of bookingOptions.loanProtocols)
    comparison.record('the truck booking', orderNo, { bookable })
  for (const contract of list as Row[]) {
    const { contractNumber: number, id, type, status } = contract
    // Holds the figures that card and page give under the same field names. The average list price
    // is left out: for type 7 the card shows it per tonne, while the page divides it by 1000.
    const getFigures = (record: Row) => ({
      status: record.status,
      grain: record.grainAttribute,
      depot: record.storageLocation,
      futures: record.contractCode,
      basis: record.contractPrice,
      quantity: record.contractedQuantity,
      delivered: record.deliveredQuantity,
      undelivered: record.undeliveredQuantity,
      priced: record.pricedQuantity,
      advance: record.advancePaymentAmount,
      settled: record.settlementAmount,
      deadline: record.deliveryDeadline,
      pricingDeadline: record.pricingDeadline,
      // After a payment, the other values of this field differ between card and page.
      canSettle: record.showSettlementButton === '1',
    })
    comparison.record('the card', number, {
      ...getFigures(contract),
      company: contract.companyName,
      'receiving company': contract.returnCompanyName,
      cost: contract.priceCost,
      subsidy: contract.orderScoreDeduction,
    })
    const detail = await fetchData(`${orderPath}/futures/getContract/${id}`)
    comparison.record('the page', number, {
      ...getFigures(detail),
      company: detail.signCompany,
      cost: detail.parcelInsurancePrice,
      subsidy: detail.orderScoreDeduction,
    })

    // Unsigned contracts stand at the top of the list without regard to time, so they are left out
    // of the order check.
    if (detail.futuresConfirmationTime && Number(status) > 1) signingTimes.push(detail.futuresConfirmationTime)

    const loads: Row[] = await fetchData(`${orderPath}/futures/getCarDetail/${id}`)
    // Every load of a contract needs a sheet from checkLoads, since the lines below read the
    // sheet's fields without a test.
    const settlementSheets = loads.map((load) => sheets.get(load.entryRegistrationNumber)!)
    const settledSheets = settlementSheets.filter(({ settlementStatus }) => settlementStatus === 4)
    // Adds up the single loads and compares the sums with the totals on card and page. Settled
    // amounts come from paid sheets, while advances count for all sheets.
    comparison.record('the loads', number, {
      delivered: sumBy(loads, (load) => load.pureWeight),
      settled: sumBy(settledSheets, (sheet) => sheet.settlementAmount),
      advance: sumBy(settlementSheets, (sheet) => sheet.advancePaymentAmount),
    })
    // Priced loads must be in the list of settlements, except while an add-on of their contract still needs a price.
    const isToSign = (sheet: Row) => sheet.signProgress === 1
    // Finds sheets that have a settlementStatus and aren't waiting for a signature, but are
    // missing in the settlement of appointments.
    const missingSheets = settlementSheets.filter(
      (sheet) => sheet.settlementStatus && !isToSign(sheet) && !listed.has(sheet.entryRegistrationNumber),
    )
    const needsAddOnPrice = type === 1 && contract.summerOrderIncreasesApiDTOList.some((addOn: Row) => Number(addOn.status) < 6)
    comparison.check(
      !missingSheets.length || needsAddOnPrice,
      `${missingSheets.length} loads of ${number} are priced, but missing in the list of settlements`,
    )
    const isDone = Number(status) === 10
    comparison.check(!isDone || contract.showStatus === 5, `${number} is done, and its card says ${contract.showStatus}`)
    // A futures contract without loads can be done without a pricing: other contracts have used up the grain of its order.
    if (isDone && loads.length && [5, 7, 9].includes(type))
      comparison.check(detail.pricingList.length > 0, `${number} is done without a pricing`)

    const document = findStoredDocument(detail.contractLink)
    // A contract without a stored document is skipped here, and so are the types whose documents
    // aren't checked for these facts.
    if (document && [1, 4, 5, 9].includes(type)) {
      const text = document.paragraphs.join('')
      for (const fact of [number, `甲方：${contract.companyName}`, `${contract.contractedQuantity}吨`, contract.storageLocation])
        comparison.check(text.includes(fact), `the document of ${number} doesn't say ${fact}`)
    }

    const pricings: Row[] = await fetchData(`${orderPath}/pricing/getPriceListByContractNo`, {
      contractNumber: number,
      statusList: [1, 2, 3, 4],
    })
    const pricingsToSettle: Row[] = await fetchData(`${orderPath}/pricing/getPriceListByStatus`, { contractNumber: number })
    // A pricing can be in both lists. It is then recorded twice under the same number, so the two
    // lists are also compared with each other.
    for (const pricing of [...pricings, ...pricingsToSettle]) {
      comparison.record('the pricings', pricing.pricingNumber, {
        price: pricing.pricingPrice,
        quantity: pricing.pricingQuantity,
        status: pricing.status,
      })
    }
    // The quantities of a summer futures contract's pricings must add up to its priced tonnes.
    if (type === 9) {
      // Status 0 marks a pricing that the seller still has to confirm. The contract's priced
      // tonnes don't include it yet, so it must not be added.
      const pricedRecords = detail.pricingList.filter((pricing: Row) => pricing.status !== 0)
      comparison.record('the pricings', number, { priced: sumBy(pricedRecords, (pricing) => pricing.futuresPricingNum) })
    }
    for (const pricing of detail.pricingList) {
      // The page replaces the status of an unconfirmed pricing by 0, so that status is left out,
      // but price and quantity must still match.
      comparison.record('the contract page', pricing.pricingNumber, {
        price: pricing.futuresPricingAmount,
        quantity: pricing.futuresPricingNum,
        ...(pricing.status !== 0 && { status: pricing.status }),
      })
    }
    // Holds each sheet once, even if several pricings name its load. This works because the map
    // returns the same object for a code each time; copies would be counted again.
    const pricedSheets = new Set<Row>()
    for (const pricing of pricingsToSettle) {
      const codes: Row[] = await fetchData(`${orderPath}/futures/getCarDetailByPriceNumber`, { pricingNumber: pricing.pricingNumber })
      const pricingSheets = codes.map((load) => sheets.get(load.entryRegistrationNumber)!)
      for (const sheet of pricingSheets) pricedSheets.add(sheet)
      // Skip summer futures contracts: their pricings can cover a part of a load, but settlement sheets show the whole load's amount.
      if (type !== 9)
        comparison.record('the settlement sheets', pricing.pricingNumber, {
          due: sumBy(pricingSheets, (sheet) => sheet.remainingPayableAmount),
        })
      comparison.record('the pricings', pricing.pricingNumber, { due: pricing.settlementAmount })
      // Counts the contract's add-ons with this pricing number. The pricing must list just as
      // many.
      const pricingAddOns = contract.summerOrderIncreasesApiDTOList.filter((addOn: Row) => addOn.pricingNumber === pricing.pricingNumber)
      comparison.record('the contract', pricing.pricingNumber, { 'add-ons': pricingAddOns.length })
      comparison.record('the pricings', pricing.pricingNumber, { 'add-ons': pricing.trovellList.length })
      for (const { contractNumber, settlementPrice: gain, basePrice: base, quantity } of pricing.trovellList)
        comparison.record('the pricings', contractNumber, { gain, base, quantity })
      for (const sheet of pricingSheets)
        comparison.record('the settlement sheets', pricing.pricingNumber, { price: type === 9 ? undefined : sheet.futuresPricingPrice })
    }
    // The amounts of all pricings must add up to the amounts of all loads, also if several pricings cover one load.
    comparison.record('the settlement sheets', number, {
      'due by pricings': sumBy([...pricedSheets], (sheet) => sheet.remainingPayableAmount),
    })
    // If two pricings cover one load with 60000 and 40000 yuan, their sum of 100000 must equal the
    // amount on that load's sheet, which the set above counts once.
    comparison.record('the pricings', number, { 'due by pricings': sumBy(pricingsToSettle, (pricing) => pricing.settlementAmount) })
    for (const {
      contractNumber,
      pricingSettlementAmount: gain,
      futuresPricingAmount: price,
      trovellNum: quantity,
      status: stage,
    } of detail.trovellList) {
      // Before stage 6 the page shows the base price in place of a missing price, and 0 as the
      // gain. Comparing these with the add-on's own fields would report false contradictions.
      comparison.record('the contract page', contractNumber, { quantity, ...(stage === 6 && { gain, price }) })
    }
    await checkAddOns(fetchData, comparison, contract)
    await checkPurchasableTonnes(fetchData, comparison, contract)
    if (type === 6) {
      const record = await fetchData(`${orderPath}/pricing/getPricingRecordListByContractNo/${number}`)
      comparison.record('the card', number, { 'fixed price': contract.avgPricingPrice })
      // This record gives the price per kilogram and the card per tonne: 2.35 becomes 2350.
      // Without a record the value is empty and isn't compared.
      comparison.record('the pricing', number, { 'fixed price': record && mul(record.pricingUnitPrice, 1000) })
      for (const { pricing } of contract.summerOrderIncreasesApiDTOList) comparison.record('the add-on', number, { 'fixed price': pricing })
    }
    // Collects the deadlines of add-ons with a status below 6. One that replaces another add-on
    // doesn't count while its status is 1.
    const openDeadlines = contract.summerOrderIncreasesApiDTOList
      .filter((addOn: Row) => Number(addOn.status) < 6 && !(addOn.replaces && Number(addOn.status) === 1))
      .map((addOn: Row) => addOn.deadline)
    // The earliest of these deadlines must be the pricing deadline that card and page show for the
    // contract.
    if ([6, 7].includes(type) && openDeadlines.length)
      comparison.record('the add-ons', number, { pricingDeadline: openDeadlines.sort()[0] })
  }
  comparison.check(signingTimes.join() === [...signingTimes].sort().reverse().join(), 'the newest contract stands below older ones')
}

/** Compares the season's total and paid income with the settlement sheets. */
async function checkSeason(fetchData: FetchData, comparison: Comparison, sheets: Map<string, Row>): Promise<void> {
  const { list: contracts } = await fetchData('order-center/api/summerorder/querySummerOrderList')
  // One request for each contract and one without a contract number. The sum below needs every
  // advance to appear in just one of these lists.
  const settlementLists = ['', ...contracts.map(({ contractNumber }: Row) => contractNumber)].map((number) =>
    fetchData('order-center/api/grain/personalPreSale/getPreSettlementList', {
      ...allRows,
      associatedFuturesContractNumber: number,
      status: 3,
    }),
  )
  const paidBefore = sumBy(
    (await Promise.all(settlementLists)).flatMap(({ list }) => list),
    ({ advanceAmount }) => advanceAmount,
  )
  const pricedSheets = [...sheets.values()].filter(({ settlementStatus }) => settlementStatus)
  // Advances count for all sheets, also for loads without a price, because the seller's income
  // includes them before the settlement.
  const advances = sumBy([...sheets.values()], (sheet) => sheet.advancePaymentAmount)
  const paidSheets = pricedSheets.filter(({ settlementStatus }) => settlementStatus === 4)
  const { totalSettlement, totalPayment } = await fetchData(`${purchasePath}/queryTotal`)
  comparison.record('the season', 'income', { whole: totalSettlement, paid: totalPayment })
  // Say a priced load has 90000 yuan due after an advance of 4000, and an unpriced load has an
  // advance of 2000. The whole income is then 90000 + 4000 + 2000 = 96000. The paid part takes the
  // amounts due from paid sheets and the advances from the lists above.
  comparison.record('the settlement sheets', 'income', {
    whole: add(
      sumBy(pricedSheets, (sheet) => sheet.remainingPayableAmount),
      advances,
    ),
    paid: add(
      sumBy(paidSheets, (sheet) => sheet.remainingPayableAmount),
      paidBefore,
    ),
  })
}

/**
 * Returns one message for each contradiction, and an empty list if there are none. All checks
 * share one Comparison, so a value from an early check is the reference for the later ones. They
 * run one after another and send requests that read the sales, so the data should not change in
 * the meantime.
 */
export async function findContradictions(fetchData: FetchData): Promise<string[]> {
  const comparison = new Comparison()
  // Has to run first: the checks of contracts and of the season take their sheets from its result.
  const loads = await checkLoads(fetchData, comparison)
  const { sheets } = loads
  await checkContracts(fetchData, comparison, loads)
  await checkSeason(fetchData, comparison, sheets)
  await checkQuotas(fetchData, comparison)
  await checkBasis(fetchData, comparison)
  await checkDrivers(fetchData, comparison)
  return comparison.contradictions
}
