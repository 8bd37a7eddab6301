import { shown as blogRecord } from './blogs'
import { shown as communityRecord } from './communities'
import { findById, paged, portalModule, readForm, signedIn, type Call } from './http'
import { card as newsRecord } from './news'
import type { Person } from './people'
import { shown as pulseRecord } from './pulse'
import { followedKinds, followersOf, postsBy } from './subscriptions'
import { personSummary } from './users'

/** Profile pages: subscriptions and posts. */
export interface ProfilesWorld {
  /** Kinds of posts that are followed, by "follower author". */
  follows: Map<string, Set<string>>
}

export function exampleProfiles(people: Person[]): ProfilesWorld {
  const follows = new Map<string, Set<string>>()
  // Everybody follows the first person; the others have few followers or none.
  for (const reader of people) {
    if (reader.id !== 1 && !reader.deleted) follows.set(`${reader.id} 1`, new Set(['pulse']))
    for (const author of people.slice(1)) {
      if (author.id !== reader.id && (reader.id * author.id) % 7 === 3) {
        follows.set(`${reader.id} ${author.id}`, new Set(['blogs', 'pulse']))
      }
    }
  }
  return { follows }
}

export const profiles = portalModule()

const findPerson = (c: Call) => findById(c, c.var.world.people)

profiles.get('/api/v1/user/:id/subscribe/users', (c) => {
  signedIn(c)
  const page = paged(c, followersOf(c, findPerson(c)), Number(c.req.query('pageSize')) || 12)
  return c.json({ ...page, items: page.items.map((person) => personSummary(c, person)) })
})

profiles.get('/api/v1/user/:id/subscribe/types', (c) =>
  c.json({ items: followedKinds(c, signedIn(c), findPerson(c)) }),
)

profiles.post('/api/v1/user/:id/subscribe', async (c) => {
  const me = signedIn(c)
  const author = findPerson(c)
  const form = await readForm(c)
  const names = followedKinds(c, me, author).map(({ name }) => name)
  const sent = names.map((_, i) => form.text(`types[${i}]`)).filter((name) => names.includes(name))
  const followed = sent.includes('all') ? names.filter((name) => name !== 'all') : sent
  c.var.world.profiles.follows.set(`${me.id} ${author.id}`, new Set(followed))
  return c.json({
    items: followedKinds(c, me, author),
    subscribersCount: followersOf(c, author).length,
  })
})

/** Sorts by date unless the call names another order. */
function sorted<Post extends { published: Date; views: number; likes: Set<number> }>(
  c: Call,
  posts: Post[],
): Post[] {
  const { sort, direction } = c.req.query()
  const by: Record<string, (post: Post) => number> = {
    date: ({ published }) => published.getTime(),
    popularity: ({ likes }) => likes.size,
    views: ({ views }) => views,
  }
  const rank = by[sort ?? '']
  const sign = direction === 'DESC' ? -1 : 1
  return rank ? [...posts].sort((a, b) => sign * (rank(a) - rank(b))) : posts
}

const pageSize = 6

profiles.get('/api/v1/user/:id/posts/pulse', (c) => {
  const me = signedIn(c)
  const page = paged(c, sorted(c, postsBy(c, findPerson(c)).pulse), pageSize)
  return c.json({ ...page, items: page.items.map((post) => pulseRecord(c, post, me)) })
})

profiles.get('/api/v1/user/:id/posts/blog', (c) => {
  const me = signedIn(c)
  const page = paged(c, sorted(c, postsBy(c, findPerson(c)).blogs), pageSize)
  return c.json({ ...page, items: page.items.map((post) => blogRecord(c, post, me)) })
})

profiles.get('/api/v1/user/:id/posts/news', (c) => {
  signedIn(c)
  const page = paged(c, sorted(c, postsBy(c, findPerson(c)).news), pageSize)
  return c.json({ ...page, items: page.items.map((piece) => newsRecord(c, piece)) })
})

profiles.get('/api/v1/user/:id/posts/communityContent', (c) => {
  const me = signedIn(c)
  const { all } = c.var.world.communities
  const page = paged(c, sorted(c, postsBy(c, findPerson(c)).community), pageSize)
  return c.json({
    ...page,
    items: page.items.map((post) => {
      const { id, title } = all.find((community) => community.id === post.communityId)!
      return { ...communityRecord(c, post, me), community: { id, title } }
    }),
  })
})
