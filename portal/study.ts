import { dialogCards } from './dialogs'
import { coverOf } from './files'
import { inOwnOrder, notFound, paged, portalModule, refuse, say, signedIn, type Call } from './http'
import { labels } from './labels'
import { lessonCard } from './lessons'
import type { Person } from './people'
import { planCards } from './plan'
import { questCards } from './quest'
import { testCard } from './tests'

interface Row {
  id: string
  title: string
  percent?: number
  status?: string
  markers?: string[]
  /** In seconds. */
  deadline?: number | null
  /** The quests that have to be completed before. */
  after?: { id: number; title: string }[]
}

const kinds = {
  lesson: labels.lesson,
  test: labels.test,
  plan: labels.plan,
  quest: labels.quest,
  dialog: labels.dialog,
}
type Kind = keyof typeof kinds
const isKind = (id: string): id is Kind => Object.hasOwn(kinds, id)

interface Item {
  id: string
  type: string
  status: string
  markers: string[]
  /** For the filters. */
  category?: number
  [field: string]: unknown
}

const hint = (name: string, count?: number) => ({
  name,
  data: count === undefined ? {} : { count },
})

function lessons(c: Call, me: Person): Item[] {
  return c.var.world.lessons.map((lesson, i) => {
    const card = lessonCard(c, lesson.id, me)!
    const isDone = card.status.status === 'success'
    return {
      id: lesson.id,
      type: lesson.scorm ? 'scorm' : 'lesson',
      title: lesson.title,
      image: card.preview_image,
      status: isDone ? 'success' : 'none',
      markers: [...(i < 2 ? ['is_new'] : []), ...(lesson.isRequired ? ['is_assigned'] : [])],
      hints: [
        ...(lesson.scorm ? [hint('scorm_not_completed')] : []),
        ...(lesson.question ? [hint('verification_question')] : []),
      ],
      labels: [{ score: lesson.score }],
      deadline: card.deadline,
      expired: card.expired,
      category: lesson.category,
    }
  })
}

function tests(c: Call, me: Person): Item[] {
  return c.var.world.tests.items.map(({ id, category }) => {
    const test = testCard(c, id, me)!
    const { attemptsTotal, status } = test
    const isRunning = status.status === 'in_progress'
    return {
      id,
      type: 'test',
      title: test.title,
      image: test.preview_image,
      status: status.status === 'success' ? 'success' : 'none',
      markers: test.deadline ? ['is_assigned'] : [],
      hints: [
        ...(isRunning ? [hint('continue')] : []),
        hint('questions_count', test.questionsCount),
        ...(attemptsTotal ? [hint('attempts_count', attemptsTotal)] : []),
        ...(attemptsTotal ? [hint('attempts_left', attemptsTotal - status.attempts)] : []),
      ],
      labels: [{ score: test.score }],
      deadline: test.deadline || null,
      expired: test.expired,
      timeAvailableFrom: test.timeAvailableFrom,
      timeAvailableTo: test.timeAvailableTo,
      review: test.review,
      category,
    }
  })
}

function plans(c: Call, me: Person): Item[] {
  return planCards(c, me).map(({ id, title, status, containsNewMaterial }) => ({
    id,
    type: 'plan',
    title,
    percent: status.percent,
    status: ['success', 'fail'].includes(status.status) ? 'completed' : status.status,
    markers: containsNewMaterial ? ['is_new'] : [],
    labels: [],
    deadline: secondsOf(status.deadlineDate),
  }))
}

const toItems = (c: Call, type: Kind, rows: Row[]): Item[] =>
  rows.map(({ deadline, after, ...row }) => ({
    status: 'none',
    markers: [],
    labels: [{ score: 50 }],
    hints: [],
    ...row,
    type,
    image: coverOf(c, `${type}-${row.id}`),
    deadline: deadline ?? null,
    data: after ? { requiredQuests: after } : {},
  }))

const dialogs = (c: Call, me: Person): Row[] =>
  dialogCards(c, me).map(({ id, title, status }, i) => ({
    id: String(id),
    title,
    status: status.status === 'success' ? 'success' : 'none',
    markers: [['is_expires', 'is_new'], ['is_assigned']][i] ?? [],
  }))

