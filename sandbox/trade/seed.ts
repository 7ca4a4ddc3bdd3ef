// Sample data for an existing seller: contracts, loads, pricings and add-ons in every state that the pages can show.
import { add, div } from '@/utils/decimal'
import { getTimestamp, createId } from '../core'
import type { User } from '../core'
import type { Grain } from '../data/depots'
import type { SalesData, SalesContract, DeliveredLoad, LoadPricing } from './records'
import { findContract, getPureWeight, sumTonnes } from './find'
import { writeAdvanceTerms } from './wording'
import {
  createAddOn,
  addLoad,
  createNumber,
  createDocument,
  createDelayApplication,
  createPricing,
  createSettlementDocument,
  createContract,
} from './createRecords'
import { distributePricedTonnes, fixListedPrice } from './progress'
import { createRenewal } from './renewals'
import { getDefaultMethod } from './appointments'
import { getSellerKind, seedDeliveries } from './seedDeliveries'
import { scheduleSeededSteps } from './seedSteps'

/**
 * Fills the empty sales data of an existing seller with linked records, all dated relative to the
 * current time so that the samples don't age. seed is the entry point: it adds the summer
 * contracts, then the autumn orders, whose corn order also carries the futures contracts and
 * second pricings, and finally the deliveries and the scheduled steps. Records refer to each other
 * by number, so the order of creation matters, and links back are filled in once the second record
 * exists. Ages are given in days and turned into minutes, so 0.5 means 720 minutes ago.
 */
const getTimeAgo = (days: number) => getTimestamp(-days * 1440)

/** Confirms the settlement of some loads and sets their state. Enterprises don't sign settlements, so their loads skip "toSign". */
function confirmLoads(salesData: SalesData, loads: DeliveredLoad[], finalState: 'toSign' | 'settling' | 'settled', daysAgo: number): void {
  const state = finalState === 'toSign' && getSellerKind(salesData) === 'enterprise' ? 'settling' : finalState
  const confirmedAt = getTimeAgo(daysAgo)
  // All the loads share one document. It gets a date only if it doesn't wait for a signature,
  // which is why the state is worked out first.
  const fileId = createSettlementDocument(salesData, loads, state === 'toSign' ? undefined : confirmedAt.slice(0, 10))
  // Payment follows one day after the confirmation, so settled loads need a daysAgo of at least 1
  // or they would be paid in the future. In other states settledAt isn't set, as checkLoadStates
  // demands.
  for (const load of loads)
    Object.assign(load, { state, fileId, confirmedAt, ...(state === 'settled' && { settledAt: getTimeAgo(daysAgo - 1) }) })
}

/** Adds loads in each state of the settlement: to confirm, to sign, being paid, and paid. */
function addLoadsInEachState(salesData: SalesData, depot: string, grain: Grain, fields: Partial<DeliveredLoad>): void {
  const addLoadToConfirm = (daysAgo: number) => {
    // The fields come last, so they can override the depot, grain and state given here.
    const newLoad = addLoad(salesData, daysAgo, { depot, grain, state: 'ready', ...fields })
    // A price passed in the fields is kept; only loads without one take their list price.
    newLoad.price ??= newLoad.listPrice
    // With method 2 the seller fixed the price one day after the delivery.
    newLoad.pricedAt = newLoad.method === 2 ? getTimeAgo(daysAgo - 1) : newLoad.deliveredAt
    return newLoad
  }
  // Two loads stay ready and three move on. The ages keep each load's steps in order: with method
  // 2, the oldest is delivered 16 days ago, priced 15, confirmed 12 and paid 11 days ago.
  addLoadToConfirm(2)
  addLoadToConfirm(3)
  confirmLoads(salesData, [addLoadToConfirm(6)], 'toSign', 1)
  confirmLoads(salesData, [addLoadToConfirm(9)], 'settling', 2)
  confirmLoads(salesData, [addLoadToConfirm(16)], 'settled', 12)
}

/**
 * Covers the contracts of kind 1 first, then those of kind 9. For each kind, one signed contract
 * carries the add-ons, pricings and loads, while the others just show a status.
 */
