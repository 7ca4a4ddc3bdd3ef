// What always holds in the trade, whatever a seller does. The test that plays many steps asks after each of them.
import { add, div, mul, sub } from '@/utils/decimal'
import {
  bookedTonnes,
  findContract,
  isSettlementAgreed,
  isPricedByTonne,
  isInForce,
  isCurrentAddOn,
  isUnpricedAddOn,
  isPriceableAddOn,
  canFixPrice,
  contractLoads,
  findLoads,
  findPricing,
  contractPricings,
  pureWeight,
  totalTonnes,
  undeliveredTonnes,
} from './find'
import { roundToCents, calculateAmounts } from './amounts'
import type { Trade, TradeContract, TradeAddOn, TradeLoad } from './records'

const SLACK = 0.001

/** Nothing when all is well, else what is wrong, in words. */
type Rule = (trade: Trade) => string[]

const found = (isBroken: unknown, text: string) => (isBroken ? [text] : [])

const covers = (trade: Trade) => trade.contracts.flatMap((contract) => contract.addOns)
const names = (codes: string[]) => codes.join(' ')

/** Weight times price, and what the seller gets on top or has had before. */
const money: Rule = (trade) =>
  trade.loads.flatMap((load) => {
    const { unitPrice, brought, amount, fee, advance, penalty, reward, subsidy, due } = calculateAmounts(trade, load)
    const sum = sub(add(roundToCents(add(mul(pureWeight(load), unitPrice, 1000), brought)), reward, subsidy), fee, advance, penalty)
    const paid = trade.advances.find(({ advanceNo, status }) => advanceNo === load.advanceNo && status > 1)
    return [
      ...found(Math.abs(sub(sum, due)) > SLACK, `${load.code} brings ${due}, not ${sum}`),
      ...found(advance > 0 !== !!paid, `${load.code} has ${advance} deducted for an advance that ${paid ? 'was' : "wasn't"} signed`),
      ...found(!(amount > 0) || !(due > 0), `${load.code} brings ${due} of ${amount}`),
    ]
  })

/** What an add-on has brought reaches the loads, all of it and once. */
const income: Rule = (trade) =>
  trade.contracts.flatMap((contract) => {
    const loads = contractLoads(trade, contract)
    const priced = contract.addOns.filter(({ status, isRenewed }) => Number(status) === 6 && !isRenewed)
    const due = priced.map((cover) => {
      const shared = loads
        .flatMap(({ shares = [] }) => shares)
        .filter(({ number }) => [cover.contractNumber, cover.pricingNumber].includes(number))
      const { settlementPrice, quantity, orderScoreDeduction, carriedIncome } = cover
      const whole = add(mul(settlementPrice, quantity), orderScoreDeduction, carriedIncome)
      return cover.loadCodes.length ? whole : div(mul(whole, add(0, ...shared.map((share) => share.tonnes))), quantity)
    })
    const got =
      contract.kind === 4
        ? []
        : loads.map((load) => {
            const { amount, subsidy } = calculateAmounts(trade, load)
            return sub(add(amount, subsidy), mul(load.price ?? load.listPrice, 1000, pureWeight(load)))
          })
    const missing = sub(add(0, ...due), ...got)
    // Each load is paid in whole cents, its part of the subsidy too.
    return found(Math.abs(missing) > 0.01 * loads.length + SLACK, `${contract.number} owes its loads ${missing}`)
  })

const isPricedLoad = ({ price, pricedAt }: TradeLoad) => price !== undefined && !!pricedAt

/** A load has one place, and got there step by step. */
const places: Rule = (trade) =>
  trade.loads.flatMap((load) => {
    const {
      code,
      depot,
      orderNumber,
      contractNumber,
      state,
      arrivedAt,
      pricedAt = arrivedAt,
      confirmedAt = pricedAt,
      settledAt = confirmedAt,
    } = load
    const contract = findContract(trade, contractNumber ?? orderNumber)
    const steps = [arrivedAt, pricedAt, confirmedAt, settledAt]
    return [
      ...found((state !== 'open') !== isPricedLoad(load), `${code} is ${state} at ${load.price}`),
      ...found(isSettlementAgreed(load) !== !!(load.fileId && load.confirmedAt), `${code} is ${state} with the sheet ${load.fileId}`),
      ...found((state === 'settled') !== !!load.settledAt, `${code} is ${state}, paid at ${load.settledAt}`),
      ...found(steps.join() !== [...steps].sort().join(), `${code} goes ${steps.join(', ')}`),
      ...found(
        [orderNumber, contractNumber].some((number) => number && findContract(trade, number)?.depot !== depot),
        `${code} came to ${depot}, and its contract says otherwise`,
      ),
      ...found(state !== 'settled' && contract?.status === '10', `${code} is ${state} under a contract that is done`),
      ...found(Number(contract?.status) > 10, `${code} is stuck under ${contract?.number}, which was called off`),
      ...found(
        state === 'open' && load.pricingNumber && findPricing(trade, load.pricingNumber)?.status !== 1,
        `${code} waits for the pricing ${load.pricingNumber}, which is over`,
      ),
      ...found(load.method > 2 && !contract, `${code} is settled by a contract that isn't there`),
    ]
  })

