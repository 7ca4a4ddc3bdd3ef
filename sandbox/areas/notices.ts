// Messages to the user by category, and chats with customer service.
import { sub } from '@/utils/decimal'
import { formatYuan } from '@/utils/format'
import { getAccount, isExistingCustomer } from '../account'
import { getDateFromToday, emptyList, getTimestamp, createId, emptyResponse, ok, createDataAtSignIn, refuse, requireSignIn } from '../core'
import { sortDepotsByDistance } from '../data/depots'
import { getClosingPrice, getDryPrice, toYuanPerJin } from '../data/prices'
import type { RouteTable, ApiRequest } from '../core'
import type { SalesData, DeliveredLoad } from '../trade/records'
import { isPriced, isSettlementAgreed, isEnterpriseNumber } from '../trade/find'
import { calculateAmounts } from '../trade/amounts'
import { awaitsAddOnPrice } from '../trade/progress'
import { getSalesData, salesDataCreatedListeners } from '../trade/salesData'
import { findPayeeCard } from '../bankCards'
import { isProofRefused } from './extraData'
import type { Notice, NoticeCategory } from '@/api/notice'

interface Message extends Notice {
  isRead: boolean
}

interface Sender {
  id: string
  nickname: string
  picture: string
  messages: Message[]
}

const createMessage = (gmtCreate: string, text: string, isRead = false): Message => ({ id: createId(), gmtCreate, message: text, isRead })

/** Daily messages about the corn price at the nearest depot. The two newest messages are unread. */
function createPriceMessages(): Message[] {
  const [depot] = sortDepotsByDistance()
  const days = Array.from({ length: 25 }, (_, index) => index + 1)
  return days.map((daysAgo) => {
    const price = toYuanPerJin(getDryPrice(depot, '玉米', daysAgo))
    const previousPrice = toYuanPerJin(getClosingPrice(depot, '玉米', daysAgo + 1))
    // The change in fen (0.01 yuan)
    const change = Number(((price - previousPrice) * 100).toFixed(2))
    const changeText = change === 0 ? '与前一天持平' : `比前一天${change > 0 ? '涨' : '降'}${Math.abs(change)}分钱`
    return createMessage(
      `${getDateFromToday(-daysAgo)} 08:00:00`,
      `${depot.name}玉米挂牌价每斤${price.toFixed(4)}元（14%水分），${changeText}。`,
      daysAgo > 2,
    )
  })
}

const SETTLEMENT_SENDER = '1'
const PRICE_SENDER = '2'
const SYSTEM_SENDER = '4'

/** An event that the seller gets a message about: a load can't be settled before its Plumyr is priced, can be settled, or was paid. */
interface LoadEvent {
  load: DeliveredLoad
  kind: 'awaitsAddOnPrice' | 'canBeSettled' | 'isPaid'
}

const listLoadEvents = (salesData: SalesData): LoadEvent[] =>
  salesData.loads
    .filter(isPriced)
    .flatMap((load): LoadEvent[] => [
      { load, kind: awaitsAddOnPrice(salesData, load) ? 'awaitsAddOnPrice' : 'canBeSettled' },
      ...(load.state === 'settled' ? [{ load, kind: 'isPaid' as const }] : []),
    ])

const getEventTime = ({ load, kind }: LoadEvent) =>
  ({ awaitsAddOnPrice: getTimestamp(), canBeSettled: load.pricedAt ?? load.deliveredAt, isPaid: load.settledAt! })[kind]
const getEventKey = ({ load, kind }: LoadEvent) => `${load.code} ${kind}`

/** For each seller, the keys of the load events that need no message any more. */
const reportedEventKeys = new WeakMap<SalesData, Set<string>>()

/** Among the sample loads, only the newest load to confirm and the newest paid load get a message. */
salesDataCreatedListeners.push((salesData) => {
  const events = listLoadEvents(salesData).sort((first, second) => second.load.deliveredAt.localeCompare(first.load.deliveredAt))
  const eventsToReport = [
    events.find(({ load }) => load.state === 'ready' && load.method === 1),
    events.find(({ kind }) => kind === 'isPaid'),
  ]
  reportedEventKeys.set(salesData, new Set(events.filter((event) => !eventsToReport.includes(event)).map(getEventKey)))
})

