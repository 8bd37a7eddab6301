/*
 * Shows a survey with the signed-in person's answers and stores new ones. Both handlers answer
 * with record, which joins the shared questions with the ratings kept for that person and survey.
 */
import { findById, portalModule, readForm, signedIn, type Call } from './http'
import type { Person } from './people'

interface Rating {
  value: number
  comment: string | null
}

export interface NpsWorld {
  surveys: { id: number; questions: string[] }[]
  /** By "person:survey", then by the question's index. */
  ratings: Map<string, Map<number, Rating>>
}

export function exampleNps(): NpsWorld {
  return {
    surveys: [
      {
        id: 7,
        questions: [
          '<p>Насколько вероятно, что вы посоветуете это мероприятие коллегам?</p>',
          'Насколько полезным был рассказ ведущего?',
          'Насколько удобно было участвовать?',
        ],
      },
    ],
    ratings: new Map(),
  }
}

/**
 * Ratings are kept by index from 0 but questions go out with ids from 1. A stored map counts as
 * submitted even when it holds no ratings.
 */
function record(c: Call, me: Person) {
  const { surveys, ratings } = c.var.world.nps
  const survey = findById(c, surveys)
  const given = ratings.get(`${me.id}:${survey.id}`)
  return {
    url: `${c.var.origin}/nps/${survey.id}`,
    submitted: given !== undefined,
    questions: survey.questions.map((text, i) => ({
      id: i + 1,
      text,
      value: given?.get(i)?.value ?? null,
      comment: given?.get(i)?.comment ?? null,
    })),
  }
}

export const nps = portalModule()

/** The app gets the survey, a browser the page at the same address. */
nps.get('/nps/:id', (c, next) =>
  c.req.header('Authorization') ? c.json({ nps: record(c, signedIn(c)) }) : next(),
)

nps.post('/nps/:id', async (c) => {
  const me = signedIn(c)
  const { questions } = record(c, me)
  const form = await readForm(c)
  const given = questions.flatMap(({ id }, i): [number, Rating][] => {
    const value = form.text(`questions[${id}][value]`)
    const comment = form.text(`questions[${id}][comment]`) || null
    // The value is still text, so a rating of "0" is kept. An empty one drops the question along
    // with its comment.
    return value ? [[i, { value: Number(value), comment }]] : []
  })
  // Replaces all earlier answers to this survey, including those to questions now left blank.
  c.var.world.nps.ratings.set(`${me.id}:${c.req.param('id')}`, new Map(given))
  return c.json({ nps: record(c, me) })
})
