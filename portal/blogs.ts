import { commentsSummary } from './comments'
import { exampleFile, filePath } from './files'
import {
  notFound,
  othersPost,
  inOwnOrder,
  paged,
  portalModule,
  readForm,
  refuse,
  seconds,
  signedIn,
  takeLike,
  type Call,
} from './http'
import type { Person } from './people'
import { hour, hoursAgo } from './times'
import { personOf, personSummary } from './users'
import { fileRecord, mebibyte, safeFiles, takeFile, withMentions } from './writing'

interface BlogPost {
  id: number
  authorId: number
  title: string
  summary: string
  /** HTML. */
  text: string
  category: number | null
  published: Date
  isHidden: boolean
  /** Names of drawn pictures and example files, or ids of uploaded ones. */
  preview: string | number | null
  wallpaper: string | number | null
  gallery: (string | number)[]
  files: (string | number)[]
  tags: number[]
  views: number
  likes: Set<number>
  readers: Set<number>
}

/** Blogs; the portal calls them "discuss". */
export interface BlogsWorld {
  posts: BlogPost[]
  /** Subscriptions as "follower author", by their ids. */
  subscriptions: Set<string>
}

const categories = [
  { id: 1, title: 'Сервис' },
  { id: 2, title: 'Истории из магазинов' },
  { id: 3, title: 'Управление сменой' },
  { id: 4, title: 'Жизнь после работы' },
]

export const tags =
  'сервис, витрина, команда, наставники, отзывы, идеи, книги, спорт, путешествия, рецепты, текстиль, свет, посуда, склад, праздники, новички, продажи, здоровье'
    .split(', ')
    .map((name, i) => ({ id: i + 1, name }))

type Row = Pick<BlogPost, 'title' | 'summary' | 'text' | 'category' | 'authorId'> &
  Partial<BlogPost>

const rows: Row[] = [
  {
    authorId: 5,
    title: 'Покупатель, который вернулся с пирогом',
    summary: 'Как одна замена треснувшей кружки подарила нам постоянного гостя и рецепт шарлотки',
    category: 2,
    text: '<p>В октябре к нам пришёл мужчина с треснувшей кружкой. Чека не было, коробки тоже. Была история: кружку подарила дочь.</p><p>Мы заменили её за две минуты. А через неделю он вернулся — с пирогом на всю смену.</p><blockquote>«У вас тут как дома, только вкуснее пахнет деревом».</blockquote><p>С тех пор он заходит каждую пятницу. Иногда даже что-нибудь покупает.</p>',
    gallery: Array.from({ length: 12 }, (_, i) => `pie-${i}`),
    files: ['Рецепт шарлотки.pdf'],
    tags: [1, 5, 10],
  },
  {
    authorId: 1,
    title: 'Пять вопросов, которые продают лучше скидки',
    summary: 'Спрашиваем не «что ищете?», а «для какого вечера?» — и что из этого выходит',
    category: 1,
    text: '<p>Скидка заканчивается, а разговор помнят. Вот вопросы, с которых я начинаю:</p><ol><li>Для какого дома вещь?</li><li>Кто будет ею пользоваться чаще всех?</li><li>Что стоит на этом месте сейчас?</li><li>Что в нём не нравится?</li><li>Хотите подержать?</li></ol><p>Последний — самый важный.</p>',
    gallery: ['talk-1', 'talk-2', 'talk-3'],
    files: ['Памятка «Пять вопросов».pdf', 'Карточки для планёрки.docx'],
    tags: [1, 17, 6],
  },
  {
    authorId: 8,
    title: 'Планёрка стоя: эксперимент на месяц',
    summary: 'Семь минут вместо двадцати, и никто не смотрит в телефон',
    category: 3,
    text: '<p>Мы убрали стулья. Первую неделю все ворчали, вторую — шутили, а на третьей заметили, что открываемся вовремя.</p><p>Правило простое: цифра дня, одна задача, одно спасибо.</p>',
    tags: [3, 6],
  },
  {
    authorId: 12,
    title: 'Что я поняла за первые сто дней управляющей',
    summary: 'Список ошибок, которыми не жалко поделиться',
    category: 3,
    text: '<p>Я думала, что управляющая всё знает. Оказалось, она всё спрашивает.</p><ul><li>Не исправляйте витрину за людьми молча.</li><li>График — это тоже разговор.</li><li>Если устали, скажите об этом первой.</li></ul>',
    gallery: ['hundred-days'],
    tags: [3, 16],
  },
  {
    authorId: 2,
    title: 'Книжная полка смены: пять историй про людей и вещи',
    summary: 'Читаем по очереди, пишем на полях карандашом',
    category: 4,
    text: '<p>Полка висит в комнате отдыха. Берёте книгу — оставляете записку следующему. Больше всего записок в той, что про чайник.</p>',
    preview: null,
    tags: [7],
  },
  {
    authorId: 14,
    title: 'Как мы пробежали десять километров и никого не потеряли',
    summary: 'Команда склада, дождь и одна очень упрямая собака',
    category: 4,
    text: '<p>Нас было девять. На пятом километре стало десять: прибилась собака. Финишировали все, собака — второй.</p>',
    gallery: ['run-1', 'run-2', 'run-3', 'run-4'],
    tags: [8, 3],
  },
  {
    authorId: 3,
    title: 'Лён, который не надо гладить',
    summary: 'Разбираемся в плотности и плетении за три минуты',
    category: 1,
    text: '<p>Мятый лён — не дефект, а характер. Но если гость хочет гладкую скатерть, предложите смесовую ткань и объясните разницу на ощупь.</p>',
    tags: [11, 1],
  },
]

