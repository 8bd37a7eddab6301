import {
  inOwnOrder,
  notFound,
  portalModule,
  readForm,
  refuse,
  seconds,
  signedIn,
  type Call,
} from './http'
import type { Person } from './people'
import { inDays } from './times'
import { personOf, personSummary } from './users'
import { asMarkup } from './writing'

interface Action {
  id: number
  title: string
  progress: number
}

interface Block {
  id: number
  title: string
  actions: Action[]
}

interface Comment {
  id: number
  authorId: number
  text: string
  createdAt: Date
  modifiedAt: Date
}

interface Goal {
  id: number
  title: string
  competenceId: number | null
  comments: Comment[]
  blocks: Block[]
}

interface Plan {
  id: number
  userId: number
  title: string
  deadline: Date
  sentAt: Date | null
  approvedAt: Date | null
  completedAt: Date | null
  result: string
  goals: Goal[]
}

/** Development plans with their approval. */
export interface PlanApprovalWorld {
  plans: Plan[]
  /** The last change of each person's progress. */
  changes: Map<number, number>
  lastId: number
}

const competencies = [
  'Внимание к покупателю',
  'Работа в команде',
  'Наставничество',
  'Планирование и организация',
  'Публичные выступления',
  'Управление изменениями',
].map((name, i) => ({ id: 401 + i, name }))

const planRules = `<p>Индивидуальный план развития помогает расти туда, куда хочется вам и нужно команде.</p>
<ol><li><b>Выберите одну-две цели.</b> Отталкивайтесь от результатов последней оценки.</li>
<li><b>Подберите действия.</b> Большая часть — в ежедневной работе, остальное — с коллегами и на курсах.</li>
<li><b>Согласуйте план с руководителем.</b> После согласования отмечайте прогресс хотя бы раз в неделю.</li></ol>`
const seventyTwentyTenModel = `<p>Люди учатся по-разному, но пропорция почти всегда одна:</p>
<ul><li><b>70%</b> — на рабочем месте: новые задачи, проекты, замещение коллег;</li>
<li><b>20%</b> — через общение: наставник, обратная связь, обмен опытом;</li>
<li><b>10%</b> — обучение: курсы, книги, тренинги.</li></ul>`
const goalsRules = `<p>Хорошая цель отвечает на пять вопросов: <b>что</b> изменится, <b>сколько</b>, <b>достижимо</b> ли это, <b>зачем</b> это команде и <b>к какому сроку</b>.</p>`

const blockTitles = ['Развитие на рабочем месте', 'Развитие через общение', 'Обучение']

