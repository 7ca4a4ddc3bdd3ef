// Opens the page of a menu item, after checking the user's access.
import type { MenuItem } from '@/api/home'
import { navigateTo, openRoute, useIsCurrentPage } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { clickOnce } from '@/utils/clickOnce'
import { toast, withSpinner } from '@/utils/feedback'
import { globalVerify } from './globalVerify'

const FINANCE_ROUTE = '/pages-finance/index'

/** The only pages that an enterprise may open from a menu. */
export const enterpriseRoutes = [
  '/pages-appointment/company',
  '/pages-appointment/appointmentList',
  '/pages-appointment/settlementList',
  '/pages-settlement/home/index',
  '/pages-summer-order/home/index',
  '/pages-dopra/index',
  FINANCE_ROUTE,
  '/pages-loan/index',
  '/pages-bank/serviceContract/index',
  '/pages-dopra/assets/index',
  '/pages-dopra/warehouseReceipt/index',
  '/pages-autumn-order/autumn-order/index',
]

type MenuEntry = Pick<MenuItem, 'menuUrl'> & { needLogin?: boolean | number; needRealName?: boolean | number }

export const routerChange = clickOnce(async ({ menuUrl, needLogin, needRealName }: MenuEntry) => {
  const { hasCrop: isEnterprise } = useUserStore()
  if (isEnterprise && !enterpriseRoutes.includes(menuUrl)) return toast('企业用户暂未开放该功能！')
  const isCurrentPage = useIsCurrentPage()
  if (!(await globalVerify([!!needLogin, !!needRealName && !isEnterprise])) || !isCurrentPage()) return
  if (menuUrl === FINANCE_ROUTE) return openFinance()
  if (!openRoute(menuUrl)) toast('该功能暂未开放')
})

/** Opens the finance portal, or the registration page if the user isn't a customer of the finance platform yet. */
async function openFinance(): Promise<void> {
  const { useFinanceSession } = await import('@/composables/useFinanceSession')
  const isCurrentPage = useIsCurrentPage()
  const outcome = await withSpinner(() => useFinanceSession().logIn())
  if (!isCurrentPage()) return
  if (outcome === 'customer') await navigateTo(FINANCE_ROUTE)
  if (outcome === 'notCustomer') await navigateTo('/pages-finance/openservice/index', { type: 'finance' })
}
