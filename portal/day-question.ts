import { portalModule, readForm, refuse, signedIn, type Call } from './http'
import type { Person } from './people'
import { hour } from './times'

export interface DayQuestionWorld {
  /** Undefined if the portal has no question. */
  question?: {
    text: string
    multiple: boolean
    answers: { text: string; correct: boolean }[]
    score: number
    modified: boolean
    nextAt: number
  }
  /** Whether the answer was right, by person id. */
  given: Map<number, boolean>
}

export function exampleDayQuestion(): DayQuestionWorld {
  return {
    question: {
      text: '<p>Покупатель просит «плед, который не колется». Что вы предложите?</p>',
      multiple: true,
      answers: [
        { text: 'Шерсть альпаки', correct: false },
        { text: 'Хлопок крупной вязки', correct: true },
        { text: 'Мериносовую шерсть', correct: true },
        { text: 'Верблюжью шерсть', correct: false },
      ],
      score: 5,
      modified: true,
      nextAt: Date.now() + 7.4 * hour,
    },
    given: new Map(),
  }
}

/** The question in the answers of the home page and of its own request. */
export function dayQuestionOf(c: Call, me: Person) {
  const { question, given } = c.var.world.dayQuestion
  if (!question) return null
  const isRight = given.get(me.id)
  const status = isRight === undefined ? 0 : isRight ? 1 : 2
  return {
    text: question.text,
    multiple: question.multiple,
    modified: question.modified,
    answers: question.answers.map(({ text, correct }, i) => ({
      id: i + 1,
      text,
      ...(status === 2 && { correct }),
    })),
    status,
    score: status === 1 ? question.score : 0,
    timer: Math.max(0, Math.round((question.nextAt - Date.now()) / 1000)),
  }
}

export const dayQuestion = portalModule()

dayQuestion.get('/api/v1/dayquestion', (c) => c.json({ data: dayQuestionOf(c, signedIn(c)) }))

dayQuestion.post('/api/v1/dayquestion/answer', async (c) => {
  const me = signedIn(c)
  const { question, given } = c.var.world.dayQuestion
  if (!question || given.has(me.id)) {
    return refuse(c, 422, {
      ru: 'На этот вопрос вы уже ответили',
      en: 'You have already answered this question',
      ky: 'Бул суроого жооп бергенсиз',
      uz: 'Bu savolga javob bergansiz',
    })
  }
  const chosen = (await readForm(c)).texts('answers[]').map(Number)
  const isRight = question.answers.every(({ correct }, i) => correct === chosen.includes(i + 1))
  given.set(me.id, isRight)
  if (isRight) me.score += question.score
  return c.json({ data: dayQuestionOf(c, me) })
})
