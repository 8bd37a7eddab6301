import { defineStore } from 'pinia'
import { useNetworkStore } from '@/core/offline/network'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import type { UserAvatar } from '@/core/session/user-record'
import { sameId, type Id } from '@/core/store/entities'
import { emptyFeed, type FeedCategory } from '@/patterns/feed/feed'
import {
  emptyList,
  hasMoreAfter,
  rowsOfPeople,
  type Page,
  type Pagination,
} from '@/patterns/lists/paged'

export interface RatingEntry {
  /** The person's: everybody stands in a rating once. */
  id: Id
  place: number
  score: number
  /** "second": the score is a duration. */
  unit?: string
  user: {
    id: Id
    firstName: string
    lastName: string
    avatar?: UserAvatar
    deleted?: boolean
    post?: string
    city?: string
  }
}

/** A way to rank the same people: by region, by year. */
interface RatingMode {
  id: Id
  title: string
  isActive?: boolean
}

export interface RatingCategory extends FeedCategory<RatingEntry> {
  /** As "score" or "indicator.26". */
  id: string
  modes: RatingMode[]
  /** The chosen mode; null before the portal has told the modes. */
  mode: Id | null
}

interface RatingList {
  items: Omit<RatingEntry, 'id'>[]
  pagination: Pagination
  ratingModes?: RatingMode[]
}

export const useRatingStore = defineStore('rating', {
  state: () => ({ categories: [] as RatingCategory[] }),
  actions: {
    /** Places change with all that people do: with a network, a visit knows only the tabs of the last one. */
    begin() {
      if (useNetworkStore().isOffline) return
      emptyFeed(this.categories)
      for (const category of this.categories) category.mode = null
    },
    async getCategories() {
      const { data } = await portalHttpClient.get<{
        categories: { id: string; title: string }[]
        ratingModes?: RatingMode[] | null
      }>('/api/v1/rating')
      const modes = data.ratingModes ?? []
      const mode = modes.find(({ isActive }) => isActive)?.id ?? null
      const listed = toArray(data.categories).flatMap(({ id, title }) =>
        id ? [{ id: String(id), title }] : [],
      )
      // The modes are the first one's: as buttons of another rating they would change under a finger. One
      // that was known already has told its own, and may have got another list meanwhile.
      this.categories = listed.map(({ id, title }, i) => ({
        ...(this.categories.find((one) => one.id === id) ?? {
          modes: i === 0 ? modes : [],
          mode,
          list: emptyList(),
        }),
        id,
        title,
      }))
    },

    async getRating({
      type,
      page = 1,
    }: {
      type: string
      page?: number
    }): Promise<Page<RatingEntry>> {
      const find = () => this.categories.find(({ id }) => id === type)
      const mode = find()?.mode ?? undefined
      const { data } = await portalHttpClient.get<RatingList>('/api/v1/rating', {
        params: { page, type, mode },
      })
      const category = find()
      if (category) category.modes = data.ratingModes ?? []
      return {
        items: rowsOfPeople(data.items),
        hasMore: hasMoreAfter(data.pagination),
      }
    },

    /** Another order of the same people: the list is loaded anew. */
    chooseMode(type: string, mode: Id) {
      const category = this.categories.find(({ id }) => id === type)
      if (category) Object.assign(category, { mode, list: emptyList() })
    },
  },
})

/** The mode that is shown: the chosen one, else the portal's own choice. Each rating may have others. */
export function activeMode({ mode, modes }: RatingCategory): Id | undefined {
  const chosen = modes.find(({ id }) => sameId(id, mode))
  return (chosen ?? modes.find(({ isActive }) => isActive) ?? modes[0])?.id
}