export function examplePlanApproval(): PlanApprovalWorld {
  let lastId = 500
  const id = () => (lastId += 1)

  /** `blocks`: the actions of the three standard blocks, each with its progress. */
  const goal = (
    title: string,
    competence: number,
    blocks: [string, number][][],
    comments: [number, string, number][] = [],
  ): Goal => ({
    id: id(),
    title,
    competenceId: competencies[competence]?.id ?? null,
    comments: comments.map(([authorId, text, days]) => ({
      id: id(),
      authorId,
      text,
      createdAt: inDays(-days),
      modifiedAt: inDays(-days),
    })),
    blocks: blocks.map((actions, i) => ({
      id: id(),
      title: blockTitles[i]!,
      actions: actions.map(([title, progress]) => ({ id: id(), title, progress })),
    })),
  })
  const plan = (userId: number, title: string, days: number, rest: Partial<Plan>): Plan => ({
    id: id(),
    userId,
    title,
    deadline: inDays(days),
    sentAt: null,
    approvedAt: null,
    completedAt: null,
    result: '',
    goals: [],
    ...rest,
  })

  const plans = [
    plan(1, 'От управляющей магазином к территориальному руководителю', 74, {
      sentAt: inDays(-40),
      approvedAt: inDays(-38),
      goals: [
        goal(
          'Передавать задачи так, чтобы команда справлялась без меня',
          3,
          [
            [
              ['Передать Марине составление графика смен', 100],
              ['Провести две недели без звонков в магазин в выходные', 40],
              ['Описать порядок открытия и закрытия смены', 75],
            ],
            [['Раз в месяц разбирать трудные случаи с Виктором Лавровым', 50]],
            [['Пройти курс «Делегирование без контроля каждого шага»', 100]],
          ],
          [
            [
              7,
              'Анна, график у Марины получается отлично. Следующий шаг — отдать ей и планёрки по понедельникам.',
              6,
            ],
          ],
        ),
        goal('Уверенно выступать перед управляющими других магазинов', 4, [
          [['Рассказать на общей встрече, как мы сократили очередь в субботу', 0]],
          [
            ['Попросить обратную связь у трёх слушателей', 0],
            ['Прорепетировать с Кириллом из отдела обучения', 20],
          ],
          [],
        ]),
      ],
    }),
    plan(1, 'Первый год в роли управляющей', -190, {
      sentAt: inDays(-420),
      approvedAt: inDays(-418),
      completedAt: inDays(-195),
      result:
        'Команда собрана полностью, текучесть снизилась вдвое. Магазин третий квартал подряд выполняет план.',
      goals: [
        goal('Собрать команду и удержать её', 1, [
          [['Провести вводные беседы с каждым новичком', 100]],
          [['Встречаться раз в две недели один на один', 110]],
          [['Курс «Подбор без спешки»', 100]],
        ]),
      ],
    }),
    plan(2, 'Старший продавец к лету', 120, {
      sentAt: inDays(-1),
      goals: [
        goal('Вести смену самостоятельно', 3, [
          [['Заменить Марину на трёх сменах', 0]],
          [['Разобрать с Анной ошибки каждой смены', 0]],
          [['Пройти учебный план «Старший смены: вводный курс»', 0]],
        ]),
      ],
    }),
    plan(3, 'Стать наставником для новичков', 5, {
      sentAt: inDays(-90),
      approvedAt: inDays(-88),
      goals: [
        goal(
          'Выпустить двух стажёров',
          2,
          [
            [
              ['Провести Никиту через первый месяц', 90],
              ['Принять второго стажёра', 60],
            ],
            [['Обменяться заметками с наставниками «Набережной»', 100]],
            [['Прочитать «Наставник: короткое руководство»', 100]],
          ],
          [[3, 'Никита уже сам работает на кассе.', 3]],
        ),
      ],
    }),
    plan(3, 'Витрина, мимо которой не пройти', -60, {
      sentAt: inDays(-200),
      approvedAt: inDays(-198),
      completedAt: inDays(-62),
      result: 'Витрину «Завтрак на веранде» повторили ещё четыре магазина сети.',
      goals: [
        goal('Собирать витрину по сезону', 0, [
          [['Оформить три сезонные витрины', 100]],
          [],
          [['Мастер-класс Юлии Павловой', 100]],
        ]),
      ],
    }),
    plan(11, 'Консультант по свету', 60, {
      goals: [
        goal('Подбирать свет для всей квартиры', 0, [
          [['Собрать пять готовых решений', 0]],
          [['Поработать день с дизайнером', 0]],
          [['Курс «Свет в интерьере»', 0]],
        ]),
      ],
    }),
    plan(13, 'Без страха говорить с покупателем', -4, {
      sentAt: inDays(-70),
      approvedAt: inDays(-69),
      goals: [
        goal('Начинать разговор первым', 0, [
          [['Предлагать помощь каждому десятому гостю', 35]],
          [['Понаблюдать за Ильёй в течение двух смен', 50]],
          [['Диалоговый тренажёр «Покупатель пришёл с возвратом»', 0]],
        ]),
      ],
    }),
  ]
  return { plans, changes: new Map(), lastId }
}

const average = (values: number[]) =>
  values.length ? Math.round(values.reduce((sum, value) => sum + value, 0) / values.length) : 0
