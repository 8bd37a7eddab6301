import { defineStore } from 'pinia'
import { useModulesStore } from '@/core/modules/modules'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { PostCategory } from '@/core/session/user-record'
import { sameId, type Id } from '@/core/store/entities'
import { emptyFeed, type FeedCategory } from '@/patterns/feed/feed'
import { emptyList, hasMoreAfter, type Page, type Pagination } from '@/patterns/lists/paged'

/** A post as the portal sends it. Its module's card knows the other fields. */
export interface UserPost {
  id: Id
  type?: string
}

/** The portal's names of the kinds in its addresses. */
const paths = { pulse: 'pulse', blogs: 'blog', news: 'news', community: 'communityContent' }

export type PostKind = keyof typeof paths

const isKnown = (name: string): name is PostKind => Object.hasOwn(paths, name)
const isOpen = (name: string) => useModulesStore().getModulesAccessByName(name)

/** Leaves out kinds of closed modules, which have no cards. Reactive. */
export const openKinds = (categories: readonly PostCategory[] | null | undefined) =>
  categories?.filter(({ name }) => isOpen(name))

export interface UserPostsCategory extends FeedCategory<UserPost> {
  id: PostKind
}

export const sorts = [
  { id: 'reset', title: 'common.sorts.reset' },
  { id: 'date', title: 'common.sorts.date' },
  { id: 'popularity', title: 'common.sorts.popularity' },
  { id: 'views', title: 'common.sorts.views' },
]
const unsorted = { id: 'reset', order: '' as 'ASC' | 'DESC' | '' }

/** Posts of the person shown last. */
export const useUserPostsStore = defineStore('userPosts', {
  state: () => ({
    activeUserId: null as Id | null,
    activeSort: unsorted,
    categories: [] as UserPostsCategory[],
  }),
  actions: {
    /** Keeps the lists of the same person. */
    show(userId: Id, kinds: readonly PostCategory[]) {
      if (!sameId(userId, this.activeUserId)) this.$reset()
      this.activeUserId = userId
      const shown = kinds.filter(({ name }) => isKnown(name))
      if (shown.length === 0 && isOpen('blogs')) shown.push({ name: 'blogs', title: '' })
      this.categories = shown.map(({ name, title }) => ({
        id: name as PostKind,
        title,
        list: this.categories.find(({ id }) => id === name)?.list ?? emptyList(),
      }))
    },

    /** Ascending first. Choosing the same again reverses the order. */
    arrange({ id }: { id: string }) {
      const { activeSort } = this
      const isTurned = activeSort.id === id && activeSort.order === 'ASC'
      this.activeSort = id === unsorted.id ? unsorted : { id, order: isTurned ? 'DESC' : 'ASC' }
      emptyFeed(this.categories)
    },

    async getPosts({
      category,
      page,
    }: {
      category: PostKind
      page: number
    }): Promise<Page<UserPost>> {
      const { id: sort, order: direction } = this.activeSort
      const { data } = await portalHttpClient.get<{ items: UserPost[]; pagination?: Pagination }>(
        `${portalPath`/api/v1/user/${this.activeUserId!}/posts/`}${paths[category]}`,
        { params: { page, ...(direction && { sort, direction }) } },
      )
      const items = toArray(data.items)
      return {
        // Events of communities have no card.
        items: category === 'community' ? items.filter(({ type }) => type === 'record') : items,
        hasMore: hasMoreAfter(data.pagination),
      }
    },
  },
})
