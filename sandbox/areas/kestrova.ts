// The endpoints of Kestrova, the price protection for stored grain. Its data is in warehouse/kestrova.
import type { Enquiry, EndDateQuery, SubscribeDetail, Subscription, TradeContract } from '@/api/kestrova'
import { add } from '@/utils/decimal'
import { getCurrentIdentity } from '../account'
import { getDateFromToday, schedule, getTimestamp, createId, ok, refuse, sendSms, requireSignIn } from '../core'
import type { RouteTable, ApiRequest, Handler, User } from '../core'
import { companies } from '../data/depots'
import { listPlaces } from '../regions'
import { listFuturesCodesFor } from '../trade/market'
import { getBankAccount } from '../warehouse/bank/statements'
import { getKestrovaRecords } from '../warehouse/kestrova'
import {
  CONTRACT_ENDED,
  getProtections,
  findTradeContract,
  calculateEarnedSpread,
  getGrain,
  isSubscription,
  findLastPriceLock,
  findLetter,
  listUnsignedLetters,
  listUnpaidMargins,
  getMarketPrice,
  payMargin,
  findOperation,
  sumValues,
  calculateSettledTonnes,
  calculateProtectedTonnes,
} from '../warehouse/kestrova/records'
import type {
  KestrovaRecords,
  Protection,
  StoredTradeContract,
  ProtectionOperation,
  LetterKind,
  Operation,
} from '../warehouse/kestrova/records'
import { createTradeContract } from '../warehouse/kestrova/tradeContracts'
import { getSaleRefusal, calculateAvailableTonnes } from '../warehouse/kestrova/grain'
import { getSigningUrl } from '../warehouse/kestrova/letters'
import { createQuoteRequest, estimateSettlement, calculateMissingMargin, getQuote, consumeQuote } from '../warehouse/kestrova/prices'
import { lockSubscription, settleLock, subscribe } from '../warehouse/kestrova/operations'

const refuseUnknownRecord = () => refuse('没有找到该记录，请返回刷新')

// ---- response formats ----

const findHighest = (values: (number | undefined)[]) => Math.max(0, ...values.map(Number).filter(Boolean)) || null

/**
 * Copies the fields to return by name, so that internal state such as spotPrice and
 * isTransferPending stays out of the response. The totals in kestrovaCommonDTO are calculated anew
 * on each call and aren't stored.
 */
function toTradeContract(user: User, records: KestrovaRecords, tradeContract: StoredTradeContract): TradeContract {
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
  } = tradeContract
  const protections = getProtections(records, tradeContract)
  // Only subscriptions with the status 已申购 or 已生效 count for the due date and the highest prices.
  // The tonnes below use the protections as a whole.
  const activeOperations = protections.flatMap((protection) =>
    protection.operations.filter((operation) => isSubscription(operation) && ['已申购', '已生效'].includes(operation.statusValue)),
  )
  // findHighest skips missing and zero prices: 2300, undefined and 2350 give 2350. With nothing
  // left it returns null, not 0.
  const findHighestAgreedPrice = (mode: number) =>
    findHighest(activeOperations.filter((operation) => operation.mode === mode).map(({ agreedPrice }) => agreedPrice))
  // contractCount is the number of subscriptions that remain for this trade contract. In the
  // kestrovaFirst response, the field of the same name counts the trade contracts.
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
      contractCount: tradeContract.remainingSubscriptions,
      remanderAmount: calculateAvailableTonnes(user, records, tradeContract),
      subscribeQuantity: calculateProtectedTonnes(protections),
      settleAmount: calculateSettledTonnes(protections),
      avaiableAmount: tradeContract.paidMargin,
      minDueDate: activeOperations.map(({ dueDate = '' }) => dueDate).sort()[0] ?? null,
      futuresMaxAgreePrice: findHighestAgreedPrice(1),
      spotMaxAgreePrice: findHighestAgreedPrice(2),
    },
  }
}

/**
 * Takes the letters out of the operation and returns just the ids of the unsigned ones. The index
 * is the position in stored order, so it stays the same when a caller lists the operations in
 * reverse. Pass the stored operation object itself: indexOf compares identity and gives -1 for a
 * copy.
 */
