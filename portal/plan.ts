import { dialogCards } from './dialogs'
import { findById, paged, portalModule, seconds, signedIn, type Call } from './http'
import { lessonCard, lessonId } from './lessons'
import type { Person } from './people'
import { testCard } from './tests'
import { inDays } from './times'
import { personSummary } from './users'

interface Step {
  type: 'lesson' | 'test' | 'dialog'
  id: string
  /** Added after the plan was completed. */
  isNew?: boolean
  opens?: Date
  deadline?: Date
}
interface Course {
  type: 'course'
  id: string
  title: string
  steps: Step[]
}

interface StudyPlan {
  id: string
  title: string
  materials: (Step | Course)[]
  /** The number of steps that all people have completed. */
  past: number
  opens?: Date
  deadline?: Date
  rewards: object
  mentors: number[]
  responsibles: number[]
}

/** Study plans. Development plans are in plans.ts. */
export interface StudyPlansWorld {
  items: StudyPlan[]
  /** Finds the previous and next steps of a material in its plan, for the answers about that material. */
  neighbours: typeof planNeighbours
}

const lesson = (i: number, more: Partial<Step> = {}): Step => ({
  type: 'lesson',
  id: lessonId(i),
  ...more,
})
const test = (id: string, more: Partial<Step> = {}): Step => ({ type: 'test', id, ...more })
const course = (id: string, title: string, steps: Step[]): Course => ({
  type: 'course',
  id,
  title,
  steps,
})

type Row = Partial<StudyPlan> & Pick<StudyPlan, 'title' | 'materials'>
const rows: Row[] = [
  {
    title: 'Первые сто дней в «Тёплом береге»',
    past: 2,
    deadline: inDays(24),
    materials: [
      lesson(2),
      lesson(10),
      course('71', 'Разговор с покупателем', [lesson(0), lesson(1), test('51'), lesson(11)]),
      course('72', 'Безопасный магазин', [lesson(6), test('52', { deadline: inDays(12) })]),
      lesson(8, { opens: inDays(9) }),
    ],
    rewards: {
      score: 150,
      scoreInTime: 50,
      scoreThreshold: 1200,
      certificate: { title: 'Сертификат «Свой человек»', description: 'Придёт на почту' },
      certificateDeadline: { title: 'Грамота «Точно в срок»' },
      text: '<p>За сто дней вы узнаете, <strong>кто есть кто</strong>, научитесь рассказывать о товаре и поймёте, как устроен магазин.</p><ul><li>Один урок в день — достаточно.</li><li>Вопросы задавайте наставнику.</li></ul><p>Подробнее — в <a href="/study/lessons">списке уроков</a>.</p>',
    },
    mentors: [3, 25],
    responsibles: [4, 5, 6, 7, 8],
  },
  {
    title: 'Старший смены: вводный курс',
    deadline: inDays(45),
    materials: [lesson(8), lesson(9), test('h6a27jtq3fx50rn8'), lesson(13)],
    rewards: { score: 80 },
    mentors: [1],
  },
  {
    title: 'Электробезопасность при обслуживании торгового оборудования',
    past: 1,
    deadline: inDays(-4),
    materials: [lesson(7), lesson(6), test('k2v7q1mz80ty6ab3')],
  },
  {
    title: 'Текстиль и свет: знатоки товара',
    past: 3,
    materials: [lesson(4), lesson(5), lesson(12), lesson(20, { isNew: true })],
    rewards: { scoreThreshold: 40 },
  },
  {
    title: 'Сезон подарков',
    opens: inDays(6),
    deadline: inDays(20),
    materials: [lesson(15), lesson(31), test('f7y16ixb0sc73km2')],
  },
  {
    title: 'Первая помощь',
    past: 1,
    materials: [lesson(14), test('c5m30zlp7dh18sx4')],
    rewards: { score: 30, text: 'Курс проводит <b>Красный Крест</b>.' },
  },
  ...[
    'Кассовая дисциплина',
    'Посуда: от керамики до фарфора',
    'Выкладка по стандарту',
    'Инвентаризация без ночной смены',
    'Возвраты и обмен',
    'Планёрка, которую ждут',
  ].map((title, i) => ({
    title,
    past: i % 3,
    materials: [lesson(16 + i), lesson(22 + i), lesson(34 + i)],
  })),
]

export function exampleStudyPlans(): StudyPlansWorld {
  return {
    items: rows.map((row, i) => ({
      id: String(216 + i),
      past: 0,
      rewards: {},
      mentors: [],
      responsibles: [],
      ...row,
    })),
    neighbours: planNeighbours,
  }
}

/** "2026-03-05 21:30:00", in UTC. */
const moment = (date?: Date) => date?.toISOString().slice(0, 19).replace('T', ' ') ?? ''
const stepsOf = ({ materials }: StudyPlan) =>
  materials.flatMap((material) => (material.type === 'course' ? material.steps : material))

function cardOf(c: Call, { type, id }: Step, me: Person) {
  if (type === 'lesson') return lessonCard(c, id, me)
  if (type === 'test') return testCard(c, id, me)
  const dialog = dialogCards(c, me).find((dialog) => String(dialog.id) === id)
  return dialog && { ...dialog, preview_image: dialog.background }
}

