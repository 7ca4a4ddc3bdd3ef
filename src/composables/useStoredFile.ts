import { ref } from 'vue'
import request from '@/api/common/request'
import { toast, withSpinner } from '@/utils/feedback'
import { openContract } from '@/utils/openContract'

const pictureExtensions = ['jpg', 'jpeg', 'png', 'gif', 'bmp', 'webp', 'svg', 'ico']

/**
 * Opens a stored file by the extension of its name: a picture above the page, a PDF in the contract viewer. The page's template must contain
 * the preview: `<PicturePreview v-bind="picture" v-model:show="showsPicture" />`
 */
export function useStoredFile() {
  const picture = ref({ images: [] as string[] })
  const showsPicture = ref(false)

  async function openFile(name?: string | null, id?: string | null): Promise<void> {
    if (!id) return
    const extension = (name ?? '').split('.').at(-1)!.toLowerCase()
    if (extension === 'pdf') openContract({ fileId: id })
    else if (!pictureExtensions.includes(extension)) toast('暂不支持预览该文件类型')
    else {
      const path = await withSpinner(() => request.showImg(id))
      if (!path) return toast('图片没有加载出来，请再试一次')
      picture.value = { images: [path] }
      showsPicture.value = true
    }
  }

  return { picture, showsPicture, openFile }
}
