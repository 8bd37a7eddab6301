import { commentsSummary } from './comments'
import { exampleFile } from './files'
import {
  findById,
  notFound,
  paged,
  portalModule,
  refuse,
  seconds,
  signedIn,
  vote,
  type Call,
} from './http'
import type { Person } from './people'
import { ownReview } from './quiz'
import { day, hour } from './times'
import { personOf, personSummary } from './users'

interface PortalEvent {
  id: number
  title: string
  summary: string
  text: string
  category?: string
  start: Date
  /** Minutes. */
  length: number
  city?: string
  address?: string
  place?: string
  /** "livedigital": a meeting service with personal links. */
  meeting?: 'livedigital' | 'link'
  /** The number of places; undefined if it isn't limited. */
  size?: number
  /** "none": no registration is needed. */
  registration: 'open' | 'approval' | 'none' | 'later' | 'closed'
  isCanceled?: boolean
  /** Students can choose it in a quest. */
  isForQuests?: boolean
  responsible: number
  gallery: string[]
  files: string[]
  tags: string[]
  /** The status of each registration by person id: "registration_accepted" and others. */
  requests: Map<number, string>
  likes: Set<number>
}

export interface EventsWorld {
  items: PortalEvent[]
}

const minute = 60_000

type Row = Partial<PortalEvent> & Pick<PortalEvent, 'title' | 'summary'> & { startsIn: number }

const rows: Row[] = [
  {
    title: 'Планёрка магазина',
    summary: 'Полчаса о главном: план недели, витрина, график выходных.',
    startsIn: -12 * minute,
    length: 45,
    category: 'Планёрка',
    meeting: 'link',
    registration: 'none',
  },
  {
    title: 'Итоги месяца',
    summary: 'Что получилось, что нет и чем займёмся дальше. Вопросы можно задать в эфире.',
    startsIn: 7 * minute,
    length: 90,
    category: 'Эфир',
    meeting: 'livedigital',
    registration: 'open',
    requests: new Map([[1, 'registration_accepted']]),
    files: ['Итоги месяца.pdf'],
    tags: ['итоги', 'компания'],
  },
  {
    title: 'Разбор звонков: как отвечать на «я подумаю»',
    summary: 'Слушаем три настоящих разговора и ищем слова, после которых возвращаются.',
    startsIn: 5 * hour,
    length: 60,
    category: 'Вебинар',
    meeting: 'livedigital',
    registration: 'open',
    requests: new Map([[1, 'registration_accepted']]),
    tags: ['сервис'],
  },
  {
    title: 'Мастер-класс «Праздничная упаковка»',
    summary: 'Лента, крафт и ветка эвкалипта: пять способов завернуть подарок за минуту.',
    startsIn: 1.2 * day,
    length: 120,
    category: 'Мастер-класс',
    city: 'Москва',
    address: 'ул. Сущёвская, 21',
    place: 'учебный класс, 3 этаж',
    registration: 'open',
    size: 12,
    gallery: ['упаковка-1', 'упаковка-2', 'упаковка-3'],
    files: ['Что взять с собой.pdf', 'Схема проезда.jpg'],
    tags: ['подарки', 'выкладка'],
  },
  {
    title: 'Встреча новичков с генеральным директором',
    summary: 'Без слайдов: час вопросов и ответов для тех, кто с нами первый год.',
    startsIn: 2.1 * day,
    length: 60,
    category: 'Встреча',
    city: 'Москва',
    place: 'кафе «Берег»',
    registration: 'approval',
    size: 25,
  },
  {
    title: 'Первая помощь: практика на манекенах',
    summary: 'Четыре часа, после которых не страшно.',
    startsIn: 3.3 * day,
    length: 240,
    category: 'Курс',
    city: 'Москва',
    address: 'Ленинградский проспект, 80, корпус 16',
    registration: 'approval',
    size: 16,
    requests: new Map([[1, 'registration_created']]),
  },
  {
    title: 'Ярмарка поставщиков текстиля',
    summary: 'Потрогать новую коллекцию раньше покупателей.',
    startsIn: 5 * day,
    length: 300,
    city: 'Иваново',
    registration: 'open',
    size: 8,
    requests: new Map([2, 3, 4, 5, 6, 7, 8, 9].map((id) => [id, 'registration_accepted'])),
  },
  {
    title: 'Экскурсия на склад',
    summary: 'Покажем, где живут заказы до того, как попадут в магазин.',
    startsIn: 6.2 * day,
    length: 180,
    category: 'Экскурсия',
    city: 'Подольск',
    registration: 'open',
    isCanceled: true,
  },
  {
    title: 'Новогодний ужин',
    summary: 'Запись откроется за две недели.',
    startsIn: 19 * day,
    length: 240,
    city: 'Москва',
    registration: 'later',
    size: 120,
  },
  {
    title: 'Клуб чтения: «Сначала скажите нет»',
    summary: 'Обсуждаем главы с первой по шестую.',
    startsIn: 8 * day,
    length: 90,
    category: 'Клуб',
    registration: 'closed',
    requests: new Map([[1, 'registration_declined']]),
  },
  {
    title: 'Осенняя конференция управляющих',
    summary: 'Два дня докладов, споров и обмена планами.',
    startsIn: -23 * day,
    length: 600,
    category: 'Конференция',
    city: 'Казань',
    address: 'ул. Пушкина, 4',
    place: 'зал «Волга»',
    registration: 'open',
    requests: new Map([[1, 'registration_accepted']]),
    gallery: Array.from({ length: 11 }, (_, i) => `конференция-${i}`),
    files: ['Программа.pdf', 'Презентации.pdf'],
  },
]

