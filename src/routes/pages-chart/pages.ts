// Chats with customer service. The misspelt "chart" in the routes stays, because existing links use it.
import { page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-chart', 'chart', [page('index', '聊天消息'), page('qiyu', '在线客服')])
