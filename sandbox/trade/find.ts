// Finding things in the trade, and adding them up.
import { add, sub } from '../../src/utils/decimal'
import { refuse } from '../core'
import type { Trade, TradeContract, TradeCover, TradeLoad } from './records'

export const pureWeight = ({ gross, tare, deduction }: TradeLoad): number => sub(gross, tare, deduction)
export const tonnes = (loads: TradeLoad[]): number => add(0, ...loads.map(pureWeight))

export const isToSign = ({ status }: TradeContract) => Number(status) < 2
export const isInForce = ({ status }: TradeContract) => status === '8' || status === '9'

/** By its number, its own id or its order's. */
export const contractOf = (trade: Trade, key: unknown): TradeContract | undefined =>
  key ? trade.contracts.find(({ id, orderId, number }) => [id, orderId, number].includes(String(key))) : undefined

/** By its number, its id, the id that a renewal goes by, or the quote under which it was bought. */
export const coverOf = (trade: Trade, key: unknown): TradeCover | undefined =>
  key
    ? trade.contracts
        .flatMap(({ covers }) => covers)
        .find(({ id, contractNumber, deliveryId }) => [id, contractNumber, deliveryId].includes(String(key)))
    : undefined

export const contractOfCover = (trade: Trade, cover: TradeCover) => contractOf(trade, cover.associatedContractNumber)

export const pricingOf = (trade: Trade, number: unknown) => trade.pricings.find(({ pricingNumber }) => pricingNumber === number)

export const loadsOf = (trade: Trade, { number }: TradeContract) =>
  trade.loads.filter(({ orderNumber, contractNumber }) => (contractNumber ?? orderNumber) === number)

/** What a contract's settlement is about now: the loads that may be confirmed, then those of one sheet until it is paid. */
export function settledTogether(loads: TradeLoad[]): TradeLoad[] {
  const stages = (['ready', 'toSign', 'settling', 'settled'] as const).map((stage) => loads.filter(({ state }) => state === stage))
  const now = stages.find(({ length }) => length) ?? []
  return now.filter(({ fileId }) => fileId === now[0].fileId)
}

/** Tonnes of a contract that are neither protected nor priced. */
export function uncovered({ pricings }: Trade, { number, quantity, covers }: TradeContract): number {
  const covered = covers.filter(({ status }) => Number(status) < 7).map((one) => one.quantity)
  const priced = pricings.filter((one) => one.associatedContractNumber === number && !one.associatedDeliveryNumber && one.status < 5)
  return Math.max(0, sub(quantity, ...covered, ...priced.map(({ pricingQuantity }) => pricingQuantity)))
}

export const pick = (trade: Trade, codes: string[] = []) => trade.loads.filter(({ code }) => codes.includes(code))

export const notFound = () => refuse('没有找到这条记录，请刷新后再试')