function toOperationRecord({ tradeContract, operations }: Protection, operation: Operation): SubscribeDetail {
  const { letters, ...operationFields } = operation
  return {
    ...operationFields,
    index: operations.indexOf(operation),
    tradeContractId: tradeContract.id,
    kestrovaConfirmationLetterDOList: letters.filter(({ isSigned }) => !isSigned).map(({ id }) => ({ id })),
  }
}

/** The response fields for each kind of confirmation letter: a flag (0 if the letter exists, otherwise 1), its number and its file id. */
const letterFields = {
  price: ['needSign', 'priceNo', 'priceFileId'],
  quantity: ['needSignSl', 'quantityNo', 'quantityFileId'],
  spread: ['needSignJc', 'spreadsNo', 'spreadsFileId'],
  settlement: ['needSignJs', 'settleAckNo', 'settleAckFileId'],
} as const

function toOperationDetail({ protection, operation }: ProtectionOperation): SubscribeDetail {
  // Builds name and value pairs for Object.fromEntries. If only a price letter exists, the result
  // has needSign 0 with its number and file id, and needSignSl, needSignJc and needSignJs are 1. A
  // signed letter also gives 0, because only its existence is tested.
  const letters = Object.entries(letterFields).flatMap(([kind, [flag, number, file]]) => {
    const letter = operation.letters.find((candidate) => candidate.kind === kind)
    return letter
      ? [
          [flag, 0],
          [number, letter.number],
          [file, letter.fileId],
        ]
      : [[flag, 1]]
  })
  // The detail list starts at the requested operation and runs to the newest: for the second of
  // three, it holds the second and the third. lockId comes from the last price lock of the whole
  // protection, which may belong to another operation than this one.
  return {
    ...toOperationRecord(protection, operation),
    ...Object.fromEntries(letters),
    lockId: findLastPriceLock(protection)?.id,
    tradeContractNo: protection.tradeContract.tradeNo,
    tradeContractType: protection.tradeContract.tradeType,
    kestrovaTradeContractDTO: { startPrice: protection.tradeContract.startPrice },
    kestrovaSubscribeDetailList: protection.operations
      .slice(protection.operations.indexOf(operation))
      .map((laterOperation) => toOperationRecord(protection, laterOperation)),
  }
}

/**
 * An earned spread of 0 is returned as null. The operations are copied before the reversal because
 * reverse changes its array, and the stored order, oldest first, is what findLockedOperation and
 * the index in toOperationRecord depend on.
 */
const toSubscription = (protection: Protection): Subscription => ({
  mode: protection.mode,
  subscribeQuantity: protection.quantity,
  sumSpreas: calculateEarnedSpread(protection) || null,
  isCommunication: protection.tradeContract.isCommunication,
  lockId: findLastPriceLock(protection)?.id,
  // The newest operation comes first, because it is the only one that the user can renew, lock or settle.
  kestrovaSubscribeInfoList: [...protection.operations].reverse().map((operation) => toOperationRecord(protection, operation)),
})

// ---- simulated steps of employees and banks ----

/** Simulates the user's bank transfer of the missing margin. Call it when the user opens the page that shows the bank account. */
function scheduleTransfer(user: User, records: KestrovaRecords, tradeContract: StoredTradeContract): void {
  // Rounds up to full thousands: a missing margin of 12300 leads to a transfer of 13000. If
  // nothing is missing, the amount is 0 and no transfer starts.
  const amount = Math.ceil(calculateMissingMargin(records, tradeContract) / 1000) * 1000
  if (!amount || tradeContract.isTransferPending) return
  // Set before the delay begins, so that opening the page again in the meantime doesn't start a
  // second transfer for the same shortage.
  tradeContract.isTransferPending = true
  // The payment arrives even if the user has cancelled the purchase of the price protection.
  schedule(user, 8, () => {
    // Clearing the flag lets a later shortage trigger a new transfer. The amount is the one
    // calculated when the page was opened, even if the missing margin has changed since.
    tradeContract.isTransferPending = false
    tradeContract.paidMargin = add(tradeContract.paidMargin, amount)
    sendSms(user.phone, `贸易合同${tradeContract.tradeNo}收到您预存的保证金${amount}元。`)
  })
}

