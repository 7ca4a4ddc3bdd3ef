/*
 * Takes one instance of the composable through a picture, two unsupported names and a PDF, and
 * checks the preview state, the toast or the top page after each.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import request from '@/api/common/request'
import { reLaunch, topPage } from '@/navigation'
import { useStoredFile } from './useStoredFile'

beforeEach(() => reLaunch('/pages-shop/order/index'))
vi.spyOn(request, 'showImg').mockResolvedValue('blob:7')

const toastText = () => document.querySelector('.toast')?.textContent

it('opens a file by the extension of its name', async () => {
  const { openFile, showsPicture, picture } = useStoredFile()
  await openFile('照片.1.JPEG', '7')
  expect([showsPicture.value, picture.value.images]).toEqual([true, ['blob:7']])

  for (const name of ['说明.docx', undefined]) {
    // A toast left from the first name could let the second one pass without a new toast.
    document.querySelector('.toast')?.remove()
    await openFile(name, '7')
    expect(toastText()).toBe('暂不支持预览该文件类型')
  }
  // An empty id returns before the extension matters, so the page stays.
  await openFile('合同.pdf', '')
  expect(topPage()?.route).toBe('/pages-shop/order/index')
  await openFile('合同.PDF', '7')
  expect([topPage()?.route, topPage()?.query.id]).toEqual(['/pages-contract/index', '7'])
})
