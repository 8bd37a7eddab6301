import { defineStore } from 'pinia'
import { toArray, unwrap, withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { emptyFeed, newFeed, withCategories } from '@/patterns/feed/feed'
import { voteAt } from '@/patterns/likes/vote-at'
import { putPage, type Page, type SentPage } from '@/patterns/lists/paged'
import type { CardItem } from '@/ui/cards/card'
import { news, putListedNews, type NewsRecord } from './news'

/** News on the home page. */
interface HomeNews extends CardItem {
  id: Id
  pinned?: boolean
}

export const sorts = [
  { value: 'date', title: 'news.store.items_sort_date' },
  { value: 'popularity', title: 'news.store.items_sort_popularity' },
]

export const useNewsStore = defineStore('news', {
  persist: ['home'],
  state: () => ({
    /** Ids of records in `news`. */
    categories: newFeed<Id>(),
    activeSortIndex: 0,
    home: [] as HomeNews[],
  }),
  actions: {
    async getNews({ category, page }: { category: Id; page: number }): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<SentPage<NewsRecord>>('/api/v1/news', {
        params: { page, category, sort: sorts[this.activeSortIndex]!.value },
      })
      this.categories = withCategories(this.categories, data.categories)
      return putPage(putListedNews, data)
    },

    arrange(sort: number) {
      this.activeSortIndex = sort
      emptyFeed(this.categories)
    },

    /** Links contain the article's code; the answer has its id. */
    async getNewsById(idOrCode: Id): Promise<NewsRecord> {
      const { data } = await portalHttpClient.get<{ data: NewsRecord }>(
        portalPath`/api/v1/news/${idOrCode}`,
      )
      const article = withId(data.data, idOrCode)
      news.put({ ...article, isFullRecord: true })
      return article
    },

    setVote: voteAt('/api/v1/news'),

    async getHomeNews() {
      type Answer = { news?: HomeNews[] }
      const { data } = await portalHttpClient.get<{ data?: Answer } | Answer>(
        '/api/v1/dashboard/news',
      )
      this.home = toArray(unwrap<Answer>(data).news)
    },
  },
})
