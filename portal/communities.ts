import { commentsSummary } from './comments'
import { examplePosts } from './dashboard'
import { coverOf, exampleFile, filePath } from './files'
import {
  findById,
  notFound,
  othersPost,
  paged,
  portalModule,
  readForm,
  refuse,
  seconds,
  signedIn,
  takeLike,
  vote,
  type Call,
} from './http'
import type { Person } from './people'
import { hoursAgo } from './times'
import { personOf, personSummary } from './users'
import { fileRecord, mebibyte, pictures, safeFiles, takeFile, withMentions } from './writing'

export interface Community {
  id: number
  title: string
  /** HTML. */
  summary: string
  description: string
  leaderId: number
  /** Only the leader may write posts. */
  isClosed: boolean
  /** People by their id. */
  members: Set<number>
  /** People with unread posts, by id. */
  unseenBy: Set<number>
}

export interface CommunityPost {
  id: number
  communityId: number
  authorId: number
  published: Date
  title: string
  summary: string
  /** HTML. */
  text: string
  /** Names of drawn pictures and example files, or ids of uploaded ones. */
  preview: string | number | null
  wallpaper: string | number | null
  gallery: (string | number)[]
  files: (string | number)[]
  views: number
  likes: Set<number>
  seenBy: Set<number>
  /** Opens on the portal. */
  isEvent?: boolean
}

export interface CommunitiesWorld {
  all: Community[]
  posts: CommunityPost[]
}

type CommunityRow = Pick<Community, 'title' | 'summary' | 'leaderId'> & {
  members: number[]
  unseen?: boolean
  isClosed?: boolean
  description?: string
}

const rules =
  '<p>Пишите по теме, спорьте с мыслями, а не с людьми, и подписывайте фотографии. Вопросы по технике задавайте в комментариях: так ответ увидят все.</p><ul><li>Одна тема — один пост.</li><li>Фото коллег — только с их согласия.</li><li>Объявления о продаже — в сообществе «Отдам даром».</li></ul>'

const communityRows: CommunityRow[] = [
  {
    title: 'Книжный клуб',
    summary:
      'Читаем одну книгу в месяц и встречаемся с чаем. Необязательно дочитать до конца, обязательно честно сказать, на какой странице стало скучно. Выбираем книгу голосованием: каждый предлагает одну, побеждает та, за которую болеют громче всех. Бумажные экземпляры ходят по магазинам с внутренней почтой, электронные лежат в базе знаний.',
    leaderId: 2,
    members: [1, 2, 5, 9, 12, 14, 17, 20],
    unseen: true,
  },
  {
    title: 'Бегаем вместе',
    summary: 'Пробежки по субботам, темп разговорный.',
    leaderId: 1,
    members: [1, 8, 11, 12, 19],
  },
  {
    title: 'Витрины и свет',
    summary: 'Показываем, что получилось, и рассказываем, что нет. Идеи можно брать без спроса.',
    leaderId: 9,
    members: [4, 9, 14, 16, 22, 23, 24, 25],
    unseen: true,
  },
  {
    title: 'Новости руководства',
    summary: 'Коротко о решениях, которые касаются всех. Пишет только редакция.',
    leaderId: 4,
    members: [1, 2, 3, 4, 5, 7, 8],
    isClosed: true,
  },
  {
    title: 'Родители «Тёплого берега»',
    summary: 'Садики, кружки, справки и поддержка, когда ночью никто не спал.',
    leaderId: 22,
    members: [3, 5, 14, 17, 22],
  },
  {
    title: 'Отдам даром',
    summary: 'Диваны, детские вещи, цветы. Забирает тот, кто написал первым.',
    leaderId: 17,
    members: [2, 6, 17, 18],
  },
]

type PostRow = Pick<CommunityPost, 'communityId' | 'authorId' | 'title' | 'summary'> &
  Partial<CommunityPost>

