import { defineStore } from 'pinia'
import { useNetworkStore } from '@/core/offline/network'
import { toArray, unwrap, withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { newFeed, withCategories, type FeedCategory } from '@/patterns/feed/feed'
import { voteAt } from '@/patterns/likes/vote-at'
import { emptyList, type Page, type Paged } from '@/patterns/lists/paged'
import type { FileItem } from '@/ui/files/file'
import {
  libraryFiles,
  libraryFolders,
  libraryKinds,
  libraryPages,
  librarySection,
  type LibraryFile,
  type LibraryFolder,
  type LibraryKind,
  type LibraryPage,
  type LibrarySection,
  type PortalSection,
} from './material'

/** A category of the library, or a folder. */
export type Place = { category: Id } | { directory: Id }

interface Listing {
  data: {
    folders: PortalSection<LibraryFolder>
    files: PortalSection<LibraryFile>
    pages: PortalSection<LibraryPage>
    /** Inside a folder, the folder itself. */
    directory: LibraryFolder | null
  }
  categories?: { id: Id; title: string }[]
}

/** A material on the home page. */
export interface HomeMaterial {
  id: Id
  title: string
  type: string
  file?: FileItem | null
  url: string
  new?: boolean
}

export const homeLists = ['new', 'viewed'] as const
export type HomeList = (typeof homeLists)[number]

/** Everything loaded for a search and order. */
interface Arranged {
  term: string
  activeSortIndex: number
  categories: FeedCategory<LibrarySection>[]
  /** Content of folders by their ids. */
  folders: Record<string, Paged<LibrarySection>>
}

export const sorts = [
  { value: 'title', title: 'library.store.items_sort_by_name' },
  { value: 'date', title: 'library.store.items_sort_by_date' },
  { value: 'modified', title: 'library.store.items_sort_by_change_date' },
]

const tables = { folders: libraryFolders, files: libraryFiles, pages: libraryPages }

function putItems(kind: LibraryKind, items: { id: Id }[]): void {
  tables[kind].put(items)
}

export const useLibraryStore = defineStore('library', {
  persist: ['home', 'homeTab'],
  state: () => ({
    categories: newFeed<LibrarySection>(),
    folders: {} as Arranged['folders'],
    /** The search term, which also filters folders. */
    term: '',
    activeSortIndex: 1,
    /** The lists of the last search and order. */
    previous: undefined as Arranged | undefined,
    home: { new: [], viewed: [] } as Record<HomeList, HomeMaterial[]>,
    /** The chosen list on the home page. */
    homeTab: 'new' as HomeList,
  }),
  actions: {
    folderOf(id: Id): Paged<LibrarySection> {
      this.folders[String(id)] ??= emptyList()
      return this.folders[String(id)]!
    },

    /**
     * Changes the search or order, which loads all lists again. Going back to the last ones shows their lists at
     * once, also without a network.
     */
    arrange(order: { term?: string; sort?: number }) {
      const { previous, term, activeSortIndex, categories, folders } = this
      const current: Arranged = { term, activeSortIndex, categories, folders }
      const next = { term: order.term ?? term, activeSortIndex: order.sort ?? activeSortIndex }
      const cached = [current, previous].find(
        (one) => one?.term === next.term && one.activeSortIndex === next.activeSortIndex,
      )
      if (categories.some(({ list }) => list.page > 0)) this.previous = current
      const emptied = {
        ...next,
        folders: {},
        categories: categories.map((category) => ({ ...category, list: emptyList() })),
      }
      Object.assign(this, (useNetworkStore().isOffline && cached) || emptied)
    },

    queryOf(place: Place, page = 1) {
      return {
        term: this.term,
        page,
        category: 'category' in place ? place.category : undefined,
        sort: sorts[this.activeSortIndex]!.value,
      }
    },

    async getData(place: Place): Promise<Page<LibrarySection>> {
      const address =
        'directory' in place
          ? portalPath`/api/v1/library/directory/${place.directory}`
          : '/api/v1/library'
      const answer = await portalHttpClient.get<Listing>(address, { params: this.queryOf(place) })
      const { categories } = answer.data
      const data: Partial<Listing['data']> = answer.data.data ?? {}
      if (data.directory) libraryFolders.put(data.directory)
      for (const kind of libraryKinds) putItems(kind, data[kind]?.items ?? [])
      if ('category' in place) {
        this.categories = withCategories(this.categories, categories)
      }
      const sections = libraryKinds.map((kind) => librarySection(kind, data[kind]))
      return { items: sections.filter(({ items }) => items.length > 0), hasMore: false }
    },

    /** Loads another page of a section. */
    async getMore({
      kind,
      page,
      place,
    }: {
      kind: LibraryKind
      page: number
      place: Place
    }): Promise<LibrarySection> {
      const address =
        'directory' in place
          ? portalPath`/api/v1/library/${kind}/${place.directory}`
          : portalPath`/api/v1/library/${kind}`
      const { data } = await portalHttpClient.get<{ data: PortalSection }>(address, {
        params: this.queryOf(place, page),
      })
      putItems(kind, data.data.items)
      return librarySection(kind, data.data)
    },

    async getPageById(id: Id): Promise<LibraryPage> {
      const { data } = await portalHttpClient.get<{
        page: LibraryPage & { directory: LibraryFolder | null }
      }>(portalPath`/api/v1/library/page/${id}`)
      const { directory, ...page } = withId(data.page, id)
      if (directory) libraryFolders.put(directory)
      // Reading the page removes its "new" mark.
      libraryPages.put({ ...page, modified: false, isFullRecord: true })
      return page
    },

    setVote: voteAt('/api/v1/library/page'),

    /** Marks a file as seen, which this GET does at the portal. */
    async setViewedFile(id: Id) {
      await portalHttpClient.get(portalPath`/api/v1/library/file/${id}`, { isWrite: true })
      const wasNew = libraryFiles.get(id)?.modified
      libraryFiles.put({ id, modified: false })
      // Loads the folder again to find out whether it contains something new.
      const directory = Object.keys(this.folders).find((folder) =>
        this.folders[folder]!.items.some((one) => one.id === 'files' && one.items.includes(id)),
      )
      if (wasNew && directory) await this.getData({ directory })
    },

    async getHomeList(list: HomeList) {
      type Answer = { items?: HomeMaterial[] }
      const { data } = await portalHttpClient.get<{ data?: Answer } | Answer>(
        portalPath`/api/v1/dashboard/library/${list}`,
      )
      this.home[list] = toArray(unwrap<Answer>(data).items)
    },
  },
})
