// Shows the camera's video in a page, for photos in which a face or a document has to fit into an outline.

export type CameraSide = 'front' | 'back'

export const openCamera = (side: CameraSide): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia({ video: { facingMode: side === 'front' ? 'user' : 'environment' } })

export const closeCamera = (stream?: MediaStream): void => stream?.getTracks().forEach((track) => track.stop())

/** Takes a photo of the current video frame and returns its object URL. */
export function takePicture(video: HTMLVideoElement): Promise<string> {
  const canvas = document.createElement('canvas')
  canvas.width = video.videoWidth
  canvas.height = video.videoHeight
  canvas.getContext('2d')!.drawImage(video, 0, 0)
  return new Promise((resolve, reject) => {
    canvas.toBlob((picture) => (picture ? resolve(URL.createObjectURL(picture)) : reject(new Error('no picture'))), 'image/jpeg', 0.6)
  })
}
