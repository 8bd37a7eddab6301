import { portalModule, signedIn } from './http'
import type { Person } from './people'

export interface Community {
  id: number
  title: string
  /** People by their id. */
  members: Set<number>
  /** Who has something to read there. */
  unseenBy: Set<number>
}

export interface CommunitiesWorld {
  all: Community[]
}

export function exampleCommunities(_people: Person[]): CommunitiesWorld {
  const all: Community[] = [
    { id: 1, title: 'Книжный клуб', members: new Set([1, 2, 5]), unseenBy: new Set([1]) },
    { id: 2, title: 'Бегаем вместе', members: new Set([1, 8]), unseenBy: new Set() },
    { id: 3, title: 'Витрины и свет', members: new Set([4, 9]), unseenBy: new Set([4]) },
  ]
  return { all }
}

export const communities = portalModule()

communities.get('/api/v1/community', (c) => {
  const me = signedIn(c)
  const items = c.var.world.communities.all.map(({ id, title, members, unseenBy }) => ({
    id,
    title,
    isUserCommunityMember: members.has(me.id),
    hasBeenViewedContent: unseenBy.has(me.id),
  }))
  return c.json({ items })
})
