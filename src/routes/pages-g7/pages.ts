// Trucks and freight on the logistics site, for sellers whose grain has to be fetched.
import { page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-g7', 'g7', [page('index', '运力撮合平台'), page('paying', '支付')])
