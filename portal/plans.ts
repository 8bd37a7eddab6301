import {
  inOwnOrder,
  notFound,
  portalModule,
  readForm,
  refuse,
  say,
  seconds,
  signedIn,
  speak,
  type Call,
} from './http'
import {
  examplePlanApproval,
  leads,
  planApproval,
  requestedPerson,
  type PlanApprovalWorld,
} from './plan-approval'
import type { Texts } from './texts'
import { day, inDays } from './times'
import { personSummary } from './users'

interface KeyResult {
  id: number
  title: string
  value: number
  progress: number
  unit: string
}

interface Goal extends KeyResult {
  userId: number
  priority: string
  deadline: Date | null
  approvedById: number | null
  /** Waits for the manager's approval; can't be changed until then. */
  isBlocked: boolean
  completedAt: Date | null
  keyResults: KeyResult[]
}

/** Development plans, their goals and competencies. Study plans are in plan.ts. */
export interface DevelopmentPlansWorld extends PlanApprovalWorld {
  goals: Goal[]
  /** The last change of each person's overall progress, in per cent. */
  goalChanges: Map<number, number>
  lastGoalId: number
}

type Measure = [title: string, value: number, progress: number, unit: string]

export function exampleDevelopmentPlans(): DevelopmentPlansWorld {
  let lastGoalId = 900
  const measured = ([title, value, progress, unit]: Measure): KeyResult => ({
    id: (lastGoalId += 1),
    title,
    value,
    progress,
    unit,
  })
  const goal = (
    userId: number,
    measure: Measure,
    { days, ...more }: Partial<Goal> & { days?: number } = {},
    keyResults: Measure[] = [],
  ): Goal => ({
    ...measured(measure),
    userId,
    priority: 'medium',
    deadline: days === undefined ? null : inDays(days),
    approvedById: null,
    isBlocked: false,
    completedAt: null,
    keyResults: keyResults.map(measured),
    ...more,
  })
  return {
    ...examplePlanApproval(),
    goals: [
      goal(1, ['Поднять выручку магазина в зимний сезон', 4_500_000, 2_870_000, 'roubles'], {
        priority: 'high',
        days: 68,
        approvedById: 7,
      }),
      goal(
        1,
        ['Собрать сильную команду к открытию второго зала', 100, 0, 'percents'],
        { priority: 'high', days: 21, approvedById: 7 },
        [
          ['Нанять продавцов-консультантов', 4, 3, 'pieces'],
          ['Провести вводное обучение для каждого новичка', 4, 1, 'pieces'],
          ['Назначить и подготовить наставников', 2, 2, 'pieces'],
        ],
      ),
      goal(1, ['Выступить на встрече управляющих сети', 2, 3, 'pieces'], {
        priority: 'low',
        days: 12,
        approvedById: 7,
      }),
      goal(1, ['Сократить время приёмки товара', 30, 4, 'percents'], { days: -3 }),
      goal(1, ['Прочитать книги об управлении торговым залом', 6, 2, 'pieces'], {
        priority: 'low',
        days: 160,
      }),
      goal(1, ['Запустить доску благодарностей', 1, 1, 'pieces'], {
        days: -40,
        approvedById: 7,
        completedAt: inDays(-45),
      }),
      goal(2, ['Продавать больше товаров для дома в одном чеке', 3, 2, 'pieces'], {
        priority: 'high',
        days: 45,
        approvedById: 1,
      }),
      goal(2, ['Стать наставником для новых консультантов', 100, 0, 'percents'], { days: 90 }, [
        ['Пройти курс «Школа наставника»', 100, 60, 'percents'],
        ['Провести смены вместе с новичком', 10, 0, 'hours'],
      ]),
      goal(2, ['Выучить каталог весенней коллекции', 100, 15, 'percents'], { days: 6 }),
      goal(2, ['Обновить витрину у входа', 1, 0, 'pieces'], { days: 30, isBlocked: true }),
      goal(11, ['Повысить долю покупателей с картой клуба', 40, 22, 'percents'], { days: 33 }),
    ],
    goalChanges: new Map(),
    lastGoalId: 1000,
  }
}