function seedSummerContracts(salesData: SalesData): void {
  const signedFields = { confirmedAt: getTimeAgo(40) }
  // Deposits of kind 1 come to 226 per tonne: 13,560 for 60 t, 67,800 for 300 t, and 4000 owed
  // plus 14,080 paid for 80 t. A changed quantity needs its deposit changed with it.
  createContract(salesData, 1, { status: '0', quantity: 60, depositOwed: 13_560 })
  const fixedPriceOrder = createContract(salesData, 1, { quantity: 300, depositPaid: 67_800, ...signedFields })
  createAddOn(salesData, fixedPriceOrder, { status: 1, applicationTime: getTimeAgo(0.2) })
  createAddOn(salesData, fixedPriceOrder, { status: 3, deadline: `${getTimestamp(11 * 1440).slice(0, 10)} 15:00:00` })
  createAddOn(salesData, fixedPriceOrder, { status: 6, pricing: 2326, pricingMethod: 1, pricingTime: getTimeAgo(2) })
  // The pricing comes first because the add-on copies its number, price and time. The add-on's own
  // number exists only afterwards, so the link back is set last.
  const pendingPricing = createPricing(salesData, fixedPriceOrder, { modificationCount: 1 })
  const { pricingNumber, pricingPrice: pricing, pricingTime } = pendingPricing
  const pendingAddOn = createAddOn(salesData, fixedPriceOrder, { status: 5, modificationCount: 1, pricingNumber, pricing, pricingTime })
  pendingPricing.associatedDeliveryNumber = pendingAddOn.contractNumber
  addLoadsInEachState(salesData, fixedPriceOrder.depot, fixedPriceOrder.grain, {
    method: 4,
    orderNumber: fixedPriceOrder.number,
    price: 2.26,
  })
  // Runs once the order's add-ons and loads are in place, since loads added later would have no
  // part in this call.
  distributePricedTonnes(salesData, fixedPriceOrder)
  createContract(salesData, 1, { status: '3', quantity: 80, depositOwed: 4000, depositPaid: 14_080, confirmedAt: getTimeAgo(0.1) })
  createContract(salesData, 1, { status: '15', quantity: 50, depositKept: 1130 })

  // Deposits of kind 9 come to 176 per tonne: 15,840 for 90 t and 73,920 for 420 t.
  createContract(salesData, 9, { status: '0', quantity: 90, depositOwed: 15_840 })
  const futuresContract = createContract(salesData, 9, { quantity: 420, depositPaid: 73_920, ...signedFields })
  createAddOn(salesData, futuresContract, { status: 1, quantity: 40, applicationTime: getTimeAgo(0.1) })
  createAddOn(salesData, futuresContract, { status: 3 })
  createPricing(salesData, futuresContract, { status: 2, pricingQuantity: 45 })
  createPricing(salesData, futuresContract)
  for (const daysAgo of [5, 7]) addLoad(salesData, daysAgo, { method: 5, orderNumber: futuresContract.number })
  distributePricedTonnes(salesData, futuresContract)
}

/**
 * Creates one corn order and one soy order that most loads below refer to. The corn order is large
 * because the futures contracts and second pricings are attached to it as well.
 */
