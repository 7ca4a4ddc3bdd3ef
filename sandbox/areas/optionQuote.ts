// Prices of protections, add-ons and second pricings: asked for, there after a moment, accepted or withdrawn; and the
// subsidy on them.
import type { OptionPricingType, Quote, QuoteConfig, QuoteRequest, SubsidyOffer } from '@/api/optionQuote'
import { add, sub } from '@/utils/decimal'
import { day, timestamp, newId, ok, perWorld, refuse, requireSignIn } from '../core'
import type { RouteTable, Call, Handler } from '../core'
import type { Trade, TradeAddOn } from '../trade/records'
import {
  findContract,
  findAddOnContract,
  findAddOn,
  isPricedByTonne,
  isInForce,
  notFound,
  findLoads,
  pureWeight,
  totalTonnes,
} from '../trade/find'
import { futuresCodes, lastPricingDay } from '../data/prices'
import { futuresCodesFor, futuresPrice } from '../trade/market'
import { addOnCost } from '../trade/amounts'
import { createAddOn } from '../trade/createRecords'
import { tonnesLeftToPrice } from '../trade/progress'
import { createRenewal, renewableAddOns } from '../trade/renewals'
import { weighedLoadRow } from '../trade/loadViews'
import { addOnDetail, protectableLoads } from '../trade/contractViews'
import { tradeOf } from '../trade/trade'
import { getDocumentFile, startSigning } from '../trade/signing'

interface Inquiry {
  request: QuoteRequest
  trial: boolean
  askedAt: number
  quote?: Quote
  /** Until when the quote holds. */
  until: number
}

const inquiriesOf = perWorld(() => new Map<string, Inquiry>())

function configs({ underlyingCode, optionPricingType }: { underlyingCode: string; optionPricingType: OptionPricingType }) {
  // Nothing lasts longer than the futures contract that it follows.
  const ends = new Set([30, 60, 90].map((days) => [day(days), lastPricingDay(underlyingCode)].sort()[0]))
  return [...ends].map((endDate): QuoteConfig => ({
    configCode: `${underlyingCode}-${endDate.replaceAll('-', '')}`,
    endDate,
    underlyingCode,
    volumeVersion: '1',
    volumeLimit: 2000,
    strikePriceDown: futuresPrice(underlyingCode) - 200,
    strikePriceUp: futuresPrice(underlyingCode) + 200,
    exchangeCode: 'F',
    exchangeName: '期货交易所',
    bsDirection: 'BUY',
    optionPricingType,
  }))
}

/** What the cover is worth at once, and the more for a base price near the market's and a late end. */
function premium({ underlyingCode, basePrice, endDate = day(30), optionPricingType }: QuoteRequest): number {
  const market = futuresPrice(underlyingCode)
  const above = market - (Number(basePrice) || market)
  const worth = Math.max(0, optionPricingType === 'VANILLA_EURO_PUT' ? -above : above)
  const years = Math.max(1, (Date.parse(endDate) - Date.now()) / 86_400_000) / 365
  const swing = 0.14 * market * Math.sqrt(years)
  return Math.round((worth + 0.4 * swing * Math.exp(-Math.abs(above) / swing)) * 10) / 10
}

// ---- quotes ----

const ask =
  (trial: boolean): Handler =>
  ({ world, body }) => {
    if (Number(body.basePrice) > body.strikePriceUp || Number(body.basePrice) < body.strikePriceDown) {
      return refuse('基准价超出可报价范围，请重新输入')
    }
    const id = newId()
    inquiriesOf(world).set(id, { request: body, trial, askedAt: Date.now(), until: 0 })
    return ok(id)
  }

const COUNTDOWN = 15

function quote(inquiry: Inquiry): void {
  const deliveryPrice = premium(inquiry.request)
  inquiry.quote = {
    deliveryPrice,
    deliveryQuotePrice: deliveryPrice,
    discountRate: 9.5,
    countdownSeconds: COUNTDOWN,
    pricingTime: timestamp(),
  }
  // Some patience for a slow connection.
  inquiry.until = Date.now() + (COUNTDOWN + 5) * 1000
}

const answer: Handler = async ({ world, body }) => {
  const inquiry = inquiriesOf(world).get(body.deliveryId)
  if (!inquiry) return refuse('询价已失效，请重新获取报价')
  // The price takes a second. Some pages repeat the request at once.
  if (Date.now() < inquiry.askedAt + 1000) await new Promise((resolve) => setTimeout(resolve, 500))
  else if (!inquiry.quote) quote(inquiry)
  return ok(inquiry.quote)
}

