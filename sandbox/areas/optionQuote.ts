// Add-ons that a seller buys for a contract (Plumyr, Trovell and second pricings): price quotes, purchase and subsidy.
import type { OptionPricingType, Quote, QuoteConfig, QuoteRequest, SubsidyOffer } from '@/api/optionQuote'
import { add, sub } from '@/utils/decimal'
import { getDateFromToday, getTimestamp, createId, ok, createOncePerUser, refuse, requireSignIn } from '../core'
import type { RouteTable, ApiRequest, Handler } from '../core'
import type { SalesData, ContractAddOn } from '../trade/records'
import {
  findContract,
  findAddOnContract,
  findAddOn,
  isPricedByTonne,
  isInForce,
  refuseUnknownRecord,
  findLoads,
  getPureWeight,
  sumTonnes,
} from '../trade/find'
import { listFuturesCodes, getLastPricingDay } from '../data/prices'
import { listFuturesCodesFor, getFuturesPrice } from '../trade/market'
import { calculateAddOnCost } from '../trade/amounts'
import { createAddOn } from '../trade/createRecords'
import { calculateTonnesLeftToPrice } from '../trade/progress'
import { createRenewal, listRenewableAddOns } from '../trade/renewals'
import { toWeighedLoadRow } from '../trade/loadViews'
import { toAddOnDetail, listProtectableLoads } from '../trade/contractViews'
import { getSalesData } from '../trade/salesData'
import { getDocumentFile, startSigning } from '../trade/signing'

/**
 * An inquiry starts without a quote, gets one from createQuote when the page polls, and is deleted
 * when it is accepted, used for a simulated order or cancelled.
 */
interface Inquiry {
  request: QuoteRequest
  /**
   * Keeps the two uses apart: acceptQuote refuses trial inquiries, and takeTrialQuote skips all
   * others.
   */
  isTrial: boolean
  /** When the quote was requested, in milliseconds. */
  requestedAt: number
  quote?: Quote
  /** The end of the quote's validity, in milliseconds. */
  validUntil: number
}

/**
 * The keys are the ids that requestQuote returns and that pages send back as deliveryId.
 */
const getInquiries = createOncePerUser(() => new Map<string, Inquiry>())

function listQuoteConfigs({ underlyingCode, optionPricingType }: { underlyingCode: string; optionPricingType: OptionPricingType }) {
  // An add-on can't last longer than trading in its futures contract.
  const endDates = new Set([30, 60, 90].map((days) => [getDateFromToday(days), getLastPricingDay(underlyingCode)].sort()[0]))
  // The set merges equal dates. If the last pricing day is 45 days away, the 60-day and 90-day
  // choices both become that day, and only two configurations remain.
  return [...endDates].map((endDate): QuoteConfig => ({
    configCode: `${underlyingCode}-${endDate.replaceAll('-', '')}`,
    endDate,
    underlyingCode,
    volumeVersion: '1',
    volumeLimit: 2000,
    strikePriceDown: getFuturesPrice(underlyingCode) - 200,
    strikePriceUp: getFuturesPrice(underlyingCode) + 200,
    exchangeCode: 'F',
    exchangeName: '期货交易所',
    bsDirection: 'BUY',
    optionPricingType,
  }))
}

/** The price of an add-on in yuan per tonne: its current value, plus a charge for the time until its deadline. */
function calculatePremium({ underlyingCode, basePrice, endDate = getDateFromToday(30), optionPricingType }: QuoteRequest): number {
  const market = getFuturesPrice(underlyingCode)
  // A base price that is missing, zero or not a number means the current market price, which makes
  // the difference 0.
  const priceDifference = market - (Number(basePrice) || market)
  // A put has value when the market is below the base price, and the other types when it is above.
  // With a market price of 2300 and a base price of 2250, the value is 0 for a put and 50
  // otherwise.
  const currentValue = Math.max(0, optionPricingType === 'VANILLA_EURO_PUT' ? -priceDifference : priceDifference)
  // At least one day is counted. Otherwise a deadline that has passed would give the square root
  // of a negative number, and a remaining time of zero would lead to a division by zero below.
  const years = Math.max(1, (Date.parse(endDate) - Date.now()) / 86_400_000) / 365
  const expectedMove = 0.14 * market * Math.sqrt(years)
  // The time charge is highest when the base price equals the market price, and shrinks as they
  // move apart. With a market price of 2300 and exactly 30 days left, expectedMove is about 92.3.
  // A base price of 2300 then costs 36.9. A base price of 2250 costs 50 + 21.5 = 71.5, or 21.5 for
  // a put.
  return Math.round((currentValue + 0.4 * expectedMove * Math.exp(-Math.abs(priceDifference) / expectedMove)) * 10) / 10
}

