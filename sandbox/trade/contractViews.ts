// How a contract and its add-ons look in the replies.
import type { FuturesContractDetail } from '@/api/futures'
import type { OrderContract } from '@/api/summerOrder'
import { add, div, mul, sub } from '@/utils/decimal'
import { findOrderRule } from '../data/orderRules'
import type { Trade, TradeContract, TradeAddOn, TradeLoad } from './records'
import {
  sortByPricingTime,
  isPricedByTonne,
  isInForce,
  isCurrentAddOn,
  isPriced,
  isToSign,
  canFixPrice,
  contractLoads,
  contractPricings,
  pureWeight,
  pricingStage,
  totalTonnes,
  undeliveredTonnes,
} from './find'
import { contractPricingDeadline } from './deadlines'
import { findDepot } from './market'
import { advanceObjection, roundToCents, calculateAmounts } from './amounts'
import { currentSettlementLoads, tonnesLeftToPrice } from './progress'
import { renewableAddOns } from './renewals'

/** As the seller expects them: what is to be signed, and then the newest first. */
export function sortNewestFirst(contracts: TradeContract[]): TradeContract[] {
  const signed = (contract: TradeContract) => (isToSign(contract) ? 'now' : (contract.confirmedAt ?? ''))
  return [...contracts].reverse().sort((one, other) => signed(other).localeCompare(signed(one)))
}

/** What a card shows of a contract's state. */
const showStatus = (contract: TradeContract, delivered: number): number => {
  if (isToSign(contract)) return 1
  // Only an order says so; a contract stays in force while its grain comes.
  if (isInForce(contract)) return contract.kind === 4 && delivered > 0 && delivered < contract.quantity ? 4 : 3
  return { 10: 5, 11: 6, 12: 6, 15: 9, 16: 8 }[contract.status] ?? 2
}

const settlementButton = (trade: Trade, loads: TradeLoad[]) =>
  ({ open: '0', ready: '1', toSign: '2', settling: '2', settled: '2' })[currentSettlementLoads(trade, loads)[0]?.state ?? 'open']

/** Loads of a futures contract that may be protected against a fall. */
export const protectableLoads = (trade: Trade, contract: TradeContract) =>
  contract.kind === 5 ? contractLoads(trade, contract).filter((load) => canFixPrice(load) && !load.addOnNumber) : []

/** Yuan per tonne, by weight; nothing while nothing has a price. */
const average = (parts: [tonnes: number, price: number][]) =>
  parts.length
    ? roundToCents(div(add(...parts.map(([tonnes, price]) => mul(tonnes, price))), add(...parts.map(([tonnes]) => tonnes))))
    : undefined

/** What a second pricing has fixed, on the average of its loads. */
export const secondPricingPrice = ({ kind, addOns }: TradeContract, loads: TradeLoad[]) =>
  kind === 6
    ? average(loads.filter(isPriced).map((load) => [pureWeight(load), mul(load.lockedPrice ?? load.price ?? 0, 1000)]))
    : average(addOns.flatMap(({ status, quantity, pricing }) => (Number(status) === 6 && pricing ? [[quantity, pricing]] : [])))

/** Tonnes whose price is fixed: of what is priced by the tonne also those that haven't come yet. */
function pricedTonnes(trade: Trade, contract: TradeContract, loads: TradeLoad[]): number {
  if (contract.kind !== 9) return totalTonnes(loads.filter(isPriced))
  return add(
    0,
    ...contractPricings(trade, contract)
      .filter(({ status }) => status === 2)
      .map(({ pricingQuantity }) => pricingQuantity),
  )
}

function figures(trade: Trade, contract: TradeContract) {
  const loads = contractLoads(trade, contract)
  const delivered = totalTonnes(loads)
  const settled = loads.filter(({ state }) => state === 'settled')
  const covered = add(0, ...contract.addOns.filter(isCurrentAddOn).map(({ quantity }) => quantity))
  return {
    loads,
    delivered,
    undelivered: undeliveredTonnes(trade, contract),
    priced: pricedTonnes(trade, contract, loads),
    covered,
    settledWeight: totalTonnes(settled),
    settledAmount: add(0, ...settled.map((load) => calculateAmounts(trade, load).amount)),
    advances: add(0, ...loads.map((load) => calculateAmounts(trade, load).advance)),
    listPrice: average(loads.map((load) => [pureWeight(load), mul(load.listPrice, 1000)])) ?? 0,
  }
}

