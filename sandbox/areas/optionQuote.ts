// Prices of protections and add-ons: asked for, there after a moment, accepted or withdrawn; and the subsidy on them.
import { day, emptyList, emptyRecord, moment, newId, nothing, ok, part, refuse, signedIn } from '../core'
import type { Area, Handler, World } from '../core'
import type { CoverDetail, OptionPricingType, Quote, QuoteConfig, QuoteRequest, SubsidyOffer } from '@/api/optionQuote'

interface Inquiry {
  request: QuoteRequest
  trial: boolean
  questions: number
  quote?: Quote
  /** Until when the quote holds. */
  until: number
}

const desk = part(() => ({
  inquiries: new Map<string, Inquiry>(),
  covers: [] as CoverDetail[],
  subsidy: 1280,
}))

// ---- the market ----

/** Yuan per tonne. A code with a lower-case c is for corn, the others for soy. */
const marketPrice = (code = '') => (code.includes('c') ? 2280 : 4120)

/** The next three contracts; grain futures are delivered in odd months. */
function codes(letter: 'c' | 'a'): string[] {
  const [year, month] = day().split('-').map(Number)
  return [2, 4, 6].map((ahead) => {
    const odd = month + ahead + ((month + 1) % 2)
    return `${letter}${String(year + Math.floor((odd - 1) / 12)).slice(2)}${String(((odd - 1) % 12) + 1).padStart(2, '0')}`
  })
}

function configs({ underlyingCode, optionPricingType }: { underlyingCode: string; optionPricingType: OptionPricingType }) {
  return [30, 60, 90].map((days): QuoteConfig => ({
    configCode: `${underlyingCode}-${days}`,
    endDate: day(days),
    underlyingCode,
    volumeVersion: '1',
    volumeLimit: 2000,
    strikePriceDown: marketPrice(underlyingCode) - 200,
    strikePriceUp: marketPrice(underlyingCode) + 200,
    exchangeCode: 'F',
    exchangeName: '期货交易所',
    bsDirection: 'BUY',
    optionPricingType,
  }))
}

/** What the cover is worth at once, and the more for a base price near the market's and a late end. */
function premium({ underlyingCode, basePrice, endDate = day(30), optionPricingType }: QuoteRequest): number {
  const market = marketPrice(underlyingCode)
  const above = market - (Number(basePrice) || market)
  const worth = Math.max(0, optionPricingType === 'VANILLA_EURO_PUT' ? -above : above)
  const years = Math.max(1, (Date.parse(endDate) - Date.now()) / 86_400_000) / 365
  const swing = 0.14 * market * Math.sqrt(years)
  return Math.round((worth + 0.4 * swing * Math.exp(-Math.abs(above) / swing)) * 10) / 10
}

// ---- quotes ----

const ask = (trial: boolean): Handler => ({ world, body }) => {
  if (Number(body.basePrice) > body.strikePriceUp || Number(body.basePrice) < body.strikePriceDown) {
    return refuse('基准价超出可报价范围，请重新输入')
  }
  const id = newId()
  desk(world).inquiries.set(id, { request: body, trial, questions: 0, until: 0 })
  return ok(id)
}

const COUNTDOWN = 15

const answer: Handler = ({ world, body }) => {
  const inquiry = desk(world).inquiries.get(body.deliveryId)
  if (!inquiry) return refuse('询价已失效，请重新获取报价')
  if (++inquiry.questions < 3) return ok()
  if (!inquiry.quote) {
    const deliveryPrice = premium(inquiry.request)
    inquiry.quote = {
      deliveryPrice,
      deliveryQuotePrice: deliveryPrice,
      discountRate: 9.5,
      countdownSeconds: COUNTDOWN,
      pricingTime: moment(),
    }
    // Some patience for a slow connection.
    inquiry.until = Date.now() + (COUNTDOWN + 5) * 1000
  }
  return ok(inquiry.quote)
}

function buy(world: World, deliveryId: string): CoverDetail | undefined {
  const { inquiries, covers } = desk(world)
  const { request, quote, trial, until } = inquiries.get(deliveryId) ?? {}
  inquiries.delete(deliveryId)
  if (!request || !quote || trial || !until || Date.now() > until) return undefined
  const cover: CoverDetail = {
    id: newId(),
    deliveryId,
    contractNumber: `BZ${deliveryId.slice(-8)}`,
    associatedContractNumber: request.contractNumber,
    contractCode: request.underlyingCode,
    status: 1,
    quantity: Number(request.inquiryQuantity) || 30 * (request.codeList?.length ?? 1),
    basePrice: Number(request.basePrice) || marketPrice(request.underlyingCode),
    deliveryPrice: quote.deliveryPrice,
    deadline: `${request.endDate} 15:00:00`,
    applicationTime: moment(),
    orderFuturesTrovellRecordSubscribeDetailDTOList: [{ operationTime: moment(), action: 1, currentStatus: 1 }],
    orderFuturesTrovellRecordBargainingDetailDTOList: [],
  }
  covers.unshift(cover)
  return cover
}

