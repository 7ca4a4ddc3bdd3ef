// Consistency rules for the sales data. rules.test.ts checks them after each step of a random sequence of user actions.
import { add, div, mul, sub } from '@/utils/decimal'
import {
  calculateBookedTonnes,
  findContract,
  isSettlementAgreed,
  isPricedByTonne,
  isInForce,
  isCurrentAddOn,
  isUnpricedAddOn,
  isPriceableAddOn,
  canFixPrice,
  listContractLoads,
  findLoads,
  findPricing,
  listContractPricings,
  getPureWeight,
  sumTonnes,
  calculateUndeliveredTonnes,
} from './find'
import { roundToCents, calculateAmounts } from './amounts'
import type { SalesData, SalesContract, ContractAddOn, DeliveredLoad } from './records'

/**
 * Cross-checks the sales data against itself: each rule reads one copy of a fact, works it out
 * again from other records, and returns a text for every mismatch. The rules share no state and
 * change no fields, so they can run in any order. findBrokenRules runs those listed in the rules
 * object and joins their texts, so an empty list means that everything agrees. Sums of tonnes and
 * money are compared with a small tolerance, because the two sides are rounded at different
 * points.
 */
const ROUNDING_TOLERANCE = 0.001

/** Checks one rule, and returns a description of each violation. */
type Rule = (salesData: SalesData) => string[]

/**
 * Any truthy value counts as broken, so callers can pass a text or a length; 0, undefined and an
 * empty text report nothing. The text is built before the call even if the rule holds, so it must
 * not fail on missing records.
 */
const reportIf = (isBroken: unknown, text: string) => (isBroken ? [text] : [])

const listAddOns = (salesData: SalesData) => salesData.contracts.flatMap((contract) => contract.addOns)
const joinCodes = (codes: string[]) => codes.join(' ')

/** A load's amount is weight times price, plus rewards and subsidy, minus fees, advance payment and penalty. */
const checkLoadAmounts: Rule = (salesData) =>
  salesData.loads.flatMap((load) => {
    const { unitPrice, addOnTotal, grainValue, fee, advance, penalty, reward, subsidy, amountDue } = calculateAmounts(salesData, load)
    // Weight is in tonnes and the price is per kilogram, hence the 1000: 30 t at 2.26 make 67,800.
    // Only grain and add-ons are rounded here, before the other items are added or taken off.
    const sum = sub(add(roundToCents(add(mul(getPureWeight(load), unitPrice, 1000), addOnTotal)), reward, subsidy), fee, advance, penalty)
    // An advance counts as signed from status 2 on. The check below works both ways: a deduction
    // without a signed advance is reported, and so is a signed advance without a deduction.
    const signedAdvance = salesData.advances.find(({ advanceNo, status }) => advanceNo === load.advanceNo && status > 1)
    return [
      ...reportIf(Math.abs(sub(sum, amountDue)) > ROUNDING_TOLERANCE, `${load.code} brings ${amountDue}, not ${sum}`),
      ...reportIf(
        advance > 0 !== !!signedAdvance,
        `${load.code} has ${advance} deducted for an advance that ${signedAdvance ? 'was' : "wasn't"} signed`,
      ),
      ...reportIf(!(grainValue > 0) || !(amountDue > 0), `${load.code} brings ${amountDue} of ${grainValue}`),
    ]
  })

