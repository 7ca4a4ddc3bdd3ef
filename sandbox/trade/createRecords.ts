// Creates the records of the sales data, with defaults for all fields.
import { add, mul } from '@/utils/decimal'
import { getDateFromToday, getTimestamp, createId } from '../core'
import { getLastPricingDay } from '../data/prices'
import { createContractText, storeDocument } from '../pages/documents'
import type { ContractKind, SalesData, SalesContract, ContractAddOn, DelayApplication, DeliveredLoad, LoadPricing } from './records'
import { calculateAddOnGain, findDepot, listFuturesCodesFor, getListedPrice, getFuturesPrice } from './market'
import { findContract, findLoads } from './find'
import { writeContractTerms, contractTitles, writeAddOnTerms, addOnTitles, writeDelayTerms, writeSheetTerms } from './wording'

export const drivers = [
  { plate: '黑L8H630', driver: '高树森', phone: '13904552611' },
  { plate: '黑L90F35', driver: '赵铁柱', phone: '13845017742' },
  { plate: '黑A6T18B', driver: '周海龙', phone: '13936420358' },
  { plate: '黑M52C09', driver: '刘庆生', phone: '13804556190' },
  { plate: '黑B7716G', driver: '杨宝山', phone: '13945087324' },
  { plate: '黑L1D483', driver: '王长林', phone: '13895720467' },
  { plate: '黑E05K62', driver: '陈国强', phone: '13604513985' },
]

export const contractPrefixes: Record<ContractKind, string> = { 1: 'XJ', 4: 'QD', 5: 'QH', 6: 'GP', 7: 'ZD', 9: 'XQ' }

let serial = 1000
export const createNumber = (prefix: string, date = getDateFromToday()) =>
  `${prefix}${date.slice(0, 10).replaceAll('-', '')}${(serial += 3)}`

/** Stores a contract document and returns its file id. Until the document is signed, its text follows the current terms. */
export function createDocument(
  { sellerName }: SalesData,
  title: string,
  company: () => string,
  terms: () => string[],
  signedOn?: string,
): string {
  let signedParagraphs: string[] | undefined
  return storeDocument({
    title,
    signer: sellerName,
    signedOn,
    get paragraphs() {
      if (signedParagraphs) return signedParagraphs
      const { paragraphs } = createContractText(title, sellerName, company())
      paragraphs.splice(3, 0, ...terms())
      if (this.signedOn) signedParagraphs = paragraphs
      return paragraphs
    },
  })
}

/** The company that pays for a load: the one that signed the contract, or the depot's company if there is no contract. */
export const getPayingCompany = (salesData: SalesData, { contractNumber, orderNumber, depot }: DeliveredLoad): string =>
  findContract(salesData, contractNumber ?? orderNumber)?.company ?? findDepot(depot).companyName

/** Creates one settlement document for all loads that the seller confirms together. */
export const createSettlementDocument = (salesData: SalesData, loads: DeliveredLoad[], signedOn?: string) =>
  createDocument(
    salesData,
    '粮食结算单',
    () => [...new Set(loads.map((load) => getPayingCompany(salesData, load)))].join('、'),
    () => writeSheetTerms(salesData, loads),
    signedOn,
  )

let loadCount = 0
/** Creates a load of about thirty tonnes. */
export function createLoad(daysAgo: number, fields: Partial<DeliveredLoad> = {}): DeliveredLoad {
  const loadNumber = (loadCount += 1)
  const { depot = '双城库', grain = '玉米' } = fields
  const { plate, driver } = drivers[loadNumber % drivers.length]
  const moisture = add({ 玉米: 16.4, 黄大豆: 12.2, 水稻: 14.6 }[grain], mul(loadNumber % 4, 0.4))
  const tare = add(14.2, mul(loadNumber % 5, 0.12))
  // Use the earlier of two times, because the first one can still be in the future for a load of today.
  const deliveredAt = [
    `${getDateFromToday(-daysAgo)} ${String(8 + (loadNumber % 6)).padStart(2, '0')}:${String(10 + ((loadNumber * 7) % 50))}:36`,
    getTimestamp(-25),
  ].sort()[0]
  return {
    code: createNumber('RC', fields.deliveredAt ?? deliveredAt),
    plate,
    driver,
    depot,
    grain,
    grade: 1 + (loadNumber % 3),
    moisture,
    deliveredAt,
    gross: add(tare, 29.4, mul(loadNumber % 6, 0.78)),
    tare,
    deduction: mul(1 + (loadNumber % 4), 0.06),
    listPrice: getListedPrice(depot, grain, moisture, daysAgo),
    method: 0,
    state: 'open',
    ...fields,
  }
}

/** A delivery of more tonnes is divided among several trucks, unless the truck is known. */
const MAX_TRUCK_TONNES = 45

