/** A picture of a gallery, with thumbnails. */
export interface GalleryImage {
  image: string
  preview?: string
  preview_image?: string
}

/** A picture for a tile. Some records have a thumbnail only. */
export type PreviewImage = Partial<GalleryImage>

export function previewOf({ preview, preview_image, image }: PreviewImage): string | undefined {
  return preview || preview_image || image
}