// ---- quotes ----

const requestQuote =
  (isTrial: boolean): Handler =>
  ({ user, body }) => {
    // A missing base price becomes NaN, which passes both comparisons, and calculatePremium then
    // uses the market price.
    if (Number(body.basePrice) > body.strikePriceUp || Number(body.basePrice) < body.strikePriceDown) {
      return refuse('基准价超出可报价范围，请重新输入')
    }
    const id = createId()
    // Only the request is stored here. The price is calculated later, in pollQuote, and a
    // validUntil of 0 keeps the inquiry from being accepted before that.
    getInquiries(user).set(id, { request: body, isTrial, requestedAt: Date.now(), validUntil: 0 })
    return ok(id)
  }

const COUNTDOWN_SECONDS = 15

/**
 * Sets the quote and its validity together. The validity counts from this moment and not from the
 * request, so a quote created at 10:00:02 is accepted until 10:00:22.
 */
function createQuote(inquiry: Inquiry): void {
  const deliveryPrice = calculatePremium(inquiry.request)
  inquiry.quote = {
    deliveryPrice,
    deliveryQuotePrice: deliveryPrice,
    discountRate: 9.5,
    countdownSeconds: COUNTDOWN_SECONDS,
    pricingTime: getTimestamp(),
  }
  // Accept the quote for five more seconds, because of slow connections.
  inquiry.validUntil = Date.now() + (COUNTDOWN_SECONDS + 5) * 1000
}

/**
 * A request in the first second waits and then responds without a quote, even if the second has
 * passed by then. The next request creates the quote. Later requests return the same quote and
 * don't extend its validity, so a page can still receive a quote that acceptQuote would refuse.
 */
const pollQuote: Handler = async ({ user, body }) => {
  const inquiry = getInquiries(user).get(body.deliveryId)
  if (!inquiry) return refuse('询价已失效，请重新获取报价')
  // The simulated quote takes a second. Until then, respond with a delay, because some pages repeat the request immediately.
  if (Date.now() < inquiry.requestedAt + 1000) await new Promise((resolve) => setTimeout(resolve, 500))
  else if (!inquiry.quote) createQuote(inquiry)
  return ok(inquiry.quote)
}

/** Accepts a quote, which is possible only once. Returns the fields of the new add-on, or undefined if the quote has expired. */
export function acceptQuote({ user, body }: ApiRequest<{ deliveryId: string }>): Partial<ContractAddOn> | undefined {
  const { deliveryId } = body
  // The empty object lets an unknown id reach the check below, which returns undefined.
  const { request, quote, isTrial, validUntil } = getInquiries(user).get(deliveryId) ?? {}
  // The inquiry is deleted before it is checked, so a failed attempt uses it up too. Callers must
  // finish their own checks before they call this function.
  getInquiries(user).delete(deliveryId)
  if (!request || !quote || isTrial || !validUntil || Date.now() > validUntil) return undefined
  return {
    deliveryId,
    contractCode: request.underlyingCode,
    status: 1,
    basePrice: Number(request.basePrice) || getFuturesPrice(request.underlyingCode),
    deliveryPrice: quote.deliveryPrice,
    deadline: `${request.endDate} 15:00:00`,
    applicationTime: getTimestamp(),
  }
}

