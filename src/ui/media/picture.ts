/** A picture of a gallery; the small ones stand in for it until it is opened. */
export interface GalleryImage {
  image: string
  preview?: string
  preview_image?: string
}

/** What a tile can show: some records know nothing but their small picture. */
export type PreviewImage = Partial<GalleryImage>

export function previewOf({ preview, preview_image, image }: PreviewImage): string | undefined {
  return preview || preview_image || image
}
