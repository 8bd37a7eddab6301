import { currentUserId } from '@/core/session/auth'
import type { UserAvatar } from '@/core/session/user-record'
import { entityTable, sameId, type Id } from '@/core/store/entities'
import type { Votes } from '@/patterns/likes/votes'
import type { UserSummary } from '@/ui/people/person'

/** A person with a birthday. */
export interface BirthdayUser {
  id: Id
  name: string
  avatar: UserAvatar
  deleted: boolean
  post: string
  city: { title: string } | null
  /** Reached on this birthday; 0 when the company keeps it to itself. */
  age: number
  /** The same for all who celebrate on one day. */
  birthday: string
  birthdayDay: number
  birthdayMonth: number
  birthdayYear: number | null
  /** They can be congratulated now, by whoever reads this. */
  congratulate: boolean
  /** How many did. */
  congratulations: number
}

export interface BirthdayCongratulation {
  id: Id
  /** Null: the company congratulates. */
  author: UserSummary | null
  /** Whose birthday it was. */
  user: { id: Id; name: string } | null
  created: string
  /** HTML. */
  text: string
  votes: Votes
}

/** Shared by home, the lists and the person's page: who was congratulated on one is so on all. */
export const birthdayPeople = entityTable<BirthdayUser>('birthday-people', () => ({
  name: '',
  avatar: null,
  deleted: false,
  post: '',
  city: null,
  age: 0,
  birthday: '',
  birthdayDay: 0,
  birthdayMonth: 0,
  birthdayYear: null,
  congratulate: false,
  congratulations: 0,
}))

export const congratulations = entityTable<BirthdayCongratulation>('congratulations', () => ({
  author: null,
  user: null,
  created: '',
  text: '',
  votes: { count: 0, vote: 0 },
}))

export function isViewer({ id }: { id: Id }): boolean {
  return sameId(id, currentUserId())
}

export interface Group<Item> {
  id: string
  items: Item[]
}

/** In the order in which the groups and their members come; nothing is sorted. */
export function inGroups<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => string,
): Group<Item>[] {
  const groups = new Map<string, Group<Item>>()
  for (const item of items) {
    const id = keyOf(item)
    const group = groups.get(id) ?? { id, items: [] }
    group.items.push(item)
    groups.set(id, group)
  }
  return [...groups.values()]
}

/** What the portal takes of the editor's HTML: a paragraph is a line, smileys and breaks stay. */
export function congratulationText(html: string): string {
  return html
    .replaceAll(/<\/p\s*>\s*<p[^>]*>/gi, '\n')
    .replaceAll(/<\/?p[^>]*>/gi, '')
    .trim()
    .replaceAll('&nbsp;', ' ')
    .replaceAll(/\n{2,}/g, '\n')
}

/** Lines of a text that has no other markup for them. */
export function withLineBreaks(html: string): string {
  return /<(?:p|div)\b/i.test(html) ? html : html.replaceAll(/(?:<br\s*\/?>)?\n/gi, '<br>')
}
