/*
 * Decides what happens when a seller taps an offered order: the form of the app area opens, or a
 * message names the order that stands in the way. A user without a crop passes verification first,
 * then the backend is asked about the rule. If the answer isn't true, an unsigned order with the
 * same company is looked up, so that the seller can go and sign that one.
 */
import type { OfferedOrder } from '@/api/home'
import { signOrderCheck } from '@/api/order'
import { confirmOrder, findOrderToSign } from '@/flows/contractSign'
import { globalVerify } from '@/flows/globalVerify'
import { navigateTo, useIsCurrentPage } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { clickOnce } from '@/utils/clickOnce'
import { alert, confirm, withSpinner } from '@/utils/feedback'
import { dataToShow } from '@/utils/replies'

/** The app has an area for each season. The autumn area offers summer orders too. */
export type AppArea = 'autumn' | 'summer'

/**
 * The Record type makes the compiler demand a form for each new area.
 */
const openForm: Record<AppArea, (rule: OfferedOrder) => Promise<void>> = {
  autumn: ({ id: ruleId, orderMode }) => navigateTo('/pages-autumn-order/sign/sign-order', { ruleId, orderMode }),
  summer: ({ id: ruleId, seasonId, returnCompanyId, grainCategoryName, grainDeliverEndDate, orderMode }) =>
    navigateTo('/pages-summer-order/order-sign/sign/index', {
      ruleId,
      seasonId,
      returnCompanyId,
      grainCategoryName,
      grainDeliverEndDate,
      orderMode,
    }),
}

/** Returns a function that opens the form for an offered order, unless the seller has an order with the same company. */
export function useSignOrder(appArea: AppArea) {
  const isCurrentPage = useIsCurrentPage()
  return clickOnce(async (rule: OfferedOrder) => {
    if (!useUserStore().hasCrop && !(await globalVerify())) return
    const reply = await withSpinner(() => signOrderCheck(rule.id))
    // The user may have left during the request, and the form would then open over another page.
    if (!isCurrentPage()) return
    if (dataToShow(reply) === true) return openForm[appArea](rule)
    const content = '您与当前公司有签署中或已生效的订单，不能重复签署'
    const unsignedOrder = await withSpinner(() => findOrderToSign(rule.companyName))
    if (!unsignedOrder) return alert(content)
    // Drops an absent part, so that the text has no stray space.
    const order = [unsignedOrder.grainAttribute, unsignedOrder.contractNumber].filter(Boolean).join(' ')
    if (await confirm({ content: `${content}。\n待签署的订单：${order}`, confirmText: '去签署' })) confirmOrder(unsignedOrder)
  })
}
