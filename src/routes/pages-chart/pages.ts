// Chats with advisers and customer service. "chart" is a misspelling of "chat". Existing links use it, so don't correct the routes.
import { page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-chart', 'chart', [page('index', '聊天消息'), page('qiyu', '在线客服')])
