// Formats contracts and their add-ons for the responses.
import type { FuturesContractDetail } from '@/api/futures'
import type { OrderContract } from '@/api/summerOrder'
import { add, div, mul, sub } from '@/utils/decimal'
import { findOrderRule } from '../data/orderRules'
import type { SalesData, SalesContract, ContractAddOn, DeliveredLoad } from './records'
import {
  sortByPricingTime,
  isPricedByTonne,
  isInForce,
  isCurrentAddOn,
  isPriced,
  awaitsSignature,
  canFixPrice,
  listContractLoads,
  listContractPricings,
  getPureWeight,
  getPricingStage,
  sumTonnes,
  calculateUndeliveredTonnes,
} from './find'
import { getContractPricingDeadline } from './deadlines'
import { findDepot } from './market'
import { getAdvanceError, roundToCents, calculateAmounts } from './amounts'
import { listCurrentSettlementLoads, calculateTonnesLeftToPrice } from './progress'
import { listRenewableAddOns } from './renewals'

/** Sorts unsigned contracts first, then the signed ones from new to old. */
export function sortNewestFirst(contracts: SalesContract[]): SalesContract[] {
  const getSigningTime = (contract: SalesContract) => (awaitsSignature(contract) ? 'now' : (contract.confirmedAt ?? ''))
  return [...contracts].reverse().sort((first, second) => getSigningTime(second).localeCompare(getSigningTime(first)))
}

/** Status on a contract's card: 1 to sign, 2 under review, 3 in force, 4 partly delivered, 5 done, 6 failed, 8 closed, 9 cancelled. */
const getCardStatus = (contract: SalesContract, delivered: number): number => {
  if (awaitsSignature(contract)) return 1
  // Only autumn orders show 4, "partly delivered".
  if (isInForce(contract)) return contract.kind === 4 && delivered > 0 && delivered < contract.quantity ? 4 : 3
  return { 10: 5, 11: 6, 12: 6, 15: 9, 16: 8 }[contract.status] ?? 2
}

/**
 * 1: the seller can settle loads, 2: a settlement is under way, 0: neither. After the payment, the contract's card needs 0, because it
 * offers no add-ons during a settlement. The settlement's page needs 2, because it shows the progress only then.
 */
function getSettlementButton(salesData: SalesData, loads: DeliveredLoad[], valueAfterPayment: '0' | '2') {
  const [load] = listCurrentSettlementLoads(salesData, loads)
  return { open: '0', ready: '1', toSign: '2', settling: '2', settled: valueAfterPayment }[load?.state ?? 'open']
}

/** Loads of a futures contract for which the seller can buy price protection. */
export const listProtectableLoads = (salesData: SalesData, contract: SalesContract) =>
  contract.kind === 5 ? listContractLoads(salesData, contract).filter((load) => canFixPrice(load) && !load.addOnNumber) : []

/** The average price in yuan per tonne, weighted by tonnes. Undefined for an empty list. */
const calculateAveragePrice = (weightedPrices: [tonnes: number, price: number][]) =>
  weightedPrices.length
    ? roundToCents(
        div(add(...weightedPrices.map(([tonnes, price]) => mul(tonnes, price))), add(...weightedPrices.map(([tonnes]) => tonnes))),
      )
    : undefined

/** The average price that the seller fixed in a second pricing (再点价), in yuan per tonne. */
export const getSecondPricingPrice = ({ kind, addOns }: SalesContract, loads: DeliveredLoad[]) =>
  kind === 6
    ? calculateAveragePrice(loads.filter(isPriced).map((load) => [getPureWeight(load), mul(load.lockedPrice ?? load.price ?? 0, 1000)]))
    : calculateAveragePrice(
        addOns.flatMap(({ status, quantity, pricing }) => (Number(status) === 6 && pricing ? [[quantity, pricing]] : [])),
      )

/** Tonnes whose price is fixed. Under a summer futures contract (kind 9) they include grain that isn't delivered yet. */
function calculatePricedTonnes(salesData: SalesData, contract: SalesContract, loads: DeliveredLoad[]): number {
  if (contract.kind !== 9) return sumTonnes(loads.filter(isPriced))
  return add(
    0,
    ...listContractPricings(salesData, contract)
      .filter(({ status }) => status === 2)
      .map(({ pricingQuantity }) => pricingQuantity),
  )
}