function seedAutumnContracts(salesData: SalesData): void {
  const signedFields = { confirmedAt: getTimeAgo(75) }
  const cornLoadFields = { orderNumber: createContract(salesData, 4, { quantity: 2400, ...signedFields }).number }
  // Shared by the soy orders and their loads, because checkLoadStates reports a load whose depot
  // differs from its contract's. The const assertion keeps the grain a literal type instead of a
  // plain string.
  const soyFields = { depot: '巴彦库', grain: '黄大豆' as const }
  const soyLoadFields = { ...soyFields, orderNumber: createContract(salesData, 4, { quantity: 400, ...soyFields, ...signedFields }).number }
  createContract(salesData, 4, { status: '0', quantity: 80, ...soyFields })

  // Loads without a settlement method, in two depots.
  const method = getDefaultMethod(salesData, findContract(salesData, cornLoadFields.orderNumber))
  for (const daysAgo of [0, 0, 1, 1, 2]) addLoad(salesData, daysAgo, { ...cornLoadFields, method })
  // Full trucks, so that these loads are heavy enough for every settlement method.
  const truck = { gross: 46.3, tare: 14.2 }
  // The explicit delivery times, 180 and 540 minutes ago, give the two loads different ages
  // although both pass 0 days.
  for (const hoursAgo of [3, 9]) addLoad(salesData, 0, { ...soyLoadFields, ...truck, method, deliveredAt: getTimestamp(-60 * hoursAgo) })

  addLoad(salesData, 0, { method: 1, ...cornLoadFields })
  addLoadsInEachState(salesData, '双城库', '玉米', { method: 1, ...cornLoadFields, reward: 86.5 })
  addLoadsInEachState(salesData, '巴彦库', '黄大豆', { method: 1, ...soyLoadFields, penalty: 120 })
  addLoadsInEachState(salesData, '双城库', '玉米', { method: 2, ...cornLoadFields })
  for (const daysAgo of [4, 8, 23]) addLoad(salesData, daysAgo, { method: 2, ...cornLoadFields })
  addLoad(salesData, 10, { method: 2, ...soyLoadFields })
  // Loads without an order, and loads whose payment repays a loan.
  const addPricedLoad = (daysAgo: number, fields: Partial<DeliveredLoad> = {}) => {
    const load = addLoad(salesData, daysAgo, { method: 1, state: 'ready', ...fields })
    // Returns the stored load itself, so confirmLoads can go on changing it. Price and time are
    // set before that, because a load that is no longer open must have both.
    return Object.assign(load, { price: load.listPrice, pricedAt: load.deliveredAt })
  }
  const loanRepaymentFields = { depot: '北林库', paysLoan: true }
  confirmLoads(salesData, [addPricedLoad(19)], 'settled', 16)
  confirmLoads(salesData, [addPricedLoad(22, { ...loanRepaymentFields, gross: 46.3, tare: 14.2, deduction: 0.1 })], 'settled', 19)
  addPricedLoad(5, { ...loanRepaymentFields, gross: 44.86, tare: 14.18, deduction: 0.12 })

  seedFuturesContracts(salesData, cornLoadFields.orderNumber)
  seedSecondPricings(salesData, cornLoadFields.orderNumber)
}

/** Adds a pricing for some loads. They get their price only if the pricing is executed (status 2). */
function priceLoads(salesData: SalesData, contract: SalesContract, loads: DeliveredLoad[], fields: Partial<LoadPricing>): LoadPricing {
  // The fields come last, so a caller can replace the status and with it decide whether the loads
  // get a price.
  const pricing = createPricing(salesData, contract, {
    status: 2,
    loadCodes: loads.map(({ code }) => code),
    pricingQuantity: sumTonnes(loads),
    ...fields,
  })
  for (const load of loads) {
    // The number is set even if the pricing is still pending: the load stays open and waits for
    // it. Once executed, kind 7 pays the list price; other kinds add the contract's price and
    // convert from tonnes to kilograms, so 2300 and a contract price of -40 give 2.26.
    load.pricingNumber = pricing.pricingNumber
    const fixedPrice = contract.kind === 7 ? load.listPrice : div(add(pricing.pricingPrice, contract.price), 1000)
    if (pricing.status === 2) Object.assign(load, { state: 'ready', price: fixedPrice, pricedAt: pricing.pricingTime })
  }
  return pricing
}

/**
 * Attaches contracts of kind 5 to the given order. Most samples share one active contract of 420
 * t; separate contracts show the delayed, completed and other states.
 */
