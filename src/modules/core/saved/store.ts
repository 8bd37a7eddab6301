import { defineStore } from 'pinia'
import { useNetworkStore } from '@/core/offline/network'
import { portalHttpClient } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import { readAll, write } from './database'

/** A material saved on the phone. */
export interface SavedRecord<Entity = Record<string, unknown>> {
  id: Id
  /** Higher for later favourites; the order of the list. */
  favoriteId: number
  type: string
  modificationDate: string | number
  favoriteDate?: string | number
  /** False: the material is no longer available and must be deleted. */
  available: boolean
  entity: Entity
}

const savedType = 'lesson/lesson'
let firstListing: Promise<void> | undefined
/** Ids changed since the last sync was requested. Its answer may be older. */
const changed = new Set<string>()
let onPhone: SavedRecord[] = []
/** Records that the full phone couldn't store, until the app ends. */
const unstored = new Map<string, SavedRecord>()

export const useSavedStore = defineStore('saved', {
  // Survives a change of language.
  scope: 'session',
  state: () => ({
    lessons: [] as SavedRecord[],
    /** False until the portal has answered, as a new phone gets its materials from there. */
    isKnown: false,
  }),
  actions: {
    async getIdbItems() {
      firstListing = readAll<SavedRecord>()
        // After an error of the database the list stays as it was.
        .catch(() => onPhone)
        .then((records) => {
          onPhone = records
          const all = [
            ...unstored.values(),
            ...records.filter(({ id }) => !unstored.has(String(id))),
          ]
          this.lessons = all.sort((a, b) => b.favoriteId - a.favoriteId)
        })
      await firstListing
      if (useNetworkStore().isOffline) this.isKnown = true
    },

    /** Reads the database once after a start. */
    async readOnce() {
      await (firstListing ?? this.getIdbItems())
    },

    /** Saves available records and deletes others. */
    async keep(...records: SavedRecord[]) {
      const all = records
        .filter(({ type }) => type === savedType)
        .map(({ id, favoriteId, type, modificationDate, favoriteDate, available, entity }) => {
          return { id, favoriteId, type, modificationDate, favoriteDate, available, entity }
        })
      for (const { id } of all) {
        changed.add(String(id))
        unstored.delete(String(id))
      }
      const saved = all.filter(({ available }) => available)
      const deletedIds = all.flatMap(({ id, available }) => (available ? [] : id))
      await write(saved, deletedIds).catch(async (error?: Error) => {
        // Without room for all, tries them one by one.
        const isFull = error?.name === 'QuotaExceededError'
        if (isFull && all.length > 1) await Promise.all(all.map((record) => this.keep(record)))
        else for (const record of saved) unstored.set(String(record.id), record)
      })
    },

    /** Updates a saved material that has been loaded again: the user may have completed it since. */
    async update(entity: { id: Id; favorite?: boolean }) {
      const record = this.lessons.find(({ id }) => sameId(id, entity.id))
      if (!record || !entity.favorite) return
      record.entity = { ...entity }
      await this.keep(record)
    },

    /** Sends the saved records' dates to the portal and saves what has changed. */
    async syncData() {
      try {
        // Without this list the portal would send all materials again.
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
        // In portions, as a new phone may get hundreds.
        for (let at = 0; at < items.length; at += 50) {
          const next = items.slice(at, at + 50).filter(({ id }) => !changed.has(String(id)))
          // Awaited, so that the phone stays responsive.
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
