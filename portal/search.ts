import { tags as blogTags } from './blogs'
import { paged, portalModule, say, signedIn, type Call } from './http'
import { libraryTags } from './library'
import { withoutMark } from './manners'
import { fullName, type Person } from './people'
import type { Texts } from './texts'
import { userAvatar } from './users'

interface Words {
  id: number
  text: string
}

/** Search over all modules, with a history for each person. */
export interface SearchWorld {
  history: Map<number, Words[]>
}

export function exampleSearch(people: Person[]): SearchWorld {
  const words = ['подарочная упаковка', 'график', 'лён', 'Белкина']
  const history = words.map((text, i) => ({ id: i + 1, text }))
  return { history: new Map(people.slice(0, 1).map(({ id }) => [id, history])) }
}

export const search = portalModule()

interface Found {
  module: string
  title: string
  description?: string
  webUrl: string
  mobilePath?: string
  ext?: string
  tags?: string[]
  person?: Person
}

const modules: Record<string, Texts> = {
  all: { ru: 'Все', en: 'All', ky: 'Баары', uz: 'Hammasi' },
  user: { ru: 'Сотрудники', en: 'Employees', ky: 'Кызматкерлер', uz: 'Xodimlar' },
  lesson: { ru: 'Уроки', en: 'Lessons', ky: 'Сабактар', uz: 'Darslar' },
  news: { ru: 'Новости', en: 'News', ky: 'Жаңылыктар', uz: 'Yangiliklar' },
  discuss: { ru: 'Блоги', en: 'Blogs', ky: 'Блогдор', uz: 'Bloglar' },
  pulse: { ru: 'Пульс', en: 'Pulse', ky: 'Пульс', uz: 'Puls' },
  community: { ru: 'Сообщества', en: 'Communities', ky: 'Жамааттар', uz: 'Hamjamiyatlar' },
  event: { ru: 'Мероприятия', en: 'Events', ky: 'Иш-чаралар', uz: 'Tadbirlar' },
  library: { ru: 'Библиотека', en: 'Library', ky: 'Китепкана', uz: 'Kutubxona' },
  tag: { ru: 'Теги', en: 'Tags', ky: 'Тегдер', uz: 'Teglar' },
}

const plain = (html: string) =>
  html
    .replaceAll(/<[^>]*>/g, ' ')
    .replaceAll(/\s+/g, ' ')
    .trim()

/** Tags of lessons, news, events and the library that no blog has. */
const tags = [
  ...blogTags,
  ...[
    'новичкам',
    'выкладка',
    'обучение',
    'люди',
    'праздник',
    'итоги',
    'компания',
    'подарки',
    ...libraryTags,
  ]
    .filter((name) => !blogTags.some((tag) => tag.name === name))
    .map((name, i) => ({ id: 50 + i, name })),
]
const tagsNamed = (names: string[]) => tags.filter(({ name }) => names.includes(name))

