import { paged, portalModule, signedIn, type Call } from './http'
import { fullName, type Person } from './people'
import { activePlan, leads, ofPlan, status } from './plan-approval'
import { goalsSummary } from './plans'
import { personSummary, userAvatar } from './users'

function row(c: Call, person: Person) {
  const plan = activePlan(c, person.id)
  return {
    user: personSummary(c, person),
    goals: goalsSummary(c, person.id),
    developmentPlan: {
      progress: plan?.approvedAt ? ofPlan(plan) : null,
      status: plan ? status(plan) : null,
    },
  }
}

function list(c: Call, people: Person[]) {
  const query = c.req.queries()
  const of = (name: string) => [...(query[name] ?? []), ...(query[`${name}[]`] ?? [])]
  const [name = ''] = of('name')
  const [from = ''] = of('deadline[from]')
  const [to = ''] = of('deadline[to]')
  const shown = people.filter((person) => {
    const plan = activePlan(c, person.id)
    const deadline = plan?.deadline.toISOString().slice(0, 10) ?? ''
    return (
      !person.deleted &&
      fullName(person).toLowerCase().includes(name.toLowerCase()) &&
      (of('people').length === 0 || of('people').includes(String(person.id))) &&
      (of('status').length === 0 || of('status').includes(plan ? status(plan) : 'none')) &&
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

planPeople.get('/api/v1/filters', (c) => {
  signedIn(c)
  return c.json({
    filters: [
      { name: 'deadline', label: 'Срок плана', type: 'date_interval' },
      {
        name: 'status',
        label: 'Статус плана',
        type: 'choice',
        multiple: true,
        options: [
          { id: 'in_development', text: 'В разработке' },
          { id: 'on_approvement', text: 'На согласовании' },
          { id: 'in_process', text: 'В процессе' },
          { id: 'none', text: 'Нет плана' },
        ],
      },
      {
        name: 'people',
        label: 'Сотрудники',
        type: 'choice',
        multiple: true,
        users: true,
        url: '/api/v1/filters/people',
      },
      { name: 'name', label: 'Имя или фамилия', type: 'text' },
    ],
  })
})

planPeople.get('/api/v1/filters/people', (c) => {
  const me = signedIn(c)
  const term = (c.req.query('term') ?? '').toLowerCase()
  return c.json(
    c.var.world.people
      .filter((person) => leads(c, me, person) && fullName(person).toLowerCase().includes(term))
      .map((person) => ({
        id: person.id,
        text: fullName(person),
        avatar: userAvatar(c, person),
      })),
  )
})