/** Returns the spot price that an adviser has entered. The first request asks the adviser for it, so it returns no price yet. */
const requestSpotPrice: Handler = (request) => {
  // spotPrice on the trade contract moves through three states: unset, 'asked' and an object with
  // id and price. The client has to ask again until the object is there.
  const tradeContract = findTradeContract(getKestrovaRecords(request), request.body.tradeContractId)
  if (!tradeContract) return refuseUnknownRecord()
  if (tradeContract.spotPrice && tradeContract.spotPrice !== 'asked') return ok(tradeContract.spotPrice)
  // Only the first request schedules the answer. While the state is 'asked', further requests fall
  // through to the empty reply.
  if (!tradeContract.spotPrice) {
    tradeContract.spotPrice = 'asked'
    // The market price is read when the answer arrives, not when it was requested. A market price
    // of 2400 gives a spot price of 2340. The new id lets findSpotPrice tell whether a later lock
    // refers to this price.
    schedule(request.user, 4, () => (tradeContract.spotPrice = { id: createId(), price: getMarketPrice(tradeContract) - 60 }))
  }
  return ok({})
}

/**
 * Returns the price only if spotId belongs to the current spot price. An unset price, 'asked' or
 * another id gives undefined, which lockPrice treats as a lock without a spot price.
 */
const findSpotPrice = ({ protection: { tradeContract } }: ProtectionOperation, spotId: unknown) =>
  tradeContract.spotPrice && tradeContract.spotPrice !== 'asked' && tradeContract.spotPrice.id === spotId
    ? tradeContract.spotPrice.price
    : undefined

// ---- quotes and orders ----

function listEndDateOptions({ subscribeVariety: variety, subscribeQuantity }: EndDateQuery) {
  // Exactly 2000 tonnes still get end dates; anything above gets an empty list.
  if (Number(subscribeQuantity) > 2000) return []
  return listFuturesCodesFor(getGrain({ variety })).map((underlyingCode, index) => {
    // The term follows from the position in the list, not from the futures code: the first code
    // gets 30 days, the second 60, the third 90. The same number also goes into configCode.
    const remainingDay = 30 * (index + 1)
    return {
      configCode: `${underlyingCode}-${remainingDay}`,
      underlyingCode,
      endDate: `${getDateFromToday(remainingDay)} 15:00:00`,
      remainingDay,
      volumeVersion: '1',
      optionPricingType: 'VANILLA_EURO_PUT',
      bsDirection: 'BUY',
      exchangeCode: 'F',
    }
  })
}

/** Finds the newest operation with a locked price in the price protection that contains this subscription. */
const findLockedOperation = (records: KestrovaRecords, subscribeNo: string): ProtectionOperation | undefined => {
  // The subscribeNo may belong to any operation of the protection. It only leads to the
  // protection, and the operation returned can be a different one.
  const protection = records.protections.find(({ operations }) => operations.some((operation) => operation.subscribeNo === subscribeNo))
  // Operations are stored oldest first, so the last match is the newest. It needs both a lockNo
  // and one of the types 锁价 (price lock) or 续期 (renewal).
  const operation = protection?.operations.filter((candidate) => candidate.lockNo && ['锁价', '续期'].includes(candidate.typeValue)).at(-1)
  // Gives undefined if the protection or the locked operation is missing, so callers have a single
  // case to check.
  return protection && operation && { protection, operation }
}

/** Creates the response to a purchase, price lock or settlement. A string as `result` is the reason for a refusal. */
const toResponse = (protection: Protection | undefined, result: Operation | string) =>
  typeof result === 'string' ? refuse(result) : ok(toOperationRecord(protection!, result))

/**
 * Takes the quote, waits, then subscribes. The type and the optional subscribeNo come from the
 * request, while the terms of the purchase come from the stored quote.
 */
