// The endpoints of Kestrova, the price protection for stored grain. Its data is in warehouse/kestrova.
import type { Enquiry, OptionQuery, SubscribeDetail, Subscription, TradeContract } from '@/api/kestrova'
import { add } from '@/utils/decimal'
import { currentIdentity } from '../account'
import { day, schedule, timestamp, newId, ok, refuse, sendSms, requireSignIn } from '../core'
import type { RouteTable, Call, Handler, World } from '../core'
import { companies } from '../data/depots'
import { placesIn } from '../regions'
import { futuresCodesFor } from '../trade/market'
import { getBankAccount } from '../warehouse/bank/statements'
import { getKestrovaRecords } from '../warehouse/kestrova'
import {
  CONTRACT_ENDED,
  getChains,
  findDeal,
  earnedSpread,
  getGrain,
  isSubscription,
  lastPriceLock,
  findLetter,
  listUnsignedLetters,
  listUnpaidMargins,
  getMarketPrice,
  payMargin,
  findStep,
  sum,
  settledTonnes,
  protectedTonnes,
} from '../warehouse/kestrova/records'
import type { KestrovaRecords, Chain, Deal, ChainStep, LetterKind, Step } from '../warehouse/kestrova/records'
import { createDeal } from '../warehouse/kestrova/deals'
import { saleRefusal, availableTonnes } from '../warehouse/kestrova/grain'
import { getSigningUrl } from '../warehouse/kestrova/letters'
import { createInquiry, estimateSettlement, missingMargin, getQuote, consumeQuote } from '../warehouse/kestrova/prices'
import { lockSubscription, settleLock, subscribe } from '../warehouse/kestrova/steps'

const notFound = () => refuse('没有找到该记录，请返回刷新')

// ---- response formats ----

const highest = (values: (number | undefined)[]) => Math.max(0, ...values.map(Number).filter(Boolean)) || null

function contractView(world: World, book: KestrovaRecords, deal: Deal): TradeContract {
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
  const chains = getChains(book, deal)
  const activeSteps = chains.flatMap((chain) =>
    chain.steps.filter((step) => isSubscription(step) && ['已申购', '已生效'].includes(step.statusValue)),
  )
  const highestAgreedPrice = (mode: number) =>
    highest(activeSteps.filter((step) => step.mode === mode).map(({ agreedPrice }) => agreedPrice))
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
      contractCount: deal.remainingApplications,
      remanderAmount: availableTonnes(world, book, deal),
      subscribeQuantity: protectedTonnes(chains),
      settleAmount: settledTonnes(chains),
      avaiableAmount: deal.paidMargin,
      minDueDate: activeSteps.map(({ dueDate = '' }) => dueDate).sort()[0] ?? null,
      futuresMaxAgreePrice: highestAgreedPrice(1),
      spotMaxAgreePrice: highestAgreedPrice(2),
    },
  }
}

function recordView({ deal, steps }: Chain, step: Step): SubscribeDetail {
  const { letters, ...fields } = step
  return {
    ...fields,
    index: steps.indexOf(step),
    tradeContractId: deal.id,
    kestrovaConfirmationLetterDOList: letters.filter(({ isSigned }) => !isSigned).map(({ id }) => ({ id })),
  }
}

/** The response's fields for each kind of letter: flag (0 if the letter exists, else 1), number and file id. */
const letterKeys = {
  price: ['needSign', 'priceNo', 'priceFileId'],
  quantity: ['needSignSl', 'quantityNo', 'quantityFileId'],
  spread: ['needSignJc', 'spreadsNo', 'spreadsFileId'],
  settlement: ['needSignJs', 'settleAckNo', 'settleAckFileId'],
} as const

