import { commentsSummary } from './comments'
import { examplePosts } from './dashboard'
import { coverOf, exampleFile } from './files'
import {
  findById,
  othersPost,
  paged,
  pagedInOrder,
  portalModule,
  readForm,
  refuse,
  seconds,
  signedIn,
  takeLike,
  type Call,
} from './http'
import { fullName, type Person } from './people'
import { hoursAgo } from './times'
import { personOf, personSummary, userAvatar } from './users'
import { fileRecord, withMentions } from './writing'

export interface PulsePost {
  id: number
  authorId: number
  published: Date
  /** HTML. */
  text: string
  /** Names of drawn pictures and example files; uploaded ones are in `uploads`. */
  pictures: string[]
  files: string[]
  uploads: { pictures: number[]; files: number[] }
  videos: string[]
  tags: number[]
  views: number
  likes: Set<number>
  isEdited?: boolean
  /** The reason by the person's id. */
  complaints: Map<number, string>
}

/** Pulse: short posts of everybody, newest first. */
export interface PulseWorld {
  posts: PulsePost[]
  pinnedId: number | null
}

const tagNames =
  'витрина, спасибо, новинки, обучение, отпуск, график, казань, маяк, склад, подарки, спорт, книги, кофе, идея, доставка, свет, текстиль, посуда, отзывы, праздник, стажёры, ремонт, конкурс, экология, безопасность, фото, встреча, переезд, парковка, рецепты, питомцы, набережная, сезон, скидки, упаковка'
const tags = tagNames.split(', ').map((name, i) => ({ id: i + 1, name, description: '' }))

type Row = Partial<PulsePost> & Pick<PulsePost, 'text'>

const rows: Row[] = [
  {
    text: '<p>Покупательница вернулась через неделю, чтобы показать фото: наша лампа стоит у её бабушки на кухне. Ради таких моментов и работаем 💛</p>',
    pictures: ['kitchen-lamp'],
    tags: [9, 16, 19],
  },
  {
    text: '<p>Коллеги, кто едет в субботу на склад? У меня три свободных места в машине, выезжаем от «Маяка» в 8:30. Напишите в комментариях.</p>',
    tags: [9, 8],
  },
  {
    text: '<p>Разобрали зимний завоз за два часа вместо пяти. Секрет простой: сначала подписали полки, а потом уже открыли коробки.</p><ol><li>Полки подписаны накануне.</li><li>Один человек только сканирует.</li><li>Пустые коробки сразу уходят во двор.</li></ol><p>Забирайте себе, работает.</p>',
    pictures: ['boxes-1', 'boxes-2', 'boxes-3', 'boxes-4', 'boxes-5'],
    tags: [9, 14],
  },
  {
    text: '<p>Сегодня ровно год, как я в «Тёплом береге». Спасибо <strong>наставникам</strong> за терпение, а <a href="/profile/1">Анне Соколовой</a> за фразу «ошибайся быстрее, исправим вместе».</p>',
    tags: [2, 21],
  },
  {
    text: '<p>Чек-лист открытия магазина обновлён: добавили проверку света в примерочных и убрали пункт про бумажный журнал. Файл ниже, распечатайте и повесьте в подсобке.</p>',
    files: ['Чек-лист открытия.pdf'],
    tags: [4, 25],
  },
  {
    text: '<p>Потерялась кружка с маяком. Отзывается на слово «кофе». Нашедшему — печенье.</p>',
    tags: [13],
  },
  {
    text: '<p>Рассказываю, как мы готовились к ночной распродаже. Три недели назад у нас был пустой план и много тревоги. Первым делом мы собрали всех, кто работал в прошлом году, и попросили вспомнить не то, что получилось, а то, что было неудобно.</p><p>Список вышел длинным: очередь у единственной кассы, ленты закончились к девяти вечера, а чай остыл раньше, чем пришли гости. Каждый пункт получил хозяина и день.</p><p>В итоге две кассы, запас лент на соседней полке и три термоса. Продали на треть больше, чем год назад, и ушли домой до полуночи.</p><p>Самое ценное — никто не бегал. Люди успевали поговорить с покупателями, а не только пробить чек. Отдельное спасибо складу: подвезли недостающее за сорок минут, хотя обещали два часа.</p><p>Если готовите что-то похожее, напишите мне. Поделюсь таблицей и списком того, что мы забыли и в этом году.</p><p>P. S. Мы забыли вывеску. Опять.</p>',
    pictures: ['night-1', 'night-2'],
    tags: [10, 20, 33],
  },
  {
    text: '<p>Минутка с открытия в Казани. Включайте со звуком!</p>',
    videos: ['/picture/cover/film-kazan.svg'],
    tags: [7, 1],
  },
  {
    text: '<p>Кто-то оставил на кассе записку: «Спасибо, что помогли выбрать подарок маме. Она плакала». Повесили в подсобке, перечитываем перед сменой.</p>',
    tags: [2, 19],
  },
  {
    text: '<p>Новая коллекция льняного текстиля приехала. Цвета называются «песок», «туман» и «ряженка». Последнее придумали не мы.</p>',
    pictures: ['linen-1', 'linen-2', 'linen-3'],
    tags: [3, 17],
  },
  {
    text: '<p>Вопрос к тем, кто работает с доставкой: как вы упаковываете высокие вазы? У нас уже вторая приехала с характером.</p>',
    tags: [15, 35],
  },
  {
    text: '<p>Пробежали всей сменой пять километров по набережной. Темп — «успеваем разговаривать». В следующий четверг повторим, присоединяйтесь.</p>',
    pictures: ['run'],
    tags: [11, 32],
  },
]

