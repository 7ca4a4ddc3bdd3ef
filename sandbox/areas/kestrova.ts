// Kestrova, the price protection of grain in store: its calls over the model in warehouse/kestrova.
import type { Enquiry, OptionQuery, SubscribeDetail, Subscription, TradeContract } from '@/api/kestrova'
import { add } from '@/utils/decimal'
import { currentIdentity } from '../account'
import { day, schedule, timestamp, newId, ok, refuse, sendSms, requireSignIn } from '../core'
import type { RouteTable, Call, Handler, World } from '../core'
import { companies } from '../data/depots'
import { placesIn } from '../regions'
import { futuresCodesFor } from '../trade/market'
import { accountFor } from '../warehouse/bank/statements'
import { bookOf } from '../warehouse/kestrova'
import {
  ENDED,
  chainsOf,
  dealOf,
  earned,
  grainOf,
  isSubscription,
  lastLock,
  letterOf,
  lettersToSign,
  marginsDue,
  marketOf,
  payMargin,
  stepOf,
  sum,
  tonnesSettled,
  tonnesUnder,
} from '../warehouse/kestrova/book'
import type { Book, Chain, Deal, Found, LetterKind, Step } from '../warehouse/kestrova/book'
import { makeDeal } from '../warehouse/kestrova/deals'
import { saleObjection, tonnesLeft } from '../warehouse/kestrova/grain'
import { signingOf } from '../warehouse/kestrova/letters'
import { askPrice, estimate, missingMargin, priceFor, takeQuote } from '../warehouse/kestrova/prices'
import { lock, settle, subscribe } from '../warehouse/kestrova/steps'

const notFound = () => refuse('没有找到该记录，请返回刷新')

// ---- how it leaves ----

const highest = (values: (number | undefined)[]) => Math.max(0, ...values.map(Number).filter(Boolean)) || null

function contractView(world: World, book: Book, deal: Deal): TradeContract {
  const {
    id,
    tradeNo,
    contractNo,
    tradeType,
    variety,
    amount,
    counterpartiesName,
    signDate,
    area,
    areaId,
    status,
    startPrice,
    isCommunication,
  } = deal
  const chains = chainsOf(book, deal)
  const running = chains.flatMap((chain) =>
    chain.steps.filter((step) => isSubscription(step) && ['已申购', '已生效'].includes(step.statusValue)),
  )
  const agreed = (mode: number) => highest(running.filter((step) => step.mode === mode).map(({ agreedPrice }) => agreedPrice))
  return {
    id,
    tradeNo,
    contractNo,
    tradeType,
    variety,
    amount,
    counterpartiesName,
    signDate,
    area,
    areaId,
    status,
    startPrice,
    isCommunication,
    kestrovaCommonDTO: {
      contractCount: deal.chances,
      remanderAmount: tonnesLeft(world, book, deal),
      subscribeQuantity: tonnesUnder(chains),
      settleAmount: tonnesSettled(chains),
      avaiableAmount: deal.paid,
      minDueDate: running.map(({ dueDate = '' }) => dueDate).sort()[0] ?? null,
      futuresMaxAgreePrice: agreed(1),
      spotMaxAgreePrice: agreed(2),
    },
  }
}

function recordView({ deal, steps }: Chain, step: Step): SubscribeDetail {
  const { letters, ...fields } = step
  return {
    ...fields,
    index: steps.indexOf(step),
    tradeContractId: deal.id,
    kestrovaConfirmationLetterDOList: letters.filter(({ signed }) => !signed).map(({ id }) => ({ id })),
  }
}

/** Under which names the pages read a letter: 0 says that it is there. */
const letterKeys = {
  price: ['needSign', 'priceNo', 'priceFileId'],
  quantity: ['needSignSl', 'quantityNo', 'quantityFileId'],
  spread: ['needSignJc', 'spreadsNo', 'spreadsFileId'],
  settlement: ['needSignJs', 'settleAckNo', 'settleAckFileId'],
} as const

function detailView({ chain, step }: Found): SubscribeDetail {
  const letters = Object.entries(letterKeys).flatMap(([kind, [flag, number, file]]) => {
    const letter = step.letters.find((one) => one.kind === kind)
    return letter
      ? [
          [flag, 0],
          [number, letter.number],
          [file, letter.fileId],
        ]
      : [[flag, 1]]
  })
  return {
    ...recordView(chain, step),
    ...Object.fromEntries(letters),
    lockId: lastLock(chain)?.id,
    tradeContractNo: chain.deal.tradeNo,
    tradeContractType: chain.deal.tradeType,
    kestrovaTradeContractDTO: { startPrice: chain.deal.startPrice },
    kestrovaSubscribeDetailList: chain.steps.slice(chain.steps.indexOf(step)).map((one) => recordView(chain, one)),
  }
}

