import { expect, test, vi } from 'vitest'
import { openLink, navigateBack, navigateTo, openRoute, redirectTo, reLaunch, topPage } from './stack'

const SIGNS = '/pages-settlement/settle-1/result'
const route = () => topPage()?.route

test('a link signs nothing by itself, and holds up nobody who goes back to their own page', async () => {
  await reLaunch('/pages-settlement/settle')
  openLink('/pages-my/about/list')
  await redirectTo('/pages-my/help/list')
  await navigateTo(SIGNS)
  expect(route()).toBe('/pages-my/help/list')
  // By the phone's key, which is no tap on the page.
  await navigateBack()
  await navigateTo(SIGNS)
  expect(route()).toBe(SIGNS)
})

test('what a tap on a linked page has begun goes on after a way back', async () => {
  await reLaunch('/pages/home/index')
  openLink('/pages-settlement/settle')
  document.body.click()
  await navigateTo('/pages-my/help/list')
  await navigateBack()
  await navigateTo(SIGNS)
  expect(route()).toBe(SIGNS)
})

test('menus, banners and articles name what a page is about, and nothing that it says', async () => {
  const warned = vi.spyOn(console, 'warn').mockReturnValue()
  await reLaunch('/pages/home/index')
  openRoute('/pages-finance/my/repay-detail?id=7&bankOfDepositNum=6228480012345678&remainNeedPay=1', { funderName: '某某' })
  expect([route(), topPage()?.query]).toEqual(['/pages-finance/my/repay-detail', { id: '7' }])
  expect(warned).toHaveBeenCalledWith(expect.stringContaining('not: bankOfDepositNum, remainNeedPay, funderName'))
})
