// What the app is told about one seller's trade: everything that two answers say has to be the same in both of them. The
// test that plays many steps asks after each day.
import { add, div, mul, sub } from '@/utils/decimal'
import { findStoredDocument } from '../pages/documents'

// Each answer is read for the figures that it shares with others.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Row = any
type Ask = (path: string, body?: object) => Promise<Row>

const order = 'order-center/api/order'
const sale = 'order-center/api/grain/personalSale'
const sales = 'order-center/api/financeManagePurchaseMain'
const control = 'order-center/api/grain/control'

const all = { page: { pageNo: 1, pageSize: 999 } }
const total = (rows: Row[], value: (row: Row) => number) => add(0, ...rows.map(value))
const same = (one: unknown, other: unknown) =>
  typeof one === 'number' && typeof other === 'number' ? Math.abs(one - other) < 1e-6 : String(one) === String(other)

/** Keeps who said what first, and notes everybody who says otherwise. */
class Ledger {
  readonly contradictions: string[] = []
  private said = new Map<string, { value: unknown; where: string }>()

  /** Fields that an answer doesn't have say nothing. */
  note(where: string, thing: string, figures: Record<string, unknown>): void {
    for (const [name, value] of Object.entries(figures)) {
      if (value === undefined || value === null || value === '') continue
      const key = `${thing}: ${name}`
      const known = this.said.get(key)
      if (!known) this.said.set(key, { value, where })
      else if (!same(known.value, value)) this.contradictions.push(`${key} is ${known.value} in ${known.where}, and ${value} in ${where}`)
    }
  }

  check(isSo: boolean, otherwise: string): void {
    if (!isSo) this.contradictions.push(otherwise)
  }
}

const loadsIn = (depots: Row[] = []): Row[] =>
  depots.flatMap(({ storeLocation, grainResult }) =>
    grainResult.flatMap(({ grainType, detail }: Row) => detail.map((load: Row) => ({ ...load, storeLocation, grainType }))),
  )

const dayOf = (time = '') => time.slice(0, 10)