const buyProtection: Handler = async (request) => {
  const records = getKestrovaRecords(request)
  const { inquiryNo, type, subscribeNo, agreedPrice } = request.body
  const quote = consumeQuote(records, inquiryNo)
  // The price that the user saw must equal the one in the quote. It is converted first, because a
  // strict comparison of the text '2300' with the number 2300 would fail.
  if (!quote || Number(agreedPrice) !== quote.agreedPrice) return refuse('报价已失效，请重新询价')
  // Simulates the time that the exchange needs.
  await new Promise((resolve) => setTimeout(resolve, 1500))
  // With a subscribeNo, the purchase builds on the newest locked operation of that protection.
  // Without one, or if nothing is locked, the last argument is undefined.
  const result = subscribe(
    request.user,
    records,
    quote,
    Number(type) as 1 | 2 | 3,
    subscribeNo ? findLockedOperation(records, subscribeNo) : undefined,
  )
  // subscribe returns either the new operation or a text with the reason for the refusal. Only the
  // operation has a protection to look up, and toResponse reads the protection only in that case.
  return toResponse(typeof result === 'string' ? undefined : findOperation(records, result)?.protection, result)
}

/**
 * Locks the price of an existing subscription. The meaning of pointPrice depends on the request:
 * it is checked against the adviser's spot price when spotId matches, and it also serves as the
 * futures price unless lockType is 3.
 */
const lockPrice: Handler = (request) => {
  const { lockType, subscribeNo, pointPrice, futuresPointPrice, spotId } = request.body
  const protectionOperation = findOperation(getKestrovaRecords(request), { subscribeNo })
  if (!protectionOperation) return refuseUnknownRecord()
  const spotPrice = findSpotPrice(protectionOperation, spotId)
  // Compares only when spotId belongs to the current spot price. Number is needed because the
  // price may arrive as text.
  if (spotPrice !== undefined && Number(pointPrice) !== spotPrice) return refuse('现货价格已更新，请重新获取')
  // Lock type 3 sends both prices: with pointPrice 2340 and futuresPointPrice 2400, the futures
  // price is 2400 and 2340 remains the spot price. An empty, zero or unreadable value becomes
  // undefined, so that neither 0 nor NaN is passed on as a price.
  const futuresPrice = Number(Number(lockType) === 3 ? futuresPointPrice : pointPrice) || undefined
  return toResponse(
    protectionOperation.protection,
    lockSubscription(request.user, protectionOperation, Number(lockType) as 1 | 2 | 3, { futuresPrice, spotPrice }),
  )
}

/**
 * Creates one handler per kind of letter, so that the four list routes differ only in their kind.
 */
const createLetterListHandler =
  (kind: LetterKind): Handler =>
  (request) => {
    const records = getKestrovaRecords(request)
    const { tradeContractNo: contractNumber } = request.body
    // Reverses the order of the unsigned letters, then keeps those of this kind. The contract
    // number is optional; without it, the letters of all trade contracts are returned. Letters
    // that get no signUrl here receive it later from the customerSign route.
    const unsignedLetters = listUnsignedLetters(records)
      .reverse()
      .filter((letter) => letter.kind === kind && (!contractNumber || letter.tradeContractNo === contractNumber))
    // For price and spread letters, the app opens the signing page at once. For the others, it first shows the letter.
    return ok(
      unsignedLetters.map((letter) => ({
        ...letter,
        signUrl: ['price', 'spread'].includes(kind) ? getSigningUrl(request.user, records, letter) : '',
      })),
    )
  }

/**
 * Answers with success but without data. The whole request body serves as the search criteria, so
 * the same handler fits two routes.
 */
const checkOperationExists: Handler = (request) => (findOperation(getKestrovaRecords(request), request.body) ? ok() : refuseUnknownRecord())

/**
 * The order matters: level 1 is the province, 2 the city and 3 the area, read with level - 1.
 */
const regionLevels = ['province', 'city', 'area']

const tradingHours = [
  ['09:00', '10:15'],
  ['10:30', '11:30'],
  ['13:30', '15:00'],
  ['21:00', '23:00'],
]
/**
 * Numbers the sessions by their position, starting at 1: the evening session is fourth and becomes
 * tradeStartTime4 and tradeEndTime4. Reordering the table above would therefore change the field
 * names.
 */
const getTradingHours = () => ({
  tradeDate: getDateFromToday(),
  ...Object.fromEntries(
    tradingHours.flatMap(([start, end], index) => [
      [`tradeStartTime${index + 1}`, start],
      [`tradeEndTime${index + 1}`, end],
    ]),
  ),
})

