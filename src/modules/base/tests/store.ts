import { defineStore } from 'pinia'
import { withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { newFeed, withCategories } from '@/patterns/feed/feed'
import { putPage, type Page, type SentPage } from '@/patterns/lists/paged'
import type { MaterialLink } from '@/patterns/materials/QvLinks.vue'
import type { TestAddress } from './address'
import { putTests, tests, type SentTest, type TestAttempt, type TestContext } from './test'

export const useTestsStore = defineStore('tests', {
  state: () => ({
    /** The lists contain ids; the tests are in the table `tests`. */
    categories: newFeed<Id>(),
    /** The last opened category. */
    activeCategoryId: 0 as Id,
  }),
  actions: {
    async getTests({ category, page }: { category: Id; page: number }): Promise<Page<Id>> {
      const isStart = page === 1 && category === 0
      const { data } = await portalHttpClient.get<SentPage<SentTest>>('/api/v1/test', {
        params: isStart ? {} : { page, category },
      })
      this.categories = withCategories(this.categories, data.categories)
      return putPage(putTests, data)
    },

    async getFullTestById({ id, ...params }: TestAddress) {
      const { data } = await portalHttpClient.get<{
        test: SentTest
        sessions?: TestAttempt[]
        context?: TestContext
      }>(portalPath`/api/v1/test/${id}`, { params })
      const test = withId(data.test, id)
      putTests([{ ...test, sessions: data.sessions ?? [], isFullRecord: true }])
      return { id: test.id, context: data.context }
    },

    async activeFavoriteTest({ id, link, favorite }: Favorite) {
      const { data } = await portalHttpClient.post<{ status: boolean }>(
        `/api/v1/favorite/${favorite ? 'add' : 'remove'}`,
        toFormData({ model: link.type, id: link.id }),
        { ifUnanswered: 'again' },
      )
      tests.put({ id, favorite: data.status })
    },
  },
})

interface Favorite {
  id: Id
  /** Contains the type and id by which the portal knows the material. */
  link: MaterialLink
  favorite: boolean
}
