import PhotoSwipe from 'photoswipe'
import 'photoswipe/style.css'
import type { ImageViewerOptions } from './image-viewer'

let viewer: PhotoSwipe | undefined

export function showPhotos(
  pictures: readonly string[],
  index: number,
  { onClosed, ...options }: ImageViewerOptions,
): void {
  if (viewer) return
  viewer = new PhotoSwipe({
    ...options,
    index: Math.max(0, index),
    dataSource: pictures.map((src) => ({ src })),
  })
  viewer.on('destroy', () => {
    viewer = undefined
    onClosed?.()
  })
  viewer.init()
}