const units = (c: Call) =>
  [
    {
      id: 'percents',
      text: { ru: 'Проценты', en: 'Per cent', ky: 'Пайыз', uz: 'Foiz' },
      value: '%',
    },
    {
      id: 'roubles',
      text: { ru: 'Рубли', en: 'Roubles', ky: 'Рубль', uz: 'Rubl' },
      value: '₽',
    },
    {
      id: 'hours',
      text: { ru: 'Часы', en: 'Hours', ky: 'Саат', uz: 'Soat' },
      value: { ru: 'ч', en: 'h', ky: 'саат', uz: 'soat' },
    },
    { id: 'pieces', text: { ru: 'Штуки', en: 'Pieces', ky: 'Даана', uz: 'Dona' }, value: '' },
  ].map((unit) => speak(c, unit))

const priorities: Record<string, Texts> = {
  low: { ru: 'Низкий', en: 'Low', ky: 'Төмөн', uz: 'Past' },
  medium: { ru: 'Средний', en: 'Medium', ky: 'Орто', uz: 'Oʻrta' },
  high: { ru: 'Высокий', en: 'High', ky: 'Жогору', uz: 'Yuqori' },
}

/** The maximum of active goals per person. */
const limit = 7

const world = (c: Call) => c.var.world.developmentPlans
const share = ({ value, progress }: KeyResult) => (value > 0 ? (100 * progress) / value : 0)
const average = (shares: number[]) =>
  shares.length > 0 ? Math.round(shares.reduce((sum, share) => sum + share, 0) / shares.length) : 0

/** The progress of a goal with key results is their average. */
function progressOf(goal: Goal): number {
  if (goal.keyResults.length === 0) return goal.progress
  return average(goal.keyResults.map((result) => Math.min(100, share(result))))
}
const percent = (goal: Goal) => share({ ...goal, progress: progressOf(goal) })
const isInRisk = (goal: Goal) =>
  Boolean(goal.deadline && goal.deadline.getTime() < Date.now() + 25 * day && percent(goal) < 50)

function goalAnswer(c: Call, goal: Goal) {
  const common = {
    priority: goal.priority,
    inRisk: isInRisk(goal),
    isBlockedByApprove: goal.isBlocked,
    approvedById: goal.approvedById,
    deadlineAt: goal.deadline && Number(seconds(goal.deadline)),
  }
  return {
    ...common,
    id: goal.id,
    title: goal.title,
    value: goal.value,
    progress: progressOf(goal),
    valueUnit: goal.unit,
    keyResults: goal.keyResults.map(({ unit, ...result }) => ({
      ...common,
      ...result,
      valueUnit: units(c).find(({ id }) => id === unit),
      deadlineAt: goal.deadline && seconds(goal.deadline),
    })),
  }
}

const active = (c: Call, userId: number) =>
  world(c).goals.filter((goal) => goal.userId === userId && !goal.completedAt)

function overall(c: Call, userId: number): number {
  return average(active(c, userId).map((goal) => Math.min(100, percent(goal))))
}

/** For the lists of people. Progress is null without goals. */
export function goalsSummary(c: Call, userId: number) {
  const goals = active(c, userId)
  return {
    progress: goals.length > 0 ? overall(c, userId) : null,
    inRisk: goals.some(isInRisk),
  }
}

/** Changes a person's goals and records the difference in overall progress. */
function change(c: Call, userId: number, run: () => void): void {
  const before = overall(c, userId)
  run()
  world(c).goalChanges.set(userId, overall(c, userId) - before)
}

const refusal: Texts = {
  ru: 'Эту цель может менять только сотрудник или его руководитель',
  en: 'Only the employee and their manager can change this goal',
  ky: 'Бул максатты кызматкер же анын жетекчиси гана өзгөртө алат',
  uz: 'Bu maqsadni faqat xodim yoki uning rahbari oʻzgartira oladi',
}

/** The goal of the address. The id of a key result gives both. */
function findGoal(c: Call, { byManager = false } = {}): { goal: Goal; result?: KeyResult } {
  const me = signedIn(c)
  const id = Number(c.req.param('id'))
  const hasId = (item: KeyResult) => item.id === id
  const goal = world(c).goals.find((goal) => hasId(goal) || goal.keyResults.some(hasId))
  const owner = c.var.world.people.find((person) => person.id === goal?.userId)
  if (!goal || !owner) return refuse(c, 404, notFound)
  const isManager = leads(c, me, owner)
  if (!isManager && (byManager || owner.id !== me.id)) return refuse(c, 403, refusal)
  return { goal, result: goal.keyResults.find(hasId) }
}

