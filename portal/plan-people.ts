import { paged, portalModule, say, signedIn, type Call } from './http'
import { dayOf } from './times'
import { fullName, type Person } from './people'
import { activePlan, leads, planProgress, status } from './plan-approval'
import { goalsSummary } from './plans'
import type { Texts } from './texts'
import { personSummary, userAvatar } from './users'

function row(c: Call, person: Person) {
  const plan = activePlan(c, person.id)
  return {
    user: personSummary(c, person),
    goals: goalsSummary(c, person.id),
    developmentPlan: {
      progress: plan?.approvedAt ? planProgress(plan) : null,
      status: plan ? status(plan) : null,
    },
  }
}

function list(c: Call, people: Person[]) {
  const query = c.req.queries()
  const valuesOf = (name: string) => [...(query[name] ?? []), ...(query[`${name}[]`] ?? [])]
  const [name = ''] = valuesOf('name')
  const [from = ''] = valuesOf('deadline[from]')
  const [to = ''] = valuesOf('deadline[to]')
  const shown = people.filter((person) => {
    const plan = activePlan(c, person.id)
    const deadline = plan?.deadline ? dayOf(plan.deadline) : ''
    return (
      !person.deleted &&
      fullName(person).toLowerCase().includes(name.toLowerCase()) &&
      (valuesOf('people').length === 0 || valuesOf('people').includes(String(person.id))) &&
      (valuesOf('status').length === 0 ||
        valuesOf('status').includes(plan ? status(plan) : 'none')) &&
      (!from || deadline >= from) &&
      (!to || (deadline !== '' && deadline <= to))
    )
  })
  const { items, pagination } = paged(c, shown, 5)
  return c.json({ items: items.map((person) => row(c, person)), pagination })
}

export const planPeople = portalModule()

planPeople.get('/api/v1/development_plan/team', (c) => {
  const me = signedIn(c)
  return list(
    c,
    c.var.world.people.filter(({ managerId }) => managerId === me.id),
  )
})

planPeople.get('/api/v1/development_plan/employees', (c) => {
  const me = signedIn(c)
  return list(
    c,
    c.var.world.people.filter((person) => leads(c, me, person)),
  )
})

const filterTexts = {
  deadline: { ru: 'Срок плана', en: 'Plan deadline', ky: 'Пландын мөөнөтү', uz: 'Reja muddati' },
  status: { ru: 'Статус плана', en: 'Plan status', ky: 'Пландын абалы', uz: 'Reja holati' },
  in_development: { ru: 'В разработке', en: 'Draft', ky: 'Иштелип жатат', uz: 'Tuzilmoqda' },
  on_approvement: {
    ru: 'На согласовании',
    en: 'Being approved',
    ky: 'Макулдашууда',
    uz: 'Kelishuvda',
  },
  in_process: { ru: 'В процессе', en: 'In progress', ky: 'Аткарылууда', uz: 'Bajarilmoqda' },
  none: { ru: 'Нет плана', en: 'No plan', ky: 'План жок', uz: 'Reja yoʻq' },
  people: { ru: 'Сотрудники', en: 'Employees', ky: 'Кызматкерлер', uz: 'Xodimlar' },
  name: {
    ru: 'Имя или фамилия',
    en: 'First or last name',
    ky: 'Аты же фамилиясы',
    uz: 'Ism yoki familiya',
  },
} satisfies Record<string, Texts>

planPeople.get('/api/v1/filters', (c) => {
  signedIn(c)
  const text = (name: keyof typeof filterTexts) => say(c, filterTexts[name])
  const statuses = ['in_development', 'on_approvement', 'in_process', 'none'] as const
  return c.json({
    filters: [
      { name: 'deadline', label: text('deadline'), type: 'date_interval' },
      {
        name: 'status',
        label: text('status'),
        type: 'choice',
        multiple: true,
        users: null,
        url: null,
        options: statuses.map((id) => ({ id, text: text(id) })),
      },
      {
        name: 'people',
        label: text('people'),
        type: 'choice',
        multiple: true,
        users: true,
        url: '/api/v1/filters/people',
      },
      { name: 'name', label: text('name'), type: 'text' },
    ],
  })
})

planPeople.get('/api/v1/filters/people', (c) => {
  const me = signedIn(c)
  const term = (c.req.query('term') ?? '').toLowerCase()
  return c.json(
    c.var.world.people
      .filter(
        (person) =>
          !person.deleted && leads(c, me, person) && fullName(person).toLowerCase().includes(term),
      )
      .map((person) => ({
        id: person.id,
        text: fullName(person),
        avatar: userAvatar(c, person),
      })),
  )
})
