import { Failure } from '@/core/failure'
import { serialQueue } from '@/core/serial-queue'

const afterOthers = serialQueue()

/**
 * A small copy of a photo that the phone has just taken. Shown as it is, each takes some 30 MB of
 * memory, and a phone that runs out of it ends the app. One after the other, for the same reason.
 */
export const smallCopy = (photo: Blob, width = 360): Promise<Blob> =>
  afterOthers(() => draw(photo, width)).catch(() => photo)

async function draw(photo: Blob, width: number): Promise<Blob> {
  const picture = await createImageBitmap(photo, { resizeWidth: width, resizeQuality: 'medium' })
  const canvas = document.createElement('canvas')
  canvas.width = picture.width
  canvas.height = picture.height
  canvas.getContext('2d')?.drawImage(picture, 0, 0)
  picture.close()
  return new Promise((resolve, reject) => {
    canvas.toBlob(
      (copy) => (copy ? resolve(copy) : reject(new Failure('No picture'))),
      'image/jpeg',
    )
  })
}
