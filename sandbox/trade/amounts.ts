// Calculates what a seller is paid for a load.
import { add, div, mul, sub } from '@/utils/decimal'
import type { SettlementMethod, Share, SalesData, ContractAddOn, DeliveredLoad, LoadPricing } from './records'
import { findContract, findAddOn, isPriced, findLoads, findPricing, pureWeight } from './find'

export const roundToCents = (amount: number) => Math.round(Number((amount * 100).toPrecision(14))) / 100

/** Service fee for fixing the price later, in yuan per tonne. */
const serviceFees: Partial<Record<SettlementMethod, number>> = { 2: 5, 3: 8, 5: 8 }

export const ADVANCE_SHARE = 0.8

/** The advance payment on a load whose price isn't fixed yet, less its penalty. */
export const advanceAmount = (load: DeliveredLoad) =>
  roundToCents(sub(mul(pureWeight(load), 1000, load.listPrice, ADVANCE_SHARE), load.penalty))

/** Why a load can't get an advance payment; empty if it can. */
export const advanceObjection = ({ advanceNo, state }: DeliveredLoad): string =>
  advanceNo ? '所选粮食已申请预付款' : state === 'open' ? '' : '所选粮食已经定价，请直接结算'

export const addOnCost = ({ deliveryPrice = 0, quantity }: ContractAddOn) => roundToCents(mul(deliveryPrice, quantity))

/** An add-on's income in yuan: its gain less its cost, and the income from the add-ons that it replaced. Without the subsidy. */
export const addOnIncome = ({ settlementPrice = 0, carriedIncome, quantity }: ContractAddOn) =>
  add(mul(settlementPrice, quantity), carriedIncome)

const isRealized = ({ status, isRenewed }: ContractAddOn) => Number(status) === 6 && !isRenewed

/** The priced add-ons of a load, and the tonnes of the load that each applies to. */
function addOnsForLoad(salesData: SalesData, load: DeliveredLoad): { addOn: ContractAddOn; tonnes: number }[] {
  const contract = findContract(salesData, load.contractNumber ?? load.orderNumber)
  const wholeLoadAddOns = (contract?.addOns ?? [])
    .filter(({ loadCodes }) => loadCodes.includes(load.code))
    .map((addOn) => ({ addOn, tonnes: pureWeight(load) }))
  const sharedAddOns = (load.shares ?? []).flatMap(({ number, tonnes }) => {
    const addOn = findAddOn(salesData, number) ?? findAddOn(salesData, findPricing(salesData, number)?.associatedDeliveryNumber)
    return addOn ? [{ addOn, tonnes }] : []
  })
  return [...wholeLoadAddOns, ...sharedAddOns].filter(({ addOn }) => isRealized(addOn))
}

const isAdvancePaid = (salesData: SalesData, { advanceNo }: DeliveredLoad) =>
  !!advanceNo && salesData.advances.some((advance) => advance.advanceNo === advanceNo && advance.status > 1)

/** The price that the seller fixed, in yuan per tonne. For futures it is the exchange's price, without the contract's basis. */
function getFixedPrice(salesData: SalesData, load: DeliveredLoad, unitPrice: number): number {
  if (load.method === 3 || load.method === 5)
    return roundToCents(sub(mul(unitPrice, 1000), findContract(salesData, load.contractNumber ?? load.orderNumber)?.price))
  return (load.method === 6 && addOnsForLoad(salesData, load)[0]?.addOn.pricing) || mul(unitPrice, 1000)
}

/** Amounts in yuan, prices in yuan per kilogram unless the comment says otherwise. */
export interface LoadAmounts {
  unitPrice: number
  /** The price that the seller fixed, in yuan per tonne. */
  fixedPrice: number
  /** The unit price with the income from add-ons. */
  finalPrice: number
  /** Income from add-ons, in yuan per tonne. */
  incomePerTonne: number
  /** Income from add-ons. */
  addOnTotal: number
  /** Weight times the final price. */
  amount: number
  /** Service fee for fixing the price later. */
  fee: number
  /** The advance payment that the seller has already got. */
  advance: number
  penalty: number
  reward: number
  subsidy: number
  /** What the seller gets in total. */
  totalAmount: number
  /** What is still to be paid after the advance payment. */
  amountDue: number
}

export function calculateAmounts(salesData: SalesData, load: DeliveredLoad): LoadAmounts {
  const weight = pureWeight(load)
  const unitPrice = load.price ?? load.listPrice
  const sumShares = (amountOf: (addOn: ContractAddOn) => number) =>
    add(0, ...addOnsForLoad(salesData, load).map(({ addOn, tonnes }) => div(mul(amountOf(addOn), tonnes), addOn.quantity)))
  const brought = sumShares(addOnIncome)
  const subsidy = roundToCents(sumShares(({ orderScoreDeduction = 0 }) => orderScoreDeduction))
  // The price per tonne is rounded to cents. The amount is calculated from the exact value.
  const income = roundToCents(div(brought, weight))
  const final = div(roundToCents(add(mul(unitPrice, 1000), income)), 1000)
  const amount = roundToCents(add(mul(weight, 1000, unitPrice), brought))
  const fee = roundToCents(mul(weight, serviceFees[load.method] ?? 0))
  const advance = isAdvancePaid(salesData, load) ? advanceAmount(load) : 0
  const { penalty = 0, reward = 0 } = load
  const whole = sub(add(amount, reward, subsidy), fee, penalty)
  return {
    unitPrice,
    fixedPrice: getFixedPrice(salesData, load, unitPrice),
    finalPrice: final,
    incomePerTonne: income,
    addOnTotal: brought,
    amount,
    fee,
    advance,
    penalty,
    reward,
    subsidy,
    totalAmount: whole,
    amountDue: sub(whole, advance),
  }
}

/** The value in yuan of one share of a load, at the price of its pricing. */
function shareAmount(salesData: SalesData, { orderNumber }: DeliveredLoad, { number, tonnes }: Share): number {
  const pricing = findPricing(salesData, number)
  const addOn = findAddOn(salesData, pricing?.associatedDeliveryNumber)
  const price = add(pricing?.pricingPrice, findContract(salesData, orderNumber)?.price, addOn && div(addOnIncome(addOn), addOn.quantity))
  return mul(tonnes, price)
}

/** The amount in yuan that a pricing earned. The parts of a load that several pricings share add up to exactly the load's amount. */
export function pricingAmount(salesData: SalesData, { pricingNumber, loadCodes }: LoadPricing): number {
  const parts = findLoads(salesData, loadCodes)
    .filter(isPriced)
    .map((load) => {
      const { amount } = calculateAmounts(salesData, load)
      const { shares = [] } = load
      const shareIndex = shares.findIndex(({ number }) => number === pricingNumber)
      const amountUpTo = (end: number) =>
        end < shares.length ? roundToCents(add(0, ...shares.slice(0, end).map((share) => shareAmount(salesData, load, share)))) : amount
      return shareIndex < 0 ? amount : sub(amountUpTo(shareIndex + 1), amountUpTo(shareIndex))
    })
  return add(0, ...parts)
}
