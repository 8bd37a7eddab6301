import { usePlatformStore } from '@/core/portal/platform'
import { entityTable, type Id } from '@/core/store/entities'
import { plural } from '@/core/texts'
import { emptyArticle, type Article } from '@/patterns/articles/article'
import { addPage, type Page, type Paged, type Pagination } from '@/patterns/lists/paged'
import { fileExtension, type FileItem } from '@/ui/files/file'

/** What a list of the library holds, in the order in which it shows them. */
export const libraryKinds = ['folders', 'files', 'pages'] as const
export type LibraryKind = (typeof libraryKinds)[number]

interface Material {
  id: Id
  title: string
  category: { title?: string }
  /** Its page on the portal. */
  url: string
}

export interface LibraryFolder extends Material {
  /** Description, HTML. */
  text: string
  counters: Partial<Record<LibraryKind, number>>
  /** Something in it is new to the user or has changed. */
  hasModified: boolean
}

export interface LibraryFile extends Material {
  /** HTML. */
  description: string
  file: FileItem
  /** New to the user, or changed since they opened it. */
  modified: boolean
}

export interface LibraryPage extends Article, Material {
  views: { views: number }
  modified: boolean
  /** Read from the page's own call; lists tell neither its text nor its likes. */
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

/** The folders, files or pages of one place; more of them come by "show more". */
export interface LibrarySection extends Paged<Id> {
  id: LibraryKind
  total: number
  perPage: number
}

/** As the portal sends a section. */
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

/** How many the next page brings, and how many are still to come in all; nothing at the end. */
export function stillToCome({ items, hasMore, total, perPage }: LibrarySection) {
  const rest = total - items.length
  return hasMore && rest > 0 ? { next: Math.min(perPage, rest), rest } : undefined
}

/** A place that is loaded anew keeps the later pages that were read as long as its first is the same. */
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

/** "2 folders  3 files": only what there is; a folder without anything has no files. */
export function contentsText({ folders = 0, files = 0, pages = 0 }: LibraryFolder['counters']) {
  const counts = { folders, files, pages }
  const shown = libraryKinds.filter((kind) => counts[kind] > 0)
  return (shown.length > 0 ? shown : (['files'] as const))
    .map((kind) =>
      plural(`library.components.qv-library-card-folder__counters.${kind}`, counts[kind]),
    )
    .join('\u00A0\u00A0')
}

export function canDownload({ file }: LibraryFile): boolean {
  const isAllowed =
    fileExtension(file) !== 'pdf' ||
    (usePlatformStore().isPdfDownloadAvailable && !file.lockDownload)
  return Boolean(file.link) && isAllowed
}