function seedFuturesContracts(salesData: SalesData, orderNumber: string): void {
  const addContract = (fields: Partial<SalesContract>) => createContract(salesData, 5, { orderNumber, ...fields })
  // Takes the depot from the contract, so the load can't disagree with it, and stores both the
  // order's number and the contract's.
  const getLoadFields = ({ number: contractNumber, depot }: SalesContract) => ({ method: 3 as const, orderNumber, contractNumber, depot })

  addContract({ status: '0', quantity: 60 })
  const activeContract = addContract({ quantity: 420 })
  const unpricedLoads = [6, 7, 11].map((daysAgo) => addLoad(salesData, daysAgo, getLoadFields(activeContract)))
  // The quantity is the weight of the named loads, which checkDuplicates compares. Other fields
  // can replace the defaults, such as the application time.
  const buyProtection = (loads: DeliveredLoad[], fields: object) =>
    createAddOn(salesData, activeContract, {
      loadCodes: loads.map(({ code }) => code),
      quantity: sumTonnes(loads),
      applicationTime: getTimeAgo(5),
      ...fields,
    })
  // The loads are split between the two add-ons, since no load may be covered by two unpriced
  // ones.
  buyProtection(unpricedLoads.slice(0, 2), { status: 3 })
  buyProtection(unpricedLoads.slice(2), { status: 1, applicationTime: getTimeAgo(0.3) })

  // Delivery 14 days ago, application 13 and pricing 11 days ago keep the steps in order. A
  // protected load also gets an add-on, created after the pricing because it copies the number.
  const addPricedLoad = (fields: Partial<LoadPricing> = {}, isProtected = false) => {
    const load = addLoad(salesData, 14, getLoadFields(activeContract))
    const pricing = priceLoads(salesData, activeContract, [load], { pricingTime: getTimeAgo(11), ...fields })
    const { pricingNumber, pricingTime, pricingPrice, needsConfirmation } = pricing
    if (isProtected) {
      // While the pricing needs confirmation the add-on stays at status 4; otherwise it gets 6,
      // which the rules treat as priced.
      const pricedFields = {
        status: needsConfirmation ? 4 : 6,
        pricingNumber,
        pricing: pricingPrice,
        pricingMethod: needsConfirmation ? 2 : 1,
        pricingTime,
        applicationTime: getTimeAgo(13),
      }
      pricing.associatedDeliveryNumber = buyProtection([load], pricedFields).contractNumber
    }
    return load
  }
  // The price fell, so the price protection has a gain.
  addPricedLoad({ pricingPrice: 2236 }, true)
  confirmLoads(salesData, [addPricedLoad()], 'toSign', 0.3)
  confirmLoads(salesData, [addPricedLoad()], 'settled', 8)
  // With status 1, priceLoads gives the load a pricing number but no price, so the load stays
  // open.
  const pricedByCompany = { status: 1, needsConfirmation: true, valueType: 1, pricingMethod: 2, pricingTime: getTimeAgo(0.2) }
  addPricedLoad(pricedByCompany)
  addPricedLoad({ ...pricedByCompany, pricingPrice: 2255 }, true)
  // These attempts bypass priceLoads so that the load isn't tied to them: an open load may only
  // point to a pricing with status 1. Both can name the same load because checkDuplicates ignores
  // pricings from status 5 on.
  const failedAttempt = { loadCodes: [unpricedLoads[2].code], pricingQuantity: getPureWeight(unpricedLoads[2]) }
  createPricing(salesData, activeContract, { ...failedAttempt, status: 6, pricingTime: getTimeAgo(9) })
  createPricing(salesData, activeContract, { ...failedAttempt, status: 7, pricingTime: getTimeAgo(8), reson: '当日行情未触及点价价格' })

  const delayedContract = addContract({ quantity: 100, deliveryDeadline: `${getTimestamp(4 * 1440).slice(0, 10)} 23:59:59` })
  createDelayApplication(salesData, delayedContract, { status: 4, applyTime: getTimeAgo(0.6) })
  addContract({ status: '4', quantity: 60, confirmedAt: getTimeAgo(0.1) })
  // The load comes first because the contract's quantity is its exact weight, which makes the
  // contract fully delivered. Its contract number is filled in afterwards, before it is priced and
  // paid.
  const soldLoad = addLoad(salesData, 60, { method: 3, orderNumber })
  const completedContract = addContract({
    status: '10',
    quantity: getPureWeight(soldLoad),
    confirmedAt: getTimeAgo(58),
    deliveryDeadline: `${getTimeAgo(30).slice(0, 10)} 23:59:59`,
  })
  soldLoad.contractNumber = completedContract.number
  priceLoads(salesData, completedContract, [soldLoad], { pricingPrice: 2300, pricingTime: getTimeAgo(50) })
  confirmLoads(salesData, [soldLoad], 'settled', 42)

  // The status also spreads the dates: status 2 gives a load delivered 11 days ago and an advance
  // created 1.5 days ago. From status 2 on the agreement is dated, in line with checkLoadAmounts,
  // which takes those advances as signed.
  for (const status of [1, 2, 3]) {
    const load = addLoad(salesData, 9 + status, getLoadFields(activeContract))
    const advanceNo = (load.advanceNo = createNumber('YF'))
    const createdAt = getTimeAgo(status - 0.5)
    const fileId = createDocument(
      salesData,
      '预付款协议',
      () => activeContract.company,
      () => writeAdvanceTerms([load]),
      status > 1 ? createdAt.slice(0, 10) : undefined,
    )
    salesData.advances.push({
      id: createId(),
      advanceNo,
      status,
      createdAt,
      loadCodes: [load.code],
      contractNumber: activeContract.number,
      fileId,
    })
  }
}