/** Everything that can be found, in the portal's order of modules. */
function everything(c: Call): Found[] {
  const { people, lessons, news, blogs, pulse, communities, events, library } = c.var.world
  return [
    ...people.map((person) => ({
      module: 'user',
      title: fullName(person),
      description: `${person.position}, ${person.department}`,
      webUrl: `/profile/${person.id}`,
      person,
    })),
    ...lessons.map(({ id, title, summary, tags }) => ({
      module: 'lesson',
      title,
      description: summary,
      webUrl: `/study/lessons/${id}`,
      tags,
    })),
    ...news.items.map(({ id, title, summary, tags }) => ({
      module: 'news',
      title,
      description: summary,
      webUrl: `/news/${id}`,
      tags,
    })),
    ...blogs.posts
      .filter(({ isHidden, published }) => !isHidden && published.getTime() <= Date.now())
      .map(({ id, title, summary, tags }) => ({
        module: 'discuss',
        title,
        description: summary,
        webUrl: `/blogs/${id}`,
        tags: blogTags.filter((tag) => tags.includes(tag.id)).map(({ name }) => name),
      })),
    ...pulse.posts.slice(0, 40).map(({ id, text, authorId }) => ({
      module: 'pulse',
      title: fullName(people.find((person) => person.id === authorId)!),
      description: plain(text).slice(0, 180),
      webUrl: `/pulse/pulse/item/${id}`,
    })),
    ...communities.posts.map(({ id, communityId, title, summary }) => ({
      module: 'community',
      title,
      description: plain(summary),
      webUrl: `/community/community/${communityId}/material/${id}`,
    })),
    ...events.items.map(({ id, title, summary, tags }) => ({
      module: 'event',
      title,
      description: summary,
      webUrl: `/events/${id}`,
      tags,
    })),
    ...library.pages.map(({ id, title, text, tags }) => ({
      module: 'library',
      title,
      description: plain(text).slice(0, 180),
      webUrl: `/library/page/${id}`,
      mobilePath: `/library/page/${id}`,
      tags,
    })),
    ...library.files.map(({ id, title, name }) => ({
      module: 'library',
      title,
      ext: name.split('.').at(-1)!.toLowerCase(),
      webUrl: `/library/file/${id}`,
      mobilePath: `/library/file/${id}`,
    })),
    ...tags.map(({ name: title }) => ({
      module: 'tag',
      title,
      webUrl: `/search?tags%5B%5D=${encodeURIComponent(title)}`,
    })),
  ]
}

const html = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')

/** HTML with the search term in bold. */
function marked(text: string, term: string): string {
  const at = term ? text.toLowerCase().indexOf(term.toLowerCase()) : -1
  if (at < 0) return html(text)
  const end = at + term.length
  return `${html(text.slice(0, at))}<b>${html(text.slice(at, end))}</b>${html(text.slice(end))}`
}

search.get('/api/v1/search/search', (c) => {
  const me = signedIn(c)
  const { term = '', module = 'all' } = c.req.query()
  const wantedTags = (c.req.queries('tags[]') ?? []).map(withoutMark)
  const words = term.toLowerCase().split(/\s+/).filter(Boolean)
  const found = everything(c).filter(({ title, description = '', tags = [] }) => {
    const text = `${title} ${description}`.toLowerCase()
    return (
      words.every((word) => text.includes(word)) && wantedTags.every((tag) => tags.includes(tag))
    )
  })
  const count = Object.entries(modules)
    .map(([key, name]) => ({
      module: { key, name: say(c, name) },
      total: key === 'all' ? found.length : found.filter((hit) => hit.module === key).length,
    }))
    .filter(({ total }) => total > 0)
  const { items, pagination } = paged(
    c,
    found.filter((hit) => module === 'all' || hit.module === module),
    24,
  )
  if (term && pagination.currentPage === 1) remember(c, me, term)
  return c.json({
    criteria: { module, term, tags: wantedTags, pagination },
    count,
    items: items.map(({ person, module, title, tags: names = [], webUrl, ...hit }) => ({
      ...hit,
      description: html(hit.description ?? ''),
      categoryName: say(c, modules[module]!),
      title: marked(title, term),
      tags: tagsNamed(names),
      webUrl: c.var.origin + webUrl,
      avatar: person && { ...userAvatar(c, person), deleted: person.deleted },
    })),
  })
})

/** Keeps the last ten, newest first; a longer term replaces its own beginning. */
function remember(c: Call, { id }: Person, text: string): void {
  const { history } = c.var.world.search
  const known = history.get(id) ?? []
  const others = known.filter((words) => !text.toLowerCase().startsWith(words.text.toLowerCase()))
  const next = 1 + Math.max(0, ...known.map((words) => words.id))
  history.set(id, [{ id: next, text }, ...others].slice(0, 10))
}

search.get('/api/v1/search/history', (c) =>
  c.json({ items: c.var.world.search.history.get(signedIn(c).id) ?? [] }),
)

search.get('/api/v1/search/history/delete', (c) => {
  c.var.world.search.history.delete(signedIn(c).id)
  return c.json({ result: true })
})