const blockProgress = ({ actions }: Block) => average(actions.map(({ progress }) => progress))
const goalProgress = ({ blocks }: Goal) =>
  average(blocks.filter(({ actions }) => actions.length > 0).map(blockProgress))
export const planProgress = ({ goals }: Plan) => average(goals.map(goalProgress))

export const status = ({ sentAt, approvedAt, completedAt }: Plan) => {
  if (completedAt) return 'completed'
  if (approvedAt) return 'in_process'
  return sentAt ? 'on_approvement' : 'in_development'
}

const approvals = (c: Call) => c.var.world.developmentPlans

/** Managers lead everyone below them, administrators everyone. */
export function leads(c: Call, me: Person, { id, managerId }: Person): boolean {
  if (id === me.id) return false
  if (me.isAdministrator || managerId === me.id) return true
  const manager = c.var.world.people.find((person) => person.id === managerId)
  return manager !== undefined && manager.id !== id && leads(c, me, manager)
}

const refusal = {
  ru: 'Этот план может менять только сотрудник или его руководитель',
  en: 'Only the employee and their manager can change this plan',
  ky: 'Бул планды кызматкер же анын жетекчиси гана өзгөртө алат',
  uz: 'Bu rejani faqat xodim yoki uning rahbari oʻzgartira oladi',
}

/** The person of the query's `userId`; by default the caller. */
export function requestedPerson(c: Call): Person {
  const me = signedIn(c)
  const id = Number(c.req.query('userId') ?? me.id)
  if (id === me.id) return me
  const person = c.var.world.people.find((other) => other.id === id)
  if (!person) return refuse(c, 404, notFound)
  return leads(c, me, person) ? person : refuse(c, 403, refusal)
}

function findPlan(c: Call, has: (plan: Plan) => unknown): Plan {
  const me = signedIn(c)
  const plan = approvals(c).plans.find(has)
  const owner = c.var.world.people.find(({ id }) => id === plan?.userId)
  if (!plan || !owner) return refuse(c, 404, notFound)
  return owner.id === me.id || leads(c, me, owner) ? plan : refuse(c, 403, refusal)
}
const planOf = (c: Call) => findPlan(c, ({ id }) => id === Number(c.req.param('id')))
const goalOf = (c: Call) => {
  const hasId = ({ id }: Goal) => id === Number(c.req.param('id'))
  return findPlan(c, ({ goals }) => goals.some(hasId)).goals.find(hasId)!
}

export function activePlan(c: Call, userId: number) {
  return approvals(c).plans.find((plan) => plan.userId === userId && !plan.completedAt)
}

function planAnswer(c: Call, plan: Plan) {
  const moment = (date: Date | null) => date && seconds(date)
  return {
    id: plan.id,
    userId: plan.userId,
    title: plan.title,
    status: status(plan),
    deadlineAt: Number(seconds(plan.deadline)),
    isBlockedByApprove: Boolean(plan.sentAt),
    sentForApproveAt: moment(plan.sentAt),
    approvedAt: moment(plan.approvedAt),
    completedAt: moment(plan.completedAt),
    resultComment: plan.result,
    developmentPlanGoals: plan.goals.map((goal) => ({
      id: goal.id,
      title: goal.title,
      competence: competencies.find(({ id }) => id === goal.competenceId) ?? null,
      progress: goalProgress(goal),
      comments: goal.comments.map((comment) => {
        const author = personOf(c, comment.authorId)
        const { id, name, post, avatar, deleted } = personSummary(c, author)
        return {
          id: comment.id,
          user: { id, name, post, avatar: { ...avatar, deleted } },
          text: comment.text,
          createdAt: moment(comment.createdAt),
          modifiedAt: moment(comment.modifiedAt),
        }
      }),
      developmentPlanBlocks: goal.blocks.map((block) => ({
        id: block.id,
        title: block.title,
        progress: blockProgress(block),
        developmentPlanActions: block.actions,
      })),
    })),
  }
}

