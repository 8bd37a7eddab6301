import type { Id } from '@/core/store/entities'
import type { Pagination } from '@/patterns/lists/paged'
import type { PhotoAnswer, PhotoStatus } from './photo'

/** The status of a zone or subzone, by its photos. */
export type ZoneStatus = PhotoStatus | 'empty'

/** A group of photos: a subzone, or the photos of the zone itself. */
export interface Block {
  id: Id
  /** The photos of the zone itself. */
  isOwn: boolean
  title: string
  status: ZoneStatus
  photos: Id[]
  /** The number of photos on the portal. */
  count: number
  /** The last loaded page; 0 before the first. */
  page: number
  hasMore: boolean
}

export interface Zone {
  id: Id
  title: string
  description: string
  status: ZoneStatus
  /** The photos of the zone itself come first. */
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
    blocks: [
      toBlock(zone, true),
      ...(zone.subZones ?? []).map((subZone) => toBlock(subZone, false)),
    ],
  }
}

/** After the first upload the portal's status "empty" is outdated. */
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

/** Hides empty blocks, except those where the user can add photos or has unfinished uploads. */
export function shownBlocks({ blocks }: Zone, showsEmpty: (block: Block) => boolean): Block[] {
  return blocks.filter((block) => block.count > 0 || showsEmpty(block))
}

export function countEmptyBlocks(zones: readonly Zone[]): number {
  return zones.flatMap(({ blocks }) => blocks).filter(({ count }) => count === 0).length
}
