import { showError } from '@/core/portal/show-error'
import { trackPage } from '@/core/router/current'
import { t } from '@/core/texts'
import type { Photos } from './photo-viewer'
import type { GalleryImage } from './picture'

export interface Ending {
  /** Of the presentation. */
  title: string
  /** What the button is called on the last picture, and on one before it. */
  atEnd: string
  onWayBack: string
}

export interface ImageViewerOptions {
  /** After the last picture comes the first. */
  loop?: boolean
  showDownload?: boolean
  /** A button with three dots: what can be done with the picture in view. Windows open above it. */
  menu?: { title: string; open: (index: number, closeViewer: () => void) => void }
  /** A presentation: once its last picture was seen, a button closes it. */
  ending?: Ending
  /** Once, when the viewer has gone. */
  onClosed?: () => void
}

/**
 * Shows pictures over the whole screen: the gallery from the given address on, or that one alone.
 * Without either nothing happens.
 */
export function openImageViewer(
  address?: string | null,
  gallery: readonly string[] = [],
  options: ImageViewerOptions = {},
): void {
  const addresses = gallery.length > 0 ? gallery : address ? [address] : []
  const index = address ? Math.max(0, addresses.indexOf(address)) : 0
  void open({ addresses, index }, options)
}

/** The pictures of an article, from the one that was tapped on. */
export function openImageGallery(images: readonly GalleryImage[], index = 0): void {
  const separator = t('gallery.views.ModalImageGallery.photo_count_separator')
  void open({ addresses: images.map(({ image }) => image), index, separator })
}

/** Pictures that are gone through one by one, counted as "2 / 5". */
export function openPresentation(
  addresses: readonly string[],
  options: ImageViewerOptions & { ending: Ending },
): void {
  void open({ addresses, index: 0 }, { loop: false, ...options })
}

async function open(photos: Photos, options: ImageViewerOptions = {}): Promise<void> {
  if (photos.addresses.length === 0) return
  const isOnPage = trackPage()
  try {
    const { showPhotos } = await import('./photo-viewer')
    if (isOnPage()) showPhotos(photos, options)
    else options.onClosed?.()
  } catch (error) {
    // The viewer itself couldn't be loaded: whoever waits for its end must not wait for ever.
    if (isOnPage()) showError(error)
    options.onClosed?.()
  }
}
