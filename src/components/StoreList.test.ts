/*
 * Shows a list component with a real `usePagedList` store and a stubbed query, and reads the
 * result as text. The tests follow a query to each of its ends: rows, an empty list, an error with
 * a retry, and rows kept after a failed reload. The last one checks the two options that stop the
 * query on mounting.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createApp, h, nextTick } from 'vue'
import type { App, Component } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { NoResponse } from '@/utils/noResponse'
import StoreList from './StoreList.vue'

let app: App
afterEach(() => app.unmount())

const flushPromises = () => new Promise((resolve) => setTimeout(resolve))

/**
 * Takes any promise, so the tests can leave out parts of a reply. `options` are further props of
 * the list, and the slot joins the rows with commas.
 */
function show(queryFunc: () => Promise<unknown>, options = {}) {
  const store = usePagedList({ queryFunc: queryFunc as () => Promise<{ code: string; message: string; data: { list: string[] } }> })
  const screen = document.createElement('div')
  app = createApp(() =>
    h(StoreList as unknown as Component, { store, ...options }, { default: (list: { dataSource: string[] }) => list.dataSource.join() }),
  )
  app.mount(screen)
  return { store, screen }
}

test('shows the rows, then the end of the list', async () => {
  const { screen } = show(async () => ({ code: '10000', data: { list: ['玉米', '大豆'] } }))
  await flushPromises()
  expect(screen.textContent).toContain('玉米,大豆没有更多了')
})

test('shows the page’s text if the list is empty', async () => {
  // `data: null` counts as an empty list, not as an error.
  const { screen } = show(async () => ({ code: '10000', data: null }), { errorDesc: '还没有优惠券' })
  await flushPromises()
  expect(screen.textContent).toContain('还没有优惠券')
})

test('offers a retry if the list did not load', async () => {
  // The first call fails and later ones succeed, so the rows can only come from the tap on the
  // button.
  const query = vi
    .fn()
    .mockRejectedValueOnce({ code: 500, message: '系统繁忙' })
    .mockResolvedValue({ code: '10000', data: { list: ['玉米'] } })
  const { screen } = show(query)
  await flushPromises()
  expect(screen.textContent).toContain('系统繁忙')
  screen.querySelector('button')!.click()
  await flushPromises()
  expect(screen.textContent).toContain('玉米')
})

test('keeps the rows if reloading fails, and retries after a tap', async () => {
  const query = vi
    .fn()
    .mockResolvedValueOnce({ code: '10000', data: { list: ['玉米'] } })
    .mockRejectedValueOnce(new NoResponse('offline'))
  query.mockResolvedValue({ code: '10000', data: { list: ['大豆'] } })
  const { store, screen } = show(query)
  await flushPromises()
  // Resolves although the query fails; a rejection would end the test here.
  await store.reload()
  await nextTick()
  expect(screen.textContent).toContain('玉米')
  // The rows are still there, so the retry is the error text at the end of the list.
  screen.querySelector<HTMLElement>('.van-list__error-text')!.click()
  await flushPromises()
  expect(screen.textContent).toContain('大豆')
})

test('requests nothing if `immediate` or `canSearch` is off', async () => {
  const query = vi.fn().mockResolvedValue({ code: '10000', data: { list: ['玉米'] } })
  const { store, screen } = show(query, { immediate: false })
  await nextTick()
  expect(query).not.toHaveBeenCalled()
  // `immediate: false` stops only the query on mounting; the store can still be loaded by hand.
  await store.reload()
  await nextTick()
  expect(screen.textContent).toContain('玉米')
  // The second `show` overwrites `app`, so the cleanup after the test would miss this one.
  app.unmount()

  const closed = show(query, { canSearch: false, errorDesc: '请先选择品种' })
  // The one call is the reload above, so the second list has added none.
  expect(query).toHaveBeenCalledTimes(1)
  expect(closed.screen.textContent).toContain('请先选择品种')
})