const body =
  '<p>Собрались впятером, хотя записывались трое. Начали с простого вопроса: что мы делаем каждую неделю и больше не помним зачем?</p><h2>Что попробовали</h2><ol><li>Убрали всё с полки и вернули только то, о чём можем рассказать.</li><li>Поставили одну лампу вместо трёх.</li><li>Попросили покупателя назвать витрину одним словом.</li></ol><blockquote>«Уютно». Потом подумал и добавил: «Хочется сесть».</blockquote><p>Дальше попробуем то же в детском отделе. Расписание и список вещей — в файле ниже.</p>'

const postRows: PostRow[] = [
  {
    communityId: 1,
    authorId: 1,
    title: 'Пять книг, которые не стыдно бросить',
    summary: 'Список собрали после трёх встреч подряд, на которых никто не дочитал.',
    preview: 'books',
  },
  {
    communityId: 1,
    authorId: 12,
    title: 'Где взять бумажные экземпляры',
    summary: 'Два в «Маяке», один в Казани, ещё один где-то между ними.',
  },
  {
    communityId: 2,
    authorId: 1,
    title: 'Маршрут на февраль: мост, парк, пекарня',
    summary: 'Шесть километров, две горки, одна булочка на человека.',
    preview: 'bridge',
    gallery: ['route-1', 'route-2', 'route-3'],
  },
  {
    communityId: 3,
    authorId: 14,
    title: 'Витрина за один вечер',
    summary: 'Что успевают трое, если никто не ищет скотч.',
    preview: 'evening-window',
    gallery: ['window-1', 'window-2', 'window-3', 'window-4'],
    files: ['Список вещей.pdf'],
  },
  {
    communityId: 3,
    authorId: 9,
    title: 'Мастер-класс по свету',
    summary: 'Запись и программа на портале.',
    isEvent: true,
  },
]

function post(id: number, hours: number, row: PostRow): CommunityPost {
  return {
    id,
    published: hoursAgo(hours),
    text: body,
    preview: null,
    wallpaper: row.preview ?? null,
    gallery: [],
    files: [],
    views: 20 + ((id * 31) % 170),
    likes: new Set([3, 5, 8, 9, 12, 14].slice(0, id % 6)),
    seenBy: new Set(id % 3 === 0 ? [1] : []),
    ...row,
  }
}

export function exampleCommunities(): CommunitiesWorld {
  const all = communityRows.map(
    ({ members, unseen, isClosed = false, description = rules, ...row }, i): Community => ({
      ...row,
      id: i + 1,
      description,
      isClosed,
      members: new Set(members),
      unseenBy: new Set(unseen ? members : []),
    }),
  )
  // The posts on home come first.
  const home = examplePosts().flatMap((told) =>
    told.community
      ? post(Number(told.target), 0, {
          communityId: told.community,
          authorId: told.authorId,
          published: told.published,
          title: told.title ?? '',
          summary: told.text,
          text: told.text + body,
          preview: told.pictures?.[0] ?? null,
          gallery: told.pictures ?? [],
          likes: told.likes,
          views: told.views,
        })
      : [],
  )
  // Enough older posts for several pages.
  const older = Array.from({ length: 60 }, (_, i) => {
    const season = Math.floor(i / postRows.length)
    const row = postRows[i % postRows.length]!
    return post(100 + i, 30 + i * 19, {
      ...row,
      title: season ? `${row.title}. Часть ${season + 1}` : row.title,
    })
  })
  return { all, posts: [...home, ...older] }
}

export const communities = portalModule()

/** Example pictures have negative ids, by their place in the post. */
function image(c: Call, post: CommunityPost, name: string | number, place: number) {
  if (typeof name === 'string') {
    return { id: -post.id * 100 - place, image: coverOf(c, name), preview: coverOf(c, name) }
  }
  const file = c.var.world.files.find(({ id }) => id === name)
  const address = file ? c.var.origin + filePath(file) : ''
  return { id: name, image: address, preview: address }
}

