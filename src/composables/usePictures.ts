import request from '@/api/common/request'
import { uploadFunc } from '@/device/pictures'
import type { PermissionKind } from '@/store/global.store'
import { Cancelled } from '@/utils/cancelled'
import { isOk } from '@/utils/isOk'
import { UserError } from '@/utils/userError'
import { usePermission } from './usePermission'

/** A picture of a form: where it is on this phone, and its file id once the backend keeps it. */
export interface Picture {
  path: string
  id?: string
  /** Where the place that keeps it wants one. */
  name?: string
}

/**
 * Lets the user choose pictures for a purpose that the phone may have to ask about.
 * The notice that tells it stands in the same template: `<PermissionToast v-bind="notice" />`
 */
export function usePictures(purpose = '', type: PermissionKind = 'carmer') {
  const { notice, allowed } = usePermission(type, purpose)

  /** The paths of one or more pictures; a refusal or a closed choice rejects with `Cancelled`. */
  async function choose(count = 1): Promise<string[]> {
    if (!(await allowed())) throw new Cancelled()
    return uploadFunc({ count })
  }

  return { notice, choose }
}

/** The file id under which the backend keeps the picture. `secret` marks identity cards, faces and bank cards. */
export async function uploadPicture(path: string, secret = false): Promise<string> {
  const reply = await request.upload(path, secret)
  if (!isOk(reply) || !reply.data?.id) throw new UserError(reply.message || '图片没有上传成功，请再试一次')
  return reply.data.id
}

/** Pictures that were stored before, in their order. One that can't be fetched just now keeps its id and has no path. */
export const storedPictures = (ids: string[]): Promise<Picture[]> =>
  Promise.all(ids.map(async (id) => ({ id, path: await request.showImg(id).catch(() => '') })))

/** The file ids of all pictures in their order, for the form's record: those that have none yet are stored now, side by side. */
export async function storePictures(pictures: Picture[]): Promise<string[]> {
  return Promise.all(pictures.map(async (picture) => (picture.id ??= await uploadPicture(picture.path))))
}
