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
  /** The age on this birthday; 0 if the company doesn't show it. */
  age: number
  /** The same text for everybody with this birthday. */
  birthday: string
  birthdayDay: number
  birthdayMonth: number
  birthdayYear: number | null
  /** The signed-in user can congratulate them now. */
  congratulate: boolean
  /** Number of congratulations. */
  congratulations: number
}

export interface BirthdayCongratulation {
  id: Id
  /** Null: the company. */
  author: UserSummary | null
  /** The person with the birthday. */
  user: { id: Id; name: string } | null
  created: string
  /** HTML. */
  text: string
  votes: Votes
}

/** Shared by home, the lists and the person's page. */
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

/** Groups items by a key, in their own order. */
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

/** Converts the editor's HTML for the portal, which knows lines and emoji but no paragraphs. */
export function congratulationText(html: string): string {
  return html
    .replaceAll(/<\/p\s*>\s*<p[^>]*>/gi, '\n')
    .replaceAll(/<\/?p[^>]*>/gi, '')
    .trim()
    .replaceAll('&nbsp;', ' ')
    .replaceAll(/\n{2,}/g, '\n')
}

/** Turns line breaks into <br>, unless the text has paragraphs. */
export function withLineBreaks(html: string): string {
  return /<(?:p|div)\b/i.test(html) ? html : html.replaceAll(/(?:<br\s*\/?>)?\n/gi, '<br>')
}