const subscriptionView = (chain: Chain): Subscription => ({
  mode: chain.mode,
  subscribeQuantity: chain.quantity,
  sumSpreas: earned(chain) || null,
  isCommunication: chain.deal.isCommunication,
  lockId: lastLock(chain)?.id,
  // The newest first: that is where something can be done.
  kestrovaSubscribeInfoList: [...chain.steps].reverse().map((step) => recordView(chain, step)),
})

// ---- what the group's people do ----

/** Somebody who looks up the account pays what is missing; some seconds later it has arrived. */
function awaitTransfer(world: World, book: Book, deal: Deal): void {
  const amount = Math.ceil(missingMargin(book, deal) / 1000) * 1000
  if (!amount || deal.paying) return
  deal.paying = true
  // The payment arrives also when the farmer has left the price meanwhile.
  schedule(world, 8, () => {
    deal.paying = false
    deal.paid = add(deal.paid, amount)
    sendSms(world.phone, `贸易合同${deal.tradeNo}收到您预存的保证金${amount}元。`)
  })
}

/** The first question makes an adviser put the price in. */
const spotPrice: Handler = (call) => {
  const deal = dealOf(bookOf(call), call.body.tradeContractId)
  if (!deal) return notFound()
  if (deal.spot && deal.spot !== 'asked') return ok(deal.spot)
  if (!deal.spot) {
    deal.spot = 'asked'
    schedule(call.world, 4, () => (deal.spot = { id: newId(), price: marketOf(deal) - 60 }))
  }
  return ok({})
}

const spotOf = ({ chain: { deal } }: Found, spotId: unknown) =>
  deal.spot && deal.spot !== 'asked' && deal.spot.id === spotId ? deal.spot.price : undefined

// ---- questions and orders ----

function expiryOptions({ subscribeVariety: variety, subscribeQuantity }: OptionQuery) {
  if (Number(subscribeQuantity) > 2000) return []
  return futuresCodesFor(grainOf({ variety })).map((underlyingCode, index) => {
    const remainingDay = 30 * (index + 1)
    return {
      configCode: `${underlyingCode}-${remainingDay}`,
      underlyingCode,
      endDate: `${day(remainingDay)} 15:00:00`,
      remainingDay,
      volumeVersion: '1',
      optionPricingType: 'VANILLA_EURO_PUT',
      bsDirection: 'BUY',
      exchangeCode: 'F',
    }
  })
}

/** The locked price that a subscription led to. */
const lockedPrice = (book: Book, subscribeNo: string): Found | undefined => {
  const chain = book.chains.find(({ steps }) => steps.some((step) => step.subscribeNo === subscribeNo))
  const step = chain?.steps.filter((one) => one.lockNo && ['锁价', '续期'].includes(one.typeValue)).at(-1)
  return chain && step && { chain, step }
}

/** An operation that can't be done says why. */
const outcome = (chain: Chain | undefined, made: Step | string) => (typeof made === 'string' ? refuse(made) : ok(recordView(chain!, made)))

const order: Handler = async (call) => {
  const book = bookOf(call)
  const { inquiryNo, type, subscribeNo, agreedPrice } = call.body
  const quote = takeQuote(book, inquiryNo)
  if (!quote || Number(agreedPrice) !== quote.agreedPrice) return refuse('报价已失效，请重新询价')
  // The exchange takes its time.
  await new Promise((resolve) => setTimeout(resolve, 1500))
  const made = subscribe(call.world, book, quote, Number(type) as 1 | 2 | 3, subscribeNo ? lockedPrice(book, subscribeNo) : undefined)
  return outcome(typeof made === 'string' ? undefined : stepOf(book, made)?.chain, made)
}

const orderLock: Handler = (call) => {
  const { lockType, subscribeNo, pointPrice, futuresPointPrice, spotId } = call.body
  const found = stepOf(bookOf(call), { subscribeNo })
  if (!found) return notFound()
  const spot = spotOf(found, spotId)
  if (spot !== undefined && Number(pointPrice) !== spot) return refuse('现货价格已更新，请重新获取')
  const futures = Number(Number(lockType) === 3 ? futuresPointPrice : pointPrice) || undefined
  return outcome(found.chain, lock(call.world, found, Number(lockType) as 1 | 2 | 3, { futures, spot }))
}

