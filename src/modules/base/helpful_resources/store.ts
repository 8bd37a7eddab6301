import { defineStore } from 'pinia'
import { isClosedLink } from '@/core/links/interceptor'
import { untilReleased } from '@/core/phone/press'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { emptyList, hasMoreAfter, type Page, type Pagination } from '@/patterns/lists/paged'

/** A useful link. */
export interface HelpfulResource {
  id: Id
  title: string
  text?: string
  image: { id: Id; name: string } | null
  /** Absolute, a bare domain or a path on the portal. */
  url: string
  pinned: boolean
}

export const useHelpfulResourcesStore = defineStore('helpful_resources', {
  state: () => ({ items: emptyList<HelpfulResource>() }),
  actions: {
    async getList({
      page,
      ...query
    }: {
      page: number
      pageSize: number
      term: string
    }): Promise<Page<HelpfulResource>> {
      const { data } = await portalHttpClient.get<{
        items: (HelpfulResource & { active: boolean })[]
        pagination: Pagination
      }>('/api/v1/usefulResources/list', {
        params: { ...query, ...(page > 1 && { page, isUpdate: true }) },
      })
      // A link that was pinned moves the others, which somebody may be tapping on.
      await untilReleased()
      return {
        items: data.items.filter(({ active, url }) => active && !isClosedLink(url)),
        hasMore: hasMoreAfter(data.pagination),
      }
    },

    /** Pins a link or takes it off the pin: each call turns it over. */
    async pinItem(id: Id) {
      await portalHttpClient.post(portalPath`/api/v1/usefulResources/${id}/pinned`)
    },
  },
})
