import { Failure } from '@/core/failure'
import { serialQueue } from '@/core/serial-queue'

const afterOthers = serialQueue()

/**
 * A thumbnail of a new photo. The photo itself would take some 30 MB of memory, and a phone without memory ends
 * the app. For the same reason thumbnails are made one by one.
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