function calculateFigures(salesData: SalesData, contract: SalesContract) {
  const loads = listContractLoads(salesData, contract)
  const delivered = sumTonnes(loads)
  const settledLoads = loads.filter(({ state }) => state === 'settled')
  const covered = add(0, ...contract.addOns.filter(isCurrentAddOn).map(({ quantity }) => quantity))
  return {
    loads,
    delivered,
    undelivered: calculateUndeliveredTonnes(salesData, contract),
    priced: calculatePricedTonnes(salesData, contract, loads),
    covered,
    settledWeight: sumTonnes(settledLoads),
    settledAmount: add(0, ...settledLoads.map((load) => calculateAmounts(salesData, load).grainValue)),
    advances: add(0, ...loads.map((load) => calculateAmounts(salesData, load).advance)),
    listPrice: calculateAveragePrice(loads.map((load) => [getPureWeight(load), mul(load.listPrice, 1000)])) ?? 0,
  }
}

export function getContractRow(salesData: SalesData, contract: SalesContract): OrderContract {
  const { loads, delivered, undelivered, priced, settledWeight, settledAmount, advances, listPrice } = calculateFigures(salesData, contract)
  const { kind, addOns, openDelayApplication, price } = contract
  const isSecondPricing = kind === 6 || kind === 7
  const isOpen = isInForce(contract)
  const purchasableTonnes = isOpen
    ? add(
        isPricedByTonne(contract) ? calculateTonnesLeftToPrice(salesData, contract) : 0,
        sumTonnes(listProtectableLoads(salesData, contract)),
      )
    : 0
  const renewable = listRenewableAddOns(contract)
  return {
    id: contract.id,
    orderId: contract.orderId,
    type: kind,
    status: Number(contract.status),
    showStatus: getCardStatus(contract, delivered),
    contractNumber: contract.number,
    contractCode: contract.futuresCode,
    grainAttribute: contract.grain,
    storageLocation: contract.depot,
    templatecode: contract.grain === '玉米' ? '干粮' : '',
    companyName: contract.company,
    returnCompanyName: findDepot(contract.depot).companyName,
    specialBusinessTypeRemark: contract.specialRemark,

    contractPrice: price,
    contractedQuantity: contract.quantity,
    deliveredQuantity: delivered,
    undeliveredQuantity: undelivered,
    pricedQuantity: priced,
    settlementWeight: settledWeight,
    settlementAmount: settledAmount,
    advancePaymentAmount: advances,
    paidDepositAmount: contract.depositPaid,
    pendingPaymentDepositAmount: contract.depositOwed,
    amount3: contract.depositKept,
    deliveryDeadline: contract.deliveryDeadline,
    pricingDeadline: getContractPricingDeadline(contract),

    // The card expects yuan per tonne for contracts of kind 7, and yuan per kilogram for kind 6.
    avgListPrice: isSecondPricing ? (kind === 7 ? listPrice : div(listPrice, 1000)) : undefined,
    avgPricingPrice: getSecondPricingPrice(contract, loads),
    priceCost: addOns[0]?.deliveryPrice,
    orderScoreDeduction: addOns[0]?.orderScoreDeduction,
    chooseContract: kind === 7 ? addOns.length > 0 : undefined,
    vehicleDetails: isSecondPricing ? loads.map(({ code }) => code).join(',') : undefined,

    showSettlementButton: getSettlementButton(salesData, loads, '0'),
    showAdvanceButton: isOpen && loads.some((load) => !getAdvanceError(load)) ? 1 : 0,
    showPricingButton: kind === 6 && contract.status === '8' ? 1 : 0,

    buyIncreasesFlag: kind === 1 && purchasableTonnes > 0 ? 1 : 0,
    notBuyIncreasesQuantity: purchasableTonnes,
    renewalIncreasesQuantity: isOpen ? add(0, ...renewable.map(({ quantity }) => quantity)) : 0,
    summerOrderIncreasesApiDTOList: addOns.map((addOn) => ({
      ...addOn,
      pureWeight: addOn.quantity,
      extendId: addOn.id,
    })),
    basisDelayApplyDTO: openDelayApplication && {
      id: openDelayApplication.id,
      status: openDelayApplication.status,
      contractOssId: openDelayApplication.fileId,
    },
  }
}

/** The bank account for the deposit, from the offer that the seller accepted. */
export function getDepositAccount({ acceptedOffer, company }: SalesContract) {
  const {
    depositReceiverName = company,
    depositReceiverAccount = '2300 5018 2301 0600 0017',
    depositReceiverBank = '中国农业银行哈尔滨道里支行',
  } = findOrderRule(acceptedOffer?.id) ?? {}
  return { depositReceiverName, depositReceiverAccount, depositReceiverBank }
}