/** The plan's steps in order. Each is unlocked by finishing the previous one. */
function progress(c: Call, plan: StudyPlan, me: Person) {
  const isOpen = !plan.opens || plan.opens.getTime() <= Date.now()
  let isNext = isOpen
  return stepsOf(plan).map((step, i) => {
    const card = cardOf(c, step, me)
    const result = card?.status.status ?? 'none'
    const isDone = i < plan.past || result === 'success'
    const isFailed = !isDone && result === 'fail' && 'isUsedUp' in card! && card.isUsedUp
    const isEarly = step.opens !== undefined && step.opens.getTime() > Date.now()
    const isLocked = !isDone && (!isNext || isEarly)
    if (!isDone && !isFailed) isNext = false
    const status = isDone ? 'success' : isLocked ? 'locked' : result === 'fail' ? 'fail' : 'none'
    return { step, card, isOver: isDone || isFailed, status }
  })
}
type Progress = ReturnType<typeof progress>

function material({ step, card, status }: Progress[number]) {
  return {
    id: step.id,
    type: step.type,
    title: card?.title ?? '',
    preview_image: card?.preview_image,
    new: Boolean(step.isNew),
    links: [{ id: step.id, type: `${step.type}/${step.type}`, status, score: card?.score }],
    review: card && 'review' in card ? card.review : false,
    status: {
      status,
      percent: status === 'success' ? 100 : 0,
      openDate: moment(step.opens),
      deadlineDate: moment(step.deadline),
    },
  }
}

const percentOf = (steps: Progress) =>
  Math.round((steps.filter(({ isOver }) => isOver).length / steps.length) * 100)

function planStatus(plan: StudyPlan, steps: Progress) {
  const required = steps.filter(({ step }) => !step.isNew)
  const isOver = required.every((step) => step.isOver)
  const isLate = plan.deadline !== undefined && plan.deadline.getTime() < Date.now()
  const isEarly = plan.opens !== undefined && plan.opens.getTime() > Date.now()
  const isStarted = steps.some((step) => step.isOver)
  const status = isOver
    ? required.some((step) => step.status !== 'success')
      ? 'fail'
      : 'success'
    : isLate
      ? 'expired'
      : isEarly
        ? 'locked'
        : isStarted
          ? 'in_progress'
          : 'none'
  return {
    status,
    percent: percentOf(required),
    openDate: moment(plan.opens),
    deadlineDate: moment(plan.deadline),
    completed: status === 'success',
  }
}

function summary(c: Call, plan: StudyPlan, steps: Progress) {
  return {
    id: plan.id,
    title: plan.title,
    preview_image: `${c.var.origin}/picture/cover/plan-${plan.id}.svg`,
    containsNewMaterial: steps.some(({ step, isOver }) => step.isNew && !isOver),
    status: planStatus(plan, steps),
  }
}

function fullRecord(c: Call, plan: StudyPlan, me: Person) {
  const steps = progress(c, plan, me)
  const next = steps.find(({ isOver }) => !isOver)
  const people = (ids: number[]) =>
    c.var.world.people
      .filter(({ id }) => ids.includes(id))
      .map((person) => ({
        ...personSummary(c, person),
        email: person.deleted ? '' : person.email,
        phone: person.phone,
      }))
  const materials = plan.materials.map((item) => {
    if (item.type !== 'course') return material(steps.find(({ step }) => step === item)!)
    const own = steps.filter(({ step }) => item.steps.includes(step))
    const isLocked = own.every(({ status }) => status === 'locked')
    const percent = percentOf(own)
    return {
      id: item.id,
      type: item.type,
      title: item.title,
      new: own.some(({ step }) => step.isNew),
      childrens: own.map(material),
      status: { status: isLocked ? 'locked' : percent === 100 ? 'success' : 'none', percent },
    }
  })
  return {
    ...summary(c, plan, steps),
    wallpaper: `${c.var.origin}/picture/cover/wide-plan-${plan.id}.svg`,
    materials,
    nextStep: {
      disabled: !next || next.status === 'locked',
      hasIncompleteMaterial: next !== undefined,
      materialType: next?.step.type,
      materialEntityId: next?.step.id,
    },
    ...plan.rewards,
    mentors: people(plan.mentors),
    responsibles: people(plan.responsibles),
    badges: [],
  }
}

function planNeighbours(c: Call, planId: string, id: string, me: Person) {
  const plan = c.var.world.studyPlans.items.find((plan) => plan.id === planId)
  if (!plan) return undefined
  const steps = progress(c, plan, me)
  const at = steps.findIndex(({ step }) => step.id === id)
  const neighbour = (item?: Progress[number]) =>
    item
      ? {
          type: `${item.step.type}/${item.step.type}`,
          id: item.step.id,
          title: item.card?.title ?? '',
          available: item.status !== 'locked',
          ...(item.step.opens && { availabilityDate: Number(seconds(item.step.opens)) }),
        }
      : // Portals send an empty list instead of an empty record.
        []
  return { prev: neighbour(steps[at - 1]), next: at < 0 ? null : neighbour(steps[at + 1]) }
}

/** Plans for lists in other parts of the portal. */
export function planCards(c: Call, me: Person) {
  return c.var.world.studyPlans.items.map((plan) => summary(c, plan, progress(c, plan, me)))
}

export const studyPlans = portalModule()

studyPlans.get('/api/v1/plan', (c) => c.json(paged(c, planCards(c, signedIn(c)), 8)))

studyPlans.get('/api/v1/plan/:id', (c) => {
  const me = signedIn(c)
  const plan = findById(c, c.var.world.studyPlans.items)
  return c.json({ data: fullRecord(c, plan, me) })
})
