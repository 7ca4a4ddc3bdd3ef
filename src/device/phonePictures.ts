// Pictures from the phone's camera and album. The plug-in scales them down, so that a slow phone can show and upload them.
import { Camera } from '@capacitor/camera'
import { Cancelled } from '@/utils/cancelled'
import { chooseAction } from '@/utils/chooseAction'
import { throwPluginFailure } from './throwPluginFailure'

export type PictureSource = 'album' | 'camera'

const pictureOptions = { targetWidth: 2000, targetHeight: 2000, quality: 90, correctOrientation: true, webUseInput: true }

let isSelectionOpen = false

export async function choosePhonePictures(count: number, sources: PictureSource[]): Promise<string[]> {
  // Ignore a second tap, because it would open a second selection sheet behind the first one.
  if (isSelectionOpen) throw new Cancelled()
  isSelectionOpen = true
  try {
    return await chooseFromSource(count, sources)
  } finally {
    isSelectionOpen = false
  }
}

async function chooseFromSource(count: number, sources: PictureSource[]): Promise<string[]> {
  const labels = { camera: '拍照', album: '从手机相册选择' }
  const source = sources.length > 1 ? await chooseAction(labels) : sources[0]
  const pictures =
    source === 'camera'
      ? [await Camera.takePhoto(pictureOptions).catch(throwPluginFailure)]
      : (await Camera.chooseFromGallery({ ...pictureOptions, allowMultipleSelection: count > 1, limit: count }).catch(throwPluginFailure))
          .results
  return pictures.slice(0, count).map(({ webPath }) => webPath!)
}