/** The income from price add-ons is paid together with their loads, exactly once. */
const checkAddOnIncome: Rule = (salesData) =>
  salesData.contracts.flatMap((contract) => {
    const loads = listContractLoads(salesData, contract)
    // Status is converted because it can be a text. Renewed add-ons are left out, so they add
    // nothing to the expected income.
    const pricedAddOns = contract.addOns.filter(({ status, isRenewed }) => Number(status) === 6 && !isRenewed)
    // An add-on that names its loads owes them its full total. Otherwise it owes only the share
    // already assigned to loads, found by the add-on's or its pricing's number in pricedParts: a
    // total of 5000 for 100 t, with parts of 30 t, gives 1500.
    const expected = pricedAddOns.map((addOn) => {
      const shared = loads
        .flatMap(({ pricedParts = [] }) => pricedParts)
        .filter(({ number }) => [addOn.contractNumber, addOn.pricingNumber].includes(number))
      const { settlementPrice, quantity, orderScoreDeduction, previousAddOnIncome } = addOn
      const addOnTotal = add(mul(settlementPrice, quantity), orderScoreDeduction, previousAddOnIncome)
      return addOn.loadCodes.length ? addOnTotal : div(mul(addOnTotal, add(0, ...shared.map((part) => part.tonnes))), quantity)
    })
    // What a load brings beyond its own price counts as add-on income; a load without a price is
    // measured against its list price. Under kind 4 nothing counts as received, so income expected
    // there would be reported as missing.
    const received =
      contract.kind === 4
        ? []
        : loads.map((load) => {
            const { grainValue, subsidy } = calculateAmounts(salesData, load)
            return sub(add(grainValue, subsidy), mul(load.price ?? load.listPrice, 1000, getPureWeight(load)))
          })
    // Positive means too little was paid, negative too much: 1500 expected and 3000 received gives
    // -1500. With three loads the check below allows a difference of 0.031.
    const missingIncome = sub(add(0, ...expected), ...received)
    // Allow for rounding: each load's amount is rounded to cents.
    return reportIf(
      Math.abs(missingIncome) > 0.01 * loads.length + ROUNDING_TOLERANCE,
      `${contract.number} owes its loads ${missingIncome}`,
    )
  })

/**
 * Only undefined means that there is no price, so a price of 0 would pass here.
 */
const isPricedLoad = ({ price, pricedAt }: DeliveredLoad) => price !== undefined && !!pricedAt

/** A load's fields match its state, its times are in order, and its contract exists and hasn't ended. */
const checkLoadStates: Rule = (salesData) =>
  salesData.loads.flatMap((load) => {
    // Each missing time takes the value of the step before it, so a step that hasn't happened yet
    // compares as equal and can't break the order.
    const {
      code,
      depot,
      orderNumber,
      contractNumber,
      state,
      deliveredAt,
      pricedAt = deliveredAt,
      confirmedAt = pricedAt,
      settledAt = confirmedAt,
    } = load
    // A load's own contract comes before the order it was delivered under; the order is used only
    // if no contract number is set.
    const contract = findContract(salesData, contractNumber ?? orderNumber)
    // The times are sorted as text below, which gives the true order only while they all share one
    // zero-padded format that starts with the year. Equal times pass.
    const steps = [deliveredAt, pricedAt, confirmedAt, settledAt]
    return [
      ...reportIf((state !== 'open') !== isPricedLoad(load), `${code} is ${state} at ${load.price}`),
      ...reportIf(isSettlementAgreed(load) !== !!(load.fileId && load.confirmedAt), `${code} is ${state} with the sheet ${load.fileId}`),
      ...reportIf((state === 'settled') !== !!load.settledAt, `${code} is ${state}, paid at ${load.settledAt}`),
      ...reportIf(steps.join() !== [...steps].sort().join(), `${code} goes ${steps.join(', ')}`),
      ...reportIf(
        [orderNumber, contractNumber].some((number) => number && findContract(salesData, number)?.depot !== depot),
        `${code} came to ${depot}, and its contract says otherwise`,
      ),
      ...reportIf(state !== 'settled' && contract?.status === '10', `${code} is ${state} under a contract that is done`),
      ...reportIf(Number(contract?.status) > 10, `${code} is stuck under ${contract?.number}, which was called off`),
      ...reportIf(
        state === 'open' && load.pricingNumber && findPricing(salesData, load.pricingNumber)?.status !== 1,
        `${code} waits for the pricing ${load.pricingNumber}, which is over`,
      ),
      ...reportIf(load.method > 2 && !contract, `${code} is settled by a contract that isn't there`),
    ]
  })

