import { commentsSummary } from './comments'
import { coverOf } from './files'
import {
  findById,
  notFound,
  paged,
  portalModule,
  readForm,
  refuse,
  say,
  signedIn,
  vote,
  type Call,
} from './http'
import type { Person } from './people'
import type { Texts } from './texts'

type Verdict = 'positive' | 'negative' | 'neutral'

/** A line of the partner with the possible replies. `to` is the index of the next step, or null for the end. */
interface Step {
  line: string
  replies: { text: string; right: Verdict; to: number | null }[]
  /** The user speaks first. */
  isChoice?: boolean
  slides?: string[]
}

interface Dialog {
  id: number
  title: string
  category: number
  description: string
  partner: number
  timer: number
  attempts: number
  score: number
  steps: Step[]
  likes: Set<number>
}

interface Attempt {
  person: number
  dialog: number
  number: number
  step: number | null
  endsAt: number
  answers: { line: string; reply: string; right: Verdict }[]
  isOver: boolean
  /** The user has seen the presentation of the current step. */
  hasSeenSlides?: boolean
}

export interface DialogsWorld {
  dialogs: Dialog[]
  attempts: Attempt[]
}

const categories: { id: number; title: Texts }[] = [
  { id: 1, title: { ru: 'Покупатели', en: 'Customers', ky: 'Сатып алуучулар', uz: 'Xaridorlar' } },
  { id: 2, title: { ru: 'Коллеги', en: 'Colleagues', ky: 'Кесиптештер', uz: 'Hamkasblar' } },
]

const returning: Step[] = [
  {
    line: 'Здравствуйте. Я вчера купила у вас плед, а он с затяжкой! Верните деньги.',
    replies: [
      {
        text: 'Здравствуйте! Жаль, что так вышло. Давайте вместе посмотрим на плед.',
        right: 'positive',
        to: 1,
      },
      { text: 'А вы точно его не зацепили сами?', right: 'negative', to: 2 },
      { text: 'У вас есть чек?', right: 'neutral', to: 1 },
    ],
  },
  {
    line: 'Вот, прямо у края. Я даже не успела им укрыться.',
    slides: ['blanket-edge', 'blanket-tag', 'return-rules'],
    replies: [
      {
        text: 'Вижу. Мы обменяем плед или вернём деньги — как вам удобнее?',
        right: 'positive',
        to: 3,
      },
      { text: 'Это мелочь, под диваном не видно.', right: 'negative', to: 2 },
    ],
  },
  {
    line: 'Что?! Позовите, пожалуйста, управляющего.',
    replies: [
      { text: 'Простите, я неудачно выразился. Сейчас всё решим.', right: 'positive', to: 3 },
      { text: 'Его нет.', right: 'negative', to: null },
    ],
  },
  {
    line: 'Тогда обменяйте. И спасибо, что без споров!',
    replies: [{ text: 'Рады помочь. Подобрать к нему подушку?', right: 'positive', to: null }],
  },
]

const shift: Step[] = [
  {
    line: 'Слушай, выручай: поменяйся со мной субботой?',
    replies: [
      { text: 'Давай посмотрим в график и спросим управляющую.', right: 'positive', to: 1 },
      { text: 'Нет.', right: 'negative', to: 1 },
    ],
  },
  {
    line: 'Понял. Напишу ей сейчас же.',
    replies: [{ text: 'Хорошо, держи меня в курсе.', right: 'neutral', to: null }],
  },
]

const discount: Step[] = [
  {
    line: 'Лампа чудесная, но дороговато. Сделаете скидку?',
    replies: [
      {
        text: 'Скидка на неё будет с понедельника. Отложить вам одну?',
        right: 'positive',
        to: 1,
      },
      { text: 'У нас не рынок.', right: 'negative', to: null },
      { text: 'Скидок нет.', right: 'neutral', to: 1 },
    ],
  },
  {
    line: 'А есть что-нибудь похожее подешевле?',
    replies: [
      {
        text: 'Есть с таким же светом и простым плафоном. Включить обе рядом?',
        right: 'positive',
        to: null,
      },
      { text: 'Посмотрите сами, всё на полках.', right: 'negative', to: null },
    ],
  },
]

const supplier: Step[] = [
  {
    line: 'Добрый день! Машина задерживается, привезём ваши пледы завтра.',
    replies: [
      {
        text: 'Спасибо, что предупредили. Во сколько вас ждать?',
        right: 'positive',
        to: 1,
      },
      { text: 'Опять! С вами невозможно работать.', right: 'negative', to: 1 },
    ],
  },
  {
    line: 'К десяти утра будем у вас.',
    replies: [
      {
        text: 'Хорошо, в десять кто-нибудь встретит вас у склада.',
        right: 'positive',
        to: null,
      },
      { text: 'Посмотрим.', right: 'neutral', to: null },
    ],
  },
]

