import {
  findById,
  notFound,
  paged,
  portalModule,
  refuse,
  say,
  signedIn,
  speak,
  type Call,
} from './http'
import { labels } from './labels'
import { fullName, type Person } from './people'
import { dayOf } from './times'
import { personSummary, userAvatar } from './users'

interface Department {
  id: number
  title: string
  parentId?: number
  headId?: number
  /** Without the members of its subdepartments. */
  people: number[]
}

/** A manager's team. */
export interface TeamWorld {
  departments: Department[]
  /** Time of a repeated assignment, by person, type and id. */
  assigned: Map<string, number>
}

export function exampleTeam(): TeamWorld {
  return {
    departments: [
      { id: 173, title: 'Магазин «Маяк»', parentId: 160, headId: 1, people: [1, 3] },
      { id: 181, title: 'Торговый зал', parentId: 173, headId: 3, people: [2, 10, 11, 13] },
      { id: 182, title: 'Касса и обслуживание покупателей', parentId: 173, people: [12] },
      { id: 160, title: 'Розничная сеть', headId: 7, people: [7] },
      {
        id: 174,
        title: 'Магазин «Набережная»',
        parentId: 160,
        headId: 14,
        people: [14, 15, 17, 18, 23, 24],
      },
      { id: 175, title: 'Склад', headId: 16, people: [16, 8, 19] },
      { id: 176, title: 'Офис', headId: 7, people: [5, 6, 20] },
      {
        id: 177,
        title: 'Обучение и развитие персонала',
        parentId: 176,
        headId: 4,
        people: [4, 21, 22],
      },
    ],
    assigned: new Map(),
  }
}

const day = 86_400
const now = () => Math.floor(Date.now() / 1000)
/** The dates of materials are counted from here: they must be the same in each answer. */
const start = now()

interface Material {
  id: string | number
  type: string
  title: string
  status: string
  percent: number
  assignDate: number
  deadlineDate: number | null
  completeDate: number | null
  new?: boolean
  withIssues: boolean
  realEntity?: { id: string | number }
  childrens?: Material[]
}

/** Progress, always the same for a person and material. */
function progress(c: Call, person: Person, type: string, id: string | number, place: number) {
  const again = c.var.world.team.assigned.get(`${person.id}/${type}/${id}`)
  if (again) {
    const dates = { assignDate: again, deadlineDate: again + 14 * day, completeDate: null }
    return { status: 'none', percent: 0, ...dates, withIssues: false }
  }
  const states = [
    ['completed', 100],
    ['in_progress', 45],
    ['completed', 100],
    ['none', 0],
    ['expired', 20],
    ['completed', 90],
    ['failed', 40],
    ['review', 0],
  ] as const
  const [status, percent] = states[(person.id * 3 + place * 5) % states.length]!
  const assignDate = start - (6 + ((place * 7) % 40)) * day
  const isOver = ['completed', 'failed'].includes(status)
  return {
    status,
    percent,
    assignDate,
    deadlineDate: place % 4 === 3 ? null : start + (status === 'expired' ? -2 : 3 + place) * day,
    completeDate: isOver ? assignDate + 5 * day : null,
    withIssues: ['expired', 'failed'].includes(status),
  }
}

const quests = ['Первый месяц в магазине', 'Наставник новичков', 'Открываем магазин с нуля']
const plans = ['Первые сто дней в «Тёплом береге»', 'Старший смены: вводный курс']
const dialogs = [
  'Покупатель пришёл с возвратом',
  'Разговор о графике',
  'Сомневается между двумя лампами',
]