function detailView({ chain, step }: ChainStep): SubscribeDetail {
  const letters = Object.entries(letterKeys).flatMap(([kind, [flag, number, file]]) => {
    const letter = step.letters.find((candidate) => candidate.kind === kind)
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
    lockId: lastPriceLock(chain)?.id,
    tradeContractNo: chain.deal.tradeNo,
    tradeContractType: chain.deal.tradeType,
    kestrovaTradeContractDTO: { startPrice: chain.deal.startPrice },
    kestrovaSubscribeDetailList: chain.steps.slice(chain.steps.indexOf(step)).map((laterStep) => recordView(chain, laterStep)),
  }
}

const subscriptionView = (chain: Chain): Subscription => ({
  mode: chain.mode,
  subscribeQuantity: chain.quantity,
  sumSpreas: earnedSpread(chain) || null,
  isCommunication: chain.deal.isCommunication,
  lockId: lastPriceLock(chain)?.id,
  // Newest first, because the user can only act on the newest step.
  kestrovaSubscribeInfoList: [...chain.steps].reverse().map((step) => recordView(chain, step)),
})

// ---- simulated steps of employees and banks ----

/** Simulates the user's bank transfer of the missing margin, after the user opened the page with the account. */
function scheduleTransfer(world: World, book: KestrovaRecords, deal: Deal): void {
  const amount = Math.ceil(missingMargin(book, deal) / 1000) * 1000
  if (!amount || deal.isTransferPending) return
  deal.isTransferPending = true
  // The payment arrives even if the farmer has cancelled the purchase.
  schedule(world, 8, () => {
    deal.isTransferPending = false
    deal.paidMargin = add(deal.paidMargin, amount)
    sendSms(world.phone, `贸易合同${deal.tradeNo}收到您预存的保证金${amount}元。`)
  })
}

/** The first request makes an adviser enter a spot price. Later requests return it. */
const spotPrice: Handler = (call) => {
  const deal = findDeal(getKestrovaRecords(call), call.body.tradeContractId)
  if (!deal) return notFound()
  if (deal.spotPrice && deal.spotPrice !== 'asked') return ok(deal.spotPrice)
  if (!deal.spotPrice) {
    deal.spotPrice = 'asked'
    schedule(call.world, 4, () => (deal.spotPrice = { id: newId(), price: getMarketPrice(deal) - 60 }))
  }
  return ok({})
}

const spotOf = ({ chain: { deal } }: ChainStep, spotId: unknown) =>
  deal.spotPrice && deal.spotPrice !== 'asked' && deal.spotPrice.id === spotId ? deal.spotPrice.price : undefined

// ---- quotes and orders ----

function expiryOptions({ subscribeVariety: variety, subscribeQuantity }: OptionQuery) {
  if (Number(subscribeQuantity) > 2000) return []
  return futuresCodesFor(getGrain({ variety })).map((underlyingCode, index) => {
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

/** The newest step with a locked price in a subscription's chain. */
const lockedPrice = (book: KestrovaRecords, subscribeNo: string): ChainStep | undefined => {
  const chain = book.chains.find(({ steps }) => steps.some((step) => step.subscribeNo === subscribeNo))
  const step = chain?.steps.filter((candidate) => candidate.lockNo && ['锁价', '续期'].includes(candidate.typeValue)).at(-1)
  return chain && step && { chain, step }
}

/** Turns the result of an operation into a response. A text is the reason why it failed. */
const toResponse = (chain: Chain | undefined, result: Step | string) =>
  typeof result === 'string' ? refuse(result) : ok(recordView(chain!, result))

const buyProtection: Handler = async (call) => {
  const book = getKestrovaRecords(call)
  const { inquiryNo, type, subscribeNo, agreedPrice } = call.body
  const quote = consumeQuote(book, inquiryNo)
  if (!quote || Number(agreedPrice) !== quote.agreedPrice) return refuse('报价已失效，请重新询价')
  // Simulates the time that the exchange needs.
  await new Promise((resolve) => setTimeout(resolve, 1500))
  const result = subscribe(call.world, book, quote, Number(type) as 1 | 2 | 3, subscribeNo ? lockedPrice(book, subscribeNo) : undefined)
  return toResponse(typeof result === 'string' ? undefined : findStep(book, result)?.chain, result)
}

const lockPrice: Handler = (call) => {
  const { lockType, subscribeNo, pointPrice, futuresPointPrice, spotId } = call.body
  const found = findStep(getKestrovaRecords(call), { subscribeNo })
  if (!found) return notFound()
  const spot = spotOf(found, spotId)
  if (spot !== undefined && Number(pointPrice) !== spot) return refuse('现货价格已更新，请重新获取')
  const futures = Number(Number(lockType) === 3 ? futuresPointPrice : pointPrice) || undefined
  return toResponse(found.chain, lockSubscription(call.world, found, Number(lockType) as 1 | 2 | 3, { futures, spot }))
}

const listLetters =
  (kind: LetterKind): Handler =>
  (call) => {
    const book = getKestrovaRecords(call)
    const { tradeContractNo: contractNumber } = call.body
    const unsignedLetters = listUnsignedLetters(book)
      .reverse()
      .filter((letter) => letter.kind === kind && (!contractNumber || letter.tradeContractNo === contractNumber))
    // The app opens the signing page of these two kinds directly. The other letters are read first.
    return ok(
      unsignedLetters.map((letter) => ({
        ...letter,
        signUrl: ['price', 'spread'].includes(kind) ? getSigningUrl(call.world, book, letter) : '',
      })),
    )
  }

const requireStep: Handler = (call) => (findStep(getKestrovaRecords(call), call.body) ? ok() : notFound())

const regionNames = ['province', 'city', 'area']

const tradingHours = [
  ['09:00', '10:15'],
  ['10:30', '11:30'],
  ['13:30', '15:00'],
  ['21:00', '23:00'],
]
const tradeDate = () => ({
  tradeDate: day(),
  ...Object.fromEntries(
    tradingHours.flatMap(([start, end], index) => [
      [`tradeStartTime${index + 1}`, start],
      [`tradeEndTime${index + 1}`, end],
    ]),
  ),
})

const admin = 'order-center/admin/kestrovaTradeContract'
const inquiries = 'order-center/api/kestrova'
const subscriptions = 'order-center/api/kestrovaSubscribe'
const locks = 'order-center/api/kestrovaPriceLock'

/** Estimates the result of an exercise or a settlement. Refuses grain that can't be sold. */
const estimateResponse = ({ world }: Call, entry: ChainStep | undefined, prices: Parameters<typeof estimateSettlement>[2]) => {
  if (!entry) return notFound()
  const objection = saleRefusal(world, entry.chain)
  return objection ? refuse(objection) : ok(estimateSettlement(entry.chain, entry.step, prices))
}

export default requireSignIn({
  [`GET ${admin}/kestrovaFirst`]: (call) => {
    const book = getKestrovaRecords(call)
    return ok({
      signedCount: listUnsignedLetters(book).length,
      marginMount: sum(listUnpaidMargins(book).map(({ step }) => step.marginCredit)),
      contractCount: book.deals.length,
      kestrovaTradeContractDTOList: book.deals.map((deal) => contractView(call.world, book, deal)),
    })
  },
  'GET order-center/api/order/AgriculturalOrderTradeDate/getTradeDateConfig': () => ok(tradeDate()),
  [`GET ${admin}/detail/:id`]: (call) => {
    const book = getKestrovaRecords(call)
    const deal = findDeal(book, call.params.id)
    return deal ? ok(contractView(call.world, book, deal)) : notFound()
  },
  'GET order-center/api/kestrovaTradeContract/detail/:number': (call) => {
    const book = getKestrovaRecords(call)
    const deal = findDeal(book, call.params.number)
    if (!deal) return notFound()
    scheduleTransfer(call.world, book, deal)
    return ok(accountOf(deal))
  },
  'POST order-center/api/kestrovaTradeContract/getListByCustomer': (call) => {
    const book = getKestrovaRecords(call)
    return ok(book.deals.map((deal) => contractView(call.world, book, deal)))
  },
  [`POST ${subscriptions}/firstSendMessage`]: (call) => {
    const company = companies.find(({ name }) => name === call.body.companyName)
    if (!company) return refuse('请选择合作公司')
    const book = getKestrovaRecords(call)
    schedule(call.world, 10, () => {
      book.deals.unshift(createDeal(currentIdentity(call), company.id, { tradeType: 1, variety: 1, amount: 200, signDate: day() }))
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
    const openMargins = listUnpaidMargins(getKestrovaRecords(call))
    // The page shows the account, so simulate the user's transfer.
    schedule(call.world, 90, () => openMargins.forEach(payMargin))
    return ok(
      openMargins.map(({ chain, step }) => ({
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
    const book = getKestrovaRecords(call)
    const deal = findDeal(book, tradeContractNo)
    const tonnesAfterPurchase = deal ? availableTonnes(call.world, book, deal) - Number(subscribeQuantity) : 0
    if (tonnesAfterPurchase < 0)
      return refuse(`申购数量超过合同内可申购数量，最多可申购${tonnesAfterPurchase + Number(subscribeQuantity)}吨`)
    return ok(
      tonnesAfterPurchase > 0 && tonnesAfterPurchase < 20
        ? `本次申购后合同内仅剩${tonnesAfterPurchase}吨可申购，不足下一次的最低申购数量，是否继续？`
        : '',
    )
  },
  [`POST ${inquiries}/inquiry`]: (call: Call<Enquiry>) => ok({ subscribeNo: createInquiry(getKestrovaRecords(call), call.body) }),
  [`POST ${inquiries}/getInquiryResult`]: (call) => {
    const quote = getQuote(getKestrovaRecords(call), call.body.subscribeNo, call.body.lockId)
    return quote ? ok(quote) : refuse('询价已失效，请重新询价')
  },
  [`POST ${inquiries}/invalidInquiry`]: (call) => {
    getKestrovaRecords(call).inquiries.delete(call.body.subscribeNo)
    return ok()
  },

  [`POST ${subscriptions}/querySubscribeList`]: (call) => {
    const book = getKestrovaRecords(call)
    const deal = findDeal(book, call.body.tradeContractNo)
    return ok(deal ? getChains(book, deal).map(subscriptionView) : [])
  },
  [`POST ${subscriptions}/querySubscribeInfo`]: requireStep,
  [`POST ${subscriptions}/querySubscribeDetailInfo`]: (call) => {
    const found = findStep(getKestrovaRecords(call), call.body)
    return found ? ok(detailView(found)) : notFound()
  },
  [`POST ${subscriptions}/createSubscribe`]: buyProtection,
  [`POST ${subscriptions}/checkSubscribe`]: (call) => {
    const chain = getKestrovaRecords(call).chains.find(({ firstNo }) => firstNo === call.body.subscribeNo)
    if (!chain) return notFound()
    return chain.deal.status === CONTRACT_ENDED ? refuse('贸易合同已失效，无法继续申购') : ok()
  },
  // Trading is always open, so that it can be tested at any time.
  [`POST ${locks}/getDateCheck`]: requireStep,
  [`POST ${locks}/createPriceLock`]: lockPrice,
  [`POST ${inquiries}/getSpotPrice`]: spotPrice,
  [`POST ${subscriptions}/querySubscribePowerInfo`]: (call) => {
    const found = findStep(getKestrovaRecords(call), call.body)
    const { pointPrice, futuresPointPrice } = call.body
    return estimateResponse(call, found, { spot: Number(pointPrice), futures: Number(futuresPointPrice) })
  },
  [`POST ${subscriptions}/querySubscribeExerciseInfo`]: (call) =>
    estimateResponse(call, lockedPrice(getKestrovaRecords(call), call.body.subscribeNo), { spot: Number(call.body.pointPrice) }),
  [`POST ${locks}/createSettle`]: (call) => {
    const found = findStep(getKestrovaRecords(call), { lockNo: call.body.lockNo })
    return found ? toResponse(found.chain, settleLock(call.world, found, Number(call.body.pointPrice))) : notFound()
  },
  [`POST ${locks}/createKestrovaSettlementTaskMy`]: (call) => {
    const found = findStep(getKestrovaRecords(call), { lockNo: call.body.lockNo })
    if (!found) return notFound()
    const result = settleLock(call.world, found, getMarketPrice(found.chain.deal) - 60)
    return typeof result === 'string' ? refuse(result) : ok(null, '结算申请已提交')
  },

  [`POST ${inquiries}/priceConfirmationLetterList`]: listLetters('price'),
  [`POST ${inquiries}/quantityConfirmationLetterList`]: listLetters('quantity'),
  [`POST ${inquiries}/differenceConfirmationLetterList`]: listLetters('spread'),
  [`POST ${inquiries}/settlementConfirmationLetterList`]: listLetters('settlement'),
  [`POST ${inquiries}/customerSign/:id`]: (call) => {
    const book = getKestrovaRecords(call)
    const letter = findLetter(book, call.params.id)
    if (!letter) return notFound()
    return letter.isSigned ? refuse('该确认函已签署，请勿重复签署') : ok(getSigningUrl(call.world, book, letter))
  },
} satisfies RouteTable)

function accountOf({ counterpartiesName, platformId }: Deal) {
  const { accountNumber: salePersonBanknumber = '', bankDetailInfo: salePersonOpenbank = '' } = getBankAccount(platformId) ?? {}
  return { counterpartiesName, salePersonBanknumber, salePersonOpenbank }
}