export function exampleDialogs(people: Person[]): DialogsWorld {
  const dialog = (id: number, title: string, more: Partial<Dialog>): Dialog => ({
    id,
    title,
    category: 1,
    description:
      '<p>Отработайте разговор заранее: выбирайте ответы так, как говорили бы в магазине. Собеседник запомнит всё.</p>',
    partner: people[3]!.id,
    timer: 0,
    attempts: 0,
    score: 15,
    steps: returning,
    likes: new Set([people[1]!.id, people[2]!.id]),
    ...more,
  })
  return {
    // A copy, as journeys change the dialogues.
    dialogs: structuredClone([
      dialog(36, 'Покупательница возвращает плед', { timer: 300, attempts: 3 }),
      dialog(37, 'Обмен сменами', { category: 2, steps: shift, partner: people[4]!.id }),
      dialog(38, 'Разговор с рассерженным клиентом', { timer: 5400, attempts: 1 }),
      dialog(39, 'Просьба о скидке', { steps: discount, partner: people[6]!.id }),
      dialog(40, 'Звонок поставщику', { category: 2, steps: supplier, partner: people[7]!.id }),
    ]),
    attempts: [],
  }
}

export const dialogs = portalModule()

const find = (c: Call) => findById(c, c.var.world.dialogs.dialogs)
const attemptsOf = (c: Call, dialog: Dialog, me: Person) =>
  c.var.world.dialogs.attempts.filter(
    (attempt) => attempt.dialog === dialog.id && attempt.person === me.id,
  )

const percentOf = ({ answers }: Attempt) =>
  Math.round(
    (100 * answers.filter(({ right }) => right !== 'negative').length) /
      Math.max(1, answers.length),
  )
const isPassed = (attempt: Attempt) => attempt.step === null && percentOf(attempt) >= 70

function statusOf(c: Call, dialog: Dialog, me: Person) {
  const attempts = attemptsOf(c, dialog, me)
  const over = attempts.filter(({ isOver }) => isOver)
  const status = over.some(isPassed)
    ? 'success'
    : attempts.some(({ isOver }) => !isOver)
      ? 'in_progress'
      : over.length > 0
        ? 'fail'
        : 'none'
  return {
    status,
    attempts: attempts.length,
    nextAttemptDate: null,
    score: status === 'success' ? dialog.score : 0,
  }
}

function record(c: Call, dialog: Dialog, me: Person) {
  const { id, title, timer, attempts, score, likes, description } = dialog
  const category = categories.find(({ id }) => id === dialog.category)!
  return {
    id,
    title,
    description,
    timer,
    attempts,
    score,
    category: { title: say(c, category.title) },
    publicationDate: String(Math.floor(Date.now() / 1000) - id * 3600),
    background: coverOf(c, `dialog-${id}`),
    wallpaperImage: coverOf(c, `wide-dialog-${id}`),
    defaultAvatarImage: `${c.var.origin}/picture/face/${dialog.partner}.svg`,
    status: statusOf(c, dialog, me),
    votes: { count: likes.size, vote: likes.has(me.id) ? 1 : 0 },
    comments: commentsSummary(
      c,
      { model: 'dialog/dialog', id },
      `${c.var.origin}/study/lessons/dialog/dialog/${id}`,
    ),
  }
}

/** The dialogues for other modules. */
export function dialogCards(c: Call, me: Person) {
  return c.var.world.dialogs.dialogs.map((dialog) => record(c, dialog, me))
}

/** Portals send an empty list for a missing record. */
const noRecord: [] = []

function history(c: Call, dialog: Dialog, attempt: Attempt, me: Person) {
  const isFirstSuccess =
    isPassed(attempt) && attemptsOf(c, dialog, me).filter(isPassed)[0] === attempt
  return {
    status: attempt.isOver ? (isPassed(attempt) ? 'success' : 'fail') : undefined,
    score: isFirstSuccess ? dialog.score : 0,
    percent: percentOf(attempt),
    attempt: attempt.number,
    isCompleted: attempt.isOver,
    dialog: { attempts: dialog.attempts || null, status: statusOf(c, dialog, me) },
    answers: attempt.answers.map(({ line, reply, right }, i) => ({
      id: i + 1,
      questionText: line,
      answerText: reply,
      reaction: `${c.var.origin}/picture/face/${dialog.partner}.svg`,
      right,
    })),
  }
}

