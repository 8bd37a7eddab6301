import { exampleFile } from './files'
import {
  notFound,
  paged,
  portalModule,
  readForm,
  refuse,
  seconds,
  signedIn,
  vote,
  type Call,
} from './http'
import type { Person } from './people'
import { personOf, personSummary } from './users'
import { documents, fileRecord, mebibyte, takeFile, withMentions } from './writing'

export interface PortalComment {
  id: number
  authorId: number
  published: Date
  /** HTML. */
  text: string
  /** Names of example files. */
  examples?: string[]
  /** Ids of uploaded files. */
  files: number[]
  likes: Set<number>
  isEdited?: boolean
  isSticker?: boolean
  /** The reasons by person id. */
  complaints: Map<number, string>
}

/** Comments on materials and posts of all modules. */
export interface CommentsWorld {
  /** By "model/id", newest first. The first request for an item creates its example comments. */
  threads: Map<string, PortalComment[]>
  /** The threads that each person has opened: "5 news/news/7". */
  seen: Set<string>
  /** The highest id used, also by deleted comments. */
  lastId: number
}

export function exampleComments(): CommentsWorld {
  return { threads: new Map(), seen: new Set(), lastId: 2000 }
}

/** The item of the comments. */
export interface Commented {
  /** "news/news". */
  model: string
  id: number | string
}

const texts = [
  'Спасибо, очень вовремя! Завтра же покажу смене.',
  'А для маленьких магазинов это тоже работает? У нас всего две полки на входе.',
  'Мы попробовали в выходные. Сначала было непривычно, а к вечеру воскресенья никто уже не хотел по-старому.',
  '<a href="/profile/3">Марина Белкина</a>, посмотри, это то, о чём мы говорили на планёрке.',
  'Добавлю от себя: проверяйте сроки до открытия, а не после. Экономит полчаса и нервы.',
  'Отлично написано, коротко и по делу.',
  'Не открывается вторая картинка, у кого-нибудь так же?',
  'Подробности есть в базе знаний: https://bereg.example/library/category/3. Там же лежит шаблон таблицы, который можно распечатать и повесить в подсобке.',
  'Поддерживаю!',
  'Вопрос к автору: кто отвечает за это в выходные, старший смены или администратор?<br>И можно ли заменить кого-то, если человек заболел?',
  'В Казани сделали так же, продажи подарочных наборов выросли на треть.',
  'Коллеги, давайте соберём такие примеры в одном месте. Готова помочь с оформлением.',
]

const minute = 60_000
const keyOf = ({ model, id }: Commented) => `${model}/${id}`

function exampleThread(c: Call, item: Commented): PortalComment[] {
  const { homeComments, people } = c.var.world
  const key = keyOf(item)
  const seed = [...key].reduce((sum, letter) => sum + letter.charCodeAt(0), 0)
  // Some items have several pages of comments, others none.
  const amount = seed % 4 === 0 ? 45 : seed % 7
  const fromHome = homeComments
    .filter(({ kind, target }) => keyOf({ model: kind, id: target }) === key)
    .map(({ id, authorId, published, text, files, likes }) => {
      return {
        id,
        authorId,
        published,
        text,
        examples: files,
        files: [],
        likes,
        complaints: new Map(),
      }
    })
  const examples = Array.from({ length: amount }, (_, i): PortalComment => {
    const n = seed + i
    const author = people[(n * 7) % people.length]!
    return {
      id: nextId(c),
      authorId: author.id,
      published: new Date(Date.now() - (30 * 60 + i * i * 47 + i * 13) * minute),
      text: n % 17 === 5 ? sticker(c, n) : texts[n % texts.length]!,
      examples: n % 12 === 4 ? ['Витрина в Казани.jpg', 'Чек-лист смены.xlsx'] : undefined,
      files: [],
      likes: new Set(people.slice(1, 1 + ((n * 3) % 8)).map(({ id }) => id)),
      isEdited: n % 8 === 3,
      isSticker: n % 17 === 5,
      complaints: new Map(),
    }
  })
  return [...fromHome, ...examples]
}

const sticker = (c: Call, n: number) =>
  `<img class="stickers_element" src="${c.var.origin}/smileys/faces/${n % 20}.svg" alt="">`

const nextId = (c: Call): number => (c.var.world.comments.lastId += 1)

function threadOf(c: Call, item: Commented): PortalComment[] {
  const { threads } = c.var.world.comments
  const thread = threads.get(keyOf(item)) ?? exampleThread(c, item)
  threads.set(keyOf(item), thread)
  return thread
}

/**
 * The comments' summary in an item's record, for all modules:
 * `comments: commentsSummary(c, { model: 'news/news', id: news.id }, url)`.
 */
export function commentsSummary(c: Call, item: Commented, url: string) {
  const me = signedIn(c)
  const thread = threadOf(c, item)
  return {
    count: thread.length,
    url,
    model: item.model,
    id: item.id,
    new: thread.length > 0 && !c.var.world.comments.seen.has(`${me.id} ${keyOf(item)}`),
  }
}

