import { reactive, toRaw } from 'vue'
import request from '@/api/common/request'
import { uploadFunc } from '@/device/pictures'
import type { PermissionKind } from '@/store/global.store'
import { Cancelled } from '@/utils/cancelled'
import { UserError } from '@/utils/userError'
import { usePermission } from './usePermission'

/** A picture in a form. `path` is its local URL, `id` its file id after the upload. */
export interface Picture {
  path: string
  id?: string
  /** The file name, if the storage service needs one. */
  name?: string
  /** The upload or download is running. */
  busy?: boolean
  /** The upload or download has failed and can be retried. */
  failed?: boolean
}
export type UploadPicture = (path: string) => Promise<Omit<Picture, 'path'>>

/**
 * Lets the user choose pictures, and asks for the phone's permission if necessary. The page's template must contain the notice that tells
 * the user the purpose: `<PermissionToast v-bind="notice" />`
 */
export function usePictures(purpose = '', permission: PermissionKind = 'carmer') {
  const { notice, requestPermission } = usePermission(permission, purpose)

  /** Returns the paths of the chosen pictures. Rejects with `Cancelled` if the user denies the permission or chooses none. */
  async function choosePictures(count = 1): Promise<string[]> {
    if (!(await requestPermission())) throw new Cancelled()
    return uploadFunc({ count })
  }

  return { notice, choosePictures }
}

/** Uploads a picture and returns its file id. `isSecret` must be true for identity cards, faces and bank cards. */
export async function uploadPicture(path: string, isSecret = false): Promise<string> {
  const reply = await request.upload(path, isSecret)
  if (!reply.data?.id) throw new UserError(reply.message || '图片没有上传成功，请再试一次')
  return reply.data.id
}

/** Returns a picture for each stored file id without waiting for the downloads. Until a picture is downloaded, its `path` is empty. */
export function getStoredPictures(ids: string[] | null = []): Picture[] {
  const pictures = reactive((ids ?? []).map((id): Picture => ({ id, path: '' })))
  pictures.forEach(fetchPicture)
  return pictures
}

export async function fetchPicture(picture: Picture): Promise<void> {
  Object.assign(picture, { busy: true, failed: false })
  picture.path = await request.showImg(picture.id).catch(() => '')
  Object.assign(picture, { busy: false, failed: !picture.path })
}

/** The running uploads, so that no picture is uploaded twice. */
const uploads = new WeakMap<Picture, Promise<unknown>>()

/** Uploads a picture and sets its file id. If that fails, marks the picture as `failed` and throws. */
export function uploadPictureOnce(
  picture: Picture,
  upload: UploadPicture = async (path) => ({ id: await uploadPicture(path) }),
): Promise<unknown> {
  const key = toRaw(picture)
  const runningUpload = uploads.get(key)
  if (runningUpload) return runningUpload
  Object.assign(picture, { busy: true, failed: false })
  const newUpload = upload(picture.path)
    .then((uploaded) => Object.assign(picture, uploaded))
    .catch((error) => {
      picture.failed = true
      throw error
    })
    .finally(() => {
      picture.busy = false
      uploads.delete(key)
    })
  uploads.set(key, newUpload)
  return newUpload
}

/** Uploads the pictures that have no file id yet, and returns the ids of all pictures in their order. */
export async function uploadPictures(pictures: Picture[], upload?: UploadPicture): Promise<string[]> {
  await Promise.all(pictures.map((picture) => picture.id || uploadPictureOnce(picture, upload)))
  return pictures.map(({ id }) => id!)
}
