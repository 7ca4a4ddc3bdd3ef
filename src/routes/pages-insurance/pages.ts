// The page with the insurer's website, where farmers insure their crops.
import { page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-insurance', 'insurance', [page('index', '保险')])
