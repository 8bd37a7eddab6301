import { portalModule, readForm, signedIn } from './http'

/** Something that a person keeps on the phone, with all that it takes to show it offline. */
export interface SavedRecord {
  id: number | string
  favoriteId: number
  type: 'lesson/lesson'
  modificationDate: string
  favoriteDate: string
  /** False: the phone deletes its copy. */
  available: boolean
  entity: unknown
}

export const saved = portalModule()

/** The phone tells what it keeps; the answer is what it lacks, has in an old form or must delete. */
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
