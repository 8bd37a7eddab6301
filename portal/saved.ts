import { portalModule, readForm, signedIn } from './http'

/** A record saved on the phone, with everything that it needs offline. */
export interface SavedRecord {
  id: number | string
  favoriteId: number
  type: 'lesson/lesson'
  modificationDate: string
  favoriteDate: string
  /** False: the phone must delete its copy. */
  available: boolean
  entity: unknown
}

export const saved = portalModule()

/** The phone sends what it has saved; the answer has missing, changed and deleted records. */
saved.post('/api/v1/favorite', async (c) => {
  const me = signedIn(c)
  const form = await readForm(c)
  const kept = form
    .texts('cache[]')
    .map((text) => JSON.parse(text) as Pick<SavedRecord, 'id' | 'type' | 'modificationDate'>)
  const mine = c.var.world.saved.get(me.id) ?? []

  const changed = mine.filter(
    (record) =>
      !kept.some(
        ({ id, type, modificationDate }) =>
          id === record.id && type === record.type && modificationDate === record.modificationDate,
      ),
  )
  const gone = kept
    .filter(({ id, type }) => !mine.some((record) => record.id === id && record.type === type))
    .map((record) => ({ ...record, available: false }))
  return c.json({ items: [...changed, ...gone] })
})
