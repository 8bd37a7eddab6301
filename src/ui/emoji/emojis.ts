import { defineStore } from 'pinia'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'

interface EmojiCategory {
  systemName: string
  name: string
  /** Pictures by their paths on the portal. */
  smiles: { id: number | string; img: string }[]
}

let loading: Promise<void> | undefined

/** The portal's emoji, loaded once for all editors. */
export const useEmojisStore = defineStore('emojis', {
  state: () => ({ categories: [] as EmojiCategory[] }),
  actions: {
    /** After an error the next call loads again. */
    async load() {
      if (this.categories.length > 0) return
      loading ??= portalHttpClient
        .get<EmojiCategory[]>('/api/v1/comment/graphics', {
          params: { type: 'smiles' },
        })
        .then(({ data }) => {
          this.categories = toArray(data)
        })
        .finally(() => {
          loading = undefined
        })
      await loading
    },
  },
})