const changed = (c: Call, plan: Plan) => c.json({ result: true, item: planAnswer(c, plan) })

export const planApproval = portalModule()

planApproval.get('/api/v1/development_plan', (c) => {
  const { id } = requestedPerson(c)
  const isCompleted = c.req.query('type') === 'completed'
  const plans = approvals(c).plans.filter(
    ({ userId, completedAt }) => userId === id && Boolean(completedAt) === isCompleted,
  )
  return c.json({ items: inOwnOrder(c, plans).map((plan) => planAnswer(c, plan)) })
})

planApproval.get('/api/v1/development_plan/progress', (c) => {
  const { id } = requestedPerson(c)
  const plan = activePlan(c, id)
  const changed = approvals(c).changes.get(id) ?? 0
  return c.json({ progress: { total: plan ? planProgress(plan) : 0, changed } })
})

planApproval.get('/api/v1/development_plan/config', (c) => {
  signedIn(c)
  return c.json({ planRules, seventyTwentyTenModel, goalsRules })
})

planApproval.get('/api/v1/tags/competencies', (c) => {
  signedIn(c)
  return c.json({ items: competencies })
})

planApproval.post('/api/v1/development_plan/action/:id/updateProgress', async (c) => {
  const id = Number(c.req.param('id'))
  const actions = ({ goals }: Plan) =>
    goals.flatMap(({ blocks }) => blocks.flatMap(({ actions }) => actions))
  const plan = findPlan(c, (plan) => actions(plan).some((action) => action.id === id))
  if (!plan.approvedAt) return c.json({ result: false })
  const before = planProgress(plan)
  const action = actions(plan).find((action) => action.id === id)!
  action.progress = Math.max(0, Number((await readForm(c)).text('progress')) || 0)
  approvals(c).changes.set(plan.userId, planProgress(plan) - before)
  return changed(c, plan)
})

planApproval.post('/api/v1/development_plan/:id/sendForApprove', (c) => {
  const plan = planOf(c)
  if (plan.userId !== signedIn(c).id || plan.sentAt) return c.json({ result: false })
  plan.sentAt = new Date()
  return changed(c, plan)
})

planApproval.post('/api/v1/development_plan/:id/approve', (c) => {
  const plan = planOf(c)
  if (plan.userId === signedIn(c).id || status(plan) !== 'on_approvement') {
    return c.json({ result: false })
  }
  plan.approvedAt = new Date()
  return changed(c, plan)
})

planApproval.post('/api/v1/development_plan/:id/complete', async (c) => {
  const plan = planOf(c)
  const result = (await readForm(c)).text('resultComment')
  if (plan.userId === signedIn(c).id || status(plan) !== 'in_process' || !result) {
    return c.json({ result: false })
  }
  Object.assign(plan, { completedAt: new Date(), result })
  return changed(c, plan)
})

planApproval.post('/api/v1/development_plan/goal/:id/comment', async (c) => {
  const goal = goalOf(c)
  const text = asMarkup((await readForm(c)).text('text'))
  const authorId = signedIn(c).id
  const own = goal.comments.find((comment) => comment.authorId === authorId)
  const modifiedAt = new Date()
  if (own) Object.assign(own, { text, modifiedAt })
  else {
    const id = (approvals(c).lastId += 1)
    goal.comments.push({ id, authorId, text, createdAt: modifiedAt, modifiedAt })
  }
  return changed(
    c,
    findPlan(c, ({ goals }) => goals.includes(goal)),
  )
})

planApproval.post('/api/v1/development_plan/goal/:id/deleteComment', (c) => {
  const goal = goalOf(c)
  const { id } = signedIn(c)
  goal.comments = goal.comments.filter(({ authorId }) => authorId !== id)
  return changed(
    c,
    findPlan(c, ({ goals }) => goals.includes(goal)),
  )
})