/** Nothing is covered or priced twice, and what is bought can be used. */
const once: Rule = (trade) => {
  const live = covers(trade).filter(isUnpricedAddOn)
  // What is priced by the tonne may come to a load in parts.
  const orders = trade.pricings.filter(
    ({ status, associatedContractNumber }) => status < 5 && findContract(trade, associatedContractNumber)?.kind !== 9,
  )
  const twice = (records: { loadCodes: string[] }[]) => {
    const codes = records.flatMap((record) => record.loadCodes)
    return names([...new Set(codes.filter((code, place) => codes.indexOf(code) !== place))])
  }
  const isUsable = (cover: TradeAddOn) =>
    findLoads(trade, cover.loadCodes).every(
      (load) => load.addOnNumber === cover.contractNumber && (!isPriceableAddOn(cover) || canFixPrice(load)),
    )
  return [
    ...found(twice(live), `covered twice: ${twice(live)}`),
    ...found(twice(orders), `priced twice: ${twice(orders)}`),
    ...covers(trade).flatMap(({ contractNumber, loadCodes, status, isRenewed }) =>
      found(
        Number(status) === 6 && !isRenewed && findLoads(trade, loadCodes).some(canFixPrice),
        `${contractNumber} was priced without all of its loads`,
      ),
    ),
    ...live.flatMap((cover) => found(!isUsable(cover), `${cover.contractNumber} can't be priced any more`)),
    ...covers(trade).flatMap(({ contractNumber, loadCodes, quantity }) =>
      found(
        loadCodes.length && Math.abs(sub(totalTonnes(findLoads(trade, loadCodes)), quantity)) > SLACK,
        `${contractNumber} is for ${quantity} t`,
      ),
    ),
    ...orders.flatMap(({ pricingNumber, loadCodes }) =>
      found(
        findLoads(trade, loadCodes).some((load) => load.pricingNumber !== pricingNumber),
        `loads of ${pricingNumber} belong to another pricing`,
      ),
    ),
  ]
}

/** What is bought by the tonne never is more than the grain that is there for it. */
const tonnage: Rule = (trade) =>
  trade.contracts.filter(isPricedByTonne).flatMap((contract: TradeContract) => {
    const loads = contractLoads(trade, contract)
    const pricings = contractPricings(trade, contract)
    const bought =
      contract.kind === 1
        ? contract.addOns.filter(isCurrentAddOn).map(({ quantity }) => quantity)
        : [
            ...contract.addOns.filter((cover) => Number(cover.status) < 5).map(({ quantity }) => quantity),
            ...pricings.filter(({ status }) => status < 5).map(({ pricingQuantity }) => pricingQuantity),
          ]
    const without = loads
      .filter(isSettlementAgreed)
      .map((load) => sub(pureWeight(load), ...(load.shares ?? []).map((share) => share.tonnes)))
    const all = add(...bought, ...without, 0)
    return [
      ...found(
        all > Math.max(contract.quantity, totalTonnes(loads)) + SLACK,
        `${contract.number} has ${contract.quantity} t, and ${all} t are bought for or settled without`,
      ),
      ...loads.flatMap((load) =>
        found(
          add(0, ...(load.shares ?? []).map((share) => share.tonnes)) > pureWeight(load) + SLACK,
          `${load.code} has more shares than grain`,
        ),
      ),
    ]
  })

/** Who is done leaves nothing open, and what is all brought and paid is done. */
const ends: Rule = (trade) =>
  trade.contracts.flatMap((contract) => {
    const loads = contractLoads(trade, contract)
    const isOpen = loads.some(({ state }) => state !== 'settled') || contract.addOns.some(isUnpricedAddOn)
    const isUsedUp = totalTonnes(loads) >= contract.quantity
    const isAwaited = bookedTonnes(trade, contract.number) > 0
    return [
      ...found(contract.status === '10' && isOpen, `${contract.number} is done too early`),
      ...found(
        isInForce(contract) && isUsedUp && !isOpen && !isAwaited && !contractPricings(trade, contract).some(({ status }) => status === 1),
        `${contract.number} never ends`,
      ),
    ]
  })

/** Nothing brings more than was signed for, whoever books it; only what comes to an autumn order has no limit. */
const room: Rule = (trade) =>
  trade.contracts.flatMap((contract) => {
    const { kind, number, quantity } = contract
    const all = add(totalTonnes(contractLoads(trade, contract)), kind === 4 ? 0 : bookedTonnes(trade, number))
    const promised = trade.contracts
      .filter((one) => one.kind === 5 && one.orderNumber === number && isInForce(one))
      .map((one) => undeliveredTonnes(trade, one))
    return [
      ...found(kind !== 4 && all > quantity + SLACK, `${number} is for ${quantity} t, and ${all} t come`),
      ...found(
        add(0, ...promised) > undeliveredTonnes(trade, contract) + SLACK,
        `futures contracts wait for ${promised.join(' and ')} t of ${number}, which waits for ${undeliveredTonnes(trade, contract)}`,
      ),
    ]
  })

const rules = { money, income, places, once, tonnage, room, ends }

export const brokenRules = (trade: Trade): string[] =>
  Object.entries(rules).flatMap(([name, rule]) => rule(trade).map((text) => `${name}: ${text}`))