const trainings = [
  ['Мастерская наставников', 'Тренинг', 0.15],
  ['Разбор первых встреч: вопросы и ответы', 'Вебинар', 1.1],
  ['Как рассказывать о товаре новичку', 'Тренинг', 1.3],
  ['День открытых дверей на складе', 'Экскурсия', 4],
  ['Наставничество без выгорания', 'Вебинар', 4.2],
] as const

/** Each training has several groups. */
const forQuests = Array.from({ length: 15 }, (_, i): Row => {
  const [title, category, days] = trainings[i % trainings.length]!
  const group = Math.floor(i / trainings.length) + 1
  const isOnline = category === 'Вебинар' || i === 0
  return {
    title: group > 1 ? `${title}. Группа ${group}` : title,
    summary: 'Для участников квеста «Путь наставника» и всех, кто учит новичков.',
    category,
    startsIn: (days + (group - 1) * 7) * day,
    registration: 'open',
    meeting: isOnline ? 'link' : undefined,
    city: isOnline ? undefined : 'Москва',
    isForQuests: true,
  }
})

export function exampleEvents(people: Person[]): EventsWorld {
  const items = [...forQuests, ...rows].map(({ startsIn, ...row }, i): PortalEvent => ({
    id: i + 1,
    text: `<p>${row.summary}</p><p>Приходите за десять минут: успеете познакомиться и налить чаю. Если планы изменятся, <strong>отмените заявку</strong>, чтобы место досталось коллеге.</p><ul><li>знакомство и правила;</li><li>разбор примеров из магазинов;</li><li>вопросы и обмен опытом.</li></ul>`,
    start: new Date(Date.now() + startsIn),
    length: 90,
    registration: 'open',
    responsible: 4 + (i % 3),
    gallery: [],
    files: [],
    tags: [],
    likes: new Set(people.slice(2, 2 + ((i * 5) % 17)).map(({ id }) => id)),
    ...row,
    requests: new Map([
      ...people
        .slice(3, 3 + ((i * 7) % 12))
        .map(({ id }) => [id, 'registration_accepted'] as const),
      ...(row.requests ?? []),
    ]),
  }))
  return { items }
}

const endOf = ({ start, length }: PortalEvent) => start.getTime() + length * minute

function freePlaces({ size, requests }: PortalEvent): number | null {
  if (size === undefined) return null
  const taken = [...requests.values()].filter((status) => status !== 'registration_declined')
  return Math.max(0, size - taken.length)
}

function statusOf(event: PortalEvent, me: Person): string {
  const own = event.requests.get(me.id)
  if (event.isCanceled) return 'canceled'
  if (event.registration === 'none') return 'none'
  if (own && endOf(event) < Date.now()) {
    return own === 'registration_accepted' ? 'visited' : 'not_visited'
  }
  if (own) return own
  if (event.registration === 'later') return 'registration_not_started'
  if (event.registration === 'closed' || event.start.getTime() < Date.now()) {
    return 'registration_finished'
  }
  return freePlaces(event) === 0 ? 'registration_full' : 'registration_opened'
}

function meetingOf(c: Call, { id, meeting, start, length }: PortalEvent) {
  if (!meeting) return null
  const untilStart = start.getTime() - Date.now()
  return {
    type: meeting,
    url: meeting === 'link' ? `${c.var.origin}/events/${id}/room` : '',
    available: untilStart < 10 * minute && untilStart > -length * minute,
  }
}

