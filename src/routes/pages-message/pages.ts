// Messages that the user has received, grouped by sender.
import { page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-message', 'message', [page('index', '消息中心'), page('message-list', '消息列表')])
