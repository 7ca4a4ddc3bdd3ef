// The insurer's own pages, for farmers.
import { page, subPackage } from '@/navigation/pages'

export default subPackage('pages-insurance', 'insurance', [page('index', '保险')])
