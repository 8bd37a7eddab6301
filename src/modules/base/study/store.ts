import { defineStore } from 'pinia'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { addPage, emptyList, hasMoreAfter, type Page, type SentPage } from '@/patterns/lists/paged'
import {
  chosenIn,
  newCategory,
  type StudyCategory,
  type StudyFilter,
  type StudyItem,
} from './study'

type SentCategory = Pick<StudyCategory, 'id' | 'title' | 'new'>
interface StudyCatalogueReply {
  /** A list, or a record whose values make the list. */
  categories?: SentCategory[] | Record<string, SentCategory>
  data?: { actual?: StudyItem[]; page?: SentPage<StudyItem>; filters?: StudyFilter[] } | null
}

const pageOf = (page: SentPage<StudyItem> | null | undefined): Page<StudyItem> => ({
  items: page?.items ?? [],
  hasMore: hasMoreAfter(page?.pagination),
})

export const useStudyStore = defineStore('study', {
  state: () => ({
    /** Empty: the portal's first one. */
    activeCategoryId: '',
    /** Before the first answer one without a name, or the one that an address asked for. */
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
      // Nothing is known yet: the first answer shall be of this one.
      if (this.categories.length === 1 && !first!.title) first!.id = id
    },

    async getItems({
      category,
      page,
    }: {
      category: string
      page: number
    }): Promise<Page<StudyItem>> {
      const chosen = () => this.categories.find(({ id }) => id === category)?.chosen
      const params = chosen()
      if (page > 1) {
        const { data } = await portalHttpClient.get<{ data: SentPage<StudyItem> }>(
          portalPath`/api/v1/my_study/${category}/page/${page}`,
          { params },
        )
        return pageOf(data.data)
      }
      const { data } = await portalHttpClient.get<StudyCatalogueReply>(
        category ? portalPath`/api/v1/my_study/${category}` : '/api/v1/my_study',
        { params },
      )
      // By now other options may be chosen; their own answer is on its way.
      if (chosen() === params) this.setCategories(data, category)
      return pageOf(data.data?.page)
    },

    /** The tabs as the portal names them now; what was loaded of the others stays. */
    setCategories({ categories = [], data }: StudyCatalogueReply, requestedId: string) {
      const listed = toArray(Object.values(categories), { new: false }).filter((one) => one.id)
      const id = requestedId || String(listed[0]?.id ?? '')
      const find = (wanted: string) => this.categories.find((one) => one.id === wanted)
      const filled: StudyCategory = {
        // The list that asked without a name is about to go.
        ...((id === requestedId && find(id)) || newCategory(id)),
        actual: data?.actual ?? [],
        filters: data?.filters && Object.fromEntries(data.filters.map((one) => [one.name, one])),
      }
      if (id !== requestedId) addPage(filled.list, 1, pageOf(data?.page))
      this.categories =
        listed.length === 0
          ? [filled]
          : listed.map((one) => {
              const ownId = String(one.id)
              return {
                ...(ownId === id ? filled : (find(ownId) ?? newCategory(ownId))),
                ...one,
                id: ownId,
              }
            })
    },

    /** The category loads anew by the options that are chosen now. */
    setFilter({ category, name, ids }: { category: string; name: string; ids: readonly Id[] }) {
      const changed = this.categories.find(({ id }) => id === category)
      const filter = changed?.filters?.[name]
      if (!filter) return
      for (const option of filter.options) option.selected = ids.includes(option.id)
      changed.chosen = chosenIn(changed.filters!)
      changed.actual = []
      changed.list = emptyList()
    },
  },
})