/** An event in a list. */
export function eventCard(c: Call, event: PortalEvent, me: Person) {
  const { id, title, summary, category, start, responsible } = event
  const person = personOf(c, responsible)
  return {
    id,
    title,
    summary,
    startDate: seconds(start),
    finishDate: seconds(new Date(endOf(event))),
    serverTimezone: 'Europe/Moscow',
    category: category ? { id: 1, title: category } : null,
    preview_image: `${c.var.origin}/picture/cover/event-${id}.svg`,
    meeting: meetingOf(c, event),
    canceled: event.isCanceled ? 'Мероприятие отменено' : '',
    status: { status: statusOf(event, me) },
    responsible: personSummary(c, person),
  }
}

/** The person's quests that contain the event. */
function questsWith(c: Call, { id }: PortalEvent, me: Person) {
  const { items, choices } = c.var.world.quests
  return items
    .filter(({ stages }) =>
      stages.some(({ slots }) =>
        slots.some((slot) => choices.get(`${me.id}/${slot.id}`) === String(id)),
      ),
    )
    .map((quest) => ({ questId: quest.id, questTitle: quest.title }))
}

function fullRecord(c: Call, event: PortalEvent, me: Person) {
  const { id, city = null, address = null, place = null, likes } = event
  const cover = (name: string) => `${c.var.origin}/picture/cover/${encodeURIComponent(name)}.svg`
  return {
    ...eventCard(c, event, me),
    text: event.text,
    wallpaper: cover(`wide-event-${id}`),
    city,
    address,
    place,
    free: freePlaces(event),
    size: event.size ?? 0,
    livedigitalSection:
      event.meeting === 'livedigital'
        ? {
            buttonPreviewInfo: 'Кнопка входа появится за 10 минут до начала',
            dataUpdateInfo: 'Запись встречи придёт на почту в течение суток',
          }
        : null,
    gallery: event.gallery.map((name) => ({ image: cover(name), preview: cover(name) })),
    files: event.files.map((name, i) => exampleFile(c, i + 1, name)),
    tags: event.tags.map((name, i) => ({ id: i + 1, name, description: '' })),
    quests: questsWith(c, event, me),
    ...ownReview(c, 50_000 + id, me),
    isQuizAvailable: statusOf(event, me) === 'visited',
    feedbackReward: 10,
    comments: commentsSummary(c, { model: 'event/event', id }, `${c.var.origin}/events/${id}`),
    votes: { count: likes.size, vote: Number(likes.has(me.id)) },
  }
}

const find = (c: Call) => findById(c, c.var.world.events.items)

const timezone = '+03:00'

export const events = portalModule()

/** Future events first, the next one on top; then past events. */
events.get('/api/v1/event', (c) => {
  const me = signedIn(c)
  const isMine = c.req.query('isNeedShowMyEvent') === 'true'
  const shown = c.var.world.events.items.filter(({ requests }) => !isMine || requests.has(me.id))
  const isOver = (event: PortalEvent) => endOf(event) < Date.now()
  const sorted = shown.sort(
    (a, b) =>
      Number(isOver(a)) - Number(isOver(b)) ||
      (a.start.getTime() - b.start.getTime()) * (isOver(a) ? -1 : 1),
  )
  const page = paged(c, sorted, 10)
  return c.json({ ...page, items: page.items.map((event) => eventCard(c, event, me)), timezone })
})

events.get('/api/v1/event/:id', (c) => {
  const me = signedIn(c)
  return c.json({ event: fullRecord(c, find(c), me), timezone })
})

events.post('/api/v1/event/:id/vote', vote(find))

events.post('/api/v1/event/:id/signUp', (c) => {
  const me = signedIn(c)
  const event = find(c)
  if (statusOf(event, me) !== 'registration_opened') {
    return refuse(c, 400, {
      ru: 'Записаться уже нельзя',
      en: 'Enrollment is closed',
      ky: 'Эми катталууга болбойт',
      uz: 'Endi yozilib boʻlmaydi',
    })
  }
  const needsApproval = event.registration === 'approval'
  event.requests.set(me.id, needsApproval ? 'registration_created' : 'registration_accepted')
  return c.json({ event: fullRecord(c, event, me) })
})

events.post('/api/v1/event/:id/signDown', (c) => {
  const me = signedIn(c)
  const event = find(c)
  event.requests.delete(me.id)
  return c.json({ event: fullRecord(c, event, me) })
})

events.get('/api/v1/livedigital/room/access-link/:id', (c) => {
  const me = signedIn(c)
  const event = find(c)
  if (event.meeting !== 'livedigital') return refuse(c, 400, notFound)
  return c.json({ url: `https://meet.example/room/${event.id}?guest=${me.id}` })
})
