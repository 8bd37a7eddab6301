import { birthdaysToday } from './birthdays'
import { latestBlogs } from './blogs'
import { commentsSummary } from './comments'
import { dayQuestionOf } from './day-question'
import { coverOf, exampleFile } from './files'
import {
  inOwnOrder,
  portalModule,
  readForm,
  seconds,
  signedIn,
  speak,
  takeLike,
  type Call,
} from './http'
import { labels } from './labels'
import { lessonCards, lessonId } from './lessons'
import type { Person } from './people'
import { planCards } from './plan'
import { currentPolls } from './poll'
import { hour, hoursAgo } from './times'
import { personOf, personSummary } from './users'

/** A post or a comment on the home page. */
export interface HomeItem {
  id: number
  /** As "pulse/pulse". */
  kind: string
  target: number | string
  authorId: number
  published: Date
  title?: string
  text: string
  community?: number
  pinned?: boolean
  isNew?: boolean
  pictures?: string[]
  files?: string[]
  views?: number
  likes: Set<number>
}

type Row = Omit<HomeItem, 'id' | 'published' | 'likes' | 'target'> & {
  hours: number
  likes: number
  target?: string
}

function items(first: number, rows: Row[]): HomeItem[] {
  return rows.map(({ hours, likes, ...row }, i) => ({
    target: 40 + i,
    ...row,
    id: first + i,
    published: hoursAgo(hours),
    likes: new Set([3, 5, 8, 9, 12, 14].slice(0, likes)),
  }))
}

export function examplePosts(): HomeItem[] {
  // The ids in the posts' own modules.
  return items(40, [
    {
      kind: 'pulse/pulse',
      authorId: 5,
      hours: 0.4,
      text: '<p>Смена закончилась, а очередь на подарочную упаковку — нет. Спасибо всем, кто остался на час: сегодня мы завернули <strong>214 коробок</strong> и не потеряли ни одной ленты.</p>',
      pictures: ['ribbons', 'boxes', 'evening'],
      likes: 5,
      views: 148,
    },
    {
      kind: 'pulse/pulse',
      authorId: 12,
      hours: 3,
      text: '<p>Новая витрина в Казани готова. Ставили втроём, смеялись много, уронили один светильник.</p>',
      pictures: ['window'],
      likes: 3,
      views: 96,
    },
    {
      kind: 'pulse/pulse',
      authorId: 8,
      hours: 20,
      pinned: true,
      text: '<p>Напоминаю: заявки на январский отпуск принимаем до 28 декабря. График вывешу в понедельник, споры решаем чаем.</p>',
      files: ['График отпусков.xlsx'],
      likes: 1,
      views: 203,
    },
    {
      kind: 'community/communityContent',
      authorId: 9,
      hours: 2,
      community: 3,
      title: 'Тёплый свет в холодный месяц',
      text: '<p>Собрали пять способов осветить полку, если розетка одна, а полок шесть.</p>',
      pictures: ['lamps', 'shelf'],
      likes: 2,
      views: 61,
    },
    {
      kind: 'community/communityContent',
      authorId: 2,
      hours: 7,
      community: 1,
      title: 'Что читаем в январе',
      text: '<p>Голосование закрыто: выиграл детектив про музей. Встречаемся 21-го, печенье за мной.</p>',
      likes: 4,
      views: 45,
    },
    {
      kind: 'community/communityContent',
      authorId: 12,
      hours: 31,
      community: 2,
      title: 'Пробежка в субботу',
      text: '<p>Пять километров по набережной, темп разговорный. Собираемся у часов в девять.</p>',
      likes: 1,
      views: 38,
    },
  ])
}