/** What was bought at a quote; nothing when the quote has lapsed. A quote serves once. */
export function acceptQuote({ world, body }: Call<{ deliveryId: string }>): Partial<TradeAddOn> | undefined {
  const { deliveryId } = body
  const { request, quote, trial, until } = inquiriesOf(world).get(deliveryId) ?? {}
  inquiriesOf(world).delete(deliveryId)
  if (!request || !quote || trial || !until || Date.now() > until) return undefined
  return {
    deliveryId,
    contractCode: request.underlyingCode,
    status: 1,
    basePrice: Number(request.basePrice) || futuresPrice(request.underlyingCode),
    deliveryPrice: quote.deliveryPrice,
    deadline: `${request.endDate} 15:00:00`,
    applicationTime: timestamp(),
  }
}

/** Whether a trial has brought this price and it still holds. For the game, in which simulated orders are bought on trials. */
export function takeTrialQuote(
  { world }: Call,
  terms: Record<'underlyingCode' | 'endDate' | 'basePrice' | 'deliveryPrice', unknown>,
): boolean {
  const inquiries = inquiriesOf(world)
  for (const [id, { request, trial, quote, until }] of inquiries) {
    const offered: Partial<typeof terms> = { ...request, ...quote }
    const isSame = (Object.keys(terms) as (keyof typeof terms)[]).every((key) => String(offered[key]) === String(terms[key]))
    if (trial && isSame && Date.now() <= until) return inquiries.delete(id)
  }
  return false
}

/** Buys a cover for loads or by the tonne, and answers with its id. */
const buy: Handler = (call) => {
  const trade = tradeOf(call)
  const { contractNumber, codeList = [], inquiryQuantity, renewal } = call.body
  const contract = findContract(trade, contractNumber)
  if (!contract || !isInForce(contract) || contract.kind === 4) return refuse('该合同当前不可申购')
  if (contract.depositOwed > 0) return refuse('保证金暂未全额缴纳，不可申购')
  const quantity = Number(inquiryQuantity)
  if (isPricedByTonne(contract)) {
    const most = renewal ? add(0, ...renewableAddOns(contract).map((one) => one.quantity)) : tonnesLeftToPrice(trade, contract)
    if (!(quantity > 0) || quantity > most) return refuse('申购数量超过可保障数量，请重新输入')
  } else {
    const open = protectableLoads(trade, contract).map(({ code }) => code)
    if (!codeList.length || !codeList.every((code: string) => open.includes(code))) return refuse('所选车辆已申购，请刷新后再试')
  }
  const bought = acceptQuote(call)
  if (!bought) return refuse('报价已失效，请重新获取')
  if (renewal) return ok(createRenewal(trade, contract, bought, quantity).id)
  const what = isPricedByTonne(contract) ? { quantity } : { loadCodes: codeList, quantity: totalTonnes(findLoads(trade, codeList)) }
  return ok(createAddOn(trade, contract, { ...bought, ...what }).id)
}

// ---- subsidy ----

/** A purchase is offered the subsidy once. A contract's id stands for the cover that came with it. */
function offer(trade: Trade, key: string): { cover: TradeAddOn; terms: SubsidyOffer } | undefined {
  const bought = findAddOn(trade, key) ?? findContract(trade, key)?.addOns.find(({ firstPurchaseFlag }) => firstPurchaseFlag)
  if (!bought || Number(bought.status) !== 1 || bought.orderScoreDeduction !== undefined || !trade.subsidy) return undefined
  const cost = addOnCost(bought)
  const terms = { id: bought.id, remainScore: trade.subsidy, deliveryPrice: cost, canUseScore: Math.min(trade.subsidy, cost) }
  return { cover: bought, terms }
}

const decide =
  (uses: boolean): Handler =>
  (call) => {
    const trade = tradeOf(call)
    const open = offer(trade, call.params.id)
    if (!open) return refuse('该补贴已处理')
    const used = uses ? open.terms.canUseScore : 0
    trade.subsidy = sub(trade.subsidy, used)
    open.cover.orderScoreDeduction = used
    return ok()
  }

const inquiries = 'order-center/api/order/futures/options/inquiry'