const authors = [2, 5, 8, 12, 1, 14, 3, 9, 22, 25, 17, 6, 4, 20]

function post(id: number, hours: number, row: Row): PulsePost {
  return {
    id,
    authorId: authors[id % authors.length]!,
    published: hoursAgo(hours),
    pictures: [],
    files: [],
    uploads: { pictures: [], files: [] },
    videos: [],
    tags: [],
    views: 30 + ((id * 37) % 240),
    likes: new Set(authors.slice(0, (id * 5) % 11)),
    isEdited: id % 9 === 4,
    complaints: new Map(),
    ...row,
  }
}

/** Three years of posts, to try a long list. */
const amount = 1000

export function examplePulse(): PulseWorld {
  // The posts on home come first.
  const home = examplePosts()
    .filter(({ kind }) => kind === 'pulse/pulse')
    .map(({ target, authorId, published, text, pictures, files, likes, views }) =>
      post(Number(target), 0, {
        authorId,
        published,
        text,
        pictures: pictures ?? [],
        files: files ?? [],
        likes,
        views: views ?? 0,
        isEdited: false,
      }),
    )
  const older = Array.from({ length: amount }, (_, i) =>
    post(100 + amount - i, 21 + i * 26.4, rows[i % rows.length]!),
  )
  return { posts: [...home, ...older], pinnedId: home.at(-1)!.id }
}

export const pulse = portalModule()

const mayPin = (me: Person) => me.isAdministrator || me.permissions.length > 0

export function shown(c: Call, post: PulsePost, me: Person) {
  const { files, pulse } = c.var.world
  const author = personOf(c, post.authorId)
  const pictures = post.pictures.map((name, i) => {
    const image = coverOf(c, name)
    return { id: -post.id * 10 - i, image, preview: image }
  })
  const uploaded = (ids: number[]) =>
    files.filter(({ id }) => ids.includes(id)).map((file) => fileRecord(c, file))
  const item = { model: 'pulse/pulse', id: post.id }
  return {
    id: post.id,
    modified: post.isEdited ?? false,
    pinned: pulse.pinnedId === post.id,
    complained: post.complaints.has(me.id),
    editable: post.authorId === me.id,
    publicationDate: seconds(post.published),
    author: personSummary(c, author),
    favorite: false,
    text: post.text,
    images: [
      ...uploaded(post.uploads.pictures).map(({ id, link }) => ({
        id,
        image: link,
        preview: link,
      })),
      ...pictures,
    ],
    videos: post.videos.map((video) => (video.startsWith('/') ? c.var.origin + video : video)),
    tags: tags.filter(({ id }) => post.tags.includes(id)),
    files: [
      ...uploaded(post.uploads.files),
      ...post.files.map((name, i) => exampleFile(c, -post.id * 10 - i, name)),
    ],
    comments: commentsSummary(c, item, '').count,
    votes: { ...item, count: post.likes.size, vote: Number(post.likes.has(me.id)) },
    views: { views: post.views },
  }
}

pulse.get('/api/v1/pulse', (c) => {
  const me = signedIn(c)
  const { posts, pinnedId } = c.var.world.pulse
  const asked = (name: string) => (c.req.queries(name) ?? []).map(Number)
  const [wantedTags, wantedAuthors] = [asked('tag[]'), asked('author[]')]
  const found = posts
    .filter(({ tags }) => wantedTags.length === 0 || tags.some((tag) => wantedTags.includes(tag)))
    .filter(({ authorId }) => wantedAuthors.length === 0 || wantedAuthors.includes(authorId))
    .sort((a, b) => b.published.getTime() - a.published.getTime())
  const pinned = found.filter(({ id }) => id === pinnedId)
  const page = pagedInOrder(c, [...pinned, ...found.filter((post) => !pinned.includes(post))], 10)
  return c.json({
    ...page,
    items: page.items.map((post) => shown(c, post, me)),
    havePinAccess: mayPin(me),
    user: personSummary(c, me),
    havePosts: posts.some(({ authorId }) => authorId === me.id),
  })
})