/**
 * Each sample is a contract with its own two loads, so add-ons and pricings of different samples
 * never share a load.
 */
function seedSecondPricings(salesData: SalesData, orderNumber: string): void {
  /** Adds a second-pricing contract with two loads. */
  const addSecondPricing = (kind: 6 | 7, status: string, fields: Partial<DeliveredLoad> = {}) => {
    // The methods are crossed: kind 6 uses method 7, and kind 7 uses method 6. The loads are
    // created before the contract because their total weight is its quantity.
    const loads = [8, 9].map((daysAgo) => addLoad(salesData, daysAgo, { method: kind === 6 ? 7 : 6, orderNumber, ...fields }))
    const contract = createContract(salesData, kind, { status, orderNumber, quantity: sumTonnes(loads), confirmedAt: getTimeAgo(7) })
    for (const load of loads) load.contractNumber = contract.number
    const buyAddOn = (fields: object) =>
      createAddOn(salesData, contract, {
        firstPurchaseFlag: 1,
        loadCodes: loads.map(({ code }) => code),
        applicationTime: getTimeAgo(7),
        ...fields,
      })
    return { contract, loads, buyAddOn }
  }
  addSecondPricing(7, '0')
  addSecondPricing(7, '0').buyAddOn({ status: 1 })
  addSecondPricing(7, '8').buyAddOn({ status: 3 })
  const renewedContract = addSecondPricing(7, '8')
  renewedContract.buyAddOn({ status: 3 })
  // The renewal covers the same loads as the add-on bought just before it, so that add-on has to
  // exist first.
  createRenewal(
    salesData,
    renewedContract.contract,
    { status: 1, applicationTime: getTimeAgo(0.1) },
    renewedContract.loads.map(({ code }) => code),
  )
  // As this is kind 7, the loads get their list price, and 2338 goes only into the pricing and the
  // add-on. The add-on is bought last because it copies the pricing's number, price and time.
  const pricedContract = addSecondPricing(7, '8', { reward: 86.5 })
  const {
    pricingNumber,
    pricingPrice: pricing,
    pricingTime,
  } = priceLoads(salesData, pricedContract.contract, pricedContract.loads, { pricingPrice: 2338, pricingTime: getTimeAgo(2) })
  pricedContract.buyAddOn({ status: 6, pricing, pricingTime, pricingNumber })

  addSecondPricing(6, '0').buyAddOn({ status: 1 })
  addSecondPricing(6, '8').buyAddOn({ status: 3 })
  const listedContract = addSecondPricing(6, '8', { penalty: 120 })
  listedContract.buyAddOn({ status: 3 })
  fixListedPrice(listedContract.contract, listedContract.loads, 2)
}

/**
 * Sellers without contracts and intermediaries skip the subsidy and the contract samples, but
 * still get deliveries and scheduled steps. The loop for long lists starts at the current number
 * of contracts, so it fills up to sixty instead of adding sixty; odd counts create kind 1 and even
 * counts kind 5.
 */
export function seed(salesData: SalesData, user: User): void {
  const { phone } = user
  const sellerKind = getSellerKind(salesData)
  if (sellerKind !== 'withoutContracts' && sellerKind !== 'intermediary') {
    salesData.subsidy = 1280
    seedSummerContracts(salesData)
    seedAutumnContracts(salesData)
  }
  seedDeliveries(salesData, user)
  // These phone numbers have sixty contracts, to test long lists.
  if (phone.startsWith('19960'))
    for (let count = salesData.contracts.length; count < 60; count++) createContract(salesData, count % 2 ? 1 : 5)
  // Comes last, when all the sample records exist.
  scheduleSeededSteps(salesData, user)
}