const letters =
  (kind: LetterKind): Handler =>
  (call) => {
    const book = bookOf(call)
    const { tradeContractNo: wanted } = call.body
    const waiting = lettersToSign(book)
      .reverse()
      .filter((letter) => letter.kind === kind && (!wanted || letter.tradeContractNo === wanted))
    // Some can be signed at once, the others are read first.
    return ok(
      waiting.map((letter) => ({ ...letter, signUrl: ['price', 'spread'].includes(kind) ? signingOf(call.world, book, letter) : '' })),
    )
  }

const checked: Handler = (call) => (stepOf(bookOf(call), call.body) ? ok() : notFound())

const regionNames = ['province', 'city', 'area']

const windows = [
  ['09:00', '10:15'],
  ['10:30', '11:30'],
  ['13:30', '15:00'],
  ['21:00', '23:00'],
]
const tradeDate = () => ({
  tradeDate: day(),
  ...Object.fromEntries(
    windows.flatMap(([start, end], index) => [
      [`tradeStartTime${index + 1}`, start],
      [`tradeEndTime${index + 1}`, end],
    ]),
  ),
})

const admin = 'order-center/admin/kestrovaTradeContract'
const inquiries = 'order-center/api/kestrova'
const subscriptions = 'order-center/api/kestrovaSubscribe'
const locks = 'order-center/api/kestrovaPriceLock'

/** What an exercise or a settlement would come to; of grain that can't be sold there is nothing to tell. */
const estimated = ({ world }: Call, found: Found | undefined, prices: Parameters<typeof estimate>[2]) => {
  if (!found) return notFound()
  const hindrance = saleObjection(world, found.chain)
  return hindrance ? refuse(hindrance) : ok(estimate(found.chain, found.step, prices))
}

