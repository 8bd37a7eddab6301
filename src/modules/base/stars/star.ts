import { toArray } from '@/core/portal/answer'
import type { UserAvatar } from '@/core/session/user-record'
import { useUsersStore } from '@/core/session/users'
import { entityTable, sameId, type Id } from '@/core/store/entities'
import { parseDate } from '@/core/texts'

/** Awards belong to a nomination: the permanent one, "default", or one with dates. */
export interface StarNomination {
  type: string
  title: string
  /** All awards are visible while the nomination runs. Afterwards they always are. */
  isVisibleReward: boolean
  isFinishedNomination: boolean
  countAwardedPlaces: number
  /** Unix seconds. */
  start?: string | number
  finish?: string | number
}

/** A kind of award, with the user's limits. */
export interface StarReward {
  id: Id
  title: string
  image: string
  /** Points, possibly negative. */
  value: number
  isDisabled: boolean
  /** 0 without a limit or when nothing is left. */
  availableQuantity?: number
  /** HTML. */
  description?: string
}

/** An award that a person received. */
export interface StarHistory {
  id: Id
  /** Unix seconds. */
  date: string
  author: { id: Id; name: string }
  reward: { id: Id; title: string; image: string }
  /** The comment, as HTML. */
  text: string
  isEditable: boolean
}

export interface StarPerson {
  id: Id
  name: string
  avatar: UserAvatar
  deleted: boolean
  post: string
  score: number
  /** The person's awards. */
  starHistories: StarHistory[]
}

export interface StarWinner extends StarPerson {
  place: number
}

export interface StarUser extends StarPerson {
  /** Whether the user can still give this person awards; undefined until loaded. */
  canSearchAndReward?: boolean
}

/** People with their awards of the current nomination. */
export const starUsers = entityTable<StarUser>('star-user', () => ({
  name: '',
  avatar: null,
  deleted: false,
  post: '',
  score: 0,
  starHistories: [],
  canSearchAndReward: undefined,
}))

/** Fills in the author and kind of awards, which the portal may no longer know. */
export const withAwards = <Person extends StarPerson>(people: readonly Person[]): Person[] =>
  toArray(people).map((person) => ({
    ...person,
    starHistories: toArray(person.starHistories, { author: { name: '' }, reward: {} }),
  }))

export function isMe({ id }: { id: Id }): boolean {
  return sameId(id, useUsersStore().me.id)
}

/** In a running nomination with hidden awards, users see only those they received or gave. */
export function seesAllAwards(
  person: { id: Id },
  { isVisibleReward, isFinishedNomination }: Partial<StarNomination>,
): boolean {
  return Boolean(isVisibleReward || isFinishedNomination) || isMe(person)
}

export function visibleAwards(
  person: Pick<StarPerson, 'id' | 'starHistories'>,
  nomination: Partial<StarNomination>,
): StarHistory[] {
  const awards = person.starHistories ?? []
  return seesAllAwards(person, nomination) ? awards : awards.filter(({ author }) => isMe(author))
}

/** New for a day. `diff` counts whole hours. */
export function isNewAward({ date }: Pick<StarHistory, 'date'>): boolean {
  return Boolean(date) && parseDate(undefined).diff(parseDate(String(date)), 'hour') <= 24
}