/** A person's materials, by kind. */
function materialsOf(c: Call, person: Person): Record<string, Material[]> {
  const { lessons, tests } = c.var.world
  const one = (type: string, id: string | number, title: string, place: number): Material => ({
    id,
    type,
    title,
    ...progress(c, person, type, id, place),
  })
  const inside = (type: string, i: number): Material => {
    const lesson = lessons[i]!
    return { ...one(type, 700 + i, lesson.title, i), realEntity: { id: lesson.id } }
  }
  return {
    quest: quests.map((title, i) => ({
      ...one('quest', 31 + i, title, i + person.id),
      new: i === 1,
      childrens: ['Знакомство', 'Практика в зале'].map((stage, k) => ({
        ...one('quest.stage', 310 + i * 10 + k, stage, k),
        withIssues: false,
        childrens: [
          inside('quest.lesson', i * 4 + k * 2),
          { ...inside('quest.lesson', i * 4 + k * 2 + 1), new: i === 1 && k === 1 },
          one('quest.test', 51, 'Стандарты сервиса', i + k),
          one('quest.task', 61 + k, 'Соберите витрину «Завтрак на веранде»', i + k + 1),
          one('quest.event', 71 + k, 'Планёрка с управляющей', i + k + 2),
        ].slice(0, 3 + k * 2),
      })),
    })),
    plan: plans.map((title, i) => ({
      ...one('plan', 41 + i, title, i + 2),
      childrens: [
        inside('plan.lesson', 2 + i),
        {
          ...one('plan.course', 410 + i, 'Разговор с покупателем', i),
          childrens: [inside('plan.lesson', i), inside('plan.lesson', 10 + i)],
        },
        one('plan.dialog', 81, dialogs[i]!, i),
        one('plan.test', 52, 'Пожарная безопасность', i + 3),
      ],
    })),
    test: tests.items.map(({ id, title }, i) => one('test', id, title, i)),
    lesson: lessons.slice(0, 15).map(({ id, title }, i) => one('lesson', id, title, i + 1)),
    dialog: dialogs.map((title, i) => one('dialog', 81 + i, title, i)),
  }
}

function countsOf(c: Call, person: Person) {
  const all = Object.values(materialsOf(c, person)).flat()
  return {
    issuesCount: all.filter(({ withIssues }) => withIssues).length,
    materialsCount: all.length,
    completedCount: all.filter(({ status }) => status === 'completed').length,
  }
}

function statistics(c: Call, people: Person[]) {
  const all = people.map((person) => countsOf(c, person))
  const sum = (name: keyof ReturnType<typeof countsOf>) =>
    all.reduce((total, counts) => total + counts[name], 0)
  const [materialsCount, completedCount] = [sum('materialsCount'), sum('completedCount')]
  return {
    percent: materialsCount ? Math.round((100 * completedCount) / materialsCount) : 0,
    issuesCount: sum('issuesCount'),
    materialsCount,
    completedCount,
  }
}

const below = (c: Call, { id }: Department) =>
  c.var.world.team.departments.filter(({ parentId }) => parentId === id)

function peopleOf(c: Call, department: Department, onlyHere = false): Person[] {
  const own = c.var.world.people.filter(
    ({ id, deleted }) => !deleted && department.people.includes(id),
  )
  return onlyHere ? own : [...own, ...below(c, department).flatMap((one) => peopleOf(c, one))]
}

/** Heads of superior departments have the same rights as the department's own. */
function heads(c: Call, me: Person, { headId, parentId }: Department): boolean {
  const above = c.var.world.team.departments.find(({ id }) => id === parentId)
  return headId === me.id || (above ? heads(c, me, above) : false)
}

function card(c: Call, me: Person, department: Department) {
  const people = peopleOf(c, department)
  const head = c.var.world.people.find(({ id }) => id === department.headId)
  return {
    id: department.id,
    title: department.title,
    statistics: statistics(c, people),
    childsTeamCount: below(c, department).length,
    departmentsIds: below(c, department).map(({ id }) => id),
    head: head ? { name: fullName(head), avatar: userAvatar(c, head) } : null,
    isHead: heads(c, me, department),
    membersCount: people.length,
  }
}

