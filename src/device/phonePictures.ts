// The phone's own camera and album. Their pictures come small enough for a slow phone to show and send.
import { Camera } from '@capacitor/camera'
import { Cancelled } from '@/utils/cancelled'
import { chooseAction } from '@/utils/chooseAction'
import { throwPluginFailure } from './throwPluginFailure'

export type PictureSource = 'album' | 'camera'

const size = { targetWidth: 2000, targetHeight: 2000, quality: 90, correctOrientation: true, webUseInput: true }

let choosing = false

export async function choosePhonePictures(count: number, sources: PictureSource[]): Promise<string[]> {
  // An impatient second tap would open a second sheet behind the first.
  if (choosing) throw new Cancelled()
  choosing = true
  try {
    return await choose(count, sources)
  } finally {
    choosing = false
  }
}

async function choose(count: number, sources: PictureSource[]): Promise<string[]> {
  const names = { camera: '拍照', album: '从手机相册选择' }
  const source = sources.length > 1 ? await chooseAction(names) : sources[0]
  const pictures =
    source === 'camera'
      ? [await Camera.takePhoto(size).catch(throwPluginFailure)]
      : (await Camera.chooseFromGallery({ ...size, allowMultipleSelection: count > 1, limit: count }).catch(throwPluginFailure)).results
  return pictures.slice(0, count).map(({ webPath }) => webPath!)
}
