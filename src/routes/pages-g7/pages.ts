// Pages that show the logistics website, where sellers hire trucks and pay the freight.
import { page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-g7', 'g7', [page('index', '运力撮合平台'), page('paying', '支付')])
