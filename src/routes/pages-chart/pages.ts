// Chats with customer service, for everybody. (The routes have always said "chart".)
import { page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-chart', 'chart', [page('index', '聊天消息'), page('qiyu', '在线客服')])
