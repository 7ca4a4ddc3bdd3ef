/*
 * Drives the page stack through links, taps and going back, and checks which page ends up on top.
 * The tests share one stack, so each starts with `reLaunch`, which closes the earlier pages.
 */
import { expect, test, vi } from 'vitest'
import { openLink, openRoute } from './openRoute'
import { navigateBack, navigateTo, redirectTo, reLaunch, topPage } from './stack'

/** A page that signs a document as soon as it opens. */
const SIGNING_PAGE = '/pages-settlement/settle-1/result'
const topRoute = () => topPage()?.route

test('a linked page can’t open a page that signs; after going back, the user’s own page can', async () => {
  await reLaunch('/pages-settlement/settle')
  openLink('/pages-my/about/list')
  // The new page inherits `isFollowingLink` from the linked page it replaces, so the next call
  // resolves without opening anything.
  await redirectTo('/pages-my/help/list')
  await navigateTo(SIGNING_PAGE)
  expect(topRoute()).toBe('/pages-my/help/list')
  // Goes back with the phone's back key, which isn't a tap on the page.
  await navigateBack()
  await navigateTo(SIGNING_PAGE)
  expect(topRoute()).toBe(SIGNING_PAGE)
})

test('after a tap, a linked page can open a page that signs, even when the user has returned to it', async () => {
  await reLaunch('/pages/home/index')
  openLink('/pages-settlement/settle')
  // Clears the flag on the linked page itself, so it is still cleared when `navigateBack` shows
  // that same page again.
  document.body.click()
  await navigateTo('/pages-my/help/list')
  await navigateBack()
  await navigateTo(SIGNING_PAGE)
  expect(topRoute()).toBe(SIGNING_PAGE)
})

test('menus, banners and articles can pass ids to a page, but no amounts or names', async () => {
  const warned = vi.spyOn(console, 'warn').mockReturnValue()
  await reLaunch('/pages/home/index')
  openRoute('/pages-finance/my/repay-detail?id=7&bankOfDepositNum=6228480012345678&remainNeedPay=1', { funderName: '某某' })
  expect([topRoute(), topPage()?.query]).toEqual(['/pages-finance/my/repay-detail', { id: '7' }])
  // `valuesFromLink` warns only in a development build, and lists the keys in query order.
  expect(warned).toHaveBeenCalledWith(expect.stringContaining('not: bankOfDepositNum, remainNeedPay, funderName'))
})