/** Creates the loads of a delivery that arrives now, one for each truck. */
export function createLoads(tonnes: number, fields: Partial<DeliveredLoad>): DeliveredLoad[] {
  const tare = 14.2
  const truckCount = fields.plate ? 1 : Math.max(1, Math.ceil(tonnes / MAX_TRUCK_TONNES))
  // The total weight of the first `count` trucks. The unit is 20 kg, because the scale weighs in steps of 20 kg.
  const getTotalWeight = (count: number) => Math.max(count, Math.round((tonnes * 50 * count) / truckCount))
  return Array.from({ length: truckCount }, (_, truck) => {
    const weight = (getTotalWeight(truck + 1) - getTotalWeight(truck)) / 50
    return createLoad(0, {
      // The trucks are weighed only one second apart, so that the first one isn't weighed before it was booked.
      deliveredAt: getTimestamp((truck + 1 - truckCount) / 60),
      gross: add(tare, weight),
      tare,
      deduction: 0,
      hasFastSteps: true,
      ...fields,
    })
  })
}

export function addLoad(salesData: SalesData, daysAgo: number, fields?: Partial<DeliveredLoad>): DeliveredLoad {
  const load = createLoad(daysAgo, fields)
  salesData.loads.unshift(load)
  return load
}

export function createContract(salesData: SalesData, kind: ContractKind, fields: Partial<SalesContract> = {}): SalesContract {
  const { grain = '玉米', depot = '双城库', status = '8', confirmedAt = getTimestamp(-60 * 24 * 20) } = fields
  const [futuresCode] = listFuturesCodesFor(grain)
  const followsFutures = kind === 5 || kind === 7 || kind === 9
  const isSigned = Number(status) > 1 && Number(status) < 15
  const contract: SalesContract = {
    id: createId(),
    orderId: createId(),
    number: createNumber(contractPrefixes[kind], isSigned ? confirmedAt : undefined),
    kind,
    status,
    grain,
    depot,
    company: findDepot(depot).companyName,
    ...(followsFutures && { futuresCode }),
    price: { 1: 2260, 4: 0, 5: -60, 6: 0, 7: 0, 9: -80 }[kind],
    quantity: 120,
    deliveryDeadline: `${getDateFromToday(39)} 23:59:59`,
    ...((kind === 5 || kind === 9) && { pricingDeadline: `${getLastPricingDay(fields.futuresCode ?? futuresCode)} 15:00:00` }),
    depositOwed: 0,
    depositPaid: 0,
    addOns: [],
    completedDelayApplications: [],
    fileId: createDocument(
      salesData,
      contractTitles[kind],
      () => contract.company,
      () => writeContractTerms(salesData, contract),
      isSigned ? confirmedAt.slice(0, 10) : undefined,
    ),
    ...(isSigned && { confirmedAt }),
    ...fields,
  }
  salesData.contracts.push(contract)
  return contract
}

type AddOnOperation = NonNullable<ContractAddOn['orderFuturesTrovellRecordBargainingDetailDTOList']>[number]

/** Adds an entry to an add-on's price history. Actions: 1 ordered, 2 changed, 3 revoked, 4 executed by the market, 5 confirmed. */
export function recordAddOnOperation(addOn: ContractAddOn, action: number, operationTime = getTimestamp()): void {
  const { pricing, settlementPrice } = addOn
  const currentStatus = Number(addOn.status)
  // Sample add-ons have their price from the start, but the entries up to status 3 (to be priced) must not show it.
  const operation: AddOnOperation = { operationTime, action, currentStatus, ...(currentStatus > 3 && { pricing, settlementPrice }) }
  ;(addOn.orderFuturesTrovellRecordBargainingDetailDTOList ??= []).push(operation)
}

/** Sets an add-on's status and adds an entry to its signing history. Actions: 1 bought, 2 signed, 3 sealed by the company. */
export function recordAddOnSignature(addOn: ContractAddOn, action: 1 | 2 | 3, operationTime = getTimestamp()): void {
  addOn.status = action
  ;(addOn.orderFuturesTrovellRecordSubscribeDetailDTOList ??= []).push({ operationTime, action, currentStatus: action })
  // For Trovell (price protection), the price history lists these steps too: its last entry decides which button the app shows.
  if (addOn.product === 'Trovell') recordAddOnOperation(addOn, 4, operationTime)
}

/** Price add-ons that the seller bought together with the contract. One signature and one review cover all of them. */
export const listInitialAddOns = ({ addOns }: SalesContract) => addOns.filter(({ firstPurchaseFlag }) => firstPurchaseFlag)

/** Ends the company's review and puts the contract into force. */
export function approveContract(contract: SalesContract): void {
  contract.status = '8'
  for (const addOn of listInitialAddOns(contract)) recordAddOnSignature(addOn, 3)
}

export function linkLoadsToAddOn(salesData: SalesData, { loadCodes, contractNumber }: ContractAddOn): void {
  for (const load of findLoads(salesData, loadCodes)) load.addOnNumber = contractNumber
}