export function exampleBlogs(people: Person[]): BlogsWorld {
  const posts = Array.from({ length: rows.length * 6 }, (_, i): BlogPost => {
    const row = rows[i % rows.length]!
    const part = 1 + Math.floor(i / rows.length)
    const id = 500 - i
    return {
      id,
      published: hoursAgo(i * 41 + 3),
      isHidden: false,
      preview: `blog-${id}`,
      wallpaper: i % 3 === 2 ? null : `blog-wide-${id}`,
      gallery: [],
      files: [],
      tags: [],
      views: 40 + ((i * 53) % 370),
      likes: new Set(people.slice(2, 2 + ((i * 7 + 5) % 15)).map((person) => person.id)),
      readers: new Set(i > 1 ? people.map((person) => person.id) : []),
      ...row,
      ...(part > 1 && { title: `${row.title}. Часть ${part}` }),
    }
  })
  // A scheduled and a hidden post, which only the author sees.
  const [, own] = posts
  const drafts = [
    {
      id: 502,
      title: 'Планы на весну: чем удивим гостей',
      published: new Date(Date.now() + 72 * hour),
    },
    { id: 501, title: 'Черновик про витрины', isHidden: true },
  ].map((draft) => ({
    ...own!,
    ...draft,
    gallery: [],
    likes: new Set<number>(),
    views: 0,
    readers: new Set([1]),
  }))
  return { posts: [...drafts, ...posts], subscriptions: new Set() }
}

export const blogs = portalModule()

const isPublished = ({ published }: BlogPost) => published.getTime() <= Date.now()

function canSee(post: BlogPost, me: Person): boolean {
  return post.authorId === me.id || (isPublished(post) && !post.isHidden)
}