pulse.get('/api/v1/pulse/tags', (c) => {
  signedIn(c)
  return c.json(paged(c, tags))
})

pulse.get('/api/v1/pulse/authors', (c) => {
  signedIn(c)
  const term = (c.req.query('term') ?? '').toLowerCase()
  const { people, pulse } = c.var.world
  const writers = new Set(pulse.posts.map(({ authorId }) => authorId))
  const items = people
    .filter((person) => writers.has(person.id) && fullName(person).toLowerCase().includes(term))
    .map((person) => ({
      id: person.id,
      name: fullName(person),
      avatar: userAvatar(c, person),
    }))
  return c.json({ items })
})

const find = (c: Call) => findById(c, c.var.world.pulse.posts)

pulse.get('/api/v1/pulse/:id', (c) => {
  const me = signedIn(c)
  const post = find(c)
  post.views += 1
  return c.json({ post: shown(c, post, me) })
})

/** The posted form. Existing pictures and files stay when their ids are posted. */
async function written(c: Call, before?: PulsePost) {
  const form = await readForm(c)
  const text = withMentions(form.text('text'))
  const videos = form.texts('videos[]')
  const [pictures, files] = [form.texts('images[]'), form.texts('files[]')]
  if (!text && videos.length + pictures.length + files.length === 0) {
    return refuse(c, 400, {
      ru: 'Напишите что-нибудь',
      en: 'Write something',
      ky: 'Бир нерсе жазыңыз',
      uz: 'Biror narsa yozing',
    })
  }
  const kept = (names: string[], ids: string[]) =>
    names.filter((_, i) => ids.includes(String(-before!.id * 10 - i)))
  const uploads = (ids: string[]) => ids.map(Number).filter((id) => id > 0)
  return {
    text,
    videos,
    pictures: before ? kept(before.pictures, pictures) : [],
    files: before ? kept(before.files, files) : [],
    uploads: { pictures: uploads(pictures), files: uploads(files) },
  }
}

pulse.post('/api/v1/pulse', async (c) => {
  const me = signedIn(c)
  const { posts } = c.var.world.pulse
  const id = 1 + Math.max(...posts.map(({ id }) => id))
  const created = post(id, 0, {
    ...(await written(c)),
    authorId: me.id,
    views: 0,
    likes: new Set(),
    isEdited: false,
  })
  posts.unshift(created)
  c.var.world.comments.threads.set(`pulse/pulse/${id}`, [])
  return c.json({ post: shown(c, created, me) })
})

/** Only the author may do this. */
function findOwn(c: Call, me: Person): PulsePost {
  const post = find(c)
  if (post.authorId === me.id) return post
  return refuse(c, 403, othersPost)
}

pulse.post('/api/v1/pulse/:id{[0-9]+}', async (c) => {
  const me = signedIn(c)
  const post = findOwn(c, me)
  Object.assign(post, await written(c, post), { isEdited: true })
  return c.json({ post: shown(c, post, me) })
})

pulse.post('/api/v1/pulse/:id/vote', async (c) => {
  const me = signedIn(c)
  const post = find(c)
  await takeLike(c, post)
  return c.json({ data: shown(c, post, me).votes })
})

pulse.post('/api/v1/pulse/:id/delete', (c) => {
  const { world } = c.var
  const { posts } = world.pulse
  const post = findOwn(c, signedIn(c))
  posts.splice(posts.indexOf(post), 1)
  world.homePosts = world.homePosts.filter(
    ({ kind, target }) => kind !== 'pulse/pulse' || target !== post.id,
  )
  return c.json({ result: true })
})

pulse.post('/api/v1/pulse/:id/complain', async (c) => {
  const me = signedIn(c)
  find(c).complaints.set(me.id, (await readForm(c)).text('subject'))
  return c.json({ result: true })
})

for (const action of ['pin', 'unpin']) {
  pulse.post(`/api/v1/pulse/:id/${action}`, (c) => {
    const me = signedIn(c)
    const post = find(c)
    if (!mayPin(me)) {
      return refuse(c, 403, {
        ru: 'Закреплять посты могут только редакторы',
        en: 'Only editors can pin posts',
        ky: 'Жазууларды редакторлор гана бекитет',
        uz: 'Yozuvlarni faqat muharrirlar mahkamlaydi',
      })
    }
    c.var.world.pulse.pinnedId = action === 'pin' ? post.id : null
    return c.json({ post: shown(c, post, me) })
  })
}
