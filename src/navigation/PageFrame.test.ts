/*
 * Mounts a page frame around a component that throws while rendering, then checks both the text on
 * the screen and what reaches the console. The loop sets the shared `failure` before each mount,
 * and `fail` throws it during the render.
 */
import { expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import type { Component } from 'vue'
import LoadState from '@/components/LoadState.vue'
import { UserError } from '@/utils/userError'
import PageFrame from './PageFrame.vue'
import { StackedPage } from './stackedPage'

let failure: unknown
function fail(): never {
  throw failure
}

test.each<[string, Component, string]>([
  ['a page', { render: fail }, '页面出了点问题'],
  ['the data of a page', { render: () => h(LoadState, { result: {} }, { default: fail }) }, '再试一次'],
])('logs every error while rendering %s, but no personal data from a response', async (_, component, shownText) => {
  // Calls left over from the first case would break the exact comparison at the end.
  const logError = vi.spyOn(console, 'error').mockClear().mockReturnValue()
  const page = new StackedPage('/pages-my/help/list', {})
  await page.load()
  page.component.value = component
  const emptyField = new UserError('请输入手机号')
  for (failure of [emptyField, { code: '10001', message: '230102196001011234未认证' }]) {
    const screen = document.createElement('div')
    const app = createApp(PageFrame, { page })
    app.mount(screen)
    await vi.waitFor(() => expect(screen.textContent).toContain(shownText))
    app.unmount()
  }
  // `\D*` allows no digit before the code, so a logged message containing 230102196001011234 would
  // fail.
  expect(logError.mock.calls).toEqual([[emptyField], [expect.stringMatching(/^\D*10001$/)]])
})
