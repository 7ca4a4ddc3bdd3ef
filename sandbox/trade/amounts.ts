// Calculates what a seller is paid for a load.
import { add, div, mul, sub } from '@/utils/decimal'
import type { SettlementMethod, PricedPart, SalesData, ContractAddOn, DeliveredLoad, LoadPricing } from './records'
import { findContract, findAddOn, isPriced, findLoads, findPricing, getPureWeight } from './find'

export const roundToCents = (amount: number) => Math.round(Number((amount * 100).toPrecision(14))) / 100

/** Fee in yuan per tonne for fixing the price after the delivery, by settlement method. */
const pricingFees: Partial<Record<SettlementMethod, number>> = { 2: 5, 3: 8, 5: 8 }

export const ADVANCE_SHARE = 0.8

/** The advance payment in yuan: a part of the load's value at the listed price, less its penalty. */
export const calculateAdvance = (load: DeliveredLoad) =>
  roundToCents(sub(mul(getPureWeight(load), 1000, load.listPrice, ADVANCE_SHARE), load.penalty))

/** Returns why a load can't get an advance payment, or an empty text if it can. */
export const getAdvanceError = ({ advanceNo, state }: DeliveredLoad): string =>
  advanceNo ? '所选粮食已申请预付款' : state === 'open' ? '' : '所选粮食已经定价，请直接结算'

export const calculateAddOnCost = ({ deliveryPrice = 0, quantity }: ContractAddOn) => roundToCents(mul(deliveryPrice, quantity))

/** Income from a price add-on in yuan, including the income from add-ons that it replaced. Excludes the subsidy for buying it. */
export const calculateAddOnIncome = ({ settlementPrice = 0, previousAddOnIncome, quantity }: ContractAddOn) =>
  add(mul(settlementPrice, quantity), previousAddOnIncome)

const hasFinalIncome = ({ status, isRenewed }: ContractAddOn) => Number(status) === 6 && !isRenewed

/** Lists the price add-ons whose gain is included in the payment for a load, and how many of its tonnes each one covers. */
function listAddOnsForLoad(salesData: SalesData, load: DeliveredLoad): { addOn: ContractAddOn; tonnes: number }[] {
  const contract = findContract(salesData, load.contractNumber ?? load.orderNumber)
  const wholeLoadAddOns = (contract?.addOns ?? [])
    .filter(({ loadCodes }) => loadCodes.includes(load.code))
    .map((addOn) => ({ addOn, tonnes: getPureWeight(load) }))
  const partialAddOns = (load.pricedParts ?? []).flatMap(({ number, tonnes }) => {
    const addOn = findAddOn(salesData, number) ?? findAddOn(salesData, findPricing(salesData, number)?.associatedDeliveryNumber)
    return addOn ? [{ addOn, tonnes }] : []
  })
  return [...wholeLoadAddOns, ...partialAddOns].filter(({ addOn }) => hasFinalIncome(addOn))
}

const isAdvancePaid = (salesData: SalesData, { advanceNo }: DeliveredLoad) =>
  !!advanceNo && salesData.advances.some((advance) => advance.advanceNo === advanceNo && advance.status > 1)

/** The price that the seller fixed, in yuan per tonne. For futures it is the price at the exchange, without the contract's basis. */
function getFixedPrice(salesData: SalesData, load: DeliveredLoad, unitPrice: number): number {
  if (load.method === 3 || load.method === 5)
    return roundToCents(sub(mul(unitPrice, 1000), findContract(salesData, load.contractNumber ?? load.orderNumber)?.price))
  return (load.method === 6 && listAddOnsForLoad(salesData, load)[0]?.addOn.pricing) || mul(unitPrice, 1000)
}

/** What a seller is paid for a load. Amounts are in yuan, prices in yuan per kilogram unless a comment names another unit. */
export interface LoadAmounts {
  unitPrice: number
  /** The price that the seller fixed, in yuan per tonne. */
  fixedPrice: number
  /** The unit price plus the price add-ons' income per kilogram. */
  finalPrice: number
  /** Income from price add-ons, in yuan per tonne. */
  addOnIncomePerTonne: number
  /** Total income from price add-ons. */
  addOnTotal: number
  /** Weight times final price, before fees, penalties and rewards. */
  grainValue: number
  /** Fee for fixing the price after the delivery. */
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
  /** What the seller gets more than for settling the load at the listed price of its delivery day. Negative if it is less. */
  extraIncome: number
}

