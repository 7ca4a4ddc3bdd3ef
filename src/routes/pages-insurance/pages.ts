// The insurer's own pages, for farmers.
import { page, subPackage } from '@/navigation/pageOptions'

export default subPackage('pages-insurance', 'insurance', [page('index', '保险')])