function member(c: Call, me: Person, person: Person) {
  const isWoman = /[ая]$/.test(person.lastName)
  const hasMessenger = person.id % 3 === 1
  return {
    ...personSummary(c, person),
    statistics: countsOf(c, person),
    phone: person.phone,
    email: person.email,
    lastActivityDate: person.id === 10 ? '' : String(now() - person.id * 9000),
    telegram: person.id % 4 === 3 ? person.login : '',
    whatsapp: hasMessenger ? person.phone : '',
    messenger: person.id !== me.id,
    gender: isWoman ? 0 : 1,
  }
}

/** Departments that a person heads or belongs to. */
function departmentsOf(c: Call, me: Person): Department[] {
  const { departments } = c.var.world.team
  const own = departments.filter(({ headId, people }) => headId === me.id || people.includes(me.id))
  const above = departments.filter(({ id }) => own.some(({ parentId }) => parentId === id))
  return [...new Set([...own, ...above])]
}

const department = (c: Call) => findById(c, c.var.world.team.departments)

/** People who match the call's filter. */
function filtered(c: Call, people: Person[]): Person[] {
  const { name = '', progress: wanted, issues, ...query } = c.req.query()
  const posts = c.req.queries('post[]') ?? []
  const chosen = c.req.queries('people[]') ?? []
  const [from, to] = [query['activity[from]'], query['activity[to]']]
  return people.filter((person) => {
    const { issuesCount, completedCount, materialsCount } = countsOf(c, person)
    const seen = dayOf(new Date((now() - person.id * 9000) * 1000))
    return (
      fullName(person).toLowerCase().includes(name.toLowerCase()) &&
      (posts.length === 0 || posts.includes(person.position)) &&
      (chosen.length === 0 || chosen.includes(String(person.id))) &&
      (!issues || issuesCount > 0) &&
      (wanted !== 'half' || completedCount * 2 >= materialsCount) &&
      (wanted !== 'behind' || completedCount * 2 < materialsCount) &&
      (!from || seen >= from) &&
      (!to || seen <= to)
    )
  })
}

export const team = portalModule()

team.get('/api/v1/team', (c) => {
  const me = signedIn(c)
  return c.json({ teams: departmentsOf(c, me).map((one) => card(c, me, one)) })
})

team.get('/api/v1/team/statistics', (c) => {
  const [first] = departmentsOf(c, signedIn(c))
  return c.json({ statistics: statistics(c, first ? peopleOf(c, first) : []) })
})

team.get('/api/v1/team/members', (c) => {
  const me = signedIn(c)
  const [first] = departmentsOf(c, me)
  const { items, pagination } = paged(c, filtered(c, first ? peopleOf(c, first) : []), 5)
  const departments = first ? [{ id: first.id, isHead: heads(c, me, first) }] : []
  return c.json({
    members: items.map((person) => ({ ...member(c, me, person), departments })),
    pagination,
  })
})

team.get('/api/v1/team/filters', (c) => {
  signedIn(c)
  const posts = [...new Set(c.var.world.people.map(({ position }) => position))].sort()
  return c.json(
    speak(c, {
      filters: [
        { name: 'name', label: labels.name, type: 'text' },
        {
          name: 'progress',
          label: {
            ru: 'Сколько пройдено',
            en: 'How much is completed',
            ky: 'Канчасы өтүлдү',
            uz: 'Qanchasi yakunlandi',
          },
          type: 'choice',
          options: [
            {
              id: 'half',
              text: {
                ru: 'Половина и больше',
                en: 'Half or more',
                ky: 'Жарымы же көбүрөөк',
                uz: 'Yarmi yoki koʻproq',
              },
            },
            {
              id: 'behind',
              text: {
                ru: 'Меньше половины',
                en: 'Less than half',
                ky: 'Жарымынан аз',
                uz: 'Yarmidan kam',
              },
            },
          ],
        },
        {
          name: 'post',
          label: { ru: 'Должность', en: 'Position', ky: 'Кызматы', uz: 'Lavozim' },
          type: 'choice',
          multiple: true,
          users: null,
          url: null,
          options: posts.map((post) => ({ id: post, text: post })),
        },
        {
          name: 'people',
          label: labels.people,
          type: 'choice',
          multiple: true,
          users: true,
          url: '/api/v1/team/filters/people',
        },
        {
          name: 'activity',
          label: {
            ru: 'Последний вход',
            en: 'Last visit',
            ky: 'Акыркы кирүү',
            uz: 'Oxirgi kirish',
          },
          type: 'date_interval',
        },
        {
          name: 'issues',
          label: {
            ru: 'Только с проблемами',
            en: 'Only with problems',
            ky: 'Көйгөйү барлар гана',
            uz: 'Faqat muammosi borlar',
          },
          type: 'checkbox',
          checked: false,
        },
      ],
    }),
  )
})