/** No load has two price add-ons or two pricings, and the price of every open add-on can still be fixed. */
const checkDuplicates: Rule = (salesData) => {
  const unpricedAddOns = listAddOns(salesData).filter(isUnpricedAddOn)
  // Summer futures contracts (kind 9) are left out, because several of their pricings can cover one load.
  const openPricings = salesData.pricings.filter(
    ({ status, associatedContractNumber }) => status < 5 && findContract(salesData, associatedContractNumber)?.kind !== 9,
  )
  // Gathers the codes of all records and keeps those seen before: A B and B C give "B". A code
  // listed twice in one record counts too. Without duplicates the text is empty, which reportIf
  // takes as not broken.
  const findDuplicates = (records: { loadCodes: string[] }[]) => {
    const codes = records.flatMap((record) => record.loadCodes)
    return joinCodes([...new Set(codes.filter((code, index) => codes.indexOf(code) !== index))])
  }
  // Each load must point back to the add-on that lists it. Whether its price can still be fixed
  // matters only while the add-on itself can be priced.
  const isUsable = (addOn: ContractAddOn) =>
    findLoads(salesData, addOn.loadCodes).every(
      (load) => load.addOnNumber === addOn.contractNumber && (!isPriceableAddOn(addOn) || canFixPrice(load)),
    )
  // The quantity check skips add-ons that name no loads, since there is nothing to add up for
  // them.
  return [
    ...reportIf(findDuplicates(unpricedAddOns), `covered twice: ${findDuplicates(unpricedAddOns)}`),
    ...reportIf(findDuplicates(openPricings), `priced twice: ${findDuplicates(openPricings)}`),
    ...listAddOns(salesData).flatMap(({ contractNumber, loadCodes, status, isRenewed }) =>
      reportIf(
        Number(status) === 6 && !isRenewed && findLoads(salesData, loadCodes).some(canFixPrice),
        `${contractNumber} was priced without all of its loads`,
      ),
    ),
    ...unpricedAddOns.flatMap((addOn) => reportIf(!isUsable(addOn), `${addOn.contractNumber} can't be priced any more`)),
    ...listAddOns(salesData).flatMap(({ contractNumber, loadCodes, quantity }) =>
      reportIf(
        loadCodes.length && Math.abs(sub(sumTonnes(findLoads(salesData, loadCodes)), quantity)) > ROUNDING_TOLERANCE,
        `${contractNumber} is for ${quantity} t`,
      ),
    ),
    ...openPricings.flatMap(({ pricingNumber, loadCodes }) =>
      reportIf(
        findLoads(salesData, loadCodes).some((load) => load.pricingNumber !== pricingNumber),
        `loads of ${pricingNumber} belong to another pricing`,
      ),
    ),
  ]
}

/** The tonnes of all price add-ons and pricings together never exceed the contract's tonnes. */
const checkPricedTonnes: Rule = (salesData) =>
  salesData.contracts.filter(isPricedByTonne).flatMap((contract: SalesContract) => {
    const loads = listContractLoads(salesData, contract)
    const pricings = listContractPricings(salesData, contract)
    // Kind 1 counts only add-ons. Its pricings can be linked to an add-on, as in the sample data,
    // and counting both would count the same tonnes twice. For the other kinds, add-ons and
    // pricings are added up while their status is below 5.
    const quantities =
      contract.kind === 1
        ? contract.addOns.filter(isCurrentAddOn).map(({ quantity }) => quantity)
        : [
            ...contract.addOns.filter((addOn) => Number(addOn.status) < 5).map(({ quantity }) => quantity),
            ...pricings.filter(({ status }) => status < 5).map(({ pricingQuantity }) => pricingQuantity),
          ]
    // Settled tonnes that no priced part covers: a load of 30 t with parts of 12 t and 8 t leaves
    // 10 t.
    const settledWithoutAddOn = loads
      .filter(isSettlementAgreed)
      .map((load) => sub(getPureWeight(load), ...(load.pricedParts ?? []).map((part) => part.tonnes)))
    // The limit below is the larger of the contract's quantity and the delivered tonnes, so for a
    // contract of 300 t with 305 t delivered, 304 covered tonnes pass.
    const coveredTonnes = add(...quantities, ...settledWithoutAddOn, 0)
    return [
      ...reportIf(
        coveredTonnes > Math.max(contract.quantity, sumTonnes(loads)) + ROUNDING_TOLERANCE,
        `${contract.number} has ${contract.quantity} t, and ${coveredTonnes} t are bought for or settled without`,
      ),
      ...loads.flatMap((load) =>
        reportIf(
          add(0, ...(load.pricedParts ?? []).map((part) => part.tonnes)) > getPureWeight(load) + ROUNDING_TOLERANCE,
          `${load.code} has more priced parts than grain`,
        ),
      ),
    ]
  })

