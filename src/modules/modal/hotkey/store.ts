import { defineStore } from 'pinia'
import { listOf } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'

export interface HotkeyItem {
  id: Id
  title: string
  url: string
  previewImage?: string
}

/** Documents of the library do, whatever page the app has for them and whether that is open. */
export const opensOnPortal = ({ url }: HotkeyItem) => /\/library\/./.test(url)

export const useHotkeyStore = defineStore('hotkey', {
  state: () => ({ list: [] as HotkeyItem[] }),
  actions: {
    async getData({ page = 1 }: { page?: number } = {}) {
      const { data } = await portalHttpClient.get<{ items: HotkeyItem[] }>(
        '/api/v1/hotkey/hotkeys',
        { params: { page } },
      )
      this.list = listOf(data.items)
    },
  },
})
