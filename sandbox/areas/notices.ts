// Messages to the user by category, and chats with the service staff.
import { isOldCustomer } from '../account'
import { day, emptyList, moment, newId, nothing, ok, part, refuse, signedIn } from '../core'
import { depotsFrom } from '../data/depots'
import { dryPrice } from '../data/prices'
import type { Area } from '../core'
import type { Notice, NoticeCategory } from '@/api/notice'

interface Message extends Notice {
  read: boolean
}

interface Sender {
  id: string
  nickname: string
  picture: string
  messages: Message[]
}

const message = (gmtCreate: string, text: string, read = false): Message => ({ id: newId(), gmtCreate, message: text, read })

/** Prices at the nearest depot, the last two days unread. */
function priceMessages(): Message[] {
  const [depot] = depotsFrom()
  const days = Array.from({ length: 25 }, (_, index) => index + 1)
  return days.map((daysAgo) => {
    const price = dryPrice(depot, '玉米', daysAgo)
    const change = Math.round((price - dryPrice(depot, '玉米', daysAgo + 1)) * 100) / 2
    const moved = change === 0 ? '与前一天持平' : `比前一天${change > 0 ? '涨' : '降'}${Math.abs(change)}分钱`
    return message(`${day(-daysAgo)} 07:30:00`, `${depot.name}玉米挂牌价每斤${(price / 2).toFixed(3)}元（14%水分），${moved}。`, daysAgo > 2)
  })
}

const PRICES = '2'
const APP = '4'

const allSenders = (phone = ''): Sender[] => [
  {
    id: '1',
    nickname: '粮款结算',
    picture: 'settlement',
    messages: [
      message(moment(-95), '您在双城库的一车玉米已经算好金额，请到售粮详情里核对，同意后付款。'),
      message(moment(-1660), '自产自销证明还没有上传，会影响粮款到账，请尽快到补充信息里上传。'),
      message(`${day(-9)} 15:12:40`, `您的粮款已打到尾号${phone.slice(-4)}的银行卡，详细金额见售粮详情。`, true),
    ],
  },
  { id: PRICES, nickname: '粮价提醒', picture: 'price', messages: priceMessages() },
  {
    id: '3',
    nickname: '预约送粮',
    picture: 'appointment',
    messages: [
      message(`${day(-3)} 18:02:11`, '明天上午双城库来车较多，建议您下午两点以后到库，少排队。', true),
      message(`${day(-4)} 09:26:35`, '您预约的送粮已受理，请带好身份证和银行卡，按约定日期到双城库。', true),
    ],
  },
  {
    id: APP,
    nickname: '系统通知',
    picture: 'message',
    messages: [message(`${day(-30)} 10:00:00`, '欢迎使用Tillmora。完成实名认证后就可以预约售粮、签订订单。', true)],
  },
]

/** Nobody has written to a newcomer but to welcome them. */
const welcome = (): Sender[] => allSenders().filter(({ id }) => id === APP).map((app) => ({ ...app, messages: [message(moment(-1), app.messages[0].message)] }))

const sendersOf = part(({ phone }) => (isOldCustomer(phone) ? allSenders(phone) : welcome()))

const toCategory = ({ id, nickname, picture, messages }: Sender): NoticeCategory => ({
  id,
  unreadNum: messages.filter((one) => !one.read).length,
  imUserDTO: { nickname, headUrl: `/pictures/static/menu/${picture}.svg` },
  noticeDTO: { message: messages[0].message, gmtCreate: messages[0].gmtCreate },
})

const markRead = (senders: Sender[]) => {
  for (const one of senders.flatMap((sender) => sender.messages)) one.read = true
  return nothing
}

const chat = ok({ url: '/gw/quarn/pages/shop.html?env=minapp#/qiYu' })

export default signedIn({
  'POST misc-center/api/notice/noticeGroupByCategory': ({ world }) =>
    ok(sendersOf(world).filter((sender) => sender.messages.length).map(toCategory)),
  'POST misc-center/api/notice/noticeGroupByCategoryList': ({ world, query }) => {
    const sender = sendersOf(world).find((one) => one.id === query.categoryId)
    return ok({ noticeList: sender?.messages ?? [] })
  },
  'POST misc-center/api/notice/unRead': ({ world }) =>
    ok(sendersOf(world).flatMap((sender) => sender.messages).filter((one) => !one.read).length),
  'POST misc-center/api/notice/clearUnRead': ({ world }) => markRead(sendersOf(world)),
  'POST misc-center/api/notice/clearUnReadByCategoryId': ({ world, query }) =>
    markRead(sendersOf(world).filter((one) => one.id === query.categoryId)),
  'POST misc-center/api/notice/delete': ({ world, query }) => {
    const sender = sendersOf(world).find((one) => one.messages.some(({ id }) => id === query.noticeId))
    if (!sender) return refuse('这条消息已经删除')
    sender.messages = sender.messages.filter(({ id }) => id !== query.noticeId)
    return nothing
  },
  'POST misc-center/api/notice/push': ({ world }) => {
    sendersOf(world).find(({ id }) => id === APP)?.messages.unshift(message(moment(), '您关注的库点库存不足，请留意后续通知。'))
    return nothing
  },

  'POST misc-center/api/dingtalk/createGroup/serverFarmer/farmer': chat,
  'POST misc-center/api/dingtalk/createGroup/integratedFarmer/farmer': chat,
  'POST misc-center/api/dingtalk/createGroup/orderFarmer/farmer': chat,
  'POST misc-center/api/dingtalk/createGroup/foodFarmer/farmer': chat,
  'POST misc-center/api/dingtalk/sendDefaultMessage/saleDetail': nothing,
  'POST misc-center/api/dingtalk/getConversationAddress/farmer': emptyList,
}) satisfies Area