export default requireSignIn({
  [`POST ${inquiries}/queryConfigs`]: ({ body }) => ok(configs(body)),
  [`POST ${inquiries}/queryUnderlyingCodeListByGrainTypeName`]: ({ body }) => ok(futuresCodesFor(body.grainTypeName ?? '')),
  [`POST ${inquiries}/queryUnderlyingCodeList`]: () => ok([...futuresCodes('c'), ...futuresCodes('a')]),
  'POST task-center/api/option/getEffectiveIntervalConfigCode': () => ok([...futuresCodes('c'), ...futuresCodes('a')]),
  // Always open, so that the app can be tried at any hour.
  'POST order-center/api/order/AgriculturalOrderTradeDate/checkTradeTime': ok(true),

  [`POST ${inquiries}/sendFixPriceRequest`]: ask(false),
  [`POST ${inquiries}/sendFixPriceRequestForTrial`]: ask(true),
  [`POST ${inquiries}/queryFixPrice`]: answer,
  [`POST ${inquiries}/add`]: buy,
  'POST order-center/api/order/futures/summerFutures/inquiry/add': buy,
  'POST order-center/api/order/futures/increases/inquiry/add': buy,
  [`POST ${inquiries}/cancel`]: ({ world, body }) => {
    inquiriesOf(world).delete(body.deliveryId)
    return ok()
  },

  [`POST ${inquiries}/getOrderFuturesTrovellContract`]: (call) => {
    const { contractNumber, status = '' } = call.body
    const contract = findContract(tradeOf(call), contractNumber)
    const covers = contract?.addOns.filter((one) => status === '' || status === null || String(one.status) === String(status)) ?? []
    // What was bought last is what the seller comes for.
    return ok(covers.map((one) => addOnDetail(one, contract)).reverse())
  },
  'POST order-center/api/order/futures/detail/:id': (call) => {
    const trade = tradeOf(call)
    const found = findAddOn(trade, call.params.id) ?? findContract(trade, call.params.id)?.addOns[0]
    return found ? ok(addOnDetail(found, findAddOnContract(trade, found))) : notFound()
  },
  [`POST ${inquiries}/queryTrovellQuantityLimit/:contractId`]: (call) => {
    const contract = findContract(tradeOf(call), call.params.contractId)
    if (contract && contract.depositOwed > 0) return refuse('保证金暂未全额缴纳，不可购买Trovell')
    return ok({ maxQuantity: contract ? tonnesLeftToPrice(tradeOf(call), contract) : 0 })
  },
  'POST order-center/api/order/futures/increases/queryQuantity': (call) => {
    const contract = findContract(tradeOf(call), call.body.contractNumber)
    if (!contract) return notFound()
    const limitMax = call.body.renewal
      ? add(0, ...renewableAddOns(contract).map((one) => one.quantity))
      : tonnesLeftToPrice(tradeOf(call), contract)
    const message = contract.depositOwed > 0 ? '保证金暂未全额缴纳，不可购买Plumyr' : undefined
    return ok({ limitMin: Math.min(10, limitMax), limitMax, message })
  },
  [`POST ${inquiries}/getVehicle`]: (call) => {
    const contract = findContract(tradeOf(call), call.body.contractNumber)
    const open = contract ? protectableLoads(tradeOf(call), contract) : []
    return ok(
      open.map((load) => ({
        ...weighedLoadRow(load),
        code: load.code,
        salePersonnelCph: load.plate,
        datePjrq: load.arrivedAt,
        pureWeight: pureWeight(load),
      })),
    )
  },
  [`POST ${inquiries}/viewContractPdf/:id`]: (call) => getDocumentFile(call, call.params.id),
  'POST order-center/api/order/futures/user/sign/:id': (call) => startSigning(call, call.params.id),
  'POST order-center/api/order/futures/contractTrovellRecord/:id': (call) =>
    ok(
      findContract(tradeOf(call), call.params.id)?.addOns.map(({ id, applicationTime, contractNumber }) => ({
        id,
        applicationTime,
        contractNumber,
      })) ?? [],
    ),
  // What of a summer contract can be priced: its protections one by one, and the tonnes without any.
  'POST order-center/api/order/futures/summerFutures/getPricingList/:contractNumber': (call) => {
    const contract = findContract(tradeOf(call), call.params.contractNumber)
    if (!contract) return ok([])
    const covered = contract.addOns.filter(({ status }) => Number(status) === 3)
    const free = tonnesLeftToPrice(tradeOf(call), contract)
    return ok([
      ...covered.map((one) => ({
        type: '1',
        deliveryNo: one.contractNumber,
        contractNo: contract.number,
        quantity: one.quantity,
        contractPrice: one.basePrice,
        deliveryEndDate: one.deadline,
      })),
      ...(free > 0
        ? [{ type: '3', deliveryNo: '', contractNo: contract.number, quantity: free, deliveryEndDate: contract.pricingDeadline }]
        : []),
    ])
  },

  'POST order-center/api/order/score/getOrderScore': (call) => ok({ remainScore: tradeOf(call).subsidy }),
  'POST order-center/api/order/score/getOrderScorePromptForTrial': (call) => {
    const { subsidy } = tradeOf(call)
    return ok({ remainScore: subsidy, quantity: Math.floor(subsidy / (call.body.premium || 1)) })
  },
  'POST order-center/api/order/score/judgeOrderScoreConfirm': (call) => ok(offer(tradeOf(call), call.body.id)?.terms),
  'POST order-center/api/order/score/confirmOrderScore/:id': decide(true),
  'POST order-center/api/order/score/cancelOrderScore/:id': decide(false),
} satisfies RouteTable)