/** A call that buys at a quote; `reply` picks what it answers. */
export const purchase = (reply: (cover: CoverDetail) => unknown): Handler => ({ world, body }) => {
  const cover = buy(world, body.deliveryId)
  return cover ? ok(reply(cover)) : refuse('报价已失效，请重新获取')
}

// ---- subsidy ----

const costOf = ({ deliveryPrice = 0, quantity }: CoverDetail) => Math.round(deliveryPrice * quantity * 100) / 100

/** A purchase is offered the subsidy once. */
function offer(world: World, id: string): SubsidyOffer | undefined {
  const { covers, subsidy } = desk(world)
  const cover = covers.find((one) => one.id === id)
  if (!cover || cover.orderScoreDeduction !== undefined || !subsidy) return undefined
  return { id, remainScore: subsidy, deliveryPrice: costOf(cover), canUseScore: Math.min(subsidy, costOf(cover)) }
}

const decide = (uses: boolean): Handler => ({ world, params }) => {
  const open = offer(world, params.id)
  if (!open) return refuse('该补贴已处理')
  const used = uses ? open.canUseScore : 0
  desk(world).subsidy -= used
  desk(world).covers.find((cover) => cover.id === params.id)!.orderScoreDeduction = used
  return ok()
}

const inquiries = 'order-center/api/order/futures/options/inquiry'

export default signedIn({
  [`POST ${inquiries}/queryConfigs`]: ({ body }) => ok(configs(body)),
  [`POST ${inquiries}/queryUnderlyingCodeListByGrainTypeName`]: ({ body }) =>
    ok(codes(body.grainTypeName?.includes('玉米') ? 'c' : 'a')),
  [`POST ${inquiries}/queryUnderlyingCodeList`]: () => ok([...codes('c'), ...codes('a')]),
  'POST task-center/api/option/getEffectiveIntervalConfigCode': () => ok([...codes('c'), ...codes('a')]),
  // Always open, so that the app can be tried at any hour.
  'POST order-center/api/order/AgriculturalOrderTradeDate/checkTradeTime': ok(true),

  [`POST ${inquiries}/sendFixPriceRequest`]: ask(false),
  [`POST ${inquiries}/sendFixPriceRequestForTrial`]: ask(true),
  [`POST ${inquiries}/queryFixPrice`]: answer,
  [`POST ${inquiries}/add`]: purchase(({ id }) => id),
  'POST order-center/api/order/futures/summerFutures/inquiry/add': purchase(({ id }) => id),
  [`POST ${inquiries}/cancel`]: ({ world, body }) => {
    desk(world).inquiries.delete(body.deliveryId)
    return ok()
  },

  [`POST ${inquiries}/getOrderFuturesTrovellContract`]: ({ world, body: { contractNumber, status } }) =>
    ok(
      desk(world).covers.filter(
        (cover) => cover.associatedContractNumber === contractNumber && (!status || String(cover.status) === String(status)),
      ),
    ),
  'POST order-center/api/order/futures/detail/:id': ({ world, params }) =>
    ok(desk(world).covers.find(({ id }) => id === params.id) ?? {}),
  [`POST ${inquiries}/queryTrovellQuantityLimit/:contractId`]: ok({ maxQuantity: 0 }),
  [`POST ${inquiries}/getVehicle`]: emptyList,
  [`POST ${inquiries}/viewContractPdf/:id`]: emptyRecord,
  'POST order-center/api/order/futures/user/sign/:id': nothing,
  'POST order-center/api/order/futures/contractTrovellRecord/:id': emptyList,
  'POST order-center/api/order/futures/summerFutures/getPricingList/:contractNumber': emptyList,

  'POST order-center/api/order/score/getOrderScore': ({ world }) => ok({ remainScore: desk(world).subsidy }),
  'POST order-center/api/order/score/getOrderScorePromptForTrial': ({ world, body }) => {
    const { subsidy } = desk(world)
    return ok({ remainScore: subsidy, quantity: Math.floor(subsidy / (body.premium || 1)) })
  },
  'POST order-center/api/order/score/judgeOrderScoreConfirm': ({ world, body }) => ok(offer(world, body.id)),
  'POST order-center/api/order/score/confirmOrderScore/:id': decide(true),
  'POST order-center/api/order/score/cancelOrderScore/:id': decide(false),
} satisfies Area)
