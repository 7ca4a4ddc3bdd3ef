/*
 * Checks in the browser that a farmer can evaluate a finished service, and that one evaluation is
 * sent although taps and responses go wrong. Both tests start from the same list and take
 * different tasks from it, the first and the second. The first test compares what the page shows
 * with a count of the requests that really left it; the second reads the body of the request.
 */
import { expect, test } from '@playwright/test'
import { failNextRequest, open, signIn, topPage } from './helpers'

const comment = '测得准 & 讲得细，#1地块多测了一遍'

test('a farmer reads the record of a service and evaluates it once', async ({ page }) => {
  const phone = await signIn(page)
  let requestCount = 0
  // Number() turns the match into 1 or 0, so other requests add nothing. The listener stands
  // before the first page is opened and counts until the end of the test.
  page.on('request', (request) => (requestCount += Number(request.url().endsWith('taskEvaluate/submit'))))
  await open(page, '/pages-my/evaluation/index')
  const task = topPage(page).locator('article').first()
  await expect(task).toContainText('待评价')
  await task.getByText('评价', { exact: true }).last().click()

  // The page shows the planting data of the task, and what the staff entered: options, a table, a switch and a picture.
  await expect(topPage(page).getByText('先农玉8号')).toBeVisible()
  await expect(topPage(page).getByText(/^\d{4} ~ \d{4}产季/)).toBeVisible()
  await expect(topPage(page).getByText('玉米', { exact: true })).toBeVisible()
  await expect(topPage(page).getByRole('radio', { name: '取样测产' })).toBeChecked()
  await expect(topPage(page).getByRole('checkbox', { name: '水分检测' })).toBeChecked()
  await expect(topPage(page).getByRole('checkbox', { name: '容重检测' })).not.toBeChecked()
  await expect(topPage(page).getByRole('cell', { name: '1580' })).toBeVisible()
  await expect(topPage(page).getByRole('switch')).toBeChecked()
  await expect(topPage(page).getByRole('button', { name: '图片1' })).toBeVisible()

  const submit = topPage(page).getByRole('button', { name: '提交' })
  await submit.click()
  await expect(page.getByText('请给出评价')).toBeVisible()
  await topPage(page).getByRole('radio').last().click()
  await submit.click()
  await expect(page.getByText('请填写评语')).toBeVisible()
  await topPage(page).getByLabel('我的评价').fill(comment)

  // After the refusal, the comment must still be in the field, because the next attempt sends the
  // form without filling it again.
  await failNextRequest(page, phone, { match: 'taskEvaluate/submit' })
  await submit.click()
  await expect(page.getByText('请勿重复评价')).toBeVisible()
  await expect(topPage(page).getByLabel('我的评价')).toHaveValue(comment)
  await failNextRequest(page, phone, { match: 'taskEvaluate/submit', effect: 'loseResponse' })
  await submit.dblclick()
  await expect(page.getByText('评价成功')).toBeVisible()
  // One request belongs to the refused attempt and one to the double tap. The two taps on the
  // incomplete form must send none, and the lost response must not lead to a third.
  expect(requestCount).toBe(2)

  await expect(task).toContainText('已评价')
  await task.getByText('查看详情').click()
  await expect(topPage(page).getByLabel('我的评价')).toHaveValue(comment)
  await expect(topPage(page).getByLabel('我的评价')).toBeDisabled()
  await expect(submit).toBeHidden()
})

test('a farmer reports a wrong record without giving stars', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-my/evaluation/index')
  const task = topPage(page).locator('article').nth(1)
  await task.getByText('评价', { exact: true }).last().click()
  await topPage(page).getByText('不相符').click()
  await topPage(page).getByLabel('我的评价').fill('大豆是15亩')
  // The wait starts before the tap, as a request that is sent earlier would be missed.
  const submission = page.waitForRequest(/taskEvaluate\/submit/)
  await topPage(page).getByRole('button', { name: '提交' }).click()
  expect((await submission).postDataJSON()).toMatchObject({ evaluateModel: 'conform', conform: '2', rating: 0 })
  await expect(task.getByText('不相符')).toBeVisible()
})
