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
  /** The person's id. */
  id: Id
  place: number
  score: number
  /** With "second" the score is a duration. */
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

/** A variant of a rating, such as a region or a year. */
interface RatingMode {
  id: Id
  title: string
  isActive?: boolean
}

export interface RatingCategory extends FeedCategory<RatingEntry> {
  /** For example "score" or "indicator.26". */
  id: string
  modes: RatingMode[]
  /** The chosen mode; null until loaded. */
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
    /** Each visit reloads the ratings, as they change often. Offline the last ones stay. */
    reset() {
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
      // These modes belong to the first rating; the others get theirs with their lists. Ratings that are
      // already loaded keep their modes and lists.
      this.categories = listed.map(({ id, title }, i) => ({
        ...(this.categories.find((category) => category.id === id) ?? {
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
        items: rowsOfPeople(toArray(data.items, { score: 0 })),
        hasMore: hasMoreAfter(data.pagination),
      }
    },

    /** The new list then loads by itself. */
    chooseMode(type: string, mode: Id) {
      const category = this.categories.find(({ id }) => id === type)
      if (category) Object.assign(category, { mode, list: emptyList() })
    },
  },
})

/** The chosen mode if this rating has it, otherwise the portal's default. */
export function activeMode({ mode, modes }: RatingCategory): Id | undefined {
  const chosen = modes.find(({ id }) => sameId(id, mode))
  return (chosen ?? modes.find(({ isActive }) => isActive) ?? modes[0])?.id
}
