import { defineStore } from 'pinia'
import { isClosedLink } from '@/core/links/interceptor'
import { checkSaved } from '@/core/offline/if-unanswered'
import { whenReleased } from '@/core/phone/taps'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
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
      // Pinning moves other links: wait until no finger is on the screen.
      await whenReleased()
      return {
        items: toArray(data.items).filter(({ active, url }) => active && !isClosedLink(url)),
        hasMore: hasMoreAfter(data.pagination),
      }
    },

    /** Pins or unpins a link. The call toggles the pin, so it must not be sent twice. */
    async pinItem({ id, pinned }: { id: Id; pinned: boolean }) {
      const find = async () => ((await this.isPinned(id)) === pinned ? { result: true } : undefined)
      await portalHttpClient.post<{ result?: boolean }>(
        portalPath`/api/v1/usefulResources/${id}/pinned`,
        undefined,
        { ifUnanswered: checkSaved(find, { record: 'result', content: pinned }) },
      )
    },
    /** Looks the link up in the portal's list, on any page. */
    async isPinned(id: Id, page = 1): Promise<boolean | undefined> {
      const { items, hasMore } = await this.getList({ page, pageSize: 100, term: '' })
      const link = items.find((one) => sameId(one.id, id))
      return link || !hasMore ? link?.pinned : this.isPinned(id, page + 1)
    },
  },
})