/** Loads: in the lists of those who choose, price and settle, on their sheets, in the book of sales and for appointments. */
async function loadsTold(ask: Ask, ledger: Ledger) {
  const { list: records } = await ask(`${sales}/query`, all)
  const sheets: Row[] = await ask(`${sale}/getNeedConfirmSettlementReceiptList`, { codeList: records.map(({ code }: Row) => code) })
  for (const sheet of sheets) {
    const { entryRegistrationNumber: code, settlementStatus, settlementPriceFinal: price, pureWeight, settlementAmount: amount } = sheet
    ledger.note('its sheet', code, {
      plate: sheet.licensePlateNumber,
      depot: sheet.storageLocation,
      grain: sheet.grainAttribute,
      weight: pureWeight,
      net: sheet.netWeight,
      arrival: sheet.tareInspectionTime,
      due: settlementStatus ? sheet.remainingPayableAmount : undefined,
      isPaid: settlementStatus === 4,
      paidAt: sheet.settlementTime,
    })
    const steps = [
      'cardOpeningTime',
      'inspectionTime',
      'grossInspectionTime',
      'tareInspectionTime',
      'pricingApplicationTime',
      'settlementConfirmationTime',
      'settlementTime',
    ]
    const times = steps.map((step) => sheet[step]).filter(Boolean)
    ledger.check(times.join() === [...times].sort().join(), `${code} goes ${times.join(', ')}`)
    // A price is told to the cent for each tonne.
    ledger.check(
      settlementStatus ? Math.abs(sub(amount, mul(price, pureWeight, 1000))) <= 0.005 * pureWeight + 0.01 : amount === undefined,
      `${code} brings ${amount} for ${pureWeight} t at ${price}`,
    )
  }

  for (const record of records) {
    ledger.note('the book of sales', record.code, {
      plate: record.salePersonnelCph,
      grain: record.goodsname,
      weight: div(record.weightJz, 1000),
      due: record.moneySfkje || undefined,
      isPaid: record.statusFlag === 3,
      paidAt: record.dateFkrq,
    })
  }

  const lists = [await ask(`${sale}/iWannaSettlement`)]
  for (const [settlementType, status] of [
    [1, 1],
    [2, 1],
    [2, 2],
  ])
    lists.push(await ask(`${sale}/getSettlementInfo`, { settlementType, status }))
  for (const load of lists.flatMap(({ storeLocation }) => loadsIn(storeLocation))) {
    ledger.note('the lists to choose from', load.code, {
      plate: load.salePersonnelCph,
      depot: load.storeLocation,
      grain: load.grainType,
      weight: load.pureWeight,
      arrival: load.datePjrq,
    })
  }

  const { settlementList } = JSON.parse((await ask(`${control}/settlement/list`, { pageSize: 999 })).data)
  for (const load of settlementList) {
    ledger.note('the settlement of appointments', load.settlementCode, {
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

/** The add-ons of a contract, wherever they are named. */
async function coversTold(ask: Ask, ledger: Ledger, contract: Row): Promise<void> {
  const figures = (cover: Row) => ({
    quantity: cover.quantity,
    base: cover.basePrice,
    cost: cover.deliveryPrice,
    deadline: cover.deadline,
    gain: cover.settlementPrice,
    price: cover.pricing,
    status: cover.status,
  })
  /** What is renewed in part keeps the paper that was signed for the whole. */
  const papers = new Map<string, number>()
  for (const cover of contract.summerOrderIncreasesApiDTOList) {
    const { contractNumber: number, id, status } = cover
    ledger.note('its card', number, figures(cover))
    const detail = await ask(`${order}/futures/detail/${id}`)
    ledger.note('its page', number, figures(detail))
    const paper = findStoredDocument(detail.contractLink)
    const text = paper?.paragraphs.join('') ?? ''
    ledger.check(
      Number(status) === 8 || !!paper?.signedOn === Number(status) > 1,
      `${number} is ${status}, and its paper was signed ${paper?.signedOn}`,
    )
    papers.set(detail.contractLink, add(papers.get(detail.contractLink), cover.quantity))
    if (Number(status) < 7)
      for (const fact of [`基准价${cover.basePrice}元`, `截止日：${dayOf(cover.deadline)}`])
        ledger.check(text.includes(fact), `the paper of ${number} doesn't say ${fact}`)
    if (Number(status) === 3) {
      const { remainingPricingPeriod = 0 } = (await ask(`${order}/pricing/income/queryCountdown/${number}`)) ?? {}
      ledger.check(
        Math.abs(Date.parse(cover.deadline.replace(' ', 'T')) - Date.now() - remainingPricingPeriod * 1000) < 2000,
        `${number} counts down to another end than ${cover.deadline}`,
      )
    }
  }
  for (const [fileId, quantity] of papers) {
    ledger.check(
      !!findStoredDocument(fileId)?.paragraphs.join('').includes(`${quantity}吨`),
      `a paper of ${contract.contractNumber} is for something else than ${quantity} t`,
    )
  }
}

/** What may be bought by the tonne is as much where it is offered as where it is bought. */
async function offersTold(ask: Ask, ledger: Ledger, contract: Row): Promise<void> {
  const { contractNumber, type, status, notBuyIncreasesQuantity: free, renewalIncreasesQuantity: renewable } = contract
  if (Number(status) !== 8 || ![1, 9].includes(type)) return
  ledger.note('its card', contractNumber, { free, renewable })
  const { limitMax } = await ask(`${order}/futures/increases/queryQuantity`, { contractNumber })
  const renewal = await ask(`${order}/futures/increases/queryQuantity`, { contractNumber, renewal: true })
  ledger.note('the purchase', contractNumber, { free: limitMax, renewable: renewal.limitMax })
  if (type === 9)
    ledger.note('the pricing', contractNumber, {
      free: (await ask(`${order}/pricing/queryPricingParameter/${contractNumber}`)).unPricedQuantity,
    })
}

/** One difference to the exchange, and one last day, for whoever asks a depot. */
async function basisTold(ask: Ask, ledger: Ledger): Promise<void> {
  const [warehouseName, variety] = ['双城库', '玉米']
  const offers = {
    'the home page': await ask(`${sale}/queryHomepageBasis`, { warehouseName, variety }),
    'the application': await ask('order-center/api/basisDiffConfig/queryBasisDiff', { warehouseName, variety }),
    'the summer order': await ask('order-center/admin/order/summer/getEffectiveBasisDiff', { warehouseId: '90101', variety }),
  }
  for (const [where, list] of Object.entries(offers)) {
    for (const offer of list)
      ledger.note(where, offer.futuresTarget, { basis: offer.basisDiff, until: dayOf(offer.effectEndDate ?? offer.lastTradingDay) })
  }
}

/** How much of a grain may still be brought in the season, wherever the seller begins to book it. */
async function quotasTold(ask: Ask, ledger: Ledger): Promise<void> {
  const { quotaRatioDTOS } = await ask('order-center/api/grain/saleBook/getFarmerGrainReturn')
  const { farmerInfoList } = (await ask(`${control}/init`)).plantingInfo
  const notices = await ask(`${sales}/saleScroll`)
  for (const { grainVarietyName: grain, grainTotal: limit, grainSurplus: left } of quotaRatioDTOS) {
    ledger.note('the sale by variety', grain, { limit, left })
    const form = await ask('order-center/api/grain/saleBook/getReturnedLimit', { grainType: 1, grainCategoryName: grain })
    ledger.note('the reservation', grain, { limit: div(form.grainReturnedLimit, 2000), left: div(form.grainRemaining, 2000) })
    const season = farmerInfoList.find(({ variety }: Row) => grain.endsWith(variety))
    ledger.note('the trucks', grain, { limit: season.recycleLimit, left: sub(season.recycleLimit, season.recycledTonnage) })
    const notice = notices.find(({ saleType, returnName }: Row) => saleType === 1 && returnName === grain)
    ledger.note('the notice', grain, { left: div(notice.grainSurplus, 2000) })
  }
}

/** A driver has one name, and a truck one driver. */
async function driversTold(ask: Ask, ledger: Ledger): Promise<void> {
  const { plantingInfo } = await ask(`${control}/init`)
  const idCard = plantingInfo.farmerInfoList.map((one: Row) => one.partnersLicenseNum)
  const { list } = await ask(`${control}/detail/list`, { ...all, idCard })
  for (const { mobile, name, cardNo } of list) {
    ledger.note('the bookings', mobile, { name })
    if (cardNo) ledger.note('the bookings', cardNo, { name })
  }
}

async function contractsTold(ask: Ask, ledger: Ledger, { sheets, listed }: Awaited<ReturnType<typeof loadsTold>>): Promise<void> {
  const { list } = await ask('order-center/api/summerorder/querySummerOrderList')
  const signed: string[] = []
  const booked = await ask(`${control}/init`)
  for (const { orderNo, contractedQuantity, deliveredQuantity, undeliveredQuantity: room, companyName } of [
    ...booked.summerOrders,
    ...booked.autumnOrders,
  ]) {
    ledger.note('the orders to book for', orderNo, {
      quantity: contractedQuantity,
      delivered: deliveredQuantity,
      room,
      'company that takes it': companyName,
    })
  }
  const { orderFarmerDTOS } = await ask('order-center/api/grain/saleBook/getFarmerGrainReturn')
  for (const { orderNo, grainRemaining: room } of orderFarmerDTOS) ledger.note('the orders to sell for', orderNo, { room })
  for (const { saleType, order, grainSurplus } of await ask(`${sales}/saleScroll`))
    if (saleType !== 1) ledger.note('the notice', order, { room: div(grainSurplus, 2000) })
  for (const { orderNo, undeliveredQuantity: room } of booked.loanProtocols) ledger.note('the protocols to book for', orderNo, { room })
  for (const contract of list as Row[]) {
    const { contractNumber: number, id, type, status } = contract
    const figures = (one: Row) => ({
      status: one.status,
      grain: one.grainAttribute,
      depot: one.storageLocation,
      futures: one.contractCode,
      basis: one.contractPrice,
      quantity: one.contractedQuantity,
      delivered: one.deliveredQuantity,
      undelivered: one.undeliveredQuantity,
      priced: one.pricedQuantity,
      advance: one.advancePaymentAmount,
      settled: one.settlementAmount,
      deadline: one.deliveryDeadline,
      pricingDeadline: one.pricingDeadline,
      settles: one.showSettlementButton,
    })
    ledger.note('its card', number, {
      ...figures(contract),
      company: contract.companyName,
      'company that takes it': contract.returnCompanyName,
      cost: contract.priceCost,
      subsidy: contract.orderScoreDeduction,
    })
    const detail = await ask(`${order}/futures/getContract/${id}`)
    ledger.note('its page', number, {
      ...figures(detail),
      company: detail.signCompany,
      cost: detail.parcelInsurancePrice,
      subsidy: detail.orderScoreDeduction,
    })

    if (detail.futuresConfirmationTime && Number(status) > 1) signed.push(detail.futuresConfirmationTime)

    const cars: Row[] = await ask(`${order}/futures/getCarDetail/${id}`)
    const own = cars.map((car) => sheets.get(car.entryRegistrationNumber)!)
    const settled = own.filter(({ settlementStatus }) => settlementStatus === 4)
    ledger.note('its loads', number, {
      delivered: total(cars, (car) => car.pureWeight),
      settled: total(settled, (sheet) => sheet.settlementAmount),
      advance: total(own, (sheet) => sheet.advancePaymentAmount),
    })
    // Grain that has its price waits where everybody looks, unless an add-on has to be priced before.
    const isToSign = (sheet: Row) => sheet.signProgress === 1
    const unseen = own.filter((sheet) => sheet.settlementStatus && !isToSign(sheet) && !listed.has(sheet.entryRegistrationNumber))
    const isKept = type === 1 && contract.summerOrderIncreasesApiDTOList.some((cover: Row) => Number(cover.status) < 6)
    ledger.check(!unseen.length || isKept, `${unseen.length} loads of ${number} are priced, and nobody sees that they may be settled`)
    // Only what a signature still waits for may change.
    const isDone = Number(status) === 10
    ledger.check(!isDone || contract.showStatus === 5, `${number} is done, and its card says ${contract.showStatus}`)
    // One whose order was filled by other grain ends without any.
    if (isDone && cars.length && [5, 7, 9].includes(type))
      ledger.check(detail.pricingList.length > 0, `${number} is done without a pricing`)

    const paper = findStoredDocument(detail.contractLink)
    if (paper && [1, 4, 5, 9].includes(type)) {
      const text = paper.paragraphs.join('')
      for (const fact of [number, `甲方：${contract.companyName}`, `${contract.contractedQuantity}吨`, contract.storageLocation])
        ledger.check(text.includes(fact), `the paper of ${number} doesn't say ${fact}`)
    }

    const pricings: Row[] = await ask(`${order}/pricing/getPriceListByContractNo`, { contractNumber: number, statusList: [1, 2, 3, 4] })
    const toSettle: Row[] = await ask(`${order}/pricing/getPriceListByStatus`, { contractNumber: number })
    for (const pricing of [...pricings, ...toSettle]) {
      ledger.note('the pricings', pricing.pricingNumber, {
        price: pricing.pricingPrice,
        quantity: pricing.pricingQuantity,
        status: pricing.status,
      })
    }
    // What is priced by the tonne adds up to what its page says.
    if (type === 9) {
      const done = detail.pricingList.filter((pricing: Row) => pricing.status !== 0)
      ledger.note('its pricings', number, { priced: total(done, (pricing) => pricing.futuresPricingNum) })
    }
    for (const pricing of detail.pricingList) {
      ledger.note('the page of the contract', pricing.pricingNumber, {
        price: pricing.futuresPricingAmount,
        quantity: pricing.futuresPricingNum,
        ...(pricing.status !== 0 && { status: pricing.status }),
      })
    }
    const brought = new Set<Row>()
    for (const pricing of toSettle) {
      const codes: Row[] = await ask(`${order}/futures/getCarDetailByPriceNumber`, { pricingNumber: pricing.pricingNumber })
      const parts = codes.map((car) => sheets.get(car.entryRegistrationNumber)!)
      for (const sheet of parts) brought.add(sheet)
      // What is priced by the tonne may have a part of a load.
      if (type !== 9) ledger.note('its sheets', pricing.pricingNumber, { amount: total(parts, (sheet) => sheet.settlementAmount) })
      ledger.note('the pricings', pricing.pricingNumber, { amount: pricing.settlementAmount })
      const own = contract.summerOrderIncreasesApiDTOList.filter((cover: Row) => cover.pricingNumber === pricing.pricingNumber)
      ledger.note('its contract', pricing.pricingNumber, { 'add-ons': own.length })
      ledger.note('the pricings', pricing.pricingNumber, { 'add-ons': pricing.trovellList.length })
      for (const { contractNumber, settlementPrice: gain, basePrice: base, quantity } of pricing.trovellList)
        ledger.note('the pricings', contractNumber, { gain, base, quantity })
      for (const sheet of parts)
        ledger.note('their sheets', pricing.pricingNumber, { price: type === 9 ? undefined : sheet.futuresPricingPrice })
    }
    // A load that several of them have priced is paid for once.
    ledger.note('the sheets', number, { 'amount by pricings': total([...brought], (sheet) => sheet.settlementAmount) })
    ledger.note('its pricings', number, { 'amount by pricings': total(toSettle, (pricing) => pricing.settlementAmount) })
    for (const {
      contractNumber,
      pricingSettlementAmount: gain,
      futuresPricingAmount: price,
      trovellNum: quantity,
      status: stage,
    } of detail.trovellList) {
      ledger.note('the page of the contract', contractNumber, { quantity, ...(stage === 6 && { gain, price }) })
    }
    await coversTold(ask, ledger, contract)
    await offersTold(ask, ledger, contract)
    if (type === 6) {
      const record = await ask(`${order}/pricing/getPricingRecordListByContractNo/${number}`)
      ledger.note('its card', number, { 'fixed price': contract.avgPricingPrice })
      ledger.note('its pricing', number, { 'fixed price': record && mul(record.pricingUnitPrice, 1000) })
      for (const { pricing } of contract.summerOrderIncreasesApiDTOList) ledger.note('its add-on', number, { 'fixed price': pricing })
    }
    const live = contract.summerOrderIncreasesApiDTOList
      .filter((cover: Row) => Number(cover.status) < 6 && !(cover.replaces && Number(cover.status) === 1))
      .map((cover: Row) => cover.deadline)
    if ([6, 7].includes(type) && live.length) ledger.note('its add-ons', number, { pricingDeadline: live.sort()[0] })
  }
  ledger.check(signed.join() === [...signed].sort().reverse().join(), 'the newest contract stands below older ones')
}

/** What the season has brought, and what of it has come. */
async function seasonTold(ask: Ask, ledger: Ledger, sheets: Map<string, Row>): Promise<void> {
  const { list: contracts } = await ask('order-center/api/summerorder/querySummerOrderList')
  const lists = ['', ...contracts.map(({ contractNumber }: Row) => contractNumber)].map((number) =>
    ask('order-center/api/grain/personalPreSale/getPreSettlementList', { ...all, associatedFuturesContractNumber: number, status: 3 }),
  )
  const paidBefore = total(
    (await Promise.all(lists)).flatMap(({ list }) => list),
    ({ advanceAmount }) => advanceAmount,
  )
  const known = [...sheets.values()].filter(({ settlementStatus }) => settlementStatus)
  const advances = total([...sheets.values()], (sheet) => sheet.advancePaymentAmount)
  const paid = known.filter(({ settlementStatus }) => settlementStatus === 4)
  const { totalSettlement, totalPayment } = await ask(`${sales}/queryTotal`)
  ledger.note('the season', 'income', { whole: totalSettlement, paid: totalPayment })
  ledger.note('the sheets', 'income', {
    whole: add(
      total(known, (sheet) => sheet.remainingPayableAmount),
      advances,
    ),
    paid: add(
      total(paid, (sheet) => sheet.remainingPayableAmount),
      paidBefore,
    ),
  })
}

export async function findContradictions(ask: Ask): Promise<string[]> {
  const ledger = new Ledger()
  const loads = await loadsTold(ask, ledger)
  const { sheets } = loads
  await contractsTold(ask, ledger, loads)
  await seasonTold(ask, ledger, sheets)
  await quotasTold(ask, ledger)
  await basisTold(ask, ledger)
  await driversTold(ask, ledger)
  return ledger.contradictions
}