/** The editor's form fields as a tree. Removed parts leave gaps in the positions. */
type Tree = { [name: string]: Tree | string }

async function readTree(c: Call): Promise<Tree> {
  const tree: Tree = {}
  for (const [name, value] of await c.req.formData()) {
    const path = name.split(/[[\]]+/).filter(Boolean)
    const last = path.pop()!
    let place = tree
    for (const step of path) place = (place[step] ??= {}) as Tree
    place[last] = String(value)
  }
  return tree
}

const text = (value?: Tree | string) => (typeof value === 'string' ? value.trim() : '')
const parts = (value?: Tree | string) =>
  Object.entries(typeof value === 'object' ? value : {}) as [string, Tree][]

/** A day in the date format of the caller's language, or in seconds as the portal sent it. */
function readDay(c: Call, value: string): Date {
  if (/^\d+$/.test(value)) return new Date(Number(value) * 1000)
  const [first, second, year] = value.split('.')
  const [month, date] = c.var.language === 'en' ? [first, second] : [second, first]
  return new Date(`${year}-${month}-${date}T12:00:00`)
}

/** Parts with the same position and title keep their id and progress. */
async function readPosted(c: Call, before?: Plan) {
  const tree = await readTree(c)
  const deadline = readDay(c, text(tree.deadlineAt))
  const known = <Part extends { title: string }>(items: Part[] | undefined, i: string, of: Tree) =>
    items?.find((item, at) => at === Number(i) && item.title === text(of.title))
  const id = () => (approvals(c).lastId += 1)

  const goals = parts(tree.developmentPlanGoals).map(([g, goal]): Goal => {
    const formerGoal = known(before?.goals, g, goal)
    return {
      id: formerGoal?.id ?? id(),
      title: text(goal.title),
      competenceId: Number(text(goal.competence)) || null,
      comments: formerGoal?.comments ?? [],
      blocks: parts(goal.developmentPlanBlocks).map(([b, block]) => {
        const formerBlock = known(formerGoal?.blocks, b, block)
        return {
          id: formerBlock?.id ?? id(),
          title: text(block.title),
          actions: parts(block.developmentPlanActions).map(
            ([a, action]) =>
              known(formerBlock?.actions, a, action) ?? {
                id: id(),
                title: text(action.title),
                progress: 0,
              },
          ),
        }
      }),
    }
  })
  const title = text(tree.title)
  if (!title || Number.isNaN(deadline.getTime()) || goals.length === 0) {
    return refuse(c, 400, {
      ru: 'Укажите название, срок и хотя бы одну цель',
      en: 'Give the plan a name, a deadline and at least one goal',
      ky: 'Пландын атын, мөөнөтүн жана жок дегенде бир максатын көрсөтүңүз',
      uz: 'Reja nomi, muddati va kamida bitta maqsadni kiriting',
    })
  }
  return { title, deadline, goals }
}

planApproval.post('/api/v1/development_plan/create', async (c) => {
  const { id: userId } = requestedPerson(c)
  if (activePlan(c, userId)) return c.json({ result: false })
  const id = (approvals(c).lastId += 1)
  const fresh = { id, userId, sentAt: null, approvedAt: null, completedAt: null, result: '' }
  approvals(c).plans.push({ ...fresh, ...(await readPosted(c)) })
  return c.json({ result: true })
})

planApproval.post('/api/v1/development_plan/:id/edit', async (c) => {
  const plan = planOf(c)
  if (plan.userId === signedIn(c).id && plan.sentAt) return c.json({ result: false })
  Object.assign(plan, await readPosted(c, plan))
  return c.json({ result: true })
})

planApproval.post('/api/v1/development_plan/:id/delete', (c) => {
  const plan = planOf(c)
  if (plan.userId === signedIn(c).id && plan.sentAt) return c.json({ result: false })
  const world = approvals(c)
  world.plans = world.plans.filter((other) => other !== plan)
  return c.json({ result: true })
})