/** Creates a price add-on, with a history that matches its status. */
export function createAddOn(salesData: SalesData, contract: SalesContract, fields: Partial<ContractAddOn> = {}): ContractAddOn {
  const product = contract.kind === 1 ? 'Plumyr' : contract.kind === 6 || contract.kind === 7 ? 'secondPricing' : 'Trovell'
  const { applicationTime = getTimestamp(-60 * 24 * 9), firstPurchaseFlag } = fields
  const status = Number(fields.status ?? 3)
  const code = contract.futuresCode ?? listFuturesCodesFor(contract.grain)[0]
  const signedOn = status > 1 ? applicationTime.slice(0, 10) : undefined
  const addOn: ContractAddOn = {
    id: createId(),
    deliveryId: createId(),
    product,
    contractNumber: `${contract.number}-${{ Plumyr: 'PL', Trovell: 'TR', secondPricing: 'ZD' }[product]}-${(serial += 3)}`,
    associatedContractNumber: contract.number,
    contractCode: code,
    customerName: salesData.sellerName,
    warehouseName: contract.depot,
    grainAttribute: contract.grain,
    settlementType: contract.kind === 9 ? '5' : undefined,
    status,
    quantity: product === 'secondPricing' ? contract.quantity : 30,
    basePrice: getFuturesPrice(code),
    deliveryPrice: 32.5,
    deadline: `${getDateFromToday(28)} 15:00:00`,
    applicationTime,
    loadCodes: [],
    // The terms of an add-on that was bought with the contract are in the contract's document.
    fileId: firstPurchaseFlag
      ? contract.fileId
      : createDocument(
          salesData,
          addOnTitles[product],
          () => contract.company,
          () => writeAddOnTerms(salesData, addOn),
          signedOn,
        ),
    ...fields,
  }
  if (!addOn.replaces) linkLoadsToAddOn(salesData, addOn)
  contract.addOns.push(addOn)
  for (const action of [1, 2, 3] as const) if (status >= action) recordAddOnSignature(addOn, action, applicationTime)
  addOn.status = status
  // With status 5 the price is ordered but not executed yet, so there is no gain.
  if (addOn.pricing && status !== 5) addOn.settlementPrice ??= calculateAddOnGain(addOn, addOn.pricing)
  if (status > 3) recordAddOnOperation(addOn, 1, addOn.pricingTime)
  if (status === 6) recordAddOnOperation(addOn, 4, addOn.pricingTime)
  return addOn
}

/** Adds an entry to a pricing's history. Actions: 1 ordered, 2 changed, 3 revoked, 4 executed by the market, 5 confirmed. */
export function recordPricingOperation(pricing: LoadPricing, operationAction: number, pricingTime = getTimestamp()): void {
  const { pricingQuantity, pricingPrice, status: currentStatus } = pricing
  ;(pricing.pricingRecordList ??= []).push({ pricingTime, pricingQuantity, pricingPrice, operationAction, currentStatus })
}

/** Creates a pricing (点价), with a history that matches its status. */
export function createPricing(salesData: SalesData, contract: SalesContract, fields: Partial<LoadPricing> = {}): LoadPricing {
  const {
    pricingPrice = getFuturesPrice(contract.futuresCode ?? listFuturesCodesFor(contract.grain)[0]),
    pricingQuantity = 30,
    pricingTime = getTimestamp(-60 * 24 * 3),
    status = 1,
  } = fields
  const pricing: LoadPricing = {
    pricingNumber: createNumber('DJ', pricingTime),
    associatedContractNumber: contract.number,
    storageLocation: contract.depot,
    grainAttribute: contract.grain,
    customerName: salesData.sellerName,
    signCompany: contract.company,
    pricingQuantity,
    pricingPrice,
    pricingTime,
    pricingMethod: 1,
    modificationCount: 0,
    contractPrice: contract.price,
    settlementType: contract.kind === 9 ? '5' : undefined,
    loadCodes: [],
    ...fields,
    status: 1,
  }
  recordPricingOperation(pricing, 1, pricingTime)
  pricing.status = status
  if (status > 1) recordPricingOperation(pricing, status === 6 ? 3 : 4, pricingTime)
  salesData.pricings.unshift(pricing)
  return pricing
}

/** Days by which a delivery deadline is extended. */
const DELAY_DAYS = 30

export function createDelayApplication(
  salesData: SalesData,
  contract: SalesContract,
  fields: Partial<DelayApplication> = {},
): DelayApplication {
  const from = contract.deliveryDeadline
  const until = `${getDateFromToday((Date.parse(from.replace(' ', 'T')) - Date.now()) / 86_400_000 + DELAY_DAYS)} 23:59:59`
  const delay: DelayApplication = {
    id: createId(),
    number: createNumber('BG'),
    applyTime: getTimestamp(),
    status: 1,
    from,
    until,
    fileId: createDocument(
      salesData,
      '期货变更合同',
      () => contract.company,
      () => writeDelayTerms(contract, delay),
    ),
    ...fields,
  }
  contract.openDelayApplication = delay
  return delay
}