export function getFuturesContractDetail(salesData: SalesData, contract: SalesContract): FuturesContractDetail {
  const { loads, delivered, undelivered, priced, covered, settledWeight, settledAmount, advances, listPrice } = calculateFigures(
    salesData,
    contract,
  )
  // List only executed pricings, and those that the seller still has to confirm.
  const pricings = listContractPricings(salesData, contract).filter(({ status, needsConfirmation }) => status === 2 || needsConfirmation)
  return {
    id: contract.id,
    contractNumber: contract.number,
    status: Number(contract.status),
    contractCode: contract.futuresCode ?? '',
    contractPrice: contract.price,
    grainAttribute: contract.grain,
    storageLocation: contract.depot,
    templatecode: contract.grain === '玉米' ? '干粮' : '',
    contractedQuantity: contract.quantity,
    deliveredQuantity: delivered,
    undeliveredQuantity: undelivered,
    pricedQuantity: priced,
    unpricedQuantity: Math.max(0, sub(contract.kind === 9 ? contract.quantity : delivered, priced)),
    trovellNum: covered,
    deliveryDeadline: contract.deliveryDeadline,
    pricingDeadline: getContractPricingDeadline(contract),
    settlementNumber: settledWeight,
    settlementAmount: settledAmount,
    advancePaymentAmount: advances,
    grainReturnStatus: delivered ? (undelivered ? '3' : '4') : '0',
    basisDelayApplyDTO: contract.openDelayApplication && {
      id: contract.openDelayApplication.id,
      status: contract.openDelayApplication.status,
      contractOssId: contract.openDelayApplication.fileId,
    },
    customerName: salesData.sellerName,
    signCompany: contract.company,
    futuresConfirmationTime: contract.confirmedAt,
    grainDeliverEndDate: contract.deliveryDeadline,
    contractLink: contract.fileId,
    ...getDepositAccount(contract),
    settlementType: contract.kind === 9 ? '5' : undefined,
    showSettlementButton: getSettlementButton(salesData, loads, '2'),
    avgListPrice: contract.kind === 7 ? div(listPrice, 1000) : listPrice,
    parcelInsurancePrice: contract.addOns[0]?.deliveryPrice,
    orderScoreDeduction: contract.addOns[0]?.orderScoreDeduction,
    paidDepositAmount: contract.depositPaid,
    pendingPaymentDepositAmount: contract.depositOwed,
    pricingList: sortByPricingTime(pricings).map((pricing) => ({
      pricingNumber: pricing.pricingNumber,
      contractNumber: contract.number,
      futuresPricingDate: pricing.pricingTime ?? '',
      futuresPricingNum: pricing.pricingQuantity,
      futuresPricingAmount: pricing.pricingPrice,
      pricingMethod: pricing.pricingMethod ?? 1,
      status: pricing.needsConfirmation ? 0 : getPricingStage(salesData, pricing),
    })),
    // Add-ons of a second pricing (kind 7) are always listed, others only once their price is fixed (6) or waits for confirmation (4).
    trovellList: contract.addOns
      .filter(({ status }) => contract.kind === 7 || [4, 6].includes(Number(status)))
      .map((addOn) => ({
        id: addOn.id,
        trovellId: addOn.id,
        contractNumber: addOn.contractNumber,
        pricingNumber: addOn.pricingNumber ?? '',
        trovellDate: addOn.pricingTime ?? addOn.applicationTime ?? '',
        trovellNum: addOn.quantity,
        futuresPricingAmount: addOn.pricing ?? addOn.basePrice,
        pricingSettlementAmount: addOn.settlementPrice ?? 0,
        pricingMethod: addOn.pricingMethod ?? 1,
        // Status: 14 to be confirmed, 6 priced, 9 not priced.
        status: { 4: 14, 6: 6 }[Number(addOn.status)] ?? 9,
      })),
  }
}

/** The response for an add-on's page, with some fields under the names that the page expects. */
export const toAddOnDetail = (addOn: ContractAddOn, contract?: SalesContract) => ({
  ...addOn,
  // The app reads the add-on's number from this field.
  deliveryId: addOn.contractNumber,
  contractLink: addOn.fileId,
  futuresContractId: contract?.id,
})