const secondsOf = (moment: string) => (moment ? Date.parse(`${moment}Z`) / 1000 : null)

const quests = (c: Call, me: Person): Row[] =>
  questCards(c, me).map(({ id, title, status, containsNewMaterial }) => {
    const isLocked = status.status === 'locked'
    return {
      id: String(id),
      title,
      percent: status.percent,
      status: isLocked ? 'locked' : status.status === 'success' ? 'completed' : 'none',
      markers: [...(isLocked ? ['is_locked'] : []), ...(containsNewMaterial ? ['is_new'] : [])],
      deadline: secondsOf(status.deadlineDate),
      after: 'requiredQuests' in status ? status.requiredQuests : undefined,
    }
  })

function itemsOf(c: Call, kind: Kind, me: Person): Item[] {
  if (kind === 'lesson') return lessons(c, me)
  if (kind === 'test') return tests(c, me)
  if (kind === 'plan') return plans(c, me)
  return toItems(c, kind, kind === 'quest' ? quests(c, me) : dialogs(c, me))
}

const categoryTitles: Partial<Record<Kind, string[]>> = {
  lesson: ['Знакомство с компанией', 'Сервис и покупатели', 'Товар', 'Охрана труда', 'Смена'],
  test: ['Сервис и покупатели', 'Охрана труда', 'Товар', 'Управление сменой'],
}

const filterTexts = {
  category: { ru: 'Категории', en: 'Categories', ky: 'Категориялар', uz: 'Toifalar' },
  // The app adds the category's title.
  all: { ru: 'Все', en: 'All', ky: 'Бардык', uz: 'Barcha' },
  required: { ru: 'Обязательные', en: 'Mandatory', ky: 'Милдеттүү', uz: 'Majburiy' },
  optional: { ru: 'Необязательные', en: 'Optional', ky: 'Милдеттүү эмес', uz: 'Ixtiyoriy' },
}

/** The filters of a category, and whether an item passes them. */
function filtersOf(c: Call, kind: Kind) {
  const chosen = c.req.queries('category[]') ?? []
  const required = c.req.query('required') ?? ''
  const categories = categoryTitles[kind]
  const options = [
    { id: '', text: say(c, filterTexts.all) },
    { id: '1', text: say(c, filterTexts.required) },
    { id: '0', text: say(c, filterTexts.optional) },
  ]
  return {
    passes: ({ category, markers }: Item) =>
      (chosen.length === 0 || chosen.includes(String(category))) &&
      (!required || markers.includes('is_assigned') === (required === '1')),
    filters: categories && [
      {
        name: 'category',
        label: say(c, filterTexts.category),
        value: chosen,
        options: categories.map((text, i) => ({
          id: i + 1,
          text,
          selected: chosen.includes(String(i + 1)),
        })),
      },
      {
        name: 'required',
        label: '',
        value: required || null,
        options: options.map((option) => ({ ...option, selected: option.id === required })),
      },
    ],
  }
}

function answer(c: Call, kind: Kind) {
  const me = signedIn(c)
  const { passes, filters } = filtersOf(c, kind)
  const items = itemsOf(c, kind, me).filter(passes)
  const isCurrent = ({ status, markers, percent }: Item) =>
    status === 'none' && (markers.includes('is_assigned') || Boolean(percent))
  return c.json({
    categories: Object.entries(kinds).map(([id, title]) => ({
      id,
      title: say(c, title),
      new: id === 'dialog',
    })),
    data: {
      actual: inOwnOrder(c, items.filter(isCurrent)).slice(0, 3),
      page: paged(c, items, 10),
      filters,
    },
  })
}

export const study = portalModule()

study.get('/api/v1/my_study', (c) => answer(c, 'lesson'))

study.get('/api/v1/my_study/:kind', (c) => {
  const kind = c.req.param('kind')
  return isKind(kind) ? answer(c, kind) : refuse(c, 404, notFound)
})

study.get('/api/v1/my_study/:kind/page/:page', (c) => {
  const me = signedIn(c)
  const kind = c.req.param('kind')
  if (!isKind(kind)) return refuse(c, 404, notFound)
  const items = itemsOf(c, kind, me).filter(filtersOf(c, kind).passes)
  return c.json({ data: paged(c, items, 10) })
})
