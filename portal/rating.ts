import { paged, portalModule, signedIn, type Call } from './http'
import type { Person } from './people'
import { personSummary } from './users'

/** A list of people by a figure of theirs. */
interface Rating {
  id: string
  title: string
  unit?: string
  score: (person: Person) => number
  modes: { id: string; title: string; isActive?: boolean }[]
}

export type RatingWorld = Rating[]

const plain = [{ id: 'default', title: '', isActive: true }]

export function exampleRating(people: Person[]): RatingWorld {
  return [
    {
      id: 'score',
      title: 'Баллы за обучение',
      score: ({ score }) => score,
      modes: [
        { id: 'company', title: 'Вся компания', isActive: true },
        { id: 'department', title: 'Мой отдел' },
        { id: 'city', title: 'Мой город' },
      ],
    },
    { id: 'karma', title: 'Карма', score: ({ karma }) => karma, modes: plain },
    {
      id: 'indicator.26',
      title: 'Среднее время обслуживания',
      unit: 'second',
      score: ({ id }) => 95 + ((id * 37) % 140),
      modes: plain,
    },
    { id: 'result', title: 'Итоги квартала', score: () => people.length, modes: plain },
  ]
}

export const rating = portalModule()

rating.get('/api/v1/rating', (c) => {
  const me = signedIn(c)
  const { rating: ratings, people } = c.var.world
  const asked = ratings.find(({ id }) => id === c.req.query('type'))
  if (!c.req.query('page')) {
    const categories = ratings.map(({ id, title }) => ({ id, title }))
    return c.json({ categories, ratingModes: ratings[0]!.modes })
  }
  if (!asked) return c.json({ ...paged(c, []), ratingModes: [] })
  const mode = c.req.query('mode')
  // The quarter's results are still to come.
  const ranked = people
    .filter(() => asked.id !== 'result')
    .filter((person) => mode !== 'department' || person.department === me.department)
    .filter((person) => mode !== 'city' || person.city === me.city)
    .sort((a, b) => asked.score(b) - asked.score(a))
    .map((person, index) => entry(c, asked, person, index + 1))
  return c.json({ ...paged(c, ranked), ratingModes: asked.modes })
})

function entry(c: Call, { score, unit }: Rating, person: Person, place: number) {
  return {
    place,
    score: score(person),
    unit,
    user: { ...personSummary(c, person), city: person.city },
  }
}
