import { paged, pagedInOrder, portalModule, signedIn, speak, type Call } from './http'
import type { Person } from './people'
import type { Texts } from './texts'
import { personSummary } from './users'

/** A rating of people by one value. */
interface Rating {
  id: string
  title: Texts | string
  unit?: string
  score: (person: Person) => number
  modes: { id: string; title: Texts | string; isActive?: boolean }[]
}

export type RatingWorld = Rating[]

const plain = [{ id: 'default', title: '', isActive: true }]

export function exampleRating(people: Person[]): RatingWorld {
  return [
    {
      id: 'score',
      title: {
        ru: 'Баллы за обучение',
        en: 'Study points',
        ky: 'Окуу үчүн упай',
        uz: 'Taʼlim uchun ball',
      },
      score: ({ score }) => score,
      modes: [
        {
          id: 'company',
          title: {
            ru: 'Вся компания',
            en: 'Whole company',
            ky: 'Бүт компания',
            uz: 'Butun kompaniya',
          },
          isActive: true,
        },
        {
          id: 'department',
          title: {
            ru: 'Мой отдел',
            en: 'My department',
            ky: 'Менин бөлүмүм',
            uz: 'Mening boʻlimim',
          },
        },
        {
          id: 'city',
          title: { ru: 'Мой город', en: 'My city', ky: 'Менин шаарым', uz: 'Mening shahrim' },
        },
      ],
    },
    {
      id: 'karma',
      title: { ru: 'Карма', en: 'Karma', ky: 'Карма', uz: 'Karma' },
      score: ({ karma }) => karma,
      modes: [
        { id: 'month', title: { ru: 'За месяц', en: 'Month', ky: 'Бир айда', uz: 'Bir oyda' } },
        {
          id: 'year',
          title: { ru: 'За год', en: 'Year', ky: 'Бир жылда', uz: 'Bir yilda' },
          isActive: true,
        },
      ],
    },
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
  const rating = ratings.find(({ id }) => id === c.req.query('type'))
  if (!c.req.query('page')) {
    const categories = ratings.map(({ id, title }) => ({ id, title }))
    return c.json(speak(c, { categories, ratingModes: ratings[0]!.modes }))
  }
  if (!rating) return c.json({ ...paged(c, []), ratingModes: [] })
  const mode = c.req.query('mode')
  // The quarter has no results yet.
  const ranked = people
    .filter(() => rating.id !== 'result')
    .filter((person) => mode !== 'department' || person.department === me.department)
    .filter((person) => mode !== 'city' || person.city === me.city)
    .sort((a, b) => rating.score(b) - rating.score(a))
    .map((person, index) => entry(c, rating, person, index + 1))
  return c.json({ ...pagedInOrder(c, ranked), ratingModes: speak(c, rating.modes) })
})

function entry(c: Call, { score, unit }: Rating, person: Person, place: number) {
  return {
    place,
    score: score(person),
    unit,
    user: { ...personSummary(c, person), city: person.city },
  }
}