export function shown(c: Call, post: BlogPost, me: Person) {
  const { files, blogs } = c.var.world
  const author = personOf(c, post.authorId)
  const upload = (id: string | number) => files.find((file) => file.id === id)
  /** A picture's id and name at the image service. */
  const picture = (given: string | number | null) => {
    if (given === null) return null
    const file = upload(given)
    return file ? { id: file.id, name: file.name } : { id: post.id, name: `${given}.svg` }
  }
  const item = { model: 'discuss/discuss', id: post.id }
  return {
    id: post.id,
    title: post.title,
    summary: post.summary,
    text: post.text,
    category: categories.find(({ id }) => id === post.category) ?? null,
    author: {
      ...personSummary(c, author),
      posts: blogs.posts.filter((one) => one.authorId === author.id && canSee(one, me)).length,
      subscribed: blogs.subscriptions.has(`${me.id} ${author.id}`),
    },
    publicationDate: seconds(post.published),
    publicationDateHasCome: isPublished(post),
    active: !post.isHidden,
    new: !post.readers.has(me.id),
    preview_image_object: picture(post.preview),
    wallpaper: picture(post.wallpaper),
    gallery: post.gallery.map((given, i) => {
      const file = upload(given)
      const link = c.var.origin + (file ? filePath(file) : `/picture/cover/${given}.svg`)
      return { id: file?.id ?? -post.id * 100 - i, link, preview: link }
    }),
    files: post.files.map((given, i) => {
      const file = upload(given)
      return file ? fileRecord(c, file) : exampleFile(c, -post.id * 100 - 50 - i, String(given))
    }),
    tags: tags.filter(({ id }) => post.tags.includes(id)),
    counters: {
      votes: { ...item, count: post.likes.size, vote: Number(post.likes.has(me.id)) },
      comments: commentsSummary(c, item, `${c.var.origin}/blogs/${post.id}`),
      views: { views: post.views },
    },
  }
}

function list(c: Call, me: Person, authorId?: string) {
  const { category, sort, order } = c.req.query()
  const by: Record<string, (post: BlogPost) => number> = {
    views: ({ views }) => views,
    popularity: ({ likes }) => likes.size,
  }
  const rank = by[sort ?? ''] ?? (({ published }: BlogPost) => published.getTime())
  const found = c.var.world.blogs.posts
    .filter((post) => canSee(post, me))
    .filter((post) => !authorId || String(post.authorId) === authorId)
    .filter((post) => !category || post.category === Number(category))
    .sort((a, b) => (order === 'ASC' ? rank(a) - rank(b) : rank(b) - rank(a)))
  const page = paged(c, found, 10)
  return { ...page, items: page.items.map((post) => shown(c, post, me)), categories }
}

blogs.get('/api/v1/blogs', (c) => c.json(list(c, signedIn(c))))
blogs.get('/api/v1/blogs/user/:author', (c) => c.json(list(c, signedIn(c), c.req.param('author'))))
blogs.get('/api/v1/blogs/categories', (c) => {
  signedIn(c)
  return c.json({ categories })
})

/** For the home page. */
export function latestBlogs(c: Call, me: Person) {
  const { posts } = c.var.world.blogs
  const seen = posts.filter((post) => isPublished(post) && !post.isHidden).slice(0, 4)
  return { discuss: inOwnOrder(c, seen).map((post) => shown(c, post, me)) }
}

blogs.get('/api/v1/search/tags', (c) => {
  signedIn(c)
  const { term = '', limit } = c.req.query()
  const found = tags.filter(({ name }) => name.includes(term.toLowerCase()))
  return c.json({ items: found.slice(0, Number(limit) || 15) })
})

function find(c: Call, me: Person): BlogPost {
  const post = c.var.world.blogs.posts.find(({ id }) => String(id) === c.req.param('id'))
  return post && canSee(post, me) ? post : refuse(c, 404, notFound)
}

function findOwn(c: Call, me: Person): BlogPost {
  const post = find(c, me)
  if (post.authorId === me.id) return post
  return refuse(c, 403, othersPost)
}

blogs.get('/api/v1/blogs/:id{[0-9]+}', (c) => {
  const me = signedIn(c)
  const post = find(c, me)
  post.views += 1
  post.readers.add(me.id)
  return c.json({ content: shown(c, post, me) })
})

blogs.post('/api/v1/blogs/uploadFile', async (c) =>
  c.json({ file: fileRecord(c, await takeFile(c, safeFiles, 20 * mebibyte)) }),
)

for (const action of ['subscribe', 'unsubscribe']) {
  blogs.post(`/api/v1/blogs/${action}/:author`, (c) => {
    const { subscriptions } = c.var.world.blogs
    const subscription = `${signedIn(c).id} ${c.req.param('author')}`
    if (action === 'subscribe') subscriptions.add(subscription)
    else subscriptions.delete(subscription)
    return c.json({ result: true })
  })
}

