import { shortened } from '@/patterns/lists/paged'
import type { useChecklistsStore } from './store'

/** The last opened checklists with their lists, kept for a restart offline. */
export function lastOpened(store: ReturnType<typeof useChecklistsStore>) {
  const opened = store.opened.slice(0, 5)
  const exams = opened.flatMap((id) => store.exams[id] ?? [])
  const people = new Set(exams.map(({ user }) => String(user.id)))
  const hasExam = (id: string) => people.has(id)
  const users = Object.entries(store.users).filter(([id]) => hasExam(id))
  return {
    sections: store.sections,
    team: shortened(store.team, hasExam),
    assigned: shortened(store.assigned, hasExam),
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
