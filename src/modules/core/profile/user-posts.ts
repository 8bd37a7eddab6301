import { defineStore } from 'pinia'
import { useModulesStore } from '@/core/modules/modules'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { PostCategory } from '@/core/session/user-record'
import { sameId, type Id } from '@/core/store/entities'
import { emptyFeed, type FeedCategory } from '@/patterns/feed/feed'
import { emptyList, hasMoreAfter, type Page, type Pagination } from '@/patterns/lists/paged'

/** As the portal tells it; the card of its kind knows the rest. */
export interface UserPost {
  id: Id
  type?: string
}

/** How the portal names the kinds of posts in their address. */
const paths = { pulse: 'pulse', blogs: 'blog', news: 'news', community: 'communityContent' }

export type PostKind = keyof typeof paths

const isKnown = (name: string): name is PostKind => Object.hasOwn(paths, name)
const isOpen = (name: string) => useModulesStore().getModulesAccessByName(name)

/** Kinds of posts are named as their modules; a closed one has no cards to show. Reactive. */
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

/** What one person has published: the last whose posts were looked at. */
export const useUserPostsStore = defineStore('userPosts', {
  state: () => ({
    activeUserId: null as Id | null,
    activeSort: unsorted,
    categories: [] as UserPostsCategory[],
  }),
  actions: {
    /** Lists that are known stay, so that whoever comes back reads on. */
    show(userId: Id, kinds: readonly PostCategory[]) {
      if (!sameId(userId, this.activeUserId)) this.$reset()
      this.activeUserId = userId
      const wanted = kinds.filter(({ name }) => isKnown(name))
      if (wanted.length === 0 && isOpen('blogs')) wanted.push({ name: 'blogs', title: '' })
      this.categories = wanted.map(({ name, title }) => ({
        id: name as PostKind,
        title,
        list: this.categories.find(({ id }) => id === name)?.list ?? emptyList(),
      }))
    },

    /** The portal begins with the least; a second choice turns the order around. */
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
