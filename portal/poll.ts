import { coverOf } from './files'
import { findById, inOwnOrder, portalModule, readForm, signedIn, type Call } from './http'
import type { Person } from './people'

interface Poll {
  id: number
  text: string
  picture?: string
  multiple: boolean
  answers: { text: string; votes: number }[]
}

export interface PollsWorld {
  items: Poll[]
  /** The chosen answers by "person:poll". */
  given: Map<string, number[]>
}

const answers = (all: Record<string, number>) =>
  Object.entries(all).map(([text, votes]) => ({ text, votes }))

export function examplePolls(people: Person[]): PollsWorld {
  return {
    items: [
      {
        id: 31,
        text: '<p>Какой чай поставить в комнату отдыха?</p>',
        picture: 'tea-room',
        multiple: false,
        answers: answers({
          'Чёрный с чабрецом': 41,
          'Зелёный с жасмином': 18,
          'Иван-чай': 9,
          'Я за <b>кофе</b>': 4,
        }),
      },
      {
        id: 32,
        text: 'Чем займёмся на летнем выезде? Можно выбрать несколько',
        multiple: true,
        answers: answers({
          'Сплав на байдарках': 22,
          'Волейбол на берегу': 31,
          'Мастер-класс по керамике': 14,
          'Просто полежим в тени с книгой': 27,
        }),
      },
      {
        id: 33,
        text: 'Во сколько начинать планёрку?',
        multiple: false,
        answers: answers({ 'В 8:45': 6, 'В 9:00': 35, 'В 9:15': 52 }),
      },
    ],
    given: new Map([[`${people[0]!.id}:33`, [2]]]),
  }
}

function record(c: Call, poll: Poll, me: Person) {
  const { given } = c.var.world.polls
  const chosen = given.get(`${me.id}:${poll.id}`)
  const votes = poll.answers.map((answer, i) => {
    const newVotes = [...given].filter(
      ([key, ids]) => key.endsWith(`:${poll.id}`) && ids.includes(i + 1),
    )
    return answer.votes + newVotes.length
  })
  const total = votes.reduce((sum, count) => sum + count, 0)
  return {
    id: poll.id,
    image: poll.picture ? coverOf(c, poll.picture) : '',
    text: poll.text,
    multiple: poll.multiple,
    answers: poll.answers.map(({ text }, i) => ({
      id: i + 1,
      text,
      percent: Math.round((votes[i]! / total) * 100),
    })),
    status: { status: chosen ? 'complete' : 'none', answers: chosen ?? null },
  }
}

/** For the home page. */
export function currentPolls(c: Call, me: Person) {
  return { polls: inOwnOrder(c, c.var.world.polls.items).map((poll) => record(c, poll, me)) }
}

export const polls = portalModule()

polls.post('/api/v1/poll/:id', async (c) => {
  const me = signedIn(c)
  const { items, given } = c.var.world.polls
  const poll = findById(c, items)
  const chosen = (await readForm(c)).texts('answers[]').map(Number)
  given.set(`${me.id}:${poll.id}`, chosen)
  return c.json({ data: record(c, poll, me) })
})
