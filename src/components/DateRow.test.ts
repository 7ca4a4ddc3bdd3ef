/*
 * Opens the date picker by tapping the text on the row, then taps a button and checks the single
 * value emitted. Nothing is scrolled in between, so the value after "确认" is the day at which the
 * picker opened.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import type { App } from 'vue'
import DateRow from './DateRow.vue'

/**
 * A timer runs after the promise callbacks already waiting, so Vue has updated the page by then.
 */
const flushPromises = () => new Promise((resolve) => setTimeout(resolve))
const tap = async (text: string) => {
  ;[...document.querySelectorAll('button')].find((button) => button.textContent?.trim() === text)!.click()
  await flushPromises()
}

let app: App
beforeEach(() => {
  document.body.innerHTML = '<main class="page--top"></main>'
})
afterEach(() => app.unmount())

// Columns: case, stored value, text on the row, button to tap, emitted value. With 2022 as the
// last year, 2031-06-09 becomes 2022-06-09: only the year changes.
it.each([
  ['the stored day, without its time', '1968-5-1 08:30:00', '1968-05-01', '确认', '1968-05-01'],
  ['`preselectedDay` while no day is chosen', '', '点击选择时间', '确认', '1970-01-31'],
  ['`preselectedDay` if the value is "长期"', '长期', '长期', '确认', '1970-01-31'],
  ['the last year if the stored day is later', '2031-06-09', '2031-06-09', '确认', '2022-06-09'],
  ['the stored day, and offers "长期"', '2020-06-09', '2020-06-09', '长期', '长期'],
])('opens at %s', async (_case, modelValue, shown, button, expected) => {
  const onChange = vi.fn()
  const props = { modelValue, preselectedDay: '1970-01-31', lastYear: 2022, canBeUnlimited: true, 'onUpdate:modelValue': onChange }
  app = createApp(() => h(DateRow, props))
  app.mount(document.querySelector('main')!)
  await tap(shown)
  await tap(button)
  expect(onChange).toHaveBeenCalledExactlyOnceWith(expected)
})
