import { ref } from 'vue'
import request from '@/api/common/request'
import { toast, withSpinner } from '@/utils/feedback'
import { openContract } from '@/utils/openContract'

const pictures = ['jpg', 'jpeg', 'png', 'gif', 'bmp', 'webp', 'svg', 'ico']

/**
 * Opens a stored file as its name says: a picture over the page, a PDF in the contract viewer. The page has the picture's
 * place: `<PicturePreview v-bind="picture" v-model:show="showsPicture" />`
 */
export function useStoredFile() {
  const picture = ref({ images: [] as string[] })
  const showsPicture = ref(false)

  async function open(name?: string | null, id?: string | null): Promise<void> {
    if (!id) return
    const ending = (name ?? '').split('.').at(-1)!.toLowerCase()
    if (ending === 'pdf') openContract({ fileId: id })
    else if (!pictures.includes(ending)) toast('暂不支持预览该文件类型')
    else {
      const path = await withSpinner(() => request.showImg(id))
      if (!path) return toast('图片没有加载出来，请再试一次')
      picture.value = { images: [path] }
      showsPicture.value = true
    }
  }

  return { picture, showsPicture, open }
}
