import { defineStore } from 'pinia'
import { portalHttpClient } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import { put, readAll, remove } from './database'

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
  outlives: 'language',
  state: () => ({
    lessons: [] as SavedRecord[],
    /** Before, nobody can say that there are none. */
    isRead: false,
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
      this.isRead = true
    },

    /** Keeps or deletes a copy, as the portal says of it. */
    async keep({
      id,
      favoriteId,
      type,
      modificationDate,
      favoriteDate,
      available,
      entity,
    }: SavedRecord) {
      if (type !== savedType) return
      changed.add(String(id))
      const record = { id, favoriteId, type, modificationDate, favoriteDate, available, entity }
      unkept.delete(String(id))
      await (available ? put(record) : remove(id)).catch(() => {
        if (available) unkept.set(String(id), record)
      })
    },

    /** Tells the portal what lies here and takes over what has changed. */
    async syncData() {
      await firstListing
      const cache = this.lessons.map(({ id, type, modificationDate }) =>
        JSON.stringify({ id, type, modificationDate }),
      )
      changed.clear()
      const form = new FormData()
      for (const entry of cache) form.append('cache[]', entry)
      const { data } = await portalHttpClient.post<{ items?: SavedRecord[] }>(
        '/api/v1/favorite',
        form,
        { ifLost: 'again' },
      )
      const items = (data.items ?? []).filter(({ id }) => !changed.has(String(id)))
      if (items.length > 0) {
        await Promise.all(items.map((record) => this.keep(record)))
        await this.getIdbItems()
      }
    },

    async getSavedItemById(id: Id): Promise<SavedRecord | undefined> {
      // A page that a start opens may ask before anybody has read what lies on the phone.
      await (firstListing ?? this.getIdbItems())
      return this.lessons.find((record) => sameId(record.id, id))
    },
  },
})
