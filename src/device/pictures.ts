// Pictures from the album or the camera. They are handed on as paths: in a browser an object URL stands for the file.
import { UserError } from '@/utils/userError'
import { pickFiles } from './files'
import type { PictureSource } from './phonePictures'
import { system } from './platform'

export interface PictureChoice {
  /** The most pictures the user may pick. */
  count?: number
  sourceType?: PictureSource[]
}

/** Enough to read an identity card, and a few hundred kB at most. */
const LONGEST_SIDE = 2000
const QUALITY = 0.8

/** Lets the user choose; a closed choice rejects with `Cancelled`. */
async function choosePictures({ count = 1, sourceType = ['album', 'camera'] }: PictureChoice): Promise<string[]> {
  if (system !== 'browser') return (await import('./phonePictures')).choosePhonePictures(count, sourceType)
  // Without it phones ask whether to take a new picture.
  const kind = { accept: 'image/*', ...(!sourceType.includes('album') && { capture: 'environment' }) }
  return (await pickFiles(count, kind)).map((file) => URL.createObjectURL(file))
}

/** The path of a smaller copy. */
export async function compressImg(path: string): Promise<string> {
  const picture = new Image()
  picture.src = path
  await picture.decode().catch((cause) => {
    throw new UserError('这张图片打不开，请换一张', { cause })
  })
  const scale = Math.min(1, LONGEST_SIDE / Math.max(picture.naturalWidth, picture.naturalHeight))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(picture.naturalWidth * scale)
  canvas.height = Math.round(picture.naturalHeight * scale)
  const pen = canvas.getContext('2d')!
  // What is transparent would turn black.
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
  const copy = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', QUALITY))
  if (!copy) throw new UserError('这张图片太大，请换一张')
  return URL.createObjectURL(copy)
}

/**
 * The pictures that the user chooses, in their order, small enough to be sent. With `compress` a picture that can't be
 * made smaller is a failure; without, it is taken as it is.
 */
export async function uploadFunc(choice: PictureChoice = {}, compress = false): Promise<string[]> {
  const paths = await choosePictures(choice)
  return Promise.all(paths.map((path) => (compress ? compressImg(path) : compressImg(path).catch(() => path))))
}

/** The first picture that the user chooses. */
export async function uploadFuncByMedia({ count }: Pick<PictureChoice, 'count'> = {}): Promise<string> {
  const [first] = await uploadFunc({ count })
  return first
}
