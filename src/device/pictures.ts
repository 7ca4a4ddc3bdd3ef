// Pictures from the album or camera. A picture is passed on as a path; in a browser that is an object URL.
import { UserError } from '@/utils/userError'
import { pickFiles } from './files'
import type { PictureSource } from './phonePictures'
import { system } from './platform'

export interface PictureChoice {
  /** The maximum number of pictures. */
  count?: number
  sourceType?: PictureSource[]
}

/** In px. An identity card stays readable, and the file stays below a few hundred kB. */
const MAX_SIDE_LENGTH = 2000
const JPEG_QUALITY = 0.8

/** Lets the user choose pictures. Rejects with `Cancelled` if the user closes the dialog. */
async function choosePictures({ count = 1, sourceType = ['album', 'camera'] }: PictureChoice): Promise<string[]> {
  if (system !== 'browser') return (await import('./phonePictures')).choosePhonePictures(count, sourceType)
  // With `capture` the phone opens the camera at once. Without it the user chooses between camera and album.
  const attributes = { accept: 'image/*', ...(!sourceType.includes('album') && { capture: 'environment' }) }
  return (await pickFiles(count, attributes)).map((file) => URL.createObjectURL(file))
}

/** Creates a smaller copy of a picture and returns its path. */
export async function compressImg(path: string): Promise<string> {
  const picture = new Image()
  picture.src = path
  await picture.decode().catch((cause) => {
    throw new UserError('这张图片打不开，请换一张', { cause })
  })
  const scale = Math.min(1, MAX_SIDE_LENGTH / Math.max(picture.naturalWidth, picture.naturalHeight))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(picture.naturalWidth * scale)
  canvas.height = Math.round(picture.naturalHeight * scale)
  const context = canvas.getContext('2d')!
  // JPEG has no transparency. Without a white background, transparent parts would turn black.
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  const copy = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', JPEG_QUALITY))
  if (!copy) throw new UserError('这张图片太大，请换一张')
  return URL.createObjectURL(copy)
}

/**
 * Lets the user choose pictures and returns the paths of smaller copies, in the order of the selection. Doesn't upload them. If a
 * picture can't be scaled down, this rejects if `mustCompress` is true, and otherwise returns the original.
 */
export async function uploadFunc(choice: PictureChoice = {}, mustCompress = false): Promise<string[]> {
  const paths = await choosePictures(choice)
  return Promise.all(paths.map((path) => (mustCompress ? compressImg(path) : compressImg(path).catch(() => path))))
}

/** Lets the user choose pictures and returns the path of the first one. Doesn't upload it. */
export async function uploadFuncByMedia({ count }: Pick<PictureChoice, 'count'> = {}): Promise<string> {
  const [first] = await uploadFunc({ count })
  return first
}