export function shown(c: Call, post: CommunityPost, me: Person) {
  const { files, communities } = c.var.world
  const author = personOf(c, post.authorId)
  const community = communities.all.find(({ id }) => id === post.communityId)!
  const url = `${c.var.origin}/community/community/${community.id}/material/${post.id}`
  const item = { model: 'community/communityContent', id: post.id }
  return {
    id: post.id,
    type: post.isEvent ? 'event' : 'record',
    url,
    author: { ...personSummary(c, author), email: author.email },
    title: post.title,
    summary: post.summary,
    description: post.text,
    previewImage: post.preview ? image(c, post, post.preview, 1) : null,
    wallpaperImage: post.wallpaper ? image(c, post, post.wallpaper, 2) : null,
    images: post.gallery.map((name, i) => image(c, post, name, 10 + i)),
    files: post.files.flatMap((name, i) => {
      if (typeof name === 'string') return exampleFile(c, -post.id * 100 - 50 - i, name)
      const file = files.find(({ id }) => id === name)
      return file ? fileRecord(c, file) : []
    }),
    publishedDate: seconds(post.published),
    canEdit: post.authorId === me.id || community.leaderId === me.id,
    hasBeenViewed: post.seenBy.has(me.id),
    comments: commentsSummary(c, item, url),
    votes: { ...item, count: post.likes.size, vote: Number(post.likes.has(me.id)) },
    views: { views: post.views },
  }
}

function about(c: Call, community: Community, me: Person) {
  const leader = personOf(c, community.leaderId)
  return {
    id: community.id,
    title: community.title,
    summary: `<p>${community.summary}</p>`,
    description: community.description,
    membersCount: community.members.size,
    previewImage: { id: 1, image: coverOf(c, `community-${community.id}`) },
    wallpaperImage: { id: 2, image: coverOf(c, `community-wide-${community.id}`) },
    hasBeenViewedContent: !community.unseenBy.has(me.id),
    isUserCommunityMember: community.members.has(me.id),
    canCreate: community.members.has(me.id) && (!community.isClosed || leader.id === me.id),
    leader: {
      ...personSummary(c, leader),
      email: leader.email,
      phone: leader.phone,
      messenger: leader.id !== me.id && !leader.deleted,
    },
  }
}

communities.get('/api/v1/community', (c) => {
  const me = signedIn(c)
  const page = paged(c, c.var.world.communities.all)
  return c.json({ ...page, items: page.items.map((community) => about(c, community, me)) })
})

const findCommunity = (c: Call) => findById(c, c.var.world.communities.all)

communities.get('/api/v1/community/:id', (c) => {
  const me = signedIn(c)
  const community = findCommunity(c)
  const posts = c.var.world.communities.posts
    .filter(({ communityId }) => communityId === community.id)
    .sort((a, b) => b.published.getTime() - a.published.getTime())
  const { items, pagination } = paged(c, posts, 10)
  community.unseenBy.delete(me.id)
  const { membersCount, isUserCommunityMember } = about(c, community, me)
  return c.json({
    community: about(c, community, me),
    contentList: items.map((post) => shown(c, post, me)),
    memberList: [],
    isUserCommunityMember,
    membersCount,
    pagination,
  })
})

communities.get('/api/v1/community/:id/members', (c) => {
  signedIn(c)
  const { members } = findCommunity(c)
  const people = c.var.world.people.filter(({ id }) => members.has(id))
  const page = paged(c, people, Number(c.req.query('pageSize')) || 24)
  return c.json({ ...page, items: page.items.map((person) => personSummary(c, person)) })
})

for (const action of ['join', 'leave']) {
  communities.post(`/api/v1/community/:id/${action}`, (c) => {
    const me = signedIn(c)
    const { members, leaderId } = findCommunity(c)
    if (action === 'join') members.add(me.id)
    else if (leaderId !== me.id) members.delete(me.id)
    return c.json({ result: true, pagination: { totalRecords: members.size } })
  })
}

function findPost(c: Call): CommunityPost {
  const { id: community, post } = c.req.param()
  const found = c.var.world.communities.posts.find(
    ({ id, communityId }) => String(id) === post && String(communityId) === community,
  )
  return found ?? refuse(c, 404, notFound)
}

