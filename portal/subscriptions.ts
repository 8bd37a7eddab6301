import type { Call } from './http'
import { say } from './http'
import type { Person } from './people'
import type { Texts } from './texts'

/** Posts by the kinds that can be followed. */
const kinds = {
  blogs: { ru: 'Блоги', en: 'Blogs', ky: 'Блогдор', uz: 'Bloglar' },
  pulse: { ru: 'Пульс', en: 'Pulse', ky: 'Пульс', uz: 'Puls' },
  news: { ru: 'Новости', en: 'News', ky: 'Жаңылыктар', uz: 'Yangiliklar' },
  community: { ru: 'Сообщества', en: 'Communities', ky: 'Жамааттар', uz: 'Hamjamiyatlar' },
} satisfies Record<string, Texts>

type PostKind = keyof typeof kinds

const everything: Texts = { ru: 'Всё', en: 'Everything', ky: 'Баары', uz: 'Hammasi' }

/** A person's posts, newest first. */
export function postsBy(c: Call, { id }: Person) {
  const { pulse, blogs, news, communities } = c.var.world
  const own = <Post extends { authorId: number; published: Date }>(posts: Post[]) =>
    posts
      .filter(({ authorId }) => authorId === id)
      .sort((a, b) => b.published.getTime() - a.published.getTime())
  return {
    blogs: own(blogs.posts).filter(
      ({ isHidden, published }) => !isHidden && +published <= Date.now(),
    ),
    pulse: own(pulse.posts),
    news: own(news.items),
    community: own(communities.posts),
  }
}

export function postCategories(c: Call, person: Person) {
  const posts = postsBy(c, person)
  return (Object.keys(kinds) as PostKind[])
    .filter((name) => posts[name].length > 0)
    .map((name) => ({ name, title: say(c, kinds[name]) }))
}

export function followersOf(c: Call, { id }: Person): Person[] {
  const { people, profiles } = c.var.world
  return people.filter((one) => profiles.follows.get(`${one.id} ${id}`)?.size)
}

/** The first entry, "all", includes the others. */
export function followedKinds(c: Call, reader: Person, author: Person) {
  const followed = c.var.world.profiles.follows.get(`${reader.id} ${author.id}`) ?? new Set()
  const each = (Object.keys(kinds) as PostKind[]).map((name) => ({
    name: name as string,
    title: say(c, kinds[name]),
    subscribed: followed.has(name),
  }))
  const all = each.every(({ subscribed }) => subscribed)
  return [{ name: 'all', title: say(c, everything), subscribed: all }, ...each]
}
