import { currentOwner } from '@/core/session/owner'
import { readEntry, writeEntry } from '@/core/store/local-table'
import { keyOf, type Listed, type Paged } from '@/patterns/lists/paged'
import type { useChecklistsStore } from './store'

/**
 * What stays on the phone: the checklists that were opened last and the lists that lead there. Cheap
 * phones end the app when the camera opens, and who stands in a basement then goes on without a network.
 * It has an entry of its own, so that no other page waits for it.
 */
const entry = 'quorvane.checklists'
const mostExams = 5
const mostRows = 50

let isTaken = false

/** What the store begins with; once it is emptied it stays so. */
export function takeLastOpened(): object {
  if (isTaken) return {}
  isTaken = true
  try {
    const { owner, state } = JSON.parse(readEntry(entry))
    return owner === currentOwner() ? state : {}
  } catch {
    return {}
  }
}

export function keepLastOpened(store: ReturnType<typeof useChecklistsStore>): void {
  const owner = currentOwner()
  if (!owner) return
  const opened = store.opened.slice(0, mostExams)
  const exams = opened.flatMap((id) => store.exams[id] ?? [])
  const keys = new Set([...opened, ...exams.map(({ user }) => String(user.id))])
  /** The beginning of a list, and what leads to these. */
  const shorten = <Item extends Listed>({ items, page, hasMore }: Paged<Item>) => ({
    items: items.filter((item, place) => place < mostRows || keys.has(keyOf(item))),
    page: Math.min(page, 1),
    hasMore: hasMore || page > 1,
  })
  const users = Object.entries(store.users).filter(([id]) => keys.has(id))
  const state = {
    sections: store.sections,
    team: shorten(store.team),
    assigned: shorten(store.assigned),
    users: Object.fromEntries(
      users.map(([id, page]) => [id, { ...page, data: shorten(page.data) }]),
    ),
    opened,
    exams: Object.fromEntries(exams.map((exam) => [exam.id, exam])),
  }
  writeEntry(entry, () => JSON.stringify({ owner, state }))
}