communities.get('/api/v1/community/:id/record/:post', (c) => {
  const me = signedIn(c)
  const post = findPost(c)
  post.views += 1
  post.seenBy.add(me.id)
  return c.json({ content: shown(c, post, me) })
})

/** The author and the community's leader may change a post. */
function findOwn(c: Call, me: Person): CommunityPost {
  const post = findPost(c)
  if (shown(c, post, me).canEdit) return post
  return refuse(c, 403, othersPost)
}

/** The posted form. Existing example pictures and files stay when their ids are posted. */
async function written(c: Call, before?: CommunityPost) {
  const form = await readForm(c)
  const [title, text] = [form.text('title'), withMentions(form.text('text'))]
  if (!title || !text) {
    return refuse(c, 400, {
      ru: 'Нужны заголовок и текст',
      en: 'A title and a text are needed',
      ky: 'Аталышы жана тексти керек',
      uz: 'Sarlavha va matn kerak',
    })
  }
  const old = new Map<number, string | number>()
  if (before) {
    const { id, preview, wallpaper, gallery, files } = before
    const remember = (name: string | number | null, place: number) =>
      name && old.set(-id * 100 - place, name)
    remember(preview, 1)
    remember(wallpaper, 2)
    gallery.forEach((name, i) => remember(name, 10 + i))
    files.forEach((name, i) => remember(name, 50 + i))
  }
  const kept = (id: string) => old.get(Number(id)) ?? Number(id)
  const one = (name: string) => (form.text(name) ? kept(form.text(name)) : null)
  return {
    title,
    text,
    summary: form.text('summary'),
    preview: one('preview_image'),
    wallpaper: one('wallpaper'),
    gallery: form.texts('images[]').map(kept),
    files: form.texts('files[]').map(kept),
  }
}

communities.post('/api/v1/community/:id/recordContentCreate', async (c) => {
  const me = signedIn(c)
  const community = findCommunity(c)
  const { posts } = c.var.world.communities
  if (!about(c, community, me).canCreate) {
    return refuse(c, 403, {
      ru: 'В этом сообществе пишут только участники',
      en: 'Only members write in this community',
      ky: 'Бул жамаатта катышуучулар гана жазат',
      uz: 'Bu hamjamiyatda faqat aʼzolar yozadi',
    })
  }
  const id = 1 + Math.max(...posts.map(({ id }) => id))
  const created = post(id, 0, {
    ...(await written(c)),
    communityId: community.id,
    authorId: me.id,
    views: 0,
    likes: new Set(),
    seenBy: new Set([me.id]),
  })
  posts.unshift(created)
  c.var.world.comments.threads.set(`community/communityContent/${id}`, [])
  return c.json({ content: shown(c, created, me) })
})

communities.post('/api/v1/community/:id/recordContentEdit/:post', async (c) => {
  const me = signedIn(c)
  const post = findOwn(c, me)
  Object.assign(post, await written(c, post))
  return c.json({ content: shown(c, post, me) })
})

communities.post('/api/v1/community/:id/record/:post/delete', (c) => {
  const { posts } = c.var.world.communities
  posts.splice(posts.indexOf(findOwn(c, signedIn(c))), 1)
  return c.json({ result: true })
})

communities.post('/api/v1/community/:id/content/:post/vote', vote(findPost))

/** Data that other modules need. */
communities.post('/api/v1/vote', async (c, next) => {
  const me = signedIn(c)
  const form = await readForm(c)
  const post = c.var.world.communities.posts.find(
    ({ id }) =>
      form.text('model') === 'community/communityContent' && String(id) === form.text('id'),
  )
  if (!post) return next()
  await takeLike(c, post)
  return c.json({ data: shown(c, post, me).votes })
})

communities.post('/api/v1/community/uploadImage', async (c) => {
  const { id, link, name, size } = fileRecord(c, await takeFile(c, pictures, 20 * mebibyte))
  return c.json({ file: { id, name, size, image: link, preview: link } })
})
communities.post('/api/v1/community/uploadFile', async (c) =>
  c.json({ file: fileRecord(c, await takeFile(c, safeFiles, 20 * mebibyte)) }),
)
