import { toArray } from '@/core/portal/answer'
import type { UserAvatar } from '@/core/session/user-record'
import { useUsersStore } from '@/core/session/users'
import { entityTable, sameId, type Id } from '@/core/store/entities'
import { parseDate } from '@/core/texts'

/** Awards are given within a nomination: the permanent one, "default", or one with its dates. */
export interface StarNomination {
  type: string
  title: string
  /** Everybody sees every award while it runs; once it is over they do anyway. */
  isVisibleReward: boolean
  isFinishedNomination: boolean
  countAwardedPlaces: number
  /** Unix seconds. */
  start?: string | number
  finish?: string | number
}

/** A kind of award, with what the viewer may still give of it. */
export interface StarReward {
  id: Id
  title: string
  image: string
  /** Points; they may be taken, too. */
  value: number
  isDisabled: boolean
  /** 0 when there is no limit or nothing left. */
  availableQuantity?: number
  /** HTML. */
  description?: string
}

/** An award that somebody received. */
export interface StarHistory {
  id: Id
  /** Unix seconds. */
  date: string
  author: { id: Id; name: string }
  reward: { id: Id; title: string; image: string }
  /** What it is for, HTML. */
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
  starHistories: StarHistory[]
}

export interface StarWinner extends StarPerson {
  place: number
}

export interface StarUser extends StarPerson {
  /** The viewer has awards left for them; unknown until the portal has told. */
  canSearchAndReward?: boolean
}

/** People with their awards of the present nomination: a new one shows on every card at once. */
export const starUsers = entityTable<StarUser>('star-user', () => ({
  name: '',
  avatar: null,
  deleted: false,
  post: '',
  score: 0,
  starHistories: [],
  canSearchAndReward: undefined,
}))

/** Awards whose giver or kind the portal no longer knows are awards all the same. */
export const withAwards = <Person extends StarPerson>(people: readonly Person[]): Person[] =>
  toArray(people).map((person) => ({
    ...person,
    starHistories: toArray(person.starHistories, { author: { name: '' }, reward: {} }),
  }))

export function isMe({ id }: { id: Id }): boolean {
  return sameId(id, useUsersStore().me.id)
}

/** Until a nomination with hidden awards is over, people see those they received or gave. */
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

/** New for a day, counted in whole hours. */
export function isNewAward({ date }: Pick<StarHistory, 'date'>): boolean {
  return Boolean(date) && parseDate(undefined).diff(parseDate(String(date)), 'hour') <= 24
}
