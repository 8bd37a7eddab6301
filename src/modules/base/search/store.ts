import { defineStore } from 'pinia'
import { latest } from '@/core/latest'
import { isClosedLink } from '@/core/links/interceptor'
import { useModulesStore } from '@/core/modules/modules'
import { appModules } from '@/core/modules/registry'
import { serverModuleNames } from '@/core/modules/server-names'
import { asSent, toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import type { UserAvatar } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'
import { emptyList, hasMoreAfter, type Page, type Pagination } from '@/patterns/lists/paged'
import type { SearchTag } from '@/ui/tags/tag'

/** A result as the portal sends it. */
interface PortalHit {
  /** The module's name in the user's language. */
  categoryName: string
  avatar?: Exclude<UserAvatar, string> & { deleted?: boolean }
  ext?: string
  /** HTML, as is the description. */
  title: string
  description?: string
  tags?: SearchTag[]
  webUrl: string
  mobilePath?: string
}

export interface SearchHit extends PortalHit {
  id: string
}

/** Number of results in a module, or in all of them for "all". */
export interface SearchModuleCount {
  module: { key: string; name: string }
  total: number
}

interface SearchResponse {
  criteria: { pagination: Pagination }
  /** 0 instead of an empty list, as `count` is read as a number. */
  count: SearchModuleCount[] | 0
  items: PortalHit[]
}

const newSearch = () => ({
  searchText: '',
  activeTags: [] as SearchTag[],
  modules: [] as SearchModuleCount[],
  activeModule: 'all',
  /** Replaced when the text, tags or module change, so that older answers are ignored. */
  searchResults: emptyList<SearchHit>(),
})

/** Shorter texts would have too many results. */
const shortest = 2

const histories = latest()

/** Whether the module is closed. The search uses names of modules or of their items. */
function isClosed(key: string): boolean {
  const owner = appModules().find(
    ({ name, itemPages = {} }) =>
      name === (serverModuleNames[key] ?? key) || Object.hasOwn(itemPages, key),
  )
  return owner !== undefined && useModulesStore().isClosed(owner.name)
}

/** Leaves out results in closed modules, which couldn't be opened. */
function openOnes({ count: counts, items }: SearchResponse) {
  const count = toArray(counts || [])
  const closed = count.filter(({ module }) => isClosed(module.key))
  const hidden = closed.reduce((sum, { total }) => sum + total, 0)
  return {
    count: count
      .filter((one) => !closed.includes(one))
      .map((one) => (one.module.key === 'all' ? { ...one, total: one.total - hidden } : one)),
    items: toArray(items).filter(
      ({ categoryName, webUrl }) =>
        !isClosedLink(webUrl) && !closed.some(({ module }) => module.name === categoryName),
    ),
  }
}

export const useSearchStore = defineStore('search', {
  state: () => ({
    ...newSearch(),
    /** Searches that were left for a result, by their place in the browser's history. */
    left: {} as Record<number, ReturnType<typeof newSearch>>,
    /** Popular tags. */
    tags: [] as SearchTag[],
    history: [] as { id: Id; text: string }[],
  }),
  getters: {
    term: ({ searchText }) => (searchText.trim().length >= shortest ? searchText.trim() : ''),
    isActive(): boolean {
      return this.term !== '' || this.activeTags.length > 0
    },
    filteredModules: ({ modules }) => modules.filter(({ total }) => total > 0),
  },
  actions: {
    updateSearchText(text: string) {
      const { term } = this
      this.searchText = text
      if (term !== this.term) this.clearResults()
    },
    setActiveTags(tags: readonly SearchTag[]) {
      this.activeTags = [...tags]
      this.clearResults()
    },
    /** Searches for this tag only. */
    selectTag(tag: SearchTag) {
      this.searchText = ''
      this.setActiveTags([this.tags.find(({ name }) => name === tag.name) ?? tag])
    },
    clearResults() {
      this.modules = []
      this.activeModule = 'all'
      this.searchResults = emptyList()
    },
    updateActiveModule(key: string) {
      this.activeModule = key
      this.searchResults = emptyList()
    },

    leave(place: number) {
      const { searchText, activeTags, modules, activeModule, searchResults } = this
      this.left[place] = { searchText, activeTags, modules, activeModule, searchResults }
    },
    /** The user may have searched for something else after opening a result. */
    resume(place: number) {
      Object.assign(this, this.left[place])
    },
    end() {
      Object.assign(this, newSearch())
    },

    async getSearch(page = 1): Promise<Page<SearchHit>> {
      const { searchResults, term, activeTags } = this
      const { data } = await portalHttpClient.get<SearchResponse>('/api/v1/search/search', {
        params: {
          page,
          tags: activeTags.map((tag) => asSent(tag, 'name')),
          term: term || undefined,
          module: this.activeModule,
        },
      })
      const { count, items } = openOnes(data)
      if (searchResults === this.searchResults) this.modules = count
      const hits = items.map((hit, i) => ({ ...hit, id: `${page}-${i}` }))
      // A search by tags only shows its first page, as it has too many results.
      return { items: hits, hasMore: term !== '' && hasMoreAfter(data.criteria.pagination) }
    },

    async getTags() {
      const { data } = await portalHttpClient.get<{ items: SearchTag[] }>('/api/v1/search/tags')
      this.tags = toArray(data.items)
    },
    async getSearchTags(term: string): Promise<SearchTag[]> {
      const { data } = await portalHttpClient.get<{ items: SearchTag[] }>('/api/v1/search/tags', {
        params: { page: 1, term },
      })
      return toArray(data.items)
    },

    async getHistory() {
      const isNewest = histories.start()
      const { data } = await portalHttpClient.get<{ items: { id: Id; text: string }[] }>(
        '/api/v1/search/history',
      )
      if (isNewest()) this.history = toArray(data.items)
    },
    async resetSearchHistory() {
      const { history } = this
      this.history = []
      histories.drop()
      try {
        await portalHttpClient.get('/api/v1/search/history/delete', { isWrite: true })
        // Ignores an older answer that is still on its way.
        histories.drop()
      } catch (error) {
        this.history = history
        throw error
      }
    },
  },
})
