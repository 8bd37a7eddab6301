import { showError } from '@/core/portal/show-error'
import { trackOpening, trackPage } from '@/core/router/current'
import { t } from '@/core/texts'
import { isPageCovered } from '@/core/windows/layers'
import type { Photos } from './photo-viewer'
import type { GalleryImage } from './picture'

export interface Ending {
  /** Title of the presentation. */
  title: string
  /** The button's label on the last picture, and on earlier ones. */
  atEnd: string
  onWayBack: string
}

export interface ImageViewerOptions {
  /** The first picture follows the last. */
  loop?: boolean
  showDownload?: boolean
  /** Opens the actions of the visible picture by a three-dots button. */
  menu?: { title: string; open: (index: number, closeViewer: () => void) => void }
}

export interface PresentationOptions {
  /** The button that closes the viewer once the last picture was shown. */
  ending?: Ending
  /** Called when the viewer has closed. */
  onClosed?: () => void
}

/**
 * Shows a gallery full screen, starting with the given address, or only that picture. Without pictures nothing
 * happens.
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

/** Shows an article's pictures, starting with the tapped one. */
export function openImageGallery(images: readonly GalleryImage[], index = 0): void {
  const separator = t('gallery.views.ModalImageGallery.photo_count_separator')
  void open({ addresses: images.map(({ image }) => image), index, separator })
}

/**
 * Shows pictures one by one, with a counter as "2 / 5". It may open without a tap, so it doesn't cover an open window.
 * Calls `onSeen` once the user has closed it, but not if a link or push has.
 */
export function openPresentation(
  addresses: readonly string[],
  ending: Ending,
  onSeen: () => void,
): void {
  const isOnPage = trackPage()
  const onClosed = () => isOnPage() && onSeen()
  const mayOpen = () => isOnPage() && !isPageCovered.value
  void open({ addresses, index: 0 }, { loop: false, ending, onClosed }, mayOpen)
}

async function open(
  photos: Photos,
  options: ImageViewerOptions & PresentationOptions = {},
  mayOpen?: () => boolean,
): Promise<void> {
  if (photos.addresses.length === 0) return
  const isWanted = mayOpen ?? trackOpening()
  try {
    const { showPhotos } = await import('./photo-viewer')
    if (isWanted()) showPhotos(photos, options)
  } catch (error) {
    if (isWanted()) showError(error)
  }
}
