import type { Id } from '@/core/store/entities'
import type { Pagination } from '@/patterns/lists/paged'
import type { PhotoAnswer, PhotoStatus } from './photo'

/** Of a zone or a part of it, by the photos that it holds. */
export type ZoneStatus = PhotoStatus | 'empty'

/** A place for photos: a part of a zone, or what belongs to the zone as a whole. */
export interface Block {
  id: Id
  /** The zone's own photos. */
  isOwn: boolean
  title: string
  status: ZoneStatus
  photos: Id[]
  /** How many there are on the portal. */
  count: number
  /** The last page that came; 0 before the first. */
  page: number
  hasMore: boolean
}

export interface Zone {
  id: Id
  title: string
  description: string
  status: ZoneStatus
  /** The zone's own photos first. */
  blocks: Block[]
}

export interface PhotosAnswer {
  items?: PhotoAnswer[] | null
  pagination?: Pagination | null
}

interface BlockAnswer {
  id: Id
  title: string
  status: ZoneStatus
  photoCount?: number
  photos?: PhotosAnswer | null
}

export interface ZoneAnswer extends BlockAnswer {
  description?: string | null
  globalStatus: ZoneStatus
  subZones?: BlockAnswer[] | null
}

function toBlock({ id, title, status, photoCount = 0, photos }: BlockAnswer, isOwn: boolean) {
  const ids = (photos?.items ?? []).map((photo) => photo.id)
  const count = photos?.pagination?.totalRecords ?? (photos ? ids.length : photoCount)
  const isKnown = ids.length > 0 || count === 0
  const page = photos?.pagination?.currentPage ?? 1
  return {
    id,
    isOwn,
    title,
    status: status || 'new',
    photos: ids,
    count,
    page: isKnown ? page : 0,
    hasMore: isKnown ? page < (photos?.pagination?.totalPages ?? 1) : true,
  }
}

export function toZone(zone: ZoneAnswer): Zone {
  return {
    id: zone.id,
    title: zone.title,
    description: zone.description ?? '',
    status: zone.globalStatus || 'new',
    blocks: [toBlock(zone, true), ...(zone.subZones ?? []).map((one) => toBlock(one, false))],
  }
}

/** What has just been uploaded is new, whatever the portal said of the empty place before. */
function statusBy(count: number, status: ZoneStatus): ZoneStatus {
  if (count === 0) return 'empty'
  return status === 'empty' ? 'new' : status
}

export const blockStatus = ({ count, status }: Block) => statusBy(count, status)

export function zoneStatus({ blocks, status }: Zone): ZoneStatus {
  return statusBy(
    blocks.reduce((sum, { count }) => sum + count, 0),
    status,
  )
}

/** Empty places are of use only to somebody who fills them, or whose photos haven't arrived there. */
export function shownBlocks({ blocks }: Zone, isOfUse: (block: Block) => boolean): Block[] {
  return blocks.filter((block) => block.count > 0 || isOfUse(block))
}

export function countEmptyBlocks(zones: readonly Zone[]): number {
  return zones.flatMap(({ blocks }) => blocks).filter(({ count }) => count === 0).length
}
