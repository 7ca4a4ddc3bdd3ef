/*
 * Replaces the camera and the upload, so each test decides when photos arrive and when their
 * uploads end. Both tests are about results that come late: an id must reach the picture it
 * belongs to, and a new photo must survive a change of the list in the meantime.
 */
import { createPinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { createApp, h, ref } from 'vue'
import type { App } from 'vue'
import request from '@/api/common/request'
import { uploadPictures } from '@/composables/usePictures'
import type { Picture } from '@/composables/usePictures'
import { uploadFunc } from '@/device/pictures'
import PictureList from './PictureList.vue'

vi.mock('@/device/pictures')

const flushPromises = () => new Promise((resolve) => setTimeout(resolve))

let app: App
afterEach(() => app.unmount())

it('assigns each file id to its picture, whichever upload ends first, and keeps a failed one for a retry', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  // Holds, for each path, the function that ends its latest upload. An empty id makes the upload
  // fail with the message "图片太大".
  const finishUpload: Record<string, (id: string) => void> = {}
  vi.spyOn(request, 'upload').mockImplementation(
    (path) =>
      new Promise((resolve) => {
        finishUpload[path] = (id) => resolve({ code: id ? '10000' : '500', message: '图片太大', data: { id } })
      }),
  )
  const pictures = ref<Picture[]>([{ path: 'old', id: 'F0' }])
  // No update handler is passed, so the changes checked below have to be made in the array itself.
  app = createApp(() => h(PictureList, { modelValue: pictures.value, uploadAtOnce: true })).use(createPinia())
  app.mount(document.body)
  const add = async (...paths: string[]) => {
    vi.mocked(uploadFunc).mockResolvedValueOnce(paths)
    document.querySelector<HTMLElement>('.picture-list__add')!.click()
    await flushPromises()
  }

  await add('a', 'b')
  await add('c')
  // The last picture ends first, `a` fails and `b` is still running.
  finishUpload.c('F3')
  finishUpload.a('')
  await flushPromises()
  // `!!` turns a missing flag into false.
  expect(pictures.value.map(({ path, id, busy, failed }) => [path, id, !!busy, !!failed])).toEqual([
    ['old', 'F0', false, false],
    ['a', undefined, false, true],
    ['b', undefined, true, false],
    ['c', 'F3', false, false],
  ])
  expect(document.body.textContent).toContain('图片太大')
  // Submitting the form during an upload doesn't upload a picture twice.
  vi.mocked(request.upload).mockClear()
  // Starts the retry of `a` before it returns. `finishUpload.a` below therefore already ends the
  // new upload, not the failed one.
  const ids = uploadPictures(pictures.value)
  finishUpload.b('F2')
  finishUpload.a('F1')
  // The ids follow the order of the list, although `b` ended before `a`.
  expect(await ids).toEqual(['F0', 'F1', 'F2', 'F3'])
  // Only the failed picture is sent again; for `b`, the upload already running is used.
  expect(vi.mocked(request.upload).mock.calls).toEqual([['a', false]])
})

it('keeps the new photo if a stored one has loaded while the camera was open', async () => {
  vi.spyOn(request, 'upload').mockResolvedValue({ code: '10000', message: '', data: { id: 'F2' } })
  const pictures = ref<Picture[]>([])
  app = createApp(() => h(PictureList, { modelValue: pictures.value, max: 1, uploadAtOnce: true })).use(createPinia())
  app.mount(document.body)
  // The `!` is needed because the compiler can't see that the promise assigns the function.
  let finishCamera!: (paths: string[]) => void
  vi.mocked(uploadFunc).mockReturnValueOnce(new Promise((resolve) => (finishCamera = resolve)))
  document.querySelector<HTMLElement>('.picture-list__add')!.click()
  await flushPromises()
  // Puts a new array in place while the camera is open. With `max: 1`, the photo taken then
  // replaces the stored picture.
  pictures.value = [{ path: 'stored', id: 'F1' }]
  await flushPromises()
  finishCamera(['taken'])
  await flushPromises()
  expect(pictures.value.map(({ path, id }) => [path, id])).toEqual([['taken', 'F2']])
})