/** Like `findGoal`, but refuses blocked goals and the owner's own approved ones. */
function findEditableGoal(c: Call) {
  const me = signedIn(c)
  const found = findGoal(c)
  const { userId, isBlocked, approvedById } = found.goal
  return isBlocked || (userId === me.id && approvedById) ? refuse(c, 403, refusal) : found
}

export const developmentPlans = portalModule()
developmentPlans.route('/', planApproval)

developmentPlans.get('/api/v1/development_plan/tabs', (c) => {
  const me = signedIn(c)
  const { people } = c.var.world
  const tabs: [string, Texts][] = [
    ['my_goals', { ru: 'Цели', en: 'Goals', ky: 'Максаттар', uz: 'Maqsadlar' }],
    ['my_plans', { ru: 'Планы', en: 'Plans', ky: 'Пландар', uz: 'Rejalar' }],
    [
      'my_competencies',
      { ru: 'Компетенции', en: 'Competencies', ky: 'Компетенциялар', uz: 'Kompetensiyalar' },
    ],
  ]
  if (!c.req.query('userId')) {
    if (people.some(({ managerId }) => managerId === me.id)) {
      tabs.push([
        'my_team',
        { ru: 'Моя команда', en: 'My team', ky: 'Менин командам', uz: 'Jamoam' },
      ])
    }
    if (me.isAdministrator) {
      tabs.push([
        'employees',
        { ru: 'Сотрудники', en: 'Employees', ky: 'Кызматкерлер', uz: 'Xodimlar' },
      ])
    }
  }
  return c.json({ tabs: tabs.map(([key, text]) => ({ key, text: say(c, text) })) })
})

developmentPlans.get('/api/v1/development_plan/user', (c) => {
  const person = requestedPerson(c)
  return c.json({
    user: {
      ...personSummary(c, person),
      firstName: person.firstName,
      lastName: person.lastName,
      post: person.position,
      email: person.email,
      phone: person.phone,
      telegram: person.id % 3 === 2 ? person.login : '',
      whatsapp: person.id % 2 === 0 ? person.phone : '',
      messenger: person.id !== signedIn(c).id,
    },
  })
})

developmentPlans.get('/api/v1/development_plan/competencies', (c) => {
  const { id } = requestedPerson(c)
  const rows: [string, string][] = [
    ['Внимание к покупателю', 'Слышит, что человеку нужно на самом деле, и помогает выбрать.'],
    ['Работа в команде', 'Делится тем, что знает, и просит о помощи вовремя.'],
    [
      'Планирование и организация',
      'Доводит до конца то, за что берётся, и предупреждает о сдвигах.',
    ],
    ['Управление изменениями', ''],
    ['Наставничество', 'Учит новичков и радуется их успехам.'],
  ]
  return c.json({
    competencies:
      id % 5 === 0
        ? []
        : rows.map(([title, description], i) => ({
            id: 401 + i,
            title,
            description,
            total: 2 + ((id + i * 3) % 4),
            max: 5,
          })),
  })
})

developmentPlans.get('/api/v1/goals/info', (c) => {
  const { id } = requestedPerson(c)
  const goals = active(c, id)
  const count = (is: (goal: Goal) => boolean) => goals.filter(is).length
  return c.json({
    info: {
      progress: { total: overall(c, id), changed: world(c).goalChanges.get(id) ?? 0 },
      done: count((goal) => percent(goal) >= 100),
      inProgress: count((goal) => progressOf(goal) > 0 && percent(goal) < 100),
      inRisk: count(isInRisk),
      notStarted: count((goal) => progressOf(goal) === 0),
      completed: world(c).goals.filter(({ userId, completedAt }) => userId === id && completedAt)
        .length,
    },
  })
})

developmentPlans.get('/api/v1/goals', (c) => {
  const { id } = requestedPerson(c)
  const isCompleted = c.req.query('type') === 'completed'
  const goals = world(c).goals.filter(
    ({ userId, completedAt }) => userId === id && Boolean(completedAt) === isCompleted,
  )
  return c.json({
    items: inOwnOrder(c, goals).map((goal) => goalAnswer(c, goal)),
    count: active(c, id).length,
    limit,
  })
})

developmentPlans.get('/api/v1/goals/priorities', (c) => {
  signedIn(c)
  const items = Object.entries(priorities).map(([id, title]) => ({ id, title: say(c, title) }))
  return c.json({ items })
})

