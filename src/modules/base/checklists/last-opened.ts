import { shortened } from '@/patterns/lists/paged'
import type { useChecklistsStore } from './store'

/** The checklists that were opened last, and the lists that lead there. */
export function lastOpened(store: ReturnType<typeof useChecklistsStore>) {
  const opened = store.opened.slice(0, 5)
  const exams = opened.flatMap((id) => store.exams[id] ?? [])
  const people = new Set(exams.map(({ user }) => String(user.id)))
  const isChecked = (id: string) => people.has(id)
  const users = Object.entries(store.users).filter(([id]) => isChecked(id))
  return {
    sections: store.sections,
    team: shortened(store.team, isChecked),
    assigned: shortened(store.assigned, isChecked),
    users: Object.fromEntries(
      users.map(([id, page]) => [
        id,
        { ...page, data: shortened(page.data, (exam) => opened.includes(exam)) },
      ]),
    ),
    opened,
    exams: Object.fromEntries(exams.map((exam) => [exam.id, exam])),
  }
}
