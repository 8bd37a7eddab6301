export interface ImageViewerOptions {
  /** After the last picture comes the first. */
  loop?: boolean
  showDownload?: boolean
  /** Once, when the viewer has gone. */
  onClosed?: () => void
}

/**
 * Shows pictures over the whole screen: the gallery from the given address on, or that one alone.
 * Without either nothing happens, and so while the viewer is open.
 */
export function openImageViewer(
  address?: string | null,
  gallery: readonly string[] = [],
  options: ImageViewerOptions = {},
): void {
  const pictures = gallery.length > 0 ? gallery : address ? [address] : []
  if (pictures.length === 0) return
  void import('./photo-viewer').then(({ showPhotos }) =>
    showPhotos(pictures, address ? pictures.indexOf(address) : 0, options),
  )
}
