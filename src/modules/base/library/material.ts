import { usePlatformStore } from '@/core/portal/platform'
import { entityTable, type Id } from '@/core/store/entities'
import { plural } from '@/core/texts'
import { emptyArticle, type Article } from '@/patterns/articles/article'
import { addPage, type Page, type Paged, type Pagination } from '@/patterns/lists/paged'
import { fileExtension, type FileItem } from '@/ui/files/file'

/** Kinds of materials, in their order on the page. */
export const libraryKinds = ['folders', 'files', 'pages'] as const
export type LibraryKind = (typeof libraryKinds)[number]

interface Material {
  id: Id
  title: string
  category: { title?: string }
  /** Address of its page on the portal. */
  url: string
}

export interface LibraryFolder extends Material {
  /** Description, HTML. */
  text: string
  counters: Partial<Record<LibraryKind, number>>
  /** Contains something new or changed for the user. */
  hasModified: boolean
}

export interface LibraryFile extends Material {
  /** HTML. */
  description: string
  file: FileItem
  /** New or changed for the user. */
  modified: boolean
}

export interface LibraryPage extends Article, Material {
  views: { views: number }
  modified: boolean
  /** Loaded by the page's own call. Lists have neither text nor likes. */
  isFullRecord: boolean
}

export const libraryFolders = entityTable<LibraryFolder>('library-folder', () => ({
  title: '',
  text: '',
  category: {},
  url: '',
  counters: { folders: 0, files: 0, pages: 0 },
  hasModified: false,
}))

export const libraryFiles = entityTable<LibraryFile>('library-files', () => ({
  title: '',
  description: '',
  category: {},
  url: '',
  file: { id: 0, name: '', ext: '', size: 0, link: '' },
  modified: false,
}))

export const libraryPages = entityTable<LibraryPage>('library-page', () => ({
  ...emptyArticle(),
  url: '',
  views: { views: 0 },
  modified: false,
  isFullRecord: false,
}))

/** The folders, files or pages of a place, loaded page by page. */
export interface LibrarySection extends Paged<Id> {
  id: LibraryKind
  total: number
  perPage: number
}

/** A section as the portal sends it. */
export interface PortalSection<Item = { id: Id }> {
  items: Item[]
  pagination: Partial<Pagination> | null
}

export function librarySection(
  id: LibraryKind,
  section: PortalSection | null | undefined,
): LibrarySection {
  const {
    currentPage = 1,
    totalPages = 1,
    recordsPerPage,
    totalRecords,
  } = section?.pagination ?? {}
  const items = (section?.items ?? []).map((item) => item.id)
  return {
    id,
    items,
    page: currentPage,
    hasMore: currentPage < totalPages,
    total: totalRecords ?? items.length,
    perPage: recordsPerPage ?? items.length,
  }
}

export function addToSection(section: LibrarySection, more: LibrarySection): void {
  addPage(section, more.page, more)
  section.total = more.total
}

/** Number of items on the next page and of all remaining ones; undefined at the end. */
export function remainingItems({ items, hasMore, total, perPage }: LibrarySection) {
  const rest = total - items.length
  return hasMore && rest > 0 ? { next: Math.min(perPage, rest), rest } : undefined
}

/** Keeps further loaded pages if the first page is unchanged. */
export function withLaterPages(
  { items, ...page }: Page<LibrarySection>,
  earlier: readonly LibrarySection[],
): Page<LibrarySection> {
  const keep = (fresh: LibrarySection) => {
    const before = earlier.find(({ id }) => id === fresh.id)
    const isSame =
      before?.total === fresh.total && fresh.items.every((id, i) => id === before.items[i])
    return isSame ? before : fresh
  }
  return { ...page, items: items.map(keep) }
}

/** As "2 folders  3 files". An empty folder has "0 files". */
export function contentsText({ folders = 0, files = 0, pages = 0 }: LibraryFolder['counters']) {
  const counts = { folders, files, pages }
  const shown = libraryKinds.filter((kind) => counts[kind] > 0)
  const text = 'library.components.qv-library-card-folder__counters'
  return (
    (shown.length > 0 ? shown : (['files'] as const))
      // A number stays on the line of its word.
      .map((kind) => plural(`${text}.${kind}`, counts[kind]).replaceAll(' ', '\u00A0'))
      .join('\u00A0 ')
  )
}

export function canDownload({ file }: LibraryFile): boolean {
  const isAllowed =
    fileExtension(file) !== 'pdf' ||
    (usePlatformStore().isPdfDownloadAvailable && !file.lockDownload)
  return Boolean(file.link) && isAllowed
}
