import { defineStore } from 'pinia'
import { serialQueue } from '@/core/serial-queue'
import { checkSaved } from '@/core/offline/if-unanswered'
import { dropArrived, checkSavedInList } from '@/core/offline/check-saved-in-list'
import { hasSameWords } from '@/core/offline/same-words'
import { toArray, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { useAuthStore } from '@/core/session/auth'
import type { UserAvatar } from '@/core/session/user-record'
import { sameId, type Id } from '@/core/store/entities'
import type { ComposedMessage } from '@/patterns/composer/compose'
import type { Votes } from '@/patterns/likes/votes'
import {
  addPage,
  emptyList,
  hasMoreAfter,
  markLoaded,
  type Page,
  type Pagination,
} from '@/patterns/lists/paged'
import type { SearchTag } from '@/ui/tags/tag'
import { emptyFilter, type PulseFilter } from './filter'
import { pulsePosts, putPulsePosts, type PortalPulsePost } from './post'

export interface PulseFilterAuthor {
  id: Id
  name: string
  avatar?: UserAvatar
}

interface PulseAnswer {
  items: PortalPulsePost[]
  pagination: Pagination
  havePinAccess?: boolean
  havePosts?: boolean
}

/** Fields sent to the portal. Plain data, as the post may wait for the network. */
export interface SentPost {
  text: string
  videos: string[]
  images: Id[]
  files: Id[]
}

const idsOf = (records: { id: Id }[]) => records.map(({ id }) => id)

export function sentPost({ text, videos, images, files }: ComposedMessage): SentPost {
  return { text, videos: [...videos], images: idsOf(images), files: idsOf(files) }
}

function postForm({ text, ...lists }: SentPost): FormData {
  const form = toFormData({ text })
  for (const [name, values] of Object.entries(lists)) {
    for (const value of values) form.append(`${name}[]`, String(value))
  }
  return form
}

/** The user's own posts, to look for a new one. */
async function fetchOwn(page: number) {
  const params = { page, author: [useAuthStore().userId] }
  return (await portalHttpClient.get<PulseAnswer>('/api/v1/pulse', { params })).data
}
const isOwn = ({ text, author }: PortalPulsePost, post: Pick<SentPost, 'text'>) =>
  hasSameWords(text, post.text) && sameId(author?.id, useAuthStore().userId)

/** The portal has one pinned post. Each request waits until the feed has the order of the one before. */
const pins = serialQueue()

export const usePulseStore = defineStore('pulse', {
  state: () => ({
    /** Ids, newest first. */
    feed: emptyList<Id>(),
    pinnedPost: null as Id | null,
    pinAccess: false,
    havePosts: false,
    tags: emptyList<SearchTag>(),
    /** Number of tags on the next page. */
    furtherTags: 0,
    /** The choice in the filter's window, and the filter of the feed. */
    chosen: emptyFilter(),
    applied: emptyFilter(),
  }),
  actions: {
    async getPulse(page = 1): Promise<Page<Id>> {
      const { feed } = this
      const { tags, authors } = this.applied
      const { data } = await portalHttpClient.get<PulseAnswer>('/api/v1/pulse', {
        params: { page, tag: idsOf(tags), author: idsOf(authors) },
      })
      const items = toArray(data.items)
      putPulsePosts(items)
      if (page === 1) await dropArrived('pulse/new', fetchOwn, isOwn)
      // The filter may have changed meanwhile.
      if (feed === this.feed) {
        const pinned = items.filter(({ pinned }) => pinned).at(-1)
        if (pinned || page === 1) this.pinnedPost = pinned?.id ?? null
        this.pinAccess = Boolean(data.havePinAccess)
        this.havePosts = Boolean(data.havePosts)
      }
      return { items: idsOf(items), hasMore: hasMoreAfter(data.pagination) }
    },

    /** Applies a filter, which loads the feed again. */
    applyFilter(filter: PulseFilter) {
      this.applied = { tags: [...filter.tags], authors: [...filter.authors] }
      this.feed = emptyList()
      this.pinnedPost = null
    },

    async getPulseById(id: Id): Promise<PortalPulsePost> {
      const { data } = await portalHttpClient.get<{ post: PortalPulsePost }>(
        portalPath`/api/v1/pulse/${id}`,
      )
      const post = withId(data.post, id)
      putPulsePosts([post])
      return post
    },

    async sendNewPulse(post: SentPost) {
      const { data } = await portalHttpClient.post<{ post: PortalPulsePost }>(
        '/api/v1/pulse',
        postForm(post),
        {
          ifUnanswered: checkSavedInList({
            list: fetchOwn,
            isSame: (one) => isOwn(one, post),
            answer: (post) => ({ post }),
            record: 'post',
            name: 'pulse/new',
          }),
        },
      )
      const stored = data.post
      putPulsePosts([stored])
      // A new list, so that answers requested before the post are ignored.
      const { items, page } = this.feed
      const others = items.filter((id) => !sameId(id, stored.id))
      this.feed = { ...this.feed, items: page > 0 ? [stored.id, ...others] : [] }
      // Otherwise it is reloaded at once, and the post disappears if a filter is on.
      markLoaded(this.feed)
    },

    async sendEditPulse({ id, ...post }: SentPost & { id: Id }) {
      const path = portalPath`/api/v1/pulse/${id}`
      const contentOf = (one: SentPost) => String([...postForm(one)])
      const find = async () => {
        const now = await this.getPulseById(id)
        const isSaved = contentOf(sentPost(pulsePosts.get(id)!)) === contentOf(post)
        return isSaved ? { post: now } : undefined
      }
      const { data } = await portalHttpClient.post<{ post: PortalPulsePost }>(
        path,
        postForm(post),
        { ifUnanswered: checkSaved(find, { record: 'post' }) },
      )
      putPulsePosts([data.post])
    },

    async setVote({ itemId, itemVote }: { itemId: Id; itemVote: number }) {
      const { data } = await portalHttpClient.post<{ data: Votes }>(
        portalPath`/api/v1/pulse/${itemId}/vote`,
        toFormData({ vote: itemVote }),
        { ifUnanswered: 'again' },
      )
      return data.data
    },

    async deletePulse(id: Id) {
      await portalHttpClient.post(portalPath`/api/v1/pulse/${id}/delete`)
      // A restarted app has loaded it again.
      pulsePosts.put({ id, isDeleted: true })
      if (sameId(this.pinnedPost, id)) this.pinnedPost = null
    },

    pinPulse(id: Id) {
      return pins(async () => {
        const { data } = await portalHttpClient.post<{ post: PortalPulsePost }>(
          portalPath`/api/v1/pulse/${id}/pin`,
          undefined,
          { ifUnanswered: 'again' },
        )
        putPulsePosts([{ ...data.post, id }])
        if (this.pinnedPost !== null) pulsePosts.putNewest(this.pinnedPost, { pinned: false })
        pulsePosts.putNewest(id, { pinned: true })
        this.pinnedPost = id
        await this.reorderFeed()
      })
    },

    unpinPulse(id: Id) {
      return pins(async () => {
        const { data } = await portalHttpClient.post<{ post: PortalPulsePost }>(
          portalPath`/api/v1/pulse/${id}/unpin`,
          undefined,
          { ifUnanswered: 'again' },
        )
        putPulsePosts([{ ...data.post, id }])
        pulsePosts.putNewest(id, { pinned: false })
        if (sameId(this.pinnedPost, id)) this.pinnedPost = null
        await this.reorderFeed()
      })
    },

    /** Loads the feed's order after a post was pinned or unpinned. */
    async reorderFeed() {
      const { feed } = this
      if (feed.page === 0) return
      // An error doesn't matter: the next load has the order.
      const first = await this.getPulse().catch(() => undefined)
      if (!first || feed !== this.feed) return
      // A new list, so that a page requested in the old order is ignored.
      const reordered = emptyList<Id>()
      addPage(reordered, 1, first)
      this.feed = reordered
    },

    /** `subject` is the reason in the user's language. */
    async sendComplaint({ articleId, subject }: { articleId: Id; subject: string }) {
      await portalHttpClient.post(
        portalPath`/api/v1/pulse/${articleId}/complain`,
        toFormData({ subject }),
      )
    },

    async getAuthors(term: string): Promise<PulseFilterAuthor[]> {
      const { data } = await portalHttpClient.get<{ items: PulseFilterAuthor[] }>(
        '/api/v1/pulse/authors',
        { params: { term } },
      )
      return toArray(data.items)
    },

    async getTags(page = 1): Promise<Page<SearchTag>> {
      const { data } = await portalHttpClient.get<{ items: SearchTag[]; pagination: Pagination }>(
        '/api/v1/pulse/tags',
        { params: { page } },
      )
      const { currentPage = 1, recordsPerPage = 20, totalRecords = 0 } = data.pagination ?? {}
      this.furtherTags = Math.min(recordsPerPage, totalRecords - currentPage * recordsPerPage)
      return { items: toArray(data.items), hasMore: hasMoreAfter(data.pagination) }
    },
  },
})
