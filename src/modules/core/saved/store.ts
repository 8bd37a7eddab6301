import { defineStore } from 'pinia'
import { useNetworkStore } from '@/core/offline/network'
import { portalHttpClient } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import { readAll, write } from './database'

/** A material that is kept on the phone, whole. */
export interface SavedRecord<Entity = Record<string, unknown>> {
  id: Id
  /** The later the mark, the higher: the order of the list. */
  favoriteId: number
  type: string
  modificationDate: string | number
  favoriteDate?: string | number
  /** The portal's word: a record that it no longer offers is deleted. */
  available: boolean
  entity: Entity
}

const savedType = 'lesson/lesson'
let firstListing: Promise<void> | undefined
/** Kept or deleted since the last sync was asked for: its answer may not know of it. */
const changed = new Set<string>()
let onPhone: SavedRecord[] = []
/** What the phone has no room for is listed as long as the app runs. */
const unkept = new Map<string, SavedRecord>()

export const useSavedStore = defineStore('saved', {
  // What lies on the phone can be read in any language.
  scope: 'session',
  state: () => ({
    lessons: [] as SavedRecord[],
    /** Before, nobody can say that there are none: a new phone gets them from the portal first. */
    isKnown: false,
  }),
  actions: {
    async getIdbItems() {
      firstListing = readAll<SavedRecord>()
        // A phone that refuses its storage: the list stays as it was.
        .catch(() => onPhone)
        .then((records) => {
          onPhone = records
          const all = [...unkept.values(), ...records.filter(({ id }) => !unkept.has(String(id)))]
          this.lessons = all.sort((a, b) => b.favoriteId - a.favoriteId)
        })
      await firstListing
      if (useNetworkStore().isOffline) this.isKnown = true
    },

    /** Whoever needs it first after a start begins, the others wait with them. */
    async readOnce() {
      await (firstListing ?? this.getIdbItems())
    },

    /** Keeps or deletes copies, as the portal says of them. */
    async keep(...records: SavedRecord[]) {
      const all = records
        .filter(({ type }) => type === savedType)
        .map(({ id, favoriteId, type, modificationDate, favoriteDate, available, entity }) => {
          return { id, favoriteId, type, modificationDate, favoriteDate, available, entity }
        })
      for (const { id } of all) {
        changed.add(String(id))
        unkept.delete(String(id))
      }
      const kept = all.filter(({ available }) => available)
      const gone = all.flatMap(({ id, available }) => (available ? [] : id))
      await write(kept, gone).catch(async (error?: Error) => {
        // Some may still find room.
        const isFull = error?.name === 'QuotaExceededError'
        if (isFull && all.length > 1) await Promise.all(all.map((record) => this.keep(record)))
        else for (const record of kept) unkept.set(String(record.id), record)
      })
    },

    /** Tells the portal what lies here and takes over what has changed. */
    async syncData() {
      try {
        // A portal that hears of none sends all of them again.
        await this.readOnce()
        const cache = this.lessons.map(({ id, type, modificationDate }) =>
          JSON.stringify({ id, type, modificationDate }),
        )
        changed.clear()
        const form = new FormData()
        for (const entry of cache) form.append('cache[]', entry)
        const { data } = await portalHttpClient.post<{ items?: SavedRecord[] }>(
          '/api/v1/favorite',
          form,
          { ifUnanswered: 'again' },
        )
        const items = data.items ?? []
        // A new phone gets hundreds: all at once they would hold it up, each alone would wait too long.
        for (let at = 0; at < items.length; at += 50) {
          const next = items.slice(at, at + 50).filter(({ id }) => !changed.has(String(id)))
          // The phone has moments for its reader between them.
          await this.keep(...next)
        }
        if (items.length > 0) await this.getIdbItems()
      } finally {
        this.isKnown = true
      }
    },

    async getSavedItemById(id: Id): Promise<SavedRecord | undefined> {
      await this.readOnce()
      return this.lessons.find((record) => sameId(record.id, id))
    },
  },
})