function reply(c: Call, dialog: Dialog, attempt: Attempt, me: Person) {
  const step = attempt.step === null ? undefined : dialog.steps[attempt.step]!
  const remains = dialog.timer ? Math.max(0, Math.ceil((attempt.endsAt - Date.now()) / 1000)) : null
  const choices =
    step?.replies.map(({ text, right }, i) => ({
      dataChooseElement: { id: attempt.step! * 10 + i + 1, text, right },
    })) ?? []
  return c.json({
    dialog: record(c, dialog, me),
    dialogElement: {
      ...(step?.isChoice
        ? { type: 'choose', dataElement: choices[0]!.dataChooseElement, answers: choices.slice(1) }
        : { type: 'phrase', dataElement: { text: step?.line ?? '' }, answers: choices }),
      slides: attempt.hasSeenSlides ? [] : (step?.slides ?? []).map((name) => coverOf(c, name)),
    },
    dialogHistory: history(c, dialog, attempt, me),
    timer: { remains },
    completionIsAvailable: !step,
  })
}

dialogs.get('/api/v1/dialogs', (c) => {
  const me = signedIn(c)
  const category = Number(c.req.query('category'))
  const shown = c.var.world.dialogs.dialogs.filter(
    (dialog) => !category || dialog.category === category,
  )
  const page = paged(c, shown)
  return c.json({
    ...page,
    items: page.items.map((dialog) => record(c, dialog, me)),
    categories: categories.map(({ id, title }) => ({ id, title: say(c, title) })),
  })
})

dialogs.get('/api/v1/dialog/result/:id', (c) => {
  const me = signedIn(c)
  const dialog = find(c)
  const last = attemptsOf(c, dialog, me)
    .filter(({ isOver }) => isOver)
    .at(-1)
  return c.json({ history: last ? history(c, dialog, last, me) : noRecord })
})

dialogs.get('/api/v1/dialog/:id', (c) => {
  const me = signedIn(c)
  const dialog = find(c)
  const open = attemptsOf(c, dialog, me).find(({ isOver }) => !isOver)
  return c.json({
    dialog: record(c, dialog, me),
    history: open ? history(c, dialog, open, me) : noRecord,
  })
})

dialogs.post('/api/v1/dialog/:id/vote', vote(find))

dialogs.post('/api/v1/dialog/:id/start', (c) => {
  const me = signedIn(c)
  const dialog = find(c)
  const before = attemptsOf(c, dialog, me)
  if (dialog.attempts && before.length >= dialog.attempts) {
    return refuse(c, 403, {
      ru: 'Попытки закончились',
      en: 'There are no attempts left',
      ky: 'Аракеттер бүттү',
      uz: 'Urinishlar tugadi',
    })
  }
  for (const attempt of before) attempt.isOver = true
  const attempt: Attempt = {
    person: me.id,
    dialog: dialog.id,
    number: before.length + 1,
    step: 0,
    endsAt: Date.now() + dialog.timer * 1000,
    answers: [],
    isOver: false,
  }
  c.var.world.dialogs.attempts.push(attempt)
  return reply(c, dialog, attempt, me)
})

dialogs.post('/api/v1/dialog/:id/progress', async (c) => {
  const me = signedIn(c)
  const dialog = find(c)
  const attempt = attemptsOf(c, dialog, me).find(({ isOver }) => !isOver)
  if (!attempt) return refuse(c, 404, notFound)
  const value = (await readForm(c)).text('answer')
  const answer = Number(value)
  if (value === 'next') attempt.hasSeenSlides = true
  const step = attempt.step === null ? undefined : dialog.steps[attempt.step]!
  const chosen = step?.replies[answer - attempt.step! * 10 - 1]
  // The answer belongs to an earlier step.
  if (answer && !chosen) return refuse(c, 400, notFound)
  if (step && chosen) {
    attempt.answers.push({ line: step.line, reply: chosen.text, right: chosen.right })
    attempt.step = chosen.to
    attempt.hasSeenSlides = false
  }
  return reply(c, dialog, attempt, me)
})

dialogs.get('/api/v1/dialog/:id/finish', (c) => {
  const me = signedIn(c)
  const dialog = find(c)
  const attempt = attemptsOf(c, dialog, me).find(({ isOver }) => !isOver)
  if (!attempt) return refuse(c, 404, notFound)
  attempt.isOver = true
  const result = history(c, dialog, attempt, me)
  me.score += result.score
  return c.json({ dialogHistory: result })
})
