/*
 * Drives the sheet by the texts of its buttons and list items, with a stub that supplies two
 * provinces and one city for each. `show` mounts the sheet closed and then opens it, and `visible`
 * is passed in both directions, so the sheet can close itself. The tests cover what blocks a
 * confirmation: regions still loading, regions that failed, and an empty street.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, h, ref } from 'vue'
import type { App } from 'vue'
import RegionSheet from './RegionSheet.vue'

const provinces = ['黑龙江省', '吉林省'].map((name, index) => ({ code: `${index + 1}`, name }))
/**
 * Code '2' yields the city '21', named "2号市".
 */
const getCities = (code: string) => [{ code: `${code}1`, name: `${code}号市` }]
const fetchRegions = vi.fn(async (code: string) => (code ? getCities(code) : provinces))
const onSubmit = vi.fn()
const flushPromises = () => new Promise((resolve) => setTimeout(resolve))
const tap = async (text: string) => {
  ;[...document.querySelectorAll<HTMLElement>('button, li')].find((item) => item.textContent?.trim() === text)!.click()
  await flushPromises()
}

const visible = ref(false)
let app: App
/**
 * Without `streetAddress` there is no field for the street; an empty string brings up an empty
 * one.
 */
async function show(streetAddress?: string) {
  app = createApp(() =>
    h(RegionSheet, {
      visible: visible.value,
      'onUpdate:visible': (isVisible) => (visible.value = isVisible),
      levelCount: 2,
      streetAddress,
      fetchRegions,
      onSubmit,
    }),
  )
  app.mount(document.querySelector('main')!)
  visible.value = true
  await flushPromises()
}

beforeEach(() => {
  // Clears the recorded calls but keeps what `fetchRegions` does.
  vi.clearAllMocks()
  document.body.innerHTML = '<main class="page--top"></main>'
  visible.value = false
})
afterEach(() => app.unmount())

it('can be confirmed only after the regions below the new choice have loaded', async () => {
  await show()
  let respond = () => {}
  // Holds back the next answer until `respond` is called. The provinces have loaded in `show`, so
  // this one is for the tapped province.
  fetchRegions.mockImplementationOnce((code) => new Promise((resolve) => (respond = () => resolve(getCities(code)))))
  await tap('吉林省')
  await tap('确认')
  expect(onSubmit).not.toHaveBeenCalled()
  respond()
  await flushPromises()
  await tap('确认')
  expect(onSubmit).toHaveBeenCalledWith({ address: [provinces[1], { code: '21', name: '2号市' }], streetAddress: '' })
  expect(visible.value).toBe(false)
})

it('shows an error when regions do not load, and retries', async () => {
  await show()
  // Rejects only once, so "再试一次" gets the usual answer.
  fetchRegions.mockRejectedValueOnce({ code: '500', message: '系统繁忙' })
  await tap('吉林省')
  expect(document.querySelector('[role=alert]')?.textContent).toContain('系统繁忙')
  // Without its cities, the chosen province can't be submitted.
  await tap('确认')
  expect(onSubmit).not.toHaveBeenCalled()
  await tap('再试一次')
  await tap('确认')
  expect(onSubmit).toHaveBeenCalledOnce()
})

it('requires the street and number if there is a field for them, and forgets a cancelled choice', async () => {
  await show('')
  await tap('吉林省')
  await tap('确认')
  expect(document.querySelector('.toast')?.textContent).toBe('详细地址不能为空')
  // Drops 吉林省: after reopening, the first province is chosen again, as the submitted address
  // shows.
  await tap('取消')
  visible.value = true
  await flushPromises()
  const field = document.querySelector('textarea')!
  field.value = ' '
  // Setting `value` in code fires no event, so the sheet wouldn't notice the text.
  field.dispatchEvent(new Event('input'))
  await tap('确认')
  expect(onSubmit).toHaveBeenCalledExactlyOnceWith({ address: [provinces[0], { code: '11', name: '1号市' }], streetAddress: ' ' })
})
