import { createPinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { createApp, h, ref } from 'vue'
import type { App } from 'vue'
import request from '@/api/common/request'
import { storePictures } from '@/composables/usePictures'
import type { Picture } from '@/composables/usePictures'
import { uploadFunc } from '@/device/pictures'
import PictureList from './PictureList.vue'

vi.mock('@/device/pictures')

const settled = () => new Promise((resolve) => setTimeout(resolve))

let app: App
afterEach(() => app.unmount())

it('keeps each picture with its own file id, whichever is stored first, and one that can’t be for another try', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const answers: Record<string, (id: string) => void> = {}
  vi.spyOn(request, 'upload').mockImplementation(
    (path) =>
      new Promise((resolve) => {
        answers[path] = (id) => resolve({ code: id ? '10000' : '500', message: '图片太大', data: { id } })
      }),
  )
  const pictures = ref<Picture[]>([{ path: 'old', id: 'F0' }])
  app = createApp(() => h(PictureList, { modelValue: pictures.value, store: true })).use(createPinia())
  app.mount(document.body)
  const add = async (...paths: string[]) => {
    vi.mocked(uploadFunc).mockResolvedValueOnce(paths)
    document.querySelector<HTMLElement>('.picture-list__add')!.click()
    await settled()
  }

  await add('a', 'b')
  await add('c')
  answers.c('F3')
  answers.a('')
  await settled()
  expect(pictures.value.map(({ path, id, busy, failed }) => [path, id, !!busy, !!failed])).toEqual([
    ['old', 'F0', false, false],
    ['a', undefined, false, true],
    ['b', undefined, true, false],
    ['c', 'F3', false, false],
  ])
  expect(document.body.textContent).toContain('图片太大')
  // Whoever sends the form meanwhile doesn't send a picture twice.
  vi.mocked(request.upload).mockClear()
  const ids = storePictures(pictures.value)
  answers.b('F2')
  answers.a('F1')
  expect(await ids).toEqual(['F0', 'F1', 'F2', 'F3'])
  expect(vi.mocked(request.upload).mock.calls).toEqual([['a', false]])
})

it('keeps the one that was taken, though a stored one has come while the camera was open', async () => {
  vi.spyOn(request, 'upload').mockResolvedValue({ code: '10000', message: '', data: { id: 'F2' } })
  const pictures = ref<Picture[]>([])
  app = createApp(() => h(PictureList, { modelValue: pictures.value, max: 1, store: true })).use(createPinia())
  app.mount(document.body)
  let take!: (paths: string[]) => void
  vi.mocked(uploadFunc).mockReturnValueOnce(new Promise((resolve) => (take = resolve)))
  document.querySelector<HTMLElement>('.picture-list__add')!.click()
  await settled()
  pictures.value = [{ path: 'stored', id: 'F1' }]
  await settled()
  take(['taken'])
  await settled()
  expect(pictures.value.map(({ path, id }) => [path, id])).toEqual([['taken', 'F2']])
})
