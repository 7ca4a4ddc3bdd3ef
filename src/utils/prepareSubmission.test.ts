/*
 * Checks how a preparation fails before anything is submitted: a lost connection gets a prefix in
 * its message, and leaving the page rejects with `Cancelled` and shows a toast.
 */
import { expect, test } from 'vitest'
import { navigateBack, navigateTo } from '@/navigation'
import { Cancelled } from './cancelled'
import { NoResponse } from './noResponse'
import { prepareSubmission } from './prepareSubmission'

test('a lost connection before the submission says that nothing was submitted', async () => {
  await expect(prepareSubmission(() => Promise.reject(new NoResponse('offline')))).rejects.toThrow(/^还没有提交。网络连接不上/)
})

test('if the user leaves during the preparation, the submission is cancelled and they read that nothing was submitted', async () => {
  navigateTo('/pages-my/bank/index')
  // The task itself goes back, so the page is left while the intent is still being tracked.
  const preparation = prepareSubmission(async () => navigateBack())
  await expect(preparation).rejects.toThrow(Cancelled)
  expect(document.querySelector('.toast')?.textContent).toBe('您已离开页面，这一次没有提交')
})
