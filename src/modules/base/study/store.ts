import { defineStore } from 'pinia'
import { toArray } from '@/core/portal/answer'
import { isNotFound, portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { addPage, emptyList, hasMoreAfter, type Page, type SentPage } from '@/patterns/lists/paged'
import {
  chosenOptions,
  newCategory,
  type StudyCategory,
  type StudyFilter,
  type StudyItem,
  type StudyRow,
} from './study'

type SentCategory = Pick<StudyCategory, 'id' | 'title' | 'new'>
interface StudyCatalogueReply {
  /** A list, or a record whose values make the list. */
  categories?: SentCategory[] | Record<string, SentCategory>
  data?: { actual?: StudyItem[]; page?: SentPage<StudyItem>; filters?: StudyFilter[] } | null
}

const pageOf = (page: SentPage<StudyItem> | null | undefined): Page<StudyRow> => ({
  items: (page?.items ?? []).map((item) => ({ id: `${item.type}-${item.id}`, item })),
  hasMore: hasMoreAfter(page?.pagination),
})

export const useStudyStore = defineStore('study', {
  state: () => ({
    /** Empty for the portal's first category. */
    activeCategoryId: '',
    /** Before the first answer: a single one without a title. Its id is that of the address, or empty. */
    categories: [newCategory('')],
  }),
  getters: {
    activeCategory: ({ categories, activeCategoryId }): StudyCategory =>
      categories.find(({ id }) => id === activeCategoryId) ?? categories[0]!,
  },
  actions: {
    openCategory(id: string) {
      this.activeCategoryId = id
      const [first] = this.categories
      // Before the first answer: request this category.
      if (this.categories.length === 1 && !first!.title) first!.id = id
    },

    async getItems({
      category,
      page,
    }: {
      category: string
      page: number
    }): Promise<Page<StudyRow>> {
      const chosen = () => this.categories.find(({ id }) => id === category)?.chosen
      const params = chosen()
      if (page > 1) {
        const { data } = await portalHttpClient.get<{ data: SentPage<StudyItem> }>(
          portalPath`/api/v1/my_study/${category}/page/${page}`,
          { params },
        )
        return pageOf(data.data)
      }
      const request = (id: string) =>
        portalHttpClient.get<StudyCatalogueReply>(
          id ? portalPath`/api/v1/my_study/${id}` : '/api/v1/my_study',
          { params },
        )
      let requestedId = category
      const { data } = await request(category).catch((error) => {
        if (!isNotFound(error) || this.categories[0]?.title) throw error
        // A tab of home may be no category here: the portal's first one opens instead.
        requestedId = ''
        return request('')
      })
      // If the user has changed the filter meanwhile, this answer is outdated.
      if (chosen() === params) this.setCategories(data, requestedId)
      return pageOf(data.data?.page)
    },

    /** Updates the categories and the data of the requested one. The lists of the others stay. */
    setCategories({ categories = [], data }: StudyCatalogueReply, requestedId: string) {
      const answered = toArray(Object.values(categories), { new: false }).filter(({ id }) => id)
      const loadedId = requestedId || String(answered[0]?.id ?? '')
      const find = (id: string) => this.categories.find((category) => category.id === id)
      const loaded: StudyCategory = {
        ...((loadedId === requestedId && find(loadedId)) || newCategory(loadedId)),
        actual: data?.actual ?? [],
        filters:
          data?.filters && Object.fromEntries(data.filters.map((filter) => [filter.name, filter])),
      }
      // The category without an id is replaced now, and its list with it: fill the new one.
      if (loadedId !== requestedId) addPage(loaded.list, 1, pageOf(data?.page))
      this.categories =
        answered.length === 0
          ? [loaded]
          : answered.map((category) => {
              const id = String(category.id)
              return {
                ...(id === loadedId ? loaded : (find(id) ?? newCategory(id))),
                ...category,
                id,
              }
            })
    },

    /** Empties the category's list, which then loads with the chosen options. */
    setFilter({ category, name, ids }: { category: string; name: string; ids: readonly Id[] }) {
      const changed = this.categories.find(({ id }) => id === category)
      const filter = changed?.filters?.[name]
      if (!filter) return
      for (const option of filter.options) option.selected = ids.includes(option.id)
      changed.chosen = chosenOptions(changed.filters!)
      changed.actual = []
      changed.list = emptyList()
    },
  },
})