export function calculateAmounts(salesData: SalesData, load: DeliveredLoad): LoadAmounts {
  const weight = getPureWeight(load)
  const unitPrice = load.price ?? load.listPrice
  const sumAddOns = (getAmount: (addOn: ContractAddOn) => number) =>
    add(0, ...listAddOnsForLoad(salesData, load).map(({ addOn, tonnes }) => div(mul(getAmount(addOn), tonnes), addOn.quantity)))
  const addOnTotal = sumAddOns(calculateAddOnIncome)
  const subsidy = roundToCents(sumAddOns(({ orderScoreDeduction = 0 }) => orderScoreDeduction))
  // The shown price per tonne is rounded to cents, but the amount is calculated from the exact value.
  const addOnIncomePerTonne = roundToCents(div(addOnTotal, weight))
  const finalPrice = div(roundToCents(add(mul(unitPrice, 1000), addOnIncomePerTonne)), 1000)
  const grainValue = roundToCents(add(mul(weight, 1000, unitPrice), addOnTotal))
  const fee = roundToCents(mul(weight, pricingFees[load.method] ?? 0))
  const advance = isAdvancePaid(salesData, load) ? calculateAdvance(load) : 0
  const { penalty = 0, reward = 0 } = load
  const totalAmount = sub(add(grainValue, reward, subsidy), fee, penalty)
  return {
    unitPrice,
    fixedPrice: getFixedPrice(salesData, load, unitPrice),
    finalPrice,
    addOnIncomePerTonne,
    addOnTotal,
    grainValue,
    fee,
    advance,
    penalty,
    reward,
    subsidy,
    totalAmount,
    amountDue: sub(totalAmount, advance),
    // Penalties and rewards don't depend on the settlement method. Settling at the price of the delivery day has no fee.
    extraIncome: sub(add(grainValue, subsidy), fee, roundToCents(mul(weight, 1000, load.listPrice))),
  }
}

/** Returns the unpaid amount, in yuan, of the part of a load that one pricing covers. */
function calculatePartAmount(salesData: SalesData, load: DeliveredLoad, { number, tonnes }: PricedPart): number {
  const pricing = findPricing(salesData, number)
  const addOn = findAddOn(salesData, pricing?.associatedDeliveryNumber)
  const { grainValue, subsidy, amountDue } = calculateAmounts(salesData, load)
  const price = add(
    pricing?.pricingPrice,
    findContract(salesData, load.orderNumber)?.price,
    addOn && div(add(calculateAddOnIncome(addOn), addOn.orderScoreDeduction), addOn.quantity),
    // Each tonne bears the same share of the load's fee, penalty, reward and advance payment.
    div(sub(amountDue, grainValue, subsidy), getPureWeight(load)),
  )
  return mul(tonnes, price)
}

/** Returns the unpaid amount of a pricing, in yuan. If several pricings cover one load, their amounts add up to exactly the load's. */
export function calculatePricingAmount(salesData: SalesData, { pricingNumber, loadCodes }: LoadPricing): number {
  const loadAmounts = findLoads(salesData, loadCodes)
    .filter(isPriced)
    .map((load) => {
      const { amountDue } = calculateAmounts(salesData, load)
      const { pricedParts = [] } = load
      const partIndex = pricedParts.findIndex(({ number }) => number === pricingNumber)
      const calculateAmountUpTo = (end: number) =>
        end < pricedParts.length
          ? roundToCents(add(0, ...pricedParts.slice(0, end).map((part) => calculatePartAmount(salesData, load, part))))
          : amountDue
      return partIndex < 0 ? amountDue : sub(calculateAmountUpTo(partIndex + 1), calculateAmountUpTo(partIndex))
    })
  return add(0, ...loadAmounts)
}