export default requireSignIn({
  [`GET ${admin}/kestrovaFirst`]: (call) => {
    const book = bookOf(call)
    return ok({
      signedCount: lettersToSign(book).length,
      marginMount: sum(marginsDue(book).map(({ step }) => step.marginCredit)),
      contractCount: book.deals.length,
      kestrovaTradeContractDTOList: book.deals.map((deal) => contractView(call.world, book, deal)),
    })
  },
  'GET order-center/api/order/AgriculturalOrderTradeDate/getTradeDateConfig': () => ok(tradeDate()),
  [`GET ${admin}/detail/:id`]: (call) => {
    const book = bookOf(call)
    const deal = dealOf(book, call.params.id)
    return deal ? ok(contractView(call.world, book, deal)) : notFound()
  },
  'GET order-center/api/kestrovaTradeContract/detail/:number': (call) => {
    const book = bookOf(call)
    const deal = dealOf(book, call.params.number)
    if (!deal) return notFound()
    awaitTransfer(call.world, book, deal)
    return ok(accountOf(deal))
  },
  'POST order-center/api/kestrovaTradeContract/getListByCustomer': (call) => {
    const book = bookOf(call)
    return ok(book.deals.map((deal) => contractView(call.world, book, deal)))
  },
  [`POST ${subscriptions}/firstSendMessage`]: (call) => {
    const company = companies.find(({ name }) => name === call.body.companyName)
    if (!company) return refuse('请选择合作公司')
    const book = bookOf(call)
    schedule(call.world, 10, () => {
      book.deals.unshift(makeDeal(currentIdentity(call), company.id, { tradeType: 1, variety: 1, amount: 200, signDate: day() }))
      sendSms(call.world.phone, `${company.name}业务顾问已为您录入贸易合同，可以申购Kestrova。`)
    })
    return ok()
  },
  [`GET ${inquiries}/getSubscribeAddress`]: ({ query: { level, regionId } }) => {
    const name = regionNames[Number(level) - 1]
    return ok(
      placesIn(Number(regionId) ? regionId : '').map((place) => ({
        code: place.code,
        [`${name}Id`]: place.code,
        [`${name}Name`]: place.name,
      })),
    )
  },
  [`POST ${subscriptions}/selectCreditPage`]: (call) => {
    const due = marginsDue(bookOf(call))
    // Whoever has seen the account pays; the transfer arrives within the next minutes.
    schedule(call.world, 90, () => due.forEach(payMargin))
    return ok(
      due.map(({ chain, step }) => ({
        ...accountOf(chain.deal),
        id: step.id,
        subscribeTime: step.subscribeTime,
        systemTime: timestamp(),
        marginCredit: step.marginCredit,
      })),
    )
  },

  [`POST ${inquiries}/getContract`]: ({ body }) => ok(expiryOptions(body)),
  [`POST ${inquiries}/inquiryPromptInformation`]: (call: Call<Enquiry>) => {
    const { tradeContractNo, subscribeQuantity } = call.body
    const book = bookOf(call)
    const deal = dealOf(book, tradeContractNo)
    const left = deal ? tonnesLeft(call.world, book, deal) - Number(subscribeQuantity) : 0
    if (left < 0) return refuse(`申购数量超过合同内可申购数量，最多可申购${left + Number(subscribeQuantity)}吨`)
    return ok(left > 0 && left < 20 ? `本次申购后合同内仅剩${left}吨可申购，不足下一次的最低申购数量，是否继续？` : '')
  },
  [`POST ${inquiries}/inquiry`]: (call: Call<Enquiry>) => ok({ subscribeNo: askPrice(bookOf(call), call.body) }),
  [`POST ${inquiries}/getInquiryResult`]: (call) => {
    const quote = priceFor(bookOf(call), call.body.subscribeNo, call.body.lockId)
    return quote ? ok(quote) : refuse('询价已失效，请重新询价')
  },
  [`POST ${inquiries}/invalidInquiry`]: (call) => {
    bookOf(call).asked.delete(call.body.subscribeNo)
    return ok()
  },

  [`POST ${subscriptions}/querySubscribeList`]: (call) => {
    const book = bookOf(call)
    const deal = dealOf(book, call.body.tradeContractNo)
    return ok(deal ? chainsOf(book, deal).map(subscriptionView) : [])
  },
  [`POST ${subscriptions}/querySubscribeInfo`]: checked,
  [`POST ${subscriptions}/querySubscribeDetailInfo`]: (call) => {
    const found = stepOf(bookOf(call), call.body)
    return found ? ok(detailView(found)) : notFound()
  },
  [`POST ${subscriptions}/createSubscribe`]: order,
  [`POST ${subscriptions}/checkSubscribe`]: (call) => {
    const chain = bookOf(call).chains.find(({ firstNo }) => firstNo === call.body.subscribeNo)
    if (!chain) return notFound()
    return chain.deal.status === ENDED ? refuse('贸易合同已失效，无法继续申购') : ok()
  },
  // Always open, so that it can be tried at any hour.
  [`POST ${locks}/getDateCheck`]: checked,
  [`POST ${locks}/createPriceLock`]: orderLock,
  [`POST ${inquiries}/getSpotPrice`]: spotPrice,
  [`POST ${subscriptions}/querySubscribePowerInfo`]: (call) => {
    const found = stepOf(bookOf(call), call.body)
    const { pointPrice, futuresPointPrice } = call.body
    return estimated(call, found, { spot: Number(pointPrice), futures: Number(futuresPointPrice) })
  },
  [`POST ${subscriptions}/querySubscribeExerciseInfo`]: (call) =>
    estimated(call, lockedPrice(bookOf(call), call.body.subscribeNo), { spot: Number(call.body.pointPrice) }),
  [`POST ${locks}/createSettle`]: (call) => {
    const found = stepOf(bookOf(call), { lockNo: call.body.lockNo })
    return found ? outcome(found.chain, settle(call.world, found, Number(call.body.pointPrice))) : notFound()
  },
  [`POST ${locks}/createKestrovaSettlementTaskMy`]: (call) => {
    const found = stepOf(bookOf(call), { lockNo: call.body.lockNo })
    if (!found) return notFound()
    const made = settle(call.world, found, marketOf(found.chain.deal) - 60)
    return typeof made === 'string' ? refuse(made) : ok(null, '结算申请已提交')
  },

  [`POST ${inquiries}/priceConfirmationLetterList`]: letters('price'),
  [`POST ${inquiries}/quantityConfirmationLetterList`]: letters('quantity'),
  [`POST ${inquiries}/differenceConfirmationLetterList`]: letters('spread'),
  [`POST ${inquiries}/settlementConfirmationLetterList`]: letters('settlement'),
  [`POST ${inquiries}/customerSign/:id`]: (call) => {
    const book = bookOf(call)
    const letter = letterOf(book, call.params.id)
    if (!letter) return notFound()
    return letter.signed ? refuse('该确认函已签署，请勿重复签署') : ok(signingOf(call.world, book, letter))
  },
} satisfies RouteTable)

function accountOf({ counterpartiesName, platformId }: Deal) {
  const { accountNumber: salePersonBanknumber = '', bankDetailInfo: salePersonOpenbank = '' } = accountFor(platformId) ?? {}
  return { counterpartiesName, salePersonBanknumber, salePersonOpenbank }
}