export function exampleHomeComments(): HomeItem[] {
  return items(901, [
    {
      kind: 'lesson/lesson',
      target: lessonId(0),
      authorId: 2,
      hours: 0.2,
      isNew: true,
      text: '<p>Фраза про ужин сработала с первого раза. Покупательница вернулась за второй тарелкой!</p>',
      likes: 2,
    },
    {
      kind: 'news/news',
      authorId: 14,
      hours: 1,
      isNew: true,
      text: '<p>А парковка у нового склада будет?</p>',
      likes: 0,
    },
    {
      kind: 'pulse/pulse',
      authorId: 5,
      hours: 4,
      text: '<p>Светильник жив, мы проверили. Погнулась только гордость.</p>',
      likes: 5,
    },
    {
      kind: 'news/news',
      authorId: 7,
      hours: 9,
      text: '<p>Прикладываю схему проезда, в навигаторе её пока нет.</p>',
      files: ['Схема проезда.pdf'],
      likes: 3,
    },
    {
      kind: 'lesson/lesson',
      target: lessonId(4),
      authorId: 12,
      hours: 26,
      text: '<p>Есть ли такой же урок для детского отдела?</p>',
      likes: 1,
    },
  ])
}

const postTabs = [
  { id: 'pulse', title: labels.pulse, new: true },
  { id: 'community', title: labels.community },
]
const commentTabs = [
  { title: labels.all, new: true },
  { id: 'lesson', title: labels.lesson },
  { id: 'news', title: labels.news },
  { id: 'pulse', title: labels.pulse },
]
const studyTabs = [
  {
    id: 'required',
    title: { ru: 'Обязательное', en: 'Required', ky: 'Милдеттүү', uz: 'Majburiy' },
    new: true,
  },
  { id: 'lesson', title: labels.lesson },
  { id: 'test', title: labels.test },
]

function votes(item: HomeItem, me: Person) {
  return {
    model: item.kind,
    id: item.id,
    count: item.likes.size,
    vote: Number(item.likes.has(me.id)),
  }
}

/** Paths of the portal's pages, by kind. */
const pages: Record<string, string> = {
  'pulse/pulse': 'pulse/pulse/item',
  'lesson/lesson': 'study/lessons',
  'news/news': 'news',
}

function address(c: Call, { kind, target, community }: HomeItem): string {
  const path = community ? `community/community/${community}/material` : pages[kind]
  return `${c.var.origin}/${path}/${target}`
}

/** The author, which the answer contains twice. */
function written(c: Call, item: HomeItem) {
  const author = personOf(c, item.authorId)
  return {
    id: item.id,
    url: address(c, item),
    author: personSummary(c, author),
    publicationDate: seconds(item.published),
    files: (item.files ?? []).map((name, i) => exampleFile(c, i + 1, name)),
  }
}

function posts(c: Call, me: Person, tab: string) {
  const { world } = c.var
  const shown = world.homePosts.filter(({ kind }) => kind.startsWith(`${tab}/`))
  return {
    categories: speak(c, postTabs),
    items: inOwnOrder(c, shown).map((post) => {
      const { files, ...common } = written(c, post)
      const community = world.communities.all.find(({ id }) => id === post.community)
      return {
        ...common,
        id: post.target,
        type: post.kind,
        title: post.title ?? '',
        summary: post.text,
        community: community && { id: community.id, title: community.title },
        data: {
          pinned: post.pinned ?? false,
          images: (post.pictures ?? []).map((name, i) => ({
            id: i + 1,
            image: coverOf(c, name),
            preview: coverOf(c, name),
          })),
          videos: [],
          files,
        },
        counters: {
          votes: votes(post, me),
          comments: commentsSummary(c, { model: post.kind, id: post.target }, address(c, post)),
          views: { views: post.views ?? 0 },
        },
      }
    }),
    pagination: {},
  }
}

function comments(c: Call, me: Person, tab = '') {
  const shown = c.var.world.homeComments.filter(({ kind }) => !tab || kind.startsWith(`${tab}/`))
  return {
    categories: speak(c, commentTabs),
    comments: inOwnOrder(c, shown).map((comment) => ({
      ...written(c, comment),
      new: comment.isNew ?? false,
      model: comment.kind,
      target: comment.target,
      text: comment.text,
      votes: votes(comment, me),
    })),
  }
}

const midnight = (hours: number) => hours * 3600