/** Deletes the trial quote with these terms, so that a simulated order uses it only once. Returns false if no valid quote exists. */
export function takeTrialQuote(
  { user }: ApiRequest,
  terms: Record<'underlyingCode' | 'endDate' | 'basePrice' | 'deliveryPrice', unknown>,
): boolean {
  const inquiries = getInquiries(user)
  for (const [id, { request, isTrial, quote, validUntil }] of inquiries) {
    // The quote is spread last, so its delivery price replaces any value that the request had
    // under that name.
    const quotedTerms: Partial<typeof terms> = { ...request, ...quote }
    // Values are compared as text, because a page may send 2250 as a number in one request and as
    // a string in the other.
    const hasSameTerms = (Object.keys(terms) as (keyof typeof terms)[]).every((key) => String(quotedTerms[key]) === String(terms[key]))
    // An inquiry without a quote has a validUntil of 0 and can't match. If several inquiries have
    // the same terms, only the first valid one is deleted and the others stay usable.
    if (isTrial && hasSameTerms && Date.now() <= validUntil) return inquiries.delete(id)
  }
  return false
}

/** Buys an add-on for certain loads or for a number of tonnes, depending on the contract. Responds with the add-on's id. */
const buyAddOn: Handler = (request) => {
  // Every check on the contract, the quantity and the loads comes before acceptQuote, so a refusal
  // for one of these reasons leaves the quote usable for another attempt.
  const salesData = getSalesData(request)
  const { contractNumber, codeList = [], inquiryQuantity, renewal } = request.body
  const contract = findContract(salesData, contractNumber)
  if (!contract || !isInForce(contract) || contract.kind === 4) return refuse('该合同当前不可申购')
  if (contract.depositOwed > 0) return refuse('保证金暂未全额缴纳，不可申购')
  const quantity = Number(inquiryQuantity)
  if (isPricedByTonne(contract)) {
    // A renewal is limited by the tonnes of the add-ons that can be renewed, and a new purchase by
    // the tonnes that are still unpriced. Renewable add-ons of 30 and 20 tonnes allow a renewal of
    // up to 50. The queryQuantity request calculates the same maximum for the page, so change both
    // together.
    const maxQuantity = renewal
      ? add(0, ...listRenewableAddOns(contract).map((addOn) => addOn.quantity))
      : calculateTonnesLeftToPrice(salesData, contract)
    if (!(quantity > 0) || quantity > maxQuantity) return refuse('申购数量超过可保障数量，请重新输入')
  } else {
    const availableCodes = listProtectableLoads(salesData, contract).map(({ code }) => code)
    // The length is checked separately, because every() returns true for an empty list. One
    // unavailable load refuses the whole purchase.
    if (!codeList.length || !codeList.every((code: string) => availableCodes.includes(code))) return refuse('所选车辆已申购，请刷新后再试')
  }
  const quoteFields = acceptQuote(request)
  if (!quoteFields) return refuse('报价已失效，请重新获取')
  if (renewal) return ok(createRenewal(salesData, contract, quoteFields, quantity).id)
  // For a contract that isn't priced by the tonne, the quantity is the sum of the chosen loads,
  // and the quantity in the request is ignored.
  const appliesTo = isPricedByTonne(contract) ? { quantity } : { loadCodes: codeList, quantity: sumTonnes(findLoads(salesData, codeList)) }
  return ok(createAddOn(salesData, contract, { ...quoteFields, ...appliesTo }).id)
}

// ---- subsidy ----

/** Returns the subsidy that the seller can use for an unsigned add-on. `key` identifies the add-on, or the contract it was bought with. */
function findSubsidyOffer(salesData: SalesData, key: string): { addOn: ContractAddOn; terms: SubsidyOffer } | undefined {
  // The key is tried as an add-on id first. For a contract, only the add-on that is marked as its
  // first purchase can get the subsidy.
  const addOn = findAddOn(salesData, key) ?? findContract(salesData, key)?.addOns.find(({ firstPurchaseFlag }) => firstPurchaseFlag)
  // A deduction of 0 means that the seller declined, so the comparison is with undefined. A plain
  // truth test would offer the subsidy again.
  if (!addOn || Number(addOn.status) !== 1 || addOn.orderScoreDeduction !== undefined || !salesData.subsidy) return undefined
  const cost = calculateAddOnCost(addOn)
  // The subsidy never exceeds the cost. With 500 left, an add-on that costs 300 uses 300, and one
  // that costs 800 uses 500.
  const terms = { id: addOn.id, remainScore: salesData.subsidy, deliveryPrice: cost, canUseScore: Math.min(salesData.subsidy, cost) }
  return { addOn, terms }
}

