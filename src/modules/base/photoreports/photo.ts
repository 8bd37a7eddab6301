import { getImageUrl } from '@/core/portal/image'
import { entityTable, type Id } from '@/core/store/entities'

export const photoStatuses = ['new', 'modification', 'fixed', 'accepted'] as const
export type PhotoStatus = (typeof photoStatuses)[number]

export interface StoredImage {
  id: Id
  name: string
  /** The picture in full size. */
  link: string
}

export interface Criterion {
  id: Id
  /** HTML. */
  title: string
  /** Met at the last evaluation; null before the first. */
  selected?: boolean | null
}

export interface Photo {
  id: Id
  image: StoredImage | null
  status: PhotoStatus
  percent: number | null
  comments: { count: number; new: boolean }
  /** The zone and the subzone. */
  zones: { title: string }[]
  prevPhotoId: Id | null
  nextPhotoId: Id | null
  criteria: { items: Criterion[] }
  /** A new version can be uploaded. */
  canUpdate: boolean
  canDelete: boolean
  canComment: boolean
  /** Can be accepted or sent back. */
  canModerate: boolean
  /** Can be rated by the criteria. */
  canRate: boolean
  /** Loaded with all fields, not only with its block. */
  isFullRecord: boolean
}

export type PhotoAnswer = Partial<Omit<Photo, 'id' | 'comments'>> & {
  id: Id
  comments?: Partial<Photo['comments']> | null
}

export const photos = entityTable<Photo>('photoreportPhotos', () => ({
  image: null,
  status: 'new',
  percent: null,
  comments: { count: 0, new: false },
  zones: [],
  prevPhotoId: null,
  nextPhotoId: null,
  criteria: { items: [] },
  canUpdate: false,
  canDelete: false,
  canComment: false,
  canModerate: false,
  canRate: false,
  isFullRecord: false,
}))

/** Keeps the known number of comments, which a single photo's answer lacks. */
export function putPhotos(answers: readonly PhotoAnswer[]): void {
  photos.put(
    answers.map(({ comments, ...photo }) => ({
      ...photo,
      comments: { count: 0, new: false, ...photos.get(photo.id)?.comments, ...comments },
    })),
  )
}

/** The address of a picture in the given size. */
export function smallPicture(image: StoredImage | null | undefined, width = 360, height = 270) {
  const size = { quality: 90, width, height }
  return getImageUrl(image, { keepRatio: true, format: 'jpg', ...size }) ?? undefined
}