/** Says where the money for a load went: to the seller's bank card, to the lender, or partly to both. */
function describePayment(request: ApiRequest, load: DeliveredLoad): string {
  const { loanRepayment = 0 } = load
  const remainder = sub(calculateAmounts(getSalesData(request), load).amountDue, loanRepayment)
  const card = `尾号${findPayeeCard(request, load.confirmedAt)?.cardNo.slice(-4)}的银行卡`
  if (!loanRepayment) return `粮款已打到${card}`
  const repayment = `粮款中的${formatYuan(loanRepayment)}已用于归还借款`
  return remainder ? `${repayment}，剩余的${formatYuan(remainder)}已打到${card}` : `粮款${formatYuan(loanRepayment)}已全部用于归还借款`
}

function createLoadMessage(request: ApiRequest, event: LoadEvent): Message {
  const { load, kind } = event
  const salesData = getSalesData(request)
  // Name the tab, because 售粮详情 opens on its first one. Enterprises don't have this page in their menu, only the settlement list.
  const settlementList = isEnterpriseNumber(salesData.idNumber) ? '或首页的结算列表' : ''
  const getPageNames = (tab: string) => `售粮详情的“${tab}”${settlementList}`
  const loadName = `您在${load.depot}的一车${load.grain}（${load.plate}）`
  if (kind === 'isPaid') {
    const text = `${loadName}，${describePayment(request, load)}，详细金额见${getPageNames('已完成')}。`
    return createMessage(getEventTime(event), text, getEventTime(event) < getDateFromToday())
  }
  const payment = load.paysLoan ? '粮款先归还借款，剩余的付给您' : '公司付款给您'
  return {
    ...createMessage(getEventTime(event), ''),
    id: load.code,
    // The seller may read the message only after agreeing to the settlement, so the text names the seller's next step.
    get message() {
      if (load.state === 'toSign') return `${loadName}已经算好金额，您已同意结算。请到首页的“待签署合同”里签署结算单，签好后${payment}。`
      if (isSettlementAgreed(load)) return `${loadName}已经算好金额，您已同意结算。`
      if (awaitsAddOnPrice(salesData, load)) return `${loadName}要等Plumyr点价成交后才能结算，请到首页的“夏季订单”里给Plumyr点价。`
      return `${loadName}已经算好金额，请到${getPageNames('待结算')}里核对，您同意结算后，${payment}。`
    },
  }
}

/** Creates messages about the loads that were priced or paid since the last request. */
function createNewLoadMessages(request: ApiRequest): Message[] {
  const salesData = getSalesData(request)
  const reportedKeys = reportedEventKeys.get(salesData)!
  const events = listLoadEvents(salesData).filter((event) => !reportedKeys.has(getEventKey(event)))
  for (const event of events) reportedKeys.add(getEventKey(event))
  return events.map((event) => createLoadMessage(request, event))
}

const createProofMessages = (request: ApiRequest): Message[] =>
  !isEnterpriseNumber(getSalesData(request).idNumber) && isProofRefused(request.user)
    ? [createMessage(`${getDateFromToday(-4)} 16:20:00`, '自产自销证明没有通过审核，会影响粮款到账，请尽快到补充信息里重新上传。')]
    : []

function createBookingMessages({ deliveries, phone }: SalesData): Message[] {
  const booking = deliveries.bookings.find(({ status, userId }) => status === '4' && userId === phone)
  if (!booking) return []
  const { sendDate = '', gmtCreate, companyName } = booking
  const morning = `${sendDate} 07:12:11`
  return [
    // Only a truck that was booked before the morning of its delivery day gets this message.
    ...(String(gmtCreate) < morning && morning < getTimestamp()
      ? [createMessage(morning, `今天上午${companyName}的库点来车较多，建议您下午两点以后到库，少排队。`, true)]
      : []),
    createMessage(String(gmtCreate), '您预约的送粮已受理，到库时请带好身份证和银行卡。', true),
  ]
}

const getSignUpTime = createDataAtSignIn(() => getTimestamp())

