/*
 * Serves happiness polls and takes a person's answers to them. Polls are found by their type, and
 * answers are kept in `given` under the person and that type. Both calls reply with the same view,
 * built by `session`, which merges the questions with the person's answers; after a post it
 * therefore shows what was just saved.
 */
import { notFound, portalModule, refuse, signedIn, type Call } from './http'
import type { Person } from './people'

interface Question {
  id: number
  type: 'scale' | 'open' | 'single' | 'choice'
  text: string
  /**
   * In the example data, the `choice` and `single` questions have these.
   */
  answers?: { id: number; text: string }[]
}

interface Poll {
  /**
   * Also the last part of the poll's address and of the key in `given`, so it must differ between
   * polls.
   */
  type: string
  anonymously: boolean
  questions: Question[]
}

export interface IndexHappinessWorld {
  polls: Poll[]
  /** The answers by "person:type", then by question id. */
  given: Map<string, Record<string, unknown>>
}

/**
 * Numbers the texts from `first`: `options(21, …)` with three texts gives ids 21, 22 and 23. Leave
 * room between questions so that their ids don't overlap.
 */
const options = (first: number, ...texts: string[]) =>
  texts.map((text, i) => ({ id: first + i, text }))

export function exampleIndexHappiness(): IndexHappinessWorld {
  return {
    polls: [
      {
        type: 'internal',
        anonymously: true,
        questions: [
          { id: 7, type: 'scale', text: '<p>Насколько важно для вас <b>видеть результат</b>?</p>' },
          {
            id: 8,
            type: 'choice',
            text: 'Что даёт вам силы в рабочий день?',
            answers: options(
              12,
              'Благодарность покупателя',
              'Шутки в команде',
              'Порядок на полках',
              'Тишина после закрытия',
            ),
          },
          {
            id: 9,
            type: 'single',
            text: 'Когда вам работается лучше всего?',
            answers: options(21, 'Утром', 'Днём', 'Вечером'),
          },
          { id: 10, type: 'open', text: 'За что вы хотели бы сказать спасибо?' },
        ],
      },
      {
        type: 'external',
        anonymously: false,
        questions: [
          { id: 31, type: 'scale', text: 'Насколько важен для вас гибкий график?' },
          { id: 32, type: 'open', text: 'Что нам улучшить в первую очередь?' },
        ],
      },
    ],
    given: new Map(),
  }
}

function session(c: Call, me: Person) {
  const { polls, given } = c.var.world.indexHappiness
  const poll = polls.find(({ type }) => type === c.req.param('type'))
  if (!poll) return refuse(c, 404, notFound)
  // Person 5 and the internal poll give the key `5:internal`. Without saved answers, the empty
  // record leaves all values null and the poll not completed.
  const answers = given.get(`${me.id}:${poll.type}`) ?? {}
  // The id depends on the number of questions: 4004 for the internal poll with four, 4002 for the
  // external one with two.
  return {
    id: 4000 + poll.questions.length,
    type: poll.type,
    anonymously: poll.anonymously,
    completed: poll.questions.every(({ id }) => id in answers),
    questions: poll.questions.map((question) => ({
      ...question,
      value: answers[question.id] ?? null,
      answered: question.id in answers,
    })),
  }
}

export const indexHappiness = portalModule()

indexHappiness.get('/api/v1/index/happiness/poll/:type', (c) =>
  c.json({ session: session(c, signedIn(c)) }),
)

indexHappiness.post('/api/v1/index/happiness/poll/:type', async (c) => {
  const me = signedIn(c)
  const { given } = c.var.world.indexHappiness
  // Replaces the earlier record as a whole: after answers to 7 and 8, a post with 9 alone leaves 7
  // and 8 unanswered. The body must be an object keyed by question id.
  given.set(`${me.id}:${c.req.param('type')}`, await c.req.json())
  return c.json({ session: session(c, me) })
})
