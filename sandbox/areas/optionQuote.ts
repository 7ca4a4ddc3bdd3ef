// Price quotes for add-ons (Plumyr, Trovell and second pricings), their purchase, and the subsidy on them.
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
  isTrial: boolean
  /** When the quote was requested, in milliseconds. */
  requestedAt: number
  quote?: Quote
  /** The end of the quote's validity, in milliseconds. */
  validUntil: number
}

const inquiriesOf = perWorld(() => new Map<string, Inquiry>())

function configs({ underlyingCode, optionPricingType }: { underlyingCode: string; optionPricingType: OptionPricingType }) {
  // An add-on can't last longer than its futures contract.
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

/**
 * The price of an add-on in yuan per tonne: its current value, and an extra charge that is higher for a late deadline and for a
 * base price near the market price.
 */
function premium({ underlyingCode, basePrice, endDate = day(30), optionPricingType }: QuoteRequest): number {
  const market = futuresPrice(underlyingCode)
  const priceDifference = market - (Number(basePrice) || market)
  const currentValue = Math.max(0, optionPricingType === 'VANILLA_EURO_PUT' ? -priceDifference : priceDifference)
  const years = Math.max(1, (Date.parse(endDate) - Date.now()) / 86_400_000) / 365
  const expectedMove = 0.14 * market * Math.sqrt(years)
  return Math.round((currentValue + 0.4 * expectedMove * Math.exp(-Math.abs(priceDifference) / expectedMove)) * 10) / 10
}

// ---- quotes ----

const requestQuote =
  (trial: boolean): Handler =>
  ({ world, body }) => {
    if (Number(body.basePrice) > body.strikePriceUp || Number(body.basePrice) < body.strikePriceDown) {
      return refuse('基准价超出可报价范围，请重新输入')
    }
    const id = newId()
    inquiriesOf(world).set(id, { request: body, isTrial: trial, requestedAt: Date.now(), validUntil: 0 })
    return ok(id)
  }

const COUNTDOWN = 15

function createQuote(inquiry: Inquiry): void {
  const deliveryPrice = premium(inquiry.request)
  inquiry.quote = {
    deliveryPrice,
    deliveryQuotePrice: deliveryPrice,
    discountRate: 9.5,
    countdownSeconds: COUNTDOWN,
    pricingTime: timestamp(),
  }
  // Five more seconds for slow connections.
  inquiry.validUntil = Date.now() + (COUNTDOWN + 5) * 1000
}

const response: Handler = async ({ world, body }) => {
  const inquiry = inquiriesOf(world).get(body.deliveryId)
  if (!inquiry) return refuse('询价已失效，请重新获取报价')
  // The quote takes a second. Wait a little, because some pages repeat the request at once.
  if (Date.now() < inquiry.requestedAt + 1000) await new Promise((resolve) => setTimeout(resolve, 500))
  else if (!inquiry.quote) createQuote(inquiry)
  return ok(inquiry.quote)
}

/** The fields of an add-on that is bought at a quote. Undefined if the quote has expired. Each quote can be used once. */
export function acceptQuote({ world, body }: Call<{ deliveryId: string }>): Partial<TradeAddOn> | undefined {
  const { deliveryId } = body
  const { request, quote, isTrial: trial, validUntil } = inquiriesOf(world).get(deliveryId) ?? {}
  inquiriesOf(world).delete(deliveryId)
  if (!request || !quote || trial || !validUntil || Date.now() > validUntil) return undefined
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

/** Uses up a trial quote with these terms, if there is a valid one. The game with simulated orders buys at trial quotes. */
export function takeTrialQuote(
  { world }: Call,
  terms: Record<'underlyingCode' | 'endDate' | 'basePrice' | 'deliveryPrice', unknown>,
): boolean {
  const inquiries = inquiriesOf(world)
  for (const [id, { request, isTrial: trial, quote, validUntil: until }] of inquiries) {
    const quotedTerms: Partial<typeof terms> = { ...request, ...quote }
    const isSame = (Object.keys(terms) as (keyof typeof terms)[]).every((key) => String(quotedTerms[key]) === String(terms[key]))
    if (trial && isSame && Date.now() <= until) return inquiries.delete(id)
  }
  return false
}

/** Buys an add-on for loads or by the tonne. The response is its id. */
const buyAddOn: Handler = (call) => {
  const trade = tradeOf(call)
  const { contractNumber, codeList = [], inquiryQuantity, renewal } = call.body
  const contract = findContract(trade, contractNumber)
  if (!contract || !isInForce(contract) || contract.kind === 4) return refuse('该合同当前不可申购')
  if (contract.depositOwed > 0) return refuse('保证金暂未全额缴纳，不可申购')
  const quantity = Number(inquiryQuantity)
  if (isPricedByTonne(contract)) {
    const maxQuantity = renewal ? add(0, ...renewableAddOns(contract).map((addOn) => addOn.quantity)) : tonnesLeftToPrice(trade, contract)
    if (!(quantity > 0) || quantity > maxQuantity) return refuse('申购数量超过可保障数量，请重新输入')
  } else {
    const availableCodes = protectableLoads(trade, contract).map(({ code }) => code)
    if (!codeList.length || !codeList.every((code: string) => availableCodes.includes(code))) return refuse('所选车辆已申购，请刷新后再试')
  }
  const quoteFields = acceptQuote(call)
  if (!quoteFields) return refuse('报价已失效，请重新获取')
  if (renewal) return ok(createRenewal(trade, contract, quoteFields, quantity).id)
  const appliesTo = isPricedByTonne(contract) ? { quantity } : { loadCodes: codeList, quantity: totalTonnes(findLoads(trade, codeList)) }
  return ok(createAddOn(trade, contract, { ...quoteFields, ...appliesTo }).id)
}

// ---- subsidy ----

/** The subsidy that can be used for an unsigned add-on. `key` can also be the contract's id, for the add-on bought with it. */
function offerSubsidy(trade: Trade, key: string): { cover: TradeAddOn; terms: SubsidyOffer } | undefined {
  const addOn = findAddOn(trade, key) ?? findContract(trade, key)?.addOns.find(({ firstPurchaseFlag }) => firstPurchaseFlag)
  if (!addOn || Number(addOn.status) !== 1 || addOn.orderScoreDeduction !== undefined || !trade.subsidy) return undefined
  const cost = addOnCost(addOn)
  const terms = { id: addOn.id, remainScore: trade.subsidy, deliveryPrice: cost, canUseScore: Math.min(trade.subsidy, cost) }
  return { cover: addOn, terms }
}

const decideSubsidy =
  (uses: boolean): Handler =>
  (call) => {
    const trade = tradeOf(call)
    const subsidyOffer = offerSubsidy(trade, call.params.id)
    if (!subsidyOffer) return refuse('该补贴已处理')
    const used = uses ? subsidyOffer.terms.canUseScore : 0
    trade.subsidy = sub(trade.subsidy, used)
    subsidyOffer.cover.orderScoreDeduction = used
    return ok()
  }

const inquiries = 'order-center/api/order/futures/options/inquiry'

export default requireSignIn({
  [`POST ${inquiries}/queryConfigs`]: ({ body }) => ok(configs(body)),
  [`POST ${inquiries}/queryUnderlyingCodeListByGrainTypeName`]: ({ body }) => ok(futuresCodesFor(body.grainTypeName ?? '')),
  [`POST ${inquiries}/queryUnderlyingCodeList`]: () => ok([...futuresCodes('c'), ...futuresCodes('a')]),
  'POST task-center/api/option/getEffectiveIntervalConfigCode': () => ok([...futuresCodes('c'), ...futuresCodes('a')]),
  // Trading is always open, so that the app can be tested at any time.
  'POST order-center/api/order/AgriculturalOrderTradeDate/checkTradeTime': ok(true),

  [`POST ${inquiries}/sendFixPriceRequest`]: requestQuote(false),
  [`POST ${inquiries}/sendFixPriceRequestForTrial`]: requestQuote(true),
  [`POST ${inquiries}/queryFixPrice`]: response,
  [`POST ${inquiries}/add`]: buyAddOn,
  'POST order-center/api/order/futures/summerFutures/inquiry/add': buyAddOn,
  'POST order-center/api/order/futures/increases/inquiry/add': buyAddOn,
  [`POST ${inquiries}/cancel`]: ({ world, body }) => {
    inquiriesOf(world).delete(body.deliveryId)
    return ok()
  },

  [`POST ${inquiries}/getOrderFuturesTrovellContract`]: (call) => {
    const { contractNumber, status = '' } = call.body
    const contract = findContract(tradeOf(call), contractNumber)
    const addOns = contract?.addOns.filter((addOn) => status === '' || status === null || String(addOn.status) === String(status)) ?? []
    // Newest first.
    return ok(addOns.map((addOn) => addOnDetail(addOn, contract)).reverse())
  },
  'POST order-center/api/order/futures/detail/:id': (call) => {
    const trade = tradeOf(call)
    const addOn = findAddOn(trade, call.params.id) ?? findContract(trade, call.params.id)?.addOns[0]
    return addOn ? ok(addOnDetail(addOn, findAddOnContract(trade, addOn))) : notFound()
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
      ? add(0, ...renewableAddOns(contract).map((addOn) => addOn.quantity))
      : tonnesLeftToPrice(tradeOf(call), contract)
    const message = contract.depositOwed > 0 ? '保证金暂未全额缴纳，不可购买Plumyr' : undefined
    return ok({ limitMin: Math.min(10, limitMax), limitMax, message })
  },
  [`POST ${inquiries}/getVehicle`]: (call) => {
    const contract = findContract(tradeOf(call), call.body.contractNumber)
    const availableLoads = contract ? protectableLoads(tradeOf(call), contract) : []
    return ok(
      availableLoads.map((load) => ({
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
  // The parts of a summer futures contract that can be priced: each price protection, and the tonnes without one.
  'POST order-center/api/order/futures/summerFutures/getPricingList/:contractNumber': (call) => {
    const contract = findContract(tradeOf(call), call.params.contractNumber)
    if (!contract) return ok([])
    const priceableAddOns = contract.addOns.filter(({ status }) => Number(status) === 3)
    const tonnesWithoutAddOn = tonnesLeftToPrice(tradeOf(call), contract)
    return ok([
      ...priceableAddOns.map((addOn) => ({
        type: '1',
        deliveryNo: addOn.contractNumber,
        contractNo: contract.number,
        quantity: addOn.quantity,
        contractPrice: addOn.basePrice,
        deliveryEndDate: addOn.deadline,
      })),
      ...(tonnesWithoutAddOn > 0
        ? [
            {
              type: '3',
              deliveryNo: '',
              contractNo: contract.number,
              quantity: tonnesWithoutAddOn,
              deliveryEndDate: contract.pricingDeadline,
            },
          ]
        : []),
    ])
  },

  'POST order-center/api/order/score/getOrderScore': (call) => ok({ remainScore: tradeOf(call).subsidy }),
  'POST order-center/api/order/score/getOrderScorePromptForTrial': (call) => {
    const { subsidy } = tradeOf(call)
    return ok({ remainScore: subsidy, quantity: Math.floor(subsidy / (call.body.premium || 1)) })
  },
  'POST order-center/api/order/score/judgeOrderScoreConfirm': (call) => ok(offerSubsidy(tradeOf(call), call.body.id)?.terms),
  'POST order-center/api/order/score/confirmOrderScore/:id': decideSubsidy(true),
  'POST order-center/api/order/score/cancelOrderScore/:id': decideSubsidy(false),
} satisfies RouteTable)