/**
 * These prefixes are inserted into the route keys below, so changing one moves each route that
 * uses it. Some routes spell out order-center/api/kestrovaTradeContract instead and don't follow
 * adminPath.
 */
const adminPath = 'order-center/admin/kestrovaTradeContract'
const inquiryPath = 'order-center/api/kestrova'
const subscriptionPath = 'order-center/api/kestrovaSubscribe'
const lockPath = 'order-center/api/kestrovaPriceLock'

/** Estimates what the user earns by exercising or settling a price protection. Refuses if the protected grain can't be sold. */
const createEstimateResponse = (
  { user }: ApiRequest,
  protectionOperation: ProtectionOperation | undefined,
  prices: Parameters<typeof estimateSettlement>[2],
) => {
  // The operation must be known before its protection can be tested for a sale, and the estimate
  // is made only when there is no reason to refuse.
  if (!protectionOperation) return refuseUnknownRecord()
  const refusalReason = getSaleRefusal(user, protectionOperation.protection)
  return refusalReason
    ? refuse(refusalReason)
    : ok(estimateSettlement(protectionOperation.protection, protectionOperation.operation, prices))
}

/**
 * The handlers share the records from getKestrovaRecords and change them in place. Scheduled
 * steps, such as a margin payment or a new trade contract, alter the same objects after the
 * response has gone out, so a client sees their effect only with its next request.
 */