function commentRecord(c: Call, comment: PortalComment, me: Person) {
  const { files } = c.var.world
  const author = personOf(c, comment.authorId)
  // Newest first, whatever the order in the request.
  const uploaded = files.filter(({ id }) => comment.files.includes(id)).reverse()
  return {
    id: comment.id,
    author: personSummary(c, author),
    publicationDate: Number(seconds(comment.published)),
    modified: comment.isEdited ?? false,
    text: comment.text,
    files: [
      ...(comment.examples ?? []).map((name, i) => exampleFile(c, -comment.id * 10 - i, name)),
      ...uploaded.map((file) => fileRecord(c, file)),
    ],
    votes: { count: comment.likes.size, vote: Number(comment.likes.has(me.id)) },
    isComplainedByCurrentUser: comment.complaints.has(me.id),
    editable: comment.authorId === me.id,
    ...(comment.isSticker && { type: 'sticker' }),
  }
}

export const comments = portalModule()

comments.get('/api/v1/comment/list', (c) => {
  const me = signedIn(c)
  const { model = '', id = '' } = c.req.query()
  const item = { model, id }
  if (!model || !id) return refuse(c, 404, notFound)
  const data = paged(c, threadOf(c, item))
  c.var.world.comments.seen.add(`${me.id} ${keyOf(item)}`)
  return c.json({
    result: true,
    comments: commentsSummary(c, item, `${c.var.origin}/${model}/${id}`),
    data: { ...data, items: data.items.map((comment) => commentRecord(c, comment, me)) },
  })
})

async function readContent(c: Call): Promise<Pick<PortalComment, 'text' | 'files' | 'examples'>> {
  const form = await readForm(c)
  const text = withMentions(form.text('text'))
  const ids = form.texts('files[]').map(Number)
  if (!text && ids.length === 0) {
    return refuse(c, 400, {
      ru: 'Напишите что-нибудь',
      en: 'Write something',
      ky: 'Бир нерсе жазыңыз',
      uz: 'Biror narsa yozing',
    })
  }
  if (text.replaceAll(/<[^>]*>/g, '').length > 3500) {
    return refuse(c, 400, {
      ru: 'Комментарий слишком длинный',
      en: 'The comment is too long',
      ky: 'Комментарий өтө узун',
      uz: 'Izoh juda uzun',
    })
  }
  return { text, files: ids.filter((id) => id > 0) }
}

comments.post('/api/v1/comment', async (c) => {
  const me = signedIn(c)
  const { model = '', id = '' } = c.req.query()
  if (!model || !id) return refuse(c, 404, notFound)
  const thread = threadOf(c, { model, id })
  const comment: PortalComment = {
    ...(await readContent(c)),
    id: nextId(c),
    authorId: me.id,
    published: new Date(),
    likes: new Set(),
    complaints: new Map(),
  }
  thread.unshift(comment)
  return c.json({ result: true, comment: commentRecord(c, comment, me) })
})

comments.post('/api/v1/comment/upload/file', async (c) =>
  c.json({ file: fileRecord(c, await takeFile(c, documents, 20 * mebibyte)) }),
)

/** The comment with its thread. */
function find(c: Call): { thread: PortalComment[]; comment: PortalComment } {
  for (const thread of c.var.world.comments.threads.values()) {
    const comment = thread.find(({ id }) => String(id) === c.req.param('id'))
    if (comment) return { thread, comment }
  }
  return refuse(c, 404, notFound)
}

function findOwn(c: Call, me: Person) {
  const found = find(c)
  if (found.comment.authorId === me.id) return found
  return refuse(c, 403, {
    ru: 'Это комментарий другого человека',
    en: 'This comment is somebody else’s',
    ky: 'Бул башка адамдын комментарийи',
    uz: 'Bu boshqa odamning izohi',
  })
}

comments.post('/api/v1/comment/:id', async (c) => {
  const me = signedIn(c)
  const { comment } = findOwn(c, me)
  const fileIds = (await readForm(c)).texts('files[]')
  const examples = comment.examples?.filter((_, i) =>
    fileIds.includes(String(-comment.id * 10 - i)),
  )
  Object.assign(comment, await readContent(c), { examples, isEdited: true })
  return c.json({ result: true, comment: commentRecord(c, comment, me) })
})

comments.post('/api/v1/comment/:id/delete', (c) => {
  const { thread, comment } = findOwn(c, signedIn(c))
  thread.splice(thread.indexOf(comment), 1)
  return c.json({ result: true })
})

comments.post(
  '/api/v1/comment/:id/vote',
  vote((c) => find(c).comment),
)

comments.post('/api/v1/comment/:id/complain', async (c) => {
  const me = signedIn(c)
  const { comment } = find(c)
  comment.complaints.set(me.id, (await readForm(c)).text('subject'))
  return c.json({ result: true, comment: commentRecord(c, comment, me) })
})