/** The senders in the app's message list, with their messages. New users only get a welcome message. */
function createSenders(request: ApiRequest): Sender[] {
  const salesData = getSalesData(request)
  const isExisting = isExistingCustomer(request.user)
  // Enterprises need no identity check, because their application was reviewed.
  const personalStep = getAccount(request.user).person.hasVerify ? '现在就可以预约售粮' : '完成实名认证后就可以预约售粮'
  const nextStep = isEnterpriseNumber(salesData.idNumber) ? '现在就可以预约送粮' : personalStep
  const welcome = `欢迎使用Tillmora。${nextStep}、签订订单。`
  return [
    { id: SETTLEMENT_SENDER, nickname: '粮款结算', picture: 'settlement', messages: createProofMessages(request) },
    { id: PRICE_SENDER, nickname: '粮价提醒', picture: 'price', messages: isExisting ? createPriceMessages() : [] },
    { id: '3', nickname: '预约送粮', picture: 'appointment', messages: createBookingMessages(salesData) },
    {
      id: SYSTEM_SENDER,
      nickname: '系统通知',
      picture: 'message',
      messages: [
        isExisting
          ? createMessage(`${getDateFromToday(-30)} 10:00:00`, welcome, true)
          : createMessage(getSignUpTime(request.user), welcome),
      ],
    },
  ]
}

const sendersBySalesData = new WeakMap<SalesData, Sender[]>()

/** The senders who wrote to the signed-in person or enterprise, with their messages. */
function getSenders(request: ApiRequest): Sender[] {
  const salesData = getSalesData(request)
  const senders = sendersBySalesData.get(salesData) ?? createSenders(request)
  sendersBySalesData.set(salesData, senders)
  const settlement = senders.find(({ id }) => id === SETTLEMENT_SENDER)!
  // A load needs no second message before its payment, because the text of the first one always names the next step.
  const newMessages = createNewLoadMessages(request).filter(({ id }) => !settlement.messages.some((older) => older.id === id))
  settlement.messages = [...newMessages, ...settlement.messages].sort((first, second) => second.gmtCreate.localeCompare(first.gmtCreate))
  return senders
}

const toCategory = ({ id, nickname, picture, messages }: Sender): NoticeCategory => ({
  id,
  unreadNum: messages.filter((notice) => !notice.isRead).length,
  imUserDTO: { nickname, headUrl: `/pictures/static/menu/${picture}.svg` },
  noticeDTO: { message: messages[0].message, gmtCreate: messages[0].gmtCreate },
})

const markRead = (senders: Sender[]) => {
  for (const notice of senders.flatMap((sender) => sender.messages)) notice.isRead = true
  return emptyResponse
}

const chatResponse = ok({ url: '/gw/quarn/pages/shop.html?env=minapp#/qiYu' })

export default requireSignIn({
  'POST misc-center/api/notice/noticeGroupByCategory': (request) =>
    ok(
      getSenders(request)
        .filter((sender) => sender.messages.length)
        .map(toCategory),
    ),
  'POST misc-center/api/notice/noticeGroupByCategoryList': (request) => {
    const sender = getSenders(request).find((candidate) => candidate.id === request.query.categoryId)
    return ok({ noticeList: sender?.messages ?? [] })
  },
  'POST misc-center/api/notice/unRead': (request) =>
    ok(
      getSenders(request)
        .flatMap((sender) => sender.messages)
        .filter((notice) => !notice.isRead).length,
    ),
  'POST misc-center/api/notice/clearUnRead': (request) => markRead(getSenders(request)),
  'POST misc-center/api/notice/clearUnReadByCategoryId': (request) =>
    markRead(getSenders(request).filter((sender) => sender.id === request.query.categoryId)),
  'POST misc-center/api/notice/delete': (request) => {
    const sender = getSenders(request).find((candidate) => candidate.messages.some(({ id }) => id === request.query.noticeId))
    if (!sender) return refuse('这条消息已经删除')
    sender.messages = sender.messages.filter(({ id }) => id !== request.query.noticeId)
    return emptyResponse
  },
  'POST misc-center/api/notice/push': (request) => {
    getSenders(request)
      .find(({ id }) => id === SYSTEM_SENDER)
      ?.messages.unshift(createMessage(getTimestamp(), '您关注的库点库存不足，请留意后续通知。'))
    return emptyResponse
  },

  'POST misc-center/api/dingtalk/createGroup/serverFarmer/farmer': chatResponse,
  'POST misc-center/api/dingtalk/createGroup/integratedFarmer/farmer': chatResponse,
  'POST misc-center/api/dingtalk/createGroup/orderFarmer/farmer': chatResponse,
  'POST misc-center/api/dingtalk/createGroup/foodFarmer/farmer': chatResponse,
  'POST misc-center/api/dingtalk/sendDefaultMessage/saleDetail': emptyResponse,
  'POST misc-center/api/dingtalk/getConversationAddress/farmer': emptyList,
}) satisfies RouteTable
