import { defineStore } from 'pinia'
import { checkSavedInList } from '@/core/offline/check-saved-in-list'
import { hasSameWords } from '@/core/offline/same-words'
import { toArray, recordIn, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { uploadForm, type UploadOptions } from '@/core/portal/upload'
import { useAuthStore } from '@/core/session/auth'
import { users, type User } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'
import { emptyFeed, newFeed, withCategories } from '@/patterns/feed/feed'
import { putPage, type Page, type Pagination } from '@/patterns/lists/paged'
import type { SearchTag } from '@/ui/tags/tag'
import type { StoredFile } from '@/patterns/posts/stored-file'
import type { SentBlogPost } from './form'
import { blogPosts, toTag, putBlogPosts, type PortalBlogPost } from './post'
import { newestFirst, nextSort, unsorted, type BlogSort } from './sort'

export interface BlogCategory {
  id: Id
  title: string
}

interface BlogsAnswer {
  items: PortalBlogPost[]
  categories?: BlogCategory[]
  pagination: Pagination
}

interface ListQuery {
  category: Id
  page: number
}

export const useBlogsStore = defineStore('blogs', {
  persist: ['home'],
  state: () => ({
    /** Ids of posts in `blogPosts`. */
    categories: newFeed<Id>(),
    /** The author shown last, with their posts. */
    authorId: null as Id | null,
    authorCategories: newFeed<Id>(),
    activeSort: unsorted,
    /** The latest posts on the home page. */
    home: [] as PortalBlogPost[],
  }),
  actions: {
    async getList(query: ListQuery): Promise<Page<Id>> {
      const answer = await getPosts('/api/v1/blogs', query, this.activeSort)
      this.categories = withCategories(this.categories, answer.categories)
      return putPage(putBlogPosts, answer)
    },

    async getUserList({ userId, ...query }: ListQuery & { userId: Id }): Promise<Page<Id>> {
      const answer = await getPosts(
        portalPath`/api/v1/blogs/user/${userId}`,
        query,
        this.activeSort,
      )
      if (userId === this.authorId) {
        this.authorCategories = withCategories(this.authorCategories, answer.categories)
      }
      return putPage(putBlogPosts, answer)
    },

    showAuthor(id: Id) {
      if (id === this.authorId) return
      this.authorId = id
      this.authorCategories = newFeed()
    },

    async getFilteredUser(userId: Id) {
      const { data } = await portalHttpClient.get<{ data: User }>(
        portalPath`/api/v1/user/${userId}/info`,
      )
      users.put(withId({ ...data.data }, userId))
    },

    arrange(chosen: Pick<BlogSort, 'id' | 'sort'>) {
      this.activeSort = nextSort(this.activeSort, chosen)
      emptyFeed(this.categories)
      emptyFeed(this.authorCategories)
    },

    async getItem(id: Id): Promise<PortalBlogPost> {
      const { data } = await portalHttpClient.get<{ content: PortalBlogPost }>(
        portalPath`/api/v1/blogs/${id}`,
      )
      const post = withId(data.content, id)
      putBlogPosts([{ ...post, isFullRecord: true }])
      return post
    },

    async savePost({ postId, formData }: { postId?: Id; formData: SentBlogPost }): Promise<Id> {
      const ownPosts = portalPath`/api/v1/blogs/user/${useAuthStore().userId}`
      const { data } = await portalHttpClient.post<{ item: { id: Id } }>(
        postId ? portalPath`/api/v1/blogs/${postId}` : '/api/v1/blogs',
        toFormData(formData),
        {
          ifUnanswered: postId
            ? undefined
            : checkSavedInList({
                list: (page) => getPosts(ownPosts, { category: 0, page }, newestFirst),
                isSame: ({ title }) => hasSameWords(title, formData.title),
                answer: (item) => ({ item }),
                record: 'item',
              }),
        },
      )
      const post = recordIn(data.item)
      // The post may have another place in the lists now.
      emptyFeed(this.categories)
      emptyFeed(this.authorCategories)
      return (post?.id ?? postId)!
    },

    async authorSubscription({ authorId, isSubscribed }: { authorId: Id; isSubscribed: boolean }) {
      await portalHttpClient.post(
        isSubscribed
          ? portalPath`/api/v1/blogs/unsubscribe/${authorId}`
          : portalPath`/api/v1/blogs/subscribe/${authorId}`,
        undefined,
        { ifUnanswered: 'again' },
      )
    },

    async toggleItemVisibility({ id, visibility }: { id: Id; visibility: boolean }) {
      const { data } = await portalHttpClient.post<{ content: { active: boolean } }>(
        portalPath`/api/v1/blogs/${id}/visibility`,
        toFormData({ visibility }),
        { ifUnanswered: 'again' },
      )
      return recordIn(data.content)
    },

    async deleteItem(id: Id) {
      await portalHttpClient.post(portalPath`/api/v1/blogs/${id}/delete`)
      // A restarted app has loaded it again.
      blogPosts.put({ id, isDeleted: true })
    },

    async getCategories(): Promise<BlogCategory[]> {
      const { data } = await portalHttpClient.get<{ categories: BlogCategory[] }>(
        '/api/v1/blogs/categories',
      )
      return toArray(data.categories)
    },

    async getTags({ term, limit = 15 }: { term?: string; limit?: number }): Promise<SearchTag[]> {
      const { data } = await portalHttpClient.get<{
        items: { id: Id; name?: string; title?: string }[]
      }>('/api/v1/search/tags', { params: { limit, term: term || undefined } })
      return toArray(data.items).map(toTag)
    },

    async uploadFile(file: File, options?: UploadOptions): Promise<StoredFile> {
      const address = '/api/v1/blogs/uploadFile'
      return (await uploadForm<{ file: StoredFile }>(address, { file }, options)).file
    },

    setHome(answer: unknown) {
      const { discuss } = Object(answer) as { discuss?: PortalBlogPost[] }
      this.home = discuss ?? []
      putBlogPosts(this.home)
    },
  },
})

async function getPosts(address: string, { category, page }: ListQuery, sort: BlogSort) {
  const { data } = await portalHttpClient.get<BlogsAnswer>(address, {
    params: {
      ...sort,
      category: Number(category) === 0 ? undefined : category,
      ...(page > 1 && { page, isUpdate: true }),
    },
  })
  return data
}