export function contractRow(trade: Trade, contract: TradeContract): OrderContract {
  const { loads, delivered, undelivered, priced, settledWeight, settledAmount, advances, listPrice } = figures(trade, contract)
  const { kind, addOns, delay, price } = contract
  const second = kind === 6 || kind === 7
  const open = isInForce(contract)
  const free = open
    ? add(isPricedByTonne(contract) ? tonnesLeftToPrice(trade, contract) : 0, totalTonnes(protectableLoads(trade, contract)))
    : 0
  const renewed = renewableAddOns(contract)
  return {
    id: contract.id,
    orderId: contract.orderId,
    type: kind,
    status: Number(contract.status),
    showStatus: showStatus(contract, delivered),
    contractNumber: contract.number,
    contractCode: contract.futures,
    grainAttribute: contract.grain,
    storageLocation: contract.depot,
    templatecode: contract.grain === '玉米' ? '干粮' : '',
    companyName: contract.company,
    returnCompanyName: findDepot(contract.depot).companyName,
    specialBusinessTypeRemark: contract.special,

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
    pricingDeadline: contractPricingDeadline(contract),

    // The two cards read the average listed price in units of their own.
    avgListPrice: second ? (kind === 7 ? listPrice : div(listPrice, 1000)) : undefined,
    avgPricingPrice: secondPricingPrice(contract, loads),
    priceCost: addOns[0]?.deliveryPrice,
    orderScoreDeduction: addOns[0]?.orderScoreDeduction,
    chooseContract: kind === 7 ? addOns.length > 0 : undefined,
    vehicleDetails: second ? loads.map(({ code }) => code).join(',') : undefined,

    showSettlementButton: settlementButton(trade, loads),
    showAdvanceButton: open && loads.some((load) => !advanceObjection(load)) ? 1 : 0,
    showPricingButton: kind === 6 && contract.status === '8' ? 1 : 0,

    buyIncreasesFlag: kind === 1 && free > 0 ? 1 : 0,
    notBuyIncreasesQuantity: free,
    renewalIncreasesQuantity: open ? add(0, ...renewed.map(({ quantity }) => quantity)) : 0,
    summerOrderIncreasesApiDTOList: addOns.map((one) => ({
      ...one,
      pureWeight: one.quantity,
      extendId: one.id,
    })),
    basisDelayApplyDTO: delay && { id: delay.id, status: delay.status, contractOssId: delay.fileId },
  }
}

/** Where the deposit goes: as the order said when it was signed. */
export function depositAccount({ rule, company }: TradeContract) {
  const {
    depositReceiverName = company,
    depositReceiverAccount = '2300 5018 2301 0600 0017',
    depositReceiverBank = '中国农业银行哈尔滨道里支行',
  } = findOrderRule(rule?.id) ?? {}
  return { depositReceiverName, depositReceiverAccount, depositReceiverBank }
}

export function futuresContractDetail(trade: Trade, contract: TradeContract): FuturesContractDetail {
  const { loads, delivered, undelivered, priced, covered, settledWeight, settledAmount, advances, listPrice } = figures(trade, contract)
  // What is still ordered, was revoked or failed has fixed no price.
  const pricings = contractPricings(trade, contract).filter(({ status, toConfirm }) => status === 2 || toConfirm)
  return {
    id: contract.id,
    contractNumber: contract.number,
    status: Number(contract.status),
    contractCode: contract.futures ?? '',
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
    pricingDeadline: contractPricingDeadline(contract),
    settlementNumber: settledWeight,
    settlementAmount: settledAmount,
    advancePaymentAmount: advances,
    grainReturnStatus: delivered ? (undelivered ? '3' : '4') : '0',
    basisDelayApplyDTO: contract.delay && {
      id: contract.delay.id,
      status: contract.delay.status,
      contractOssId: contract.delay.fileId,
    },
    customerName: trade.seller,
    signCompany: contract.company,
    futuresConfirmationTime: contract.confirmedAt,
    grainDeliverEndDate: contract.deliveryDeadline,
    contractLink: contract.fileId,
    ...depositAccount(contract),
    settlementType: contract.kind === 9 ? '5' : undefined,
    showSettlementButton: settlementButton(trade, loads),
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
      status: pricing.toConfirm ? 0 : pricingStage(trade, pricing),
    })),
    // A second pricing is there from the start, a protection once it was priced.
    trovellList: contract.addOns
      .filter(({ status }) => contract.kind === 7 || [4, 6].includes(Number(status)))
      .map((cover) => ({
        id: cover.id,
        trovellId: cover.id,
        contractNumber: cover.contractNumber,
        pricingNumber: cover.pricingNumber ?? '',
        trovellDate: cover.pricingTime ?? cover.applicationTime ?? '',
        trovellNum: cover.quantity,
        futuresPricingAmount: cover.pricing ?? cover.basePrice,
        pricingSettlementAmount: cover.settlementPrice ?? 0,
        pricingMethod: cover.pricingMethod ?? 1,
        // Ordered is not priced.
        status: { 4: 14, 6: 6 }[Number(cover.status)] ?? 9,
      })),
  }
}

/** A cover with what its page reads of its contract. */
export const addOnDetail = (cover: TradeAddOn, contract?: TradeContract) => ({
  ...cover,
  // Once it is bought, its own number goes by this name.
  deliveryId: cover.contractNumber,
  contractLink: cover.fileId,
  futuresContractId: contract?.id,
})
