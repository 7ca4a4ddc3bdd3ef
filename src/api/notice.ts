// Messages to the user, and chats with the service staff. These endpoints report success in `success`, not in `code`.
import { path } from './common/request'
import { createClient } from './common/createClient'

const request = createClient({
  numbers: ['unreadNum'],
  lists: ['noticeList'],
})

export interface NoticeCategory {
  id: string
  unreadNum: number
  imUserDTO: { nickname: string; headUrl: string }
  /** The newest message of the category. */
  noticeDTO: { message: string; gmtCreate: string }
}

export interface Notice {
  id: string
  gmtCreate: string
  message: string
}

export interface NewNotice {
  feature: Record<string, object>
  templateCode: string
  userId: string
}

export const getNoticeGroupByCategory = () => request.read<NoticeCategory[]>('misc-center/api/notice/noticeGroupByCategory')

export const getMsgListByCId = (categoryId: string) =>
  request.read<{ noticeList: Notice[] }>(path`misc-center/api/notice/noticeGroupByCategoryList?categoryId=${categoryId}`)

export const delAllUnRead = () => request.post('misc-center/api/notice/clearUnRead')

export const delUnReadByCId = (categoryId: string) =>
  request.post(path`misc-center/api/notice/clearUnReadByCategoryId?categoryId=${categoryId}`)

export const delMsgById = (noticeId: string) => request.post(path`misc-center/api/notice/delete?noticeId=${noticeId}`)

// ---- chats (the backend and these functions call them "chart") ----

/** A chat. `url` is the web page that shows it. */
export interface ChatGroup {
  url: string
}

/** Starts a chat with the service staff. */
export const chartWithServer = (source: { channelType: string; sourceCode: string }) =>
  request.post<ChatGroup>('misc-center/api/dingtalk/createGroup/serverFarmer/farmer', source)

// ---- endpoints that no page uses yet ----

export const addNotice = (notice: NewNotice) => request.post('misc-center/api/notice/push', notice)
export const getUnRead = () => request.read<number>('misc-center/api/notice/unRead')

export const chartWithCompCustomer = (source: object) =>
  request.post<ChatGroup>('misc-center/api/dingtalk/createGroup/integratedFarmer/farmer', source)

export const chartWithOrderCustomer = (source: object) =>
  request.post<ChatGroup>('misc-center/api/dingtalk/createGroup/orderFarmer/farmer', source)

export const chartWithFoodCustomer = (source: object) =>
  request.post<ChatGroup>('misc-center/api/dingtalk/createGroup/foodFarmer/farmer', source)

export const defaultMessageSale = (message: object) => request.post('misc-center/api/dingtalk/sendDefaultMessage/saleDetail', message)

export const chartList = (query: object) => request.post('misc-center/api/dingtalk/getConversationAddress/farmer', query)