/** A person's materials to learn, for the home page. */
function study(c: Call, me: Person, tab: string) {
  const lessons = lessonCards(c, me, tab === 'required').map((lesson) => ({
    ...lesson,
    type: 'lesson',
    status: lesson.status.status,
    url: `${c.var.origin}/study/lessons/${lesson.id}`,
    new: tab === 'required',
  }))
  const [first] = planCards(c, me)
  const plan = first && {
    ...first,
    type: 'plan',
    status: 'process',
    percent: first.status.percent,
    deadline: first.status.deadlineDate,
    url: `${c.var.origin}/study/plans/plan/${first.id}`,
  }
  const tests = ['Стандарты сервиса', 'Пожарная безопасность', 'Уход за текстилем'].map(
    (title, i) => ({
      id: 51 + i,
      type: 'test',
      title,
      score: 20,
      status: i === 1 ? 'success' : 'none',
      expired: false,
      deadline: i === 0 ? seconds(new Date(Date.now() + 30 * hour)) : 0,
      timeAvailableFrom: midnight(9),
      timeAvailableTo: midnight(18),
      preview_image: coverOf(c, `test-${i}`),
      url: `${c.var.origin}/study/test/${51 + i}`,
    }),
  )
  const all: Record<string, unknown[]> = {
    required: [plan, ...lessons],
    lesson: lessons,
    test: tests,
  }
  return {
    categories: speak(c, studyTabs),
    items: inOwnOrder(c, all[tab] ?? []),
  }
}

export const dashboard = portalModule()

dashboard.get('/api/v1/dashboard_new', (c) => {
  const me = signedIn(c)
  const banners = [
    {
      id: 1,
      title: 'Новый год в «Тёплом береге»',
      text: 'Ёлка в каждом магазине, подарки детям и общий эфир 30 декабря в 17:00.',
      image: 'harbour-night',
      linkUrl: '/news/3',
      linkTitle: 'Читать новость',
    },
    {
      id: 2,
      title: 'Пять уроков к сезону подарков',
      text: 'Как упаковать, что посоветовать и чем ответить на «я ещё подумаю».',
      image: 'gift-season',
      linkUrl: '/study/lessons',
      linkTitle: 'К урокам',
    },
    { id: 3, title: 'Как мы прожили этот год', text: '', image: 'our-year', linkUrl: '' },
  ]
  return c.json({
    widgets: [
      'banners',
      'hotkey',
      'dayquestion',
      'post',
      'study',
      'birthday',
      'poll',
      'news',
      'discuss',
      'library',
      'comments',
      'rating',
    ],
    banners: {
      banners: inOwnOrder(c, banners).map((banner) => ({
        ...banner,
        textColor: '#ffffff',
        blackout: true,
        image: coverOf(c, banner.image),
      })),
    },
    post: posts(c, me, 'pulse'),
    comments: {},
    study: study(c, me, 'required'),
    news: {},
    discuss: latestBlogs(c, me),
    birthday: birthdaysToday(c, me),
    dayquestion: dayQuestionOf(c, me),
    poll: currentPolls(c, me),
  })
})

dashboard.get('/api/v1/dashboard/post/:tab', (c) =>
  c.json({ data: posts(c, signedIn(c), c.req.param('tab')) }),
)
dashboard.get('/api/v1/dashboard/comments', (c) => c.json({ data: comments(c, signedIn(c)) }))
dashboard.get('/api/v1/dashboard/comments/:tab', (c) =>
  c.json({ data: comments(c, signedIn(c), c.req.param('tab')) }),
)
dashboard.get('/api/v1/dashboard/study/:tab', (c) =>
  c.json({ data: study(c, signedIn(c), c.req.param('tab')) }),
)

/** Data that other modules need. */
dashboard.post('/api/v1/vote', async (c, next) => {
  const me = signedIn(c)
  const form = await readForm(c)
  const { homePosts, homeComments } = c.var.world
  const item = [...homePosts, ...homeComments].find(
    ({ kind, id }) => kind === form.text('model') && String(id) === form.text('id'),
  )
  if (!item) return next()
  await takeLike(c, item)
  return c.json({ data: votes(item, me) })
})
