import { reactive, toRaw } from 'vue'
import request from '@/api/common/request'
import { uploadFunc } from '@/device/pictures'
import type { PermissionKind } from '@/store/global.store'
import { Cancelled } from '@/utils/cancelled'
import { UserError } from '@/utils/userError'
import { usePermission } from './usePermission'

/** A picture of a form: where it is on this phone, and its file id once the backend keeps it. */
export interface Picture {
  path: string
  id?: string
  /** Where the place that keeps it wants one. */
  name?: string
  /** On its way, to the backend or from there. */
  busy?: boolean
  /** Didn't get there: waits for another try. */
  failed?: boolean
}
export type StorePicture = (path: string) => Promise<Omit<Picture, 'path'>>

/**
 * Lets the user choose pictures for a purpose that the phone may have to ask about.
 * The notice that tells it stands in the same template: `<PermissionToast v-bind="notice" />`
 */
export function usePictures(purpose = '', type: PermissionKind = 'carmer') {
  const { notice, requestPermission } = usePermission(type, purpose)

  /** The paths of one or more pictures; a refusal or a closed choice rejects with `Cancelled`. */
  async function choose(count = 1): Promise<string[]> {
    if (!(await requestPermission())) throw new Cancelled()
    return uploadFunc({ count })
  }

  return { notice, choose }
}

/** The file id under which the backend keeps the picture. `secret` marks identity cards, faces and bank cards. */
export async function uploadPicture(path: string, secret = false): Promise<string> {
  const reply = await request.upload(path, secret)
  if (!reply.data?.id) throw new UserError(reply.message || '图片没有上传成功，请再试一次')
  return reply.data.id
}

/** Pictures that were stored before, in their order. Nothing waits for them: each shows itself as soon as it is there. */
export function storedPictures(ids: string[] | null = []): Picture[] {
  const pictures = reactive((ids ?? []).map((id): Picture => ({ id, path: '' })))
  pictures.forEach(fetchPicture)
  return pictures
}

export async function fetchPicture(picture: Picture): Promise<void> {
  Object.assign(picture, { busy: true, failed: false })
  picture.path = await request.showImg(picture.id).catch(() => '')
  Object.assign(picture, { busy: false, failed: !picture.path })
}

/** Pictures on their way, so that none is sent twice. */
const sent = new WeakMap<Picture, Promise<unknown>>()

/** Gives a picture its file id. One that can't be stored stays, marked, and is a failure. */
export function storePicture(
  picture: Picture,
  store: StorePicture = async (path) => ({ id: await uploadPicture(path) }),
): Promise<unknown> {
  const key = toRaw(picture)
  const underWay = sent.get(key)
  if (underWay) return underWay
  Object.assign(picture, { busy: true, failed: false })
  const deed = store(picture.path)
    .then((kept) => Object.assign(picture, kept))
    .catch((error) => {
      picture.failed = true
      throw error
    })
    .finally(() => {
      picture.busy = false
      sent.delete(key)
    })
  sent.set(key, deed)
  return deed
}

/** The file ids of all pictures in their order, for the form's record: those that have none yet are stored now, side by side. */
export async function storePictures(pictures: Picture[], store?: StorePicture): Promise<string[]> {
  await Promise.all(pictures.map((picture) => picture.id || storePicture(picture, store)))
  return pictures.map(({ id }) => id!)
}