export default requireSignIn({
  [`GET ${adminPath}/kestrovaFirst`]: (request) => {
    const records = getKestrovaRecords(request)
    // signedCount is the number of letters that still wait for a signature, and marginMount is the
    // sum of the margins not yet paid.
    return ok({
      signedCount: listUnsignedLetters(records).length,
      marginMount: sumValues(listUnpaidMargins(records).map(({ operation }) => operation.marginCredit)),
      contractCount: records.tradeContracts.length,
      kestrovaTradeContractDTOList: records.tradeContracts.map((tradeContract) => toTradeContract(request.user, records, tradeContract)),
    })
  },
  'GET order-center/api/order/AgriculturalOrderTradeDate/getTradeDateConfig': () => ok(getTradingHours()),
  [`GET ${adminPath}/detail/:id`]: (request) => {
    const records = getKestrovaRecords(request)
    const tradeContract = findTradeContract(records, request.params.id)
    return tradeContract ? ok(toTradeContract(request.user, records, tradeContract)) : refuseUnknownRecord()
  },
  'GET order-center/api/kestrovaTradeContract/detail/:number': (request) => {
    const records = getKestrovaRecords(request)
    const tradeContract = findTradeContract(records, request.params.number)
    if (!tradeContract) return refuseUnknownRecord()
    // This read request has a side effect: showing the payment account also starts the simulated
    // transfer. An unknown trade contract is refused before that.
    scheduleTransfer(request.user, records, tradeContract)
    return ok(toPaymentAccount(tradeContract))
  },
  'POST order-center/api/kestrovaTradeContract/getListByCustomer': (request) => {
    const records = getKestrovaRecords(request)
    return ok(records.tradeContracts.map((tradeContract) => toTradeContract(request.user, records, tradeContract)))
  },
  [`POST ${subscriptionPath}/firstSendMessage`]: (request) => {
    // The name must be that of a known company, because the trade contract is created with the
    // company's id.
    const company = companies.find(({ name }) => name === request.body.companyName)
    if (!company) return refuse('请选择合作公司')
    const records = getKestrovaRecords(request)
    // The response goes out at once, and the trade contract of 200 tonnes appears only after the
    // delay. unshift puts it at the front of the list. The identity and the sign date are read
    // when the step runs, not when the request arrives.
    schedule(request.user, 10, () => {
      records.tradeContracts.unshift(
        createTradeContract(getCurrentIdentity(request), company.id, {
          tradeType: 1,
          variety: 1,
          amount: 200,
          signDate: getDateFromToday(),
        }),
      )
      sendSms(request.user.phone, `${company.name}业务顾问已为您录入贸易合同，可以申购Kestrova。`)
    })
    return ok()
  },
  [`GET ${inquiryPath}/getSubscribeAddress`]: ({ query: { level, regionId } }) => {
    const levelName = regionLevels[Number(level) - 1]
    // A regionId that is missing, 0 or not a number is passed on as an empty string. The field
    // names depend on the level: for level 2, each place has code, cityId and cityName.
    return ok(
      listPlaces(Number(regionId) ? regionId : '').map((place) => ({
        code: place.code,
        [`${levelName}Id`]: place.code,
        [`${levelName}Name`]: place.name,
      })),
    )
  },
  [`POST ${subscriptionPath}/selectCreditPage`]: (request) => {
    // The scheduled step pays exactly the margins in this list. One that falls due after the page
    // was opened is not included and needs another visit.
    const unpaidMargins = listUnpaidMargins(getKestrovaRecords(request))
    // The page shows the bank account for margins, so simulate the user's transfer.
    schedule(request.user, 90, () => unpaidMargins.forEach(payMargin))
    return ok(
      unpaidMargins.map(({ protection, operation }) => ({
        ...toPaymentAccount(protection.tradeContract),
        id: operation.id,
        subscribeTime: operation.subscribeTime,
        systemTime: getTimestamp(),
        marginCredit: operation.marginCredit,
      })),
    )
  },

  [`POST ${inquiryPath}/getContract`]: ({ body }) => ok(listEndDateOptions(body)),
  [`POST ${inquiryPath}/inquiryPromptInformation`]: (request: ApiRequest<Enquiry>) => {
    const { tradeContractNo, subscribeQuantity } = request.body
    const records = getKestrovaRecords(request)
    const tradeContract = findTradeContract(records, tradeContractNo)
    // An unknown trade contract counts as 0 tonnes left, which leads to neither the refusal nor
    // the warning below.
    const tonnesAfterPurchase = tradeContract
      ? calculateAvailableTonnes(request.user, records, tradeContract) - Number(subscribeQuantity)
      : 0
    // Adding the requested tonnes back gives the available amount for the message: with 100
    // available and 120 requested, the difference is -20 and the text names 100.
    if (tonnesAfterPurchase < 0)
      return refuse(`申购数量超过合同内可申购数量，最多可申购${tonnesAfterPurchase + Number(subscribeQuantity)}吨`)
    // Warns when the rest is too small for another purchase. With 100 tonnes available, buying 90
    // leaves 10 and brings the question; buying 80 leaves 20 and doesn't, and neither does buying
    // all 100. An empty text means that there is nothing to confirm.
    return ok(
      tonnesAfterPurchase > 0 && tonnesAfterPurchase < 20
        ? `本次申购后合同内仅剩${tonnesAfterPurchase}吨可申购，不足下一次的最低申购数量，是否继续？`
        : '',
    )
  },
  [`POST ${inquiryPath}/inquiry`]: (request: ApiRequest<Enquiry>) =>
    ok({ subscribeNo: createQuoteRequest(getKestrovaRecords(request), request.body) }),
  // Second step of a quote: the inquiry route returns a subscribeNo, and the client uses it here
  // to fetch the price. invalidInquiry drops the request under the same number.
  [`POST ${inquiryPath}/getInquiryResult`]: (request) => {
    const quote = getQuote(getKestrovaRecords(request), request.body.subscribeNo, request.body.lockId)
    return quote ? ok(quote) : refuse('询价已失效，请重新询价')
  },
  [`POST ${inquiryPath}/invalidInquiry`]: (request) => {
    getKestrovaRecords(request).quoteRequests.delete(request.body.subscribeNo)
    return ok()
  },

  [`POST ${subscriptionPath}/querySubscribeList`]: (request) => {
    const records = getKestrovaRecords(request)
    const tradeContract = findTradeContract(records, request.body.tradeContractNo)
    // An unknown trade contract gives an empty list here, not a refusal as in the detail routes.
    return ok(tradeContract ? getProtections(records, tradeContract).map(toSubscription) : [])
  },
  [`POST ${subscriptionPath}/querySubscribeInfo`]: checkOperationExists,
  [`POST ${subscriptionPath}/querySubscribeDetailInfo`]: (request) => {
    const protectionOperation = findOperation(getKestrovaRecords(request), request.body)
    return protectionOperation ? ok(toOperationDetail(protectionOperation)) : refuseUnknownRecord()
  },
  [`POST ${subscriptionPath}/createSubscribe`]: buyProtection,
  [`POST ${subscriptionPath}/checkSubscribe`]: (request) => {
    // Searches by the first number of the protection, so the number of a later operation isn't
    // found here.
    const protection = getKestrovaRecords(request).protections.find(({ firstNo }) => firstNo === request.body.subscribeNo)
    if (!protection) return refuseUnknownRecord()
    return protection.tradeContract.status === CONTRACT_ENDED ? refuse('贸易合同已失效，无法继续申购') : ok()
  },
  // In the sandbox the futures exchange is always open, so that price locks can be tested at any time.
  [`POST ${lockPath}/getDateCheck`]: checkOperationExists,
  [`POST ${lockPath}/createPriceLock`]: lockPrice,
  [`POST ${inquiryPath}/getSpotPrice`]: requestSpotPrice,
  // Estimates for the very operation that the request names, with both a spot and a futures price.
  // The exercise route below takes the newest locked operation of the protection instead and
  // passes only a spot price.
  [`POST ${subscriptionPath}/querySubscribePowerInfo`]: (request) => {
    const protectionOperation = findOperation(getKestrovaRecords(request), request.body)
    const { pointPrice, futuresPointPrice } = request.body
    return createEstimateResponse(request, protectionOperation, { spotPrice: Number(pointPrice), futuresPrice: Number(futuresPointPrice) })
  },
  [`POST ${subscriptionPath}/querySubscribeExerciseInfo`]: (request) =>
    createEstimateResponse(request, findLockedOperation(getKestrovaRecords(request), request.body.subscribeNo), {
      spotPrice: Number(request.body.pointPrice),
    }),
  // Settles at the price that the user sends. The operation is found by its lockNo, so it must
  // have a locked price.
  [`POST ${lockPath}/createSettle`]: (request) => {
    const protectionOperation = findOperation(getKestrovaRecords(request), { lockNo: request.body.lockNo })
    return protectionOperation
      ? toResponse(protectionOperation.protection, settleLock(request.user, protectionOperation, Number(request.body.pointPrice)))
      : refuseUnknownRecord()
  },
  [`POST ${lockPath}/createKestrovaSettlementTaskMy`]: (request) => {
    const protectionOperation = findOperation(getKestrovaRecords(request), { lockNo: request.body.lockNo })
    if (!protectionOperation) return refuseUnknownRecord()
    // The user sends no price here, so the settlement uses the market price minus 60, the same
    // discount as for the adviser's spot price. The reply carries only a message and not the
    // operation.
    const result = settleLock(request.user, protectionOperation, getMarketPrice(protectionOperation.protection.tradeContract) - 60)
    return typeof result === 'string' ? refuse(result) : ok(null, '结算申请已提交')
  },

  [`POST ${inquiryPath}/priceConfirmationLetterList`]: createLetterListHandler('price'),
  [`POST ${inquiryPath}/quantityConfirmationLetterList`]: createLetterListHandler('quantity'),
  [`POST ${inquiryPath}/differenceConfirmationLetterList`]: createLetterListHandler('spread'),
  [`POST ${inquiryPath}/settlementConfirmationLetterList`]: createLetterListHandler('settlement'),
  [`POST ${inquiryPath}/customerSign/:id`]: (request) => {
    const records = getKestrovaRecords(request)
    const letter = findLetter(records, request.params.id)
    if (!letter) return refuseUnknownRecord()
    // A signed letter is refused, so the signing page opens only for letters that still need a
    // signature.
    return letter.isSigned ? refuse('该确认函已签署，请勿重复签署') : ok(getSigningUrl(request.user, records, letter))
  },
} satisfies RouteTable)

function toPaymentAccount({ counterpartiesName, platformId }: StoredTradeContract) {
  // If the company has no bank account on record, both fields are empty strings, so the response
  // keeps its shape. As a function declaration, toPaymentAccount can stand below the routes that
  // use it.
  const { accountNumber: salePersonBanknumber = '', bankDetailInfo: salePersonOpenbank = '' } = getBankAccount(platformId) ?? {}
  return { counterpartiesName, salePersonBanknumber, salePersonOpenbank }
}