team.get('/api/v1/team/filters/people', (c) => {
  const [first] = departmentsOf(c, signedIn(c))
  const term = (c.req.query('term') ?? '').toLowerCase()
  return c.json(
    (first ? peopleOf(c, first) : [])
      .filter((person) => fullName(person).toLowerCase().includes(term))
      .map((person) => ({
        id: person.id,
        text: fullName(person),
        avatar: userAvatar(c, person),
      })),
  )
})

team.get('/api/v1/team/:id', (c) => {
  const me = signedIn(c)
  const found = department(c)
  const people = filtered(c, peopleOf(c, found, Boolean(c.req.query('only_current'))))
  const { items, pagination } = paged(c, people, 5)
  return c.json({
    team: card(c, me, found),
    members: items.map((person) => member(c, me, person)),
    pagination,
  })
})

team.get('/api/v1/team/:id/list', (c) => {
  const me = signedIn(c)
  const { items, pagination } = paged(c, below(c, department(c)), Number(c.req.query('pageSize')))
  return c.json({ teams: items.map((one) => card(c, me, one)), pagination })
})

const kinds = {
  quest: labels.quest,
  plan: labels.plan,
  test: labels.test,
  lesson: labels.lesson,
  dialog: labels.dialog,
}

/** A member of a department; only its heads and the member may see the page. */
function reachable(c: Call, me: Person): Person {
  const found = department(c)
  const person = peopleOf(c, found).find(({ id }) => String(id) === c.req.param('person'))
  const isAllowed = person && (heads(c, me, found) || person.id === me.id)
  return isAllowed ? person : refuse(c, 404, notFound)
}

team.get('/api/v1/team/:id/user/:person', (c) => {
  const me = signedIn(c)
  const person = reachable(c, me)
  const { type, term = '', sort, order } = c.req.query()
  const all = materialsOf(c, person)
  const dates = {
    assigned: 'assignDate',
    completed: 'completeDate',
    deadline: 'deadlineDate',
  } as const
  const date = dates[sort as keyof typeof dates]
  const shown = (all[type || 'quest'] ?? [])
    .filter(({ title }) => title.toLowerCase().includes(term.toLowerCase()))
    .sort((a, b) =>
      date ? ((a[date] ?? Infinity) - (b[date] ?? Infinity)) * (order === 'DESC' ? -1 : 1) || 0 : 0,
    )
  const { items, pagination } = paged(c, shown, 9)
  return c.json({
    user: member(c, me, person),
    categories: Object.entries(kinds).map(([name, title]) => ({
      name,
      title: say(c, title),
      issuesCount: all[name]!.filter(({ withIssues }) => withIssues).length,
    })),
    materials: items,
    pagination,
  })
})

team.get('/api/v1/team/:id/user/:person/assign/:type/:material', (c) => {
  const me = signedIn(c)
  const person = reachable(c, me)
  const { type, material } = c.req.param()
  if (!heads(c, me, department(c))) return refuse(c, 403, notFound)
  const find = () => materialsOf(c, person)[type]?.find(({ id }) => String(id) === material)
  if (!find()) return refuse(c, 404, notFound)
  c.var.world.team.assigned.set(`${person.id}/${type}/${material}`, now())
  return c.json({ material: find() })
})