/**
 * Creates the handlers for accepting and declining. Both record a decision on the add-on, so a
 * second request of either kind finds no offer and is refused.
 */
const decideSubsidy =
  (isAccepted: boolean): Handler =>
  (request) => {
    const salesData = getSalesData(request)
    const subsidyOffer = findSubsidyOffer(salesData, request.params.id)
    if (!subsidyOffer) return refuse('该补贴已处理')
    // Declining uses 0, which leaves the seller's balance unchanged.
    const usedSubsidy = isAccepted ? subsidyOffer.terms.canUseScore : 0
    salesData.subsidy = sub(salesData.subsidy, usedSubsidy)
    subsidyOffer.addOn.orderScoreDeduction = usedSubsidy
    return ok()
  }

const inquiryPath = 'order-center/api/order/futures/options/inquiry'

export default requireSignIn({
  [`POST ${inquiryPath}/queryConfigs`]: ({ body }) => ok(listQuoteConfigs(body)),
  [`POST ${inquiryPath}/queryUnderlyingCodeListByGrainTypeName`]: ({ body }) => ok(listFuturesCodesFor(body.grainTypeName ?? '')),
  [`POST ${inquiryPath}/queryUnderlyingCodeList`]: () => ok([...listFuturesCodes('c'), ...listFuturesCodes('a')]),
  'POST task-center/api/option/getEffectiveIntervalConfigCode': () => ok([...listFuturesCodes('c'), ...listFuturesCodes('a')]),
  // In the sandbox the futures exchange is always open, so that the app can be tested at any time.
  'POST order-center/api/order/AgriculturalOrderTradeDate/checkTradeTime': ok(true),

  [`POST ${inquiryPath}/sendFixPriceRequest`]: requestQuote(false),
  [`POST ${inquiryPath}/sendFixPriceRequestForTrial`]: requestQuote(true),
  [`POST ${inquiryPath}/queryFixPrice`]: pollQuote,
  [`POST ${inquiryPath}/add`]: buyAddOn,
  'POST order-center/api/order/futures/summerFutures/inquiry/add': buyAddOn,
  'POST order-center/api/order/futures/increases/inquiry/add': buyAddOn,
  // Cancelling an unknown or already deleted inquiry also succeeds. Polling a cancelled inquiry is
  // refused.
  [`POST ${inquiryPath}/cancel`]: ({ user, body }) => {
    getInquiries(user).delete(body.deliveryId)
    return ok()
  },

  [`POST ${inquiryPath}/getOrderFuturesTrovellContract`]: (request) => {
    const { contractNumber, status = '' } = request.body
    const contract = findContract(getSalesData(request), contractNumber)
    // A status that is missing, null or empty selects all add-ons. The others are compared as
    // text, because the status may be a number on one side and a string on the other. An unknown
    // contract gives an empty list.
    const addOns = contract?.addOns.filter((addOn) => status === '' || status === null || String(addOn.status) === String(status)) ?? []
    const newestFirstAddOns = [...addOns].reverse()
    return ok(newestFirstAddOns.map((addOn) => toAddOnDetail(addOn, contract)))
  },
  'POST order-center/api/order/futures/detail/:id': (request) => {
    const salesData = getSalesData(request)
    // The id may belong to an add-on or to a contract, and a contract stands for its first add-on.
    // A contract without add-ons is refused like an unknown id.
    const addOn = findAddOn(salesData, request.params.id) ?? findContract(salesData, request.params.id)?.addOns[0]
    return addOn ? ok(toAddOnDetail(addOn, findAddOnContract(salesData, addOn))) : refuseUnknownRecord()
  },
  [`POST ${inquiryPath}/queryTrovellQuantityLimit/:contractId`]: (request) => {
    const contract = findContract(getSalesData(request), request.params.contractId)
    if (contract && contract.depositOwed > 0) return refuse('保证金暂未全额缴纳，不可购买Trovell')
    // An unknown contract gives a maximum of 0 instead of a refusal.
    return ok({ maxQuantity: contract ? calculateTonnesLeftToPrice(getSalesData(request), contract) : 0 })
  },
  'POST order-center/api/order/futures/increases/queryQuantity': (request) => {
    const contract = findContract(getSalesData(request), request.body.contractNumber)
    if (!contract) return refuseUnknownRecord()
    const limitMax = request.body.renewal
      ? add(0, ...listRenewableAddOns(contract).map((addOn) => addOn.quantity))
      : calculateTonnesLeftToPrice(getSalesData(request), contract)
    // An unpaid deposit only adds a message here, and the limits are still returned. The purchase
    // itself is refused in buyAddOn.
    const message = contract.depositOwed > 0 ? '保证金暂未全额缴纳，不可购买Plumyr' : undefined
    // The minimum drops below 10 when fewer tonnes are available: with 6 left, both limits are 6.
    return ok({ limitMin: Math.min(10, limitMax), limitMax, message })
  },
  [`POST ${inquiryPath}/getVehicle`]: (request) => {
    const contract = findContract(getSalesData(request), request.body.contractNumber)
    // Uses the same list that buyAddOn checks the chosen codes against, so the page offers only
    // loads that can be bought for at that moment.
    const availableLoads = contract ? listProtectableLoads(getSalesData(request), contract) : []
    return ok(
      availableLoads.map((load) => ({
        ...toWeighedLoadRow(load),
        code: load.code,
        salePersonnelCph: load.plate,
        datePjrq: load.deliveredAt,
        pureWeight: getPureWeight(load),
      })),
    )
  },
  [`POST ${inquiryPath}/viewContractPdf/:id`]: (request) => getDocumentFile(request, request.params.id),
  'POST order-center/api/order/futures/user/sign/:id': (request) => startSigning(request, request.params.id),
  'POST order-center/api/order/futures/contractTrovellRecord/:id': (request) =>
    ok(
      findContract(getSalesData(request), request.params.id)?.addOns.map(({ id, applicationTime, contractNumber }) => ({
        id,
        applicationTime,
        contractNumber,
      })) ?? [],
    ),
  // Lists what the seller can price under a summer futures contract: the tonnes of each add-on, and those without an add-on.
  'POST order-center/api/order/futures/summerFutures/getPricingList/:contractNumber': (request) => {
    const contract = findContract(getSalesData(request), request.params.contractNumber)
    if (!contract) return ok([])
    // Add-ons with another status get no row.
    const priceableAddOns = contract.addOns.filter(({ status }) => Number(status) === 3)
    // These tonnes form one extra row of type 3, which has the contract's deadline instead of an
    // add-on's. It is left out when nothing remains. Two priceable add-ons and 50 remaining tonnes
    // give three rows.
    const tonnesWithoutAddOn = calculateTonnesLeftToPrice(getSalesData(request), contract)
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

  'POST order-center/api/order/score/getOrderScore': (request) => ok({ remainScore: getSalesData(request).subsidy }),
  'POST order-center/api/order/score/getOrderScorePromptForTrial': (request) => {
    const { subsidy } = getSalesData(request)
    // Counts the whole tonnes that the subsidy can pay for: 1000 at a premium of 36.9 covers 27. A
    // missing or zero premium is replaced by 1 to avoid a division by zero.
    return ok({ remainScore: subsidy, quantity: Math.floor(subsidy / (request.body.premium || 1)) })
  },
  'POST order-center/api/order/score/judgeOrderScoreConfirm': (request) =>
    ok(findSubsidyOffer(getSalesData(request), request.body.id)?.terms),
  'POST order-center/api/order/score/confirmOrderScore/:id': decideSubsidy(true),
  'POST order-center/api/order/score/cancelOrderScore/:id': decideSubsidy(false),
} satisfies RouteTable)