/** "24.12.2026 10:30" by the portal's clock, Moscow's; in English the month comes first. */
function readMoment(c: Call, text: string): Date | undefined {
  const [first, second, year, hours, minutes] = text.split(/\D+/).map(Number)
  if (!year) return undefined
  const [day, month] = c.var.language === 'en' ? [second, first] : [first, second]
  return new Date(Date.UTC(year, month! - 1, day, hours! - 3, minutes))
}

async function written(c: Call, me: Person, before?: BlogPost) {
  if (!me.permissions.includes('discuss_post')) {
    return refuse(c, 403, {
      ru: 'У вас нет права писать в блоги',
      en: 'You may not write blog posts',
      ky: 'Блогдорго жазууга укугуңуз жок',
      uz: 'Bloglarga yozish huquqingiz yoʻq',
    })
  }
  const form = await readForm(c)
  const [title, summary, text] = ['title', 'summary', 'text'].map((name) => form.text(name).trim())
  if (!title || !summary || !text) {
    return refuse(c, 400, {
      ru: 'Заполните заголовок, описание и текст',
      en: 'Fill in the title, the description and the text',
      ky: 'Аталышын, сүрөттөмөсүн жана текстин толтуруңуз',
      uz: 'Sarlavha, tavsif va matnni toʻldiring',
    })
  }
  const ids = (name: string) =>
    Array.from({ length: 50 }, (_, i) => Number(form.text(`${name}[${i}]`))).filter(Boolean)
  /** Existing example pictures and files are posted by the ids that `shown` gave them. */
  const kept = (names: (string | number)[] = [], sent: number[], offset: number) =>
    sent.flatMap((id) => (id > 0 ? id : (names[-id - before!.id * 100 - offset] ?? [])))
  const picture = (name: 'preview' | 'wallpaper', id: number) =>
    id === before?.id ? before[name] : id || null
  return {
    title,
    summary,
    text: withMentions(text!),
    category: Number(form.text('category')) || null,
    preview: picture('preview', Number(form.text('preview_image'))),
    wallpaper: picture('wallpaper', Number(form.text('wallpaper'))),
    gallery: kept(before?.gallery, ids('gallery'), 0),
    files: kept(before?.files, ids('files'), 50),
    tags: ids('tags'),
    published: readMoment(c, form.text('publicationDate')) ?? before?.published ?? new Date(),
    isHidden: form.text('active') !== 'true',
  }
}

blogs.post('/api/v1/blogs', async (c) => {
  const me = signedIn(c)
  const { posts } = c.var.world.blogs
  const post: BlogPost = {
    ...(await written(c, me)),
    id: 1 + Math.max(...posts.map(({ id }) => id)),
    authorId: me.id,
    views: 0,
    likes: new Set(),
    readers: new Set([me.id]),
  }
  posts.unshift(post)
  return c.json({ item: { id: post.id } })
})

blogs.post('/api/v1/blogs/:id{[0-9]+}', async (c) => {
  const me = signedIn(c)
  const post = findOwn(c, me)
  Object.assign(post, await written(c, me, post))
  return c.json({ item: { id: post.id } })
})

blogs.post('/api/v1/blogs/:id/visibility', async (c) => {
  const me = signedIn(c)
  const post = findOwn(c, me)
  post.isHidden = (await readForm(c)).text('visibility') !== 'true'
  return c.json({ content: shown(c, post, me) })
})

blogs.post('/api/v1/blogs/:id/delete', (c) => {
  const { posts } = c.var.world.blogs
  posts.splice(posts.indexOf(findOwn(c, signedIn(c))), 1)
  return c.json({ result: true })
})

/** Data that other modules need. */
blogs.post('/api/v1/vote', async (c, next) => {
  const me = signedIn(c)
  const form = await readForm(c)
  const post = c.var.world.blogs.posts.find(
    ({ id }) => form.text('model') === 'discuss/discuss' && String(id) === form.text('id'),
  )
  if (!post) return next()
  await takeLike(c, post)
  return c.json({ data: shown(c, post, me).counters.votes })
})