/** A contract ends exactly when all its grain is delivered and paid. */
const checkContractEnds: Rule = (salesData) =>
  salesData.contracts.flatMap((contract) => {
    const loads = listContractLoads(salesData, contract)
    // One load that isn't paid or one unpriced add-on keeps the contract open. Having no loads at
    // all doesn't.
    const isOpen = loads.some(({ state }) => state !== 'settled') || contract.addOns.some(isUnpricedAddOn)
    const isUsedUp = sumTonnes(loads) >= contract.quantity
    const hasBookings = calculateBookedTonnes(salesData, contract.number) > 0
    // The rule looks for both mistakes: a contract that is done while something is open, and one
    // in force with nothing left to do. Bookings and pricings with status 1 are valid reasons for
    // a full contract to go on.
    return [
      ...reportIf(contract.status === '10' && isOpen, `${contract.number} is done too early`),
      ...reportIf(
        isInForce(contract) &&
          isUsedUp &&
          !isOpen &&
          !hasBookings &&
          !listContractPricings(salesData, contract).some(({ status }) => status === 1),
        `${contract.number} never ends`,
      ),
    ]
  })

/** Deliveries and bookings never exceed a contract's quantity, except for autumn orders, which have no limit. */
const checkContractLimits: Rule = (salesData) =>
  salesData.contracts.flatMap((contract) => {
    const { kind, number, quantity } = contract
    const usedTonnes = add(sumTonnes(listContractLoads(salesData, contract)), kind === 4 ? 0 : calculateBookedTonnes(salesData, number))
    // Futures contracts draw their grain from an order, so together they can't wait for more than
    // the order does: 250 t and 200 t don't fit an order that waits for 400 t. This applies to
    // kind 4 too, although its deliveries have no limit.
    const promisedTonnes = salesData.contracts
      .filter((other) => other.kind === 5 && other.orderNumber === number && isInForce(other))
      .map((other) => calculateUndeliveredTonnes(salesData, other))
    return [
      ...reportIf(kind !== 4 && usedTonnes > quantity + ROUNDING_TOLERANCE, `${number} is for ${quantity} t, and ${usedTonnes} t come`),
      ...reportIf(
        add(0, ...promisedTonnes) > calculateUndeliveredTonnes(salesData, contract) + ROUNDING_TOLERANCE,
        `futures contracts wait for ${promisedTonnes.join(' and ')} t of ${number}, which waits for ${calculateUndeliveredTonnes(salesData, contract)}`,
      ),
    ]
  })

/**
 * The keys become the prefixes of the reported texts, and their order is the order of the reports.
 * A new rule runs only once it is listed here.
 */
const rules = {
  checkLoadAmounts,
  checkAddOnIncome,
  checkLoadStates,
  checkDuplicates,
  checkPricedTonnes,
  checkContractLimits,
  checkContractEnds,
}

/**
 * Nothing is caught here, so a rule that throws ends the whole check.
 */
export const findBrokenRules = (salesData: SalesData): string[] =>
  Object.entries(rules).flatMap(([name, rule]) => rule(salesData).map((text) => `${name}: ${text}`))
