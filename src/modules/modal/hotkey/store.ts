import { defineStore } from 'pinia'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import type { Pagination } from '@/patterns/lists/paged'

export interface HotkeyItem {
  id: Id
  title: string
  url: string
  previewImage?: string
}

/** Documents of the library always open on the portal, even if the app has a page for them. */
export const opensOnPortal = ({ url }: HotkeyItem) => /\/library\/./.test(url)

export const useHotkeyStore = defineStore('hotkey', {
  state: () => ({ list: [] as HotkeyItem[] }),
  actions: {
    /** Loads all pages, as the window has no paging. */
    async getData() {
      const list: HotkeyItem[] = []
      for (let page = 1, last = 1; page <= last; page++) {
        const { data } = await portalHttpClient.get<{
          items: HotkeyItem[]
          pagination?: Pagination
        }>('/api/v1/hotkey/hotkeys', { params: { page } })
        list.push(...toArray(data.items))
        last = data.pagination?.totalPages ?? 1
      }
      this.list = list
    },
  },
})