developmentPlans.get('/api/v1/goals/valueUnits', (c) => {
  signedIn(c)
  return c.json({ items: units(c) })
})

developmentPlans.get('/api/v1/goals/item/:id', (c) =>
  c.json({ item: goalAnswer(c, findGoal(c).goal) }),
)

developmentPlans.post('/api/v1/goals/:id/complete', (c) => {
  const { goal } = findEditableGoal(c)
  if (goal.completedAt) return c.json({ result: false })
  change(c, goal.userId, () => (goal.completedAt = new Date()))
  return c.json({ result: true })
})

developmentPlans.post('/api/v1/goals/:id/approve', (c) => {
  const { goal } = findGoal(c, { byManager: true })
  if (goal.approvedById) return c.json({ result: false })
  goal.approvedById = signedIn(c).id
  return c.json({ result: true })
})

developmentPlans.post('/api/v1/goals/:id/delete', (c) => {
  const { goal, result } = findEditableGoal(c)
  change(c, goal.userId, () => {
    if (result) goal.keyResults = goal.keyResults.filter((other) => other !== result)
    else world(c).goals = world(c).goals.filter((other) => other !== goal)
  })
  return c.json({ result: true })
})

developmentPlans.post('/api/v1/goals/:id/updateProgress', async (c) => {
  const { goal, result = goal } = findGoal(c)
  const progress = Number((await readForm(c)).text('value'))
  change(c, goal.userId, () => (result.progress = Math.max(0, progress)))
  return c.json({ item: goalAnswer(c, goal) })
})

type Form = Awaited<ReturnType<typeof readForm>>

/** A day in the date format of the request's language. */
function readDay(c: Call, text: string): Date | null {
  const [first = 0, second = 0, year = 0] = text.split('.').map(Number)
  const [date, month] = c.var.language === 'en' ? [second, first] : [first, second]
  return year ? new Date(Date.UTC(year, month - 1, date, 9)) : null
}

/** Writes the form into the goal, or returns its errors. */
function saveForm(c: Call, form: Form, goal: Goal): Record<string, string[]> | undefined {
  const title = form.text('title').trim()
  if (title.length < 3) {
    const tooShort = {
      ru: 'Название цели слишком короткое: нужно хотя бы 3 символа',
      en: 'The name of the goal is too short: it needs 3 characters at least',
      ky: 'Максаттын аталышы өтө кыска: кеминде 3 белги керек',
      uz: 'Maqsad nomi juda qisqa: kamida 3 ta belgi kerak',
    }
    return { title: [say(c, tooShort)] }
  }
  const savedResults = goal.keyResults
  const keyResults: KeyResult[] = []
  for (let i = 0; form.text(`keyResults[${i}][title]`); i += 1) {
    const field = (name: string) => form.text(`keyResults[${i}][${name}]`)
    keyResults.push({
      id: savedResults[i]?.id ?? (world(c).lastGoalId += 1),
      title: field('title'),
      value: Number(field('value')),
      progress: savedResults[i]?.progress ?? 0,
      unit: field('valueUnit'),
    })
  }
  Object.assign(goal, {
    title,
    value: Number(form.text('value')),
    unit: form.text('valueUnit'),
    priority: form.text('priority'),
    deadline: readDay(c, form.text('deadlineAt')),
    keyResults,
  })
  return undefined
}

developmentPlans.post('/api/v1/goals/create', async (c) => {
  const { id: userId } = requestedPerson(c)
  const goal: Goal = {
    id: (world(c).lastGoalId += 1),
    userId,
    title: '',
    value: 0,
    progress: 0,
    unit: '',
    priority: '',
    deadline: null,
    approvedById: null,
    isBlocked: false,
    completedAt: null,
    keyResults: [],
  }
  const errors = saveForm(c, await readForm(c), goal)
  if (errors) return c.json({ result: false, form: { errors } })
  world(c).goals.push(goal)
  return c.json({ result: true, item: goalAnswer(c, goal) })
})

developmentPlans.post('/api/v1/goals/:id/edit', async (c) => {
  const { goal } = findEditableGoal(c)
  const errors = saveForm(c, await readForm(c), goal)
  return c.json(
    errors ? { result: false, form: { errors } } : { result: true, item: goalAnswer(c, goal) },
  )
})
