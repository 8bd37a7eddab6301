import { coverOf } from './files'
import {
  findById,
  notFound,
  paged,
  portalModule,
  readForm,
  refuse,
  seconds,
  signedIn,
  type Call,
} from './http'
import type { Person } from './people'
import { safety, service, textile, type TestQuestion } from './test-questions'
import { hoursAgo, inDays, wallClock } from './times'

interface Test {
  id: string
  title: string
  summary: string
  category: number
  questions: TestQuestion[]
  score: number
  scoreFull: number
  /** The percentage of right answers required. */
  threshold: number
  published: Date
  /** Null: unlimited. */
  attemptsTotal: number | null
  secondsTotal?: number
  /** The pause between two attempts, in seconds. */
  pause?: number
  timeAvailable?: [from: number, to: number]
  deadline?: Date
  isProctored?: boolean
  /** The index of the lesson to which it belongs. */
  lesson?: number
  /** The number of right answers in the attempts that each person already has. */
  past: number[]
}

interface Attempt {
  id: string
  started: number
  answers: Record<string, unknown>
  finished?: number
}

export interface TestsWorld {
  items: Test[]
  /** By "person:test". */
  attempts: Map<string, Attempt[]>
  /** "person:test". */
  favorites: Set<string>
}

const categories = [
  { id: 1, title: 'Сервис и покупатели' },
  { id: 2, title: 'Охрана труда и промышленная безопасность' },
  { id: 3, title: 'Товар' },
  { id: 4, title: 'Управление сменой' },
]

/** In seconds, as the portal writes durations. */
const hour = 3600
const day = 24 * hour

type Row = [id: string, title: string, summary: string, category: number, given?: Partial<Test>]
const rows: Row[] = [
  ['51', 'Стандарты сервиса', 'Шесть вопросов о разговоре с покупателем', 1, { past: [3] }],
  [
    '52',
    'Пожарная безопасность',
    'Десять минут на всё, как при настоящей тревоге',
    2,
    { questions: safety, secondsTotal: 600, attemptsTotal: 3, deadline: inDays(2) },
  ],
  [
    '53',
    'Уход за текстилем',
    'Открытый вопрос проверит технолог',
    3,
    { questions: textile, lesson: 0 },
  ],
  [
    'nog5218ex913pd48',
    'Трудный покупатель',
    'Повторить можно раз в сутки',
    1,
    { pause: day, attemptsTotal: 5, past: [2] },
  ],
  [
    'k2v7q1mz80ty6ab3',
    'Работа на высоте',
    'Проходят в учебном классе под наблюдением',
    2,
    { questions: safety, isProctored: true },
  ],
  [
    'b81xw5ne2rq90uc7',
    'Открытие смены',
    'Доступен до начала работы магазина',
    4,
    { timeAvailable: [7 * hour, 10 * hour] },
  ],
  [
    'c5m30zlp7dh18sx4',
    'Первая помощь',
    'Попыток больше нет: обратитесь к наставнику',
    2,
    { questions: safety, attemptsTotal: 2, past: [1, 0], deadline: inDays(-3) },
  ],
  ['d9f62kye4wv57gj1', 'Свет в интерьере', 'Лампы, цоколи и тёплый белый', 3, { past: [4, 6] }],
  ['e3r84utn6qa29ho5', 'Кассовая дисциплина', 'Возвраты, размен и закрытие смены', 4],
  ['f7y16ixb0sc73km2', 'Полка за три секунды', 'Выкладка по стандарту «три высоты»', 1],
  ['g1p95wov8ed64lz9', 'Посуда: фарфор и керамика', 'Как отличить и что посоветовать', 3],
  ['h6a27jtq3fx50rn8', 'Планёрка за десять минут', 'Для старших смены', 4],
]

export function exampleTests(): TestsWorld {
  return {
    // A copy, as journeys change the tests.
    items: structuredClone(
      rows.map(([id, title, summary, category, given], i) => ({
        id,
        title,
        summary,
        category,
        questions: service,
        score: 20,
        scoreFull: 40,
        threshold: 60,
        published: inDays(-i * 4 - 1),
        attemptsTotal: null,
        past: [],
        ...given,
      })),
    ),
    attempts: new Map(),
    favorites: new Set(),
  }
}

const keyOf = (test: Test, me: Person) => `${me.id}:${test.id}`

function attemptsOf(c: Call, test: Test, me: Person): Attempt[] {
  const { attempts } = c.var.world.tests
  const key = keyOf(test, me)
  const all = attempts.get(key) ?? test.past.map((count, i) => pastAttempt(test, count, i))
  attempts.set(key, all)
  const running = all.at(-1)
  if (running && !running.finished && secondsLeft(test, running) === 0) {
    running.finished = running.started + test.secondsTotal! * 1000
  }
  return all
}

/** An attempt with the first `count` answers right and the others wrong. */
function pastAttempt({ questions, past }: Test, count: number, i: number): Attempt {
  const later = past.length - 1 - i
  const finished = hoursAgo(later * 30 + 5).getTime()
  const answers = questions.map((question, index) => [
    String(index + 1),
    index < count ? rightAnswer(question) : wrongAnswer(question),
  ])
  const id = String(1700 + i)
  return { id, started: finished - 300_000, finished, answers: Object.fromEntries(answers) }
}

/** Null without a time limit. */
function secondsLeft({ secondsTotal }: Test, { started }: Attempt): number | null {
  if (!secondsTotal) return null
  return Math.max(0, Math.ceil(secondsTotal - (Date.now() - started) / 1000))
}

const isOrdered = ({ type }: TestQuestion) => type === 'sorting' || type.startsWith('matching')

/** The initial order of the answers, never the right one. */
const initialOrder = ({ answers }: TestQuestion) =>
  answers.map((_answer, i) => ((i + 1) % answers.length) + 1)

function rightAnswer(question: TestQuestion): unknown {
  const { type, answers } = question
  if (isOrdered(question)) return answers.map((_answer, i) => i + 1)
  if (type === 'text') return answers[0]!.text
  if (type === 'evaluation') return 8
  if (type === 'open') return 'Лён прохладный и становится мягче с каждой стиркой.'
  return answers.flatMap(({ isRight }, i) => (isRight ? i + 1 : []))
}

function wrongAnswer(question: TestQuestion): unknown {
  if (isOrdered(question)) return initialOrder(question)
  if (question.type === 'text') return '30'
  return Array.isArray(rightAnswer(question)) ? [1] : rightAnswer(question)
}

/** Null if the question has no right answer. */
function isRight(question: TestQuestion, answer: unknown): boolean | null {
  if (question.type === 'open' || question.type === 'evaluation') return null
  const clean = (value: unknown) =>
    Array.isArray(value) ? value.join() : String(value ?? '').trim()
  return clean(answer) === clean(rightAnswer(question))
}

function resultOf(test: Test, { answers, finished }: Attempt) {
  const marks = test.questions.map((question, i) => isRight(question, answers[i + 1]))
  const isChecked = !test.questions.some(({ type }) => type === 'open')
  const correct = marks.filter((mark) => mark === true).length
  const errors = marks.filter((mark) => mark === false).length
  const percent = Math.round((correct / Math.max(1, correct + errors)) * 100)
  const isPassed = percent >= test.threshold
  return {
    status: !finished ? 'in_progress' : !isChecked ? 'review' : isPassed ? 'success' : 'fail',
    percent: isChecked ? percent : null,
    questionsCorrect: isChecked ? correct : null,
    questionsError: isChecked ? errors : null,
    scoreTotal: isChecked && isPassed ? test.score + (percent === 100 ? test.scoreFull : 0) : 0,
  }
}

/** A question; after the attempt, with its answer and result. */
function questionRecord(
  c: Call,
  question: TestQuestion,
  i: number,
  answer: unknown,
  isOver: boolean,
) {
  const { type, text, multiple = false, beside, description } = question
  const isTyped = ['open', 'text', 'evaluation'].includes(type)
  const chosen = Array.isArray(answer) ? answer.map(Number) : []
  const order = isOrdered(question)
    ? isOver && chosen.length > 0
      ? chosen
      : initialOrder(question)
    : question.answers.map((_answer, index) => index + 1)
  const options = order.map((id, index) => {
    const { text = '', picture: name, isRight = false } = question.answers[id - 1]!
    return {
      id,
      text,
      ...(name && { image: coverOf(c, name) }),
      ...(isOver && {
        selected: isOrdered(question) || chosen.includes(id),
        correct: isOrdered(question) ? id === index + 1 : isRight,
      }),
    }
  })
  const typedText = String(answer ?? '').replaceAll('<', '&lt;')
  const typedAnswer = { id: 1, text: typedText, selected: true, correct: isRight(question, answer) }
  return {
    id: i + 1,
    type,
    text,
    multiple,
    answers: !isTyped ? options : isOver && typedText ? [typedAnswer] : [],
    ...(beside?.texts && { texts: beside.texts }),
    ...(beside?.pictures && {
      gallery: beside.pictures.map((name, id) => ({
        id,
        image: coverOf(c, name),
        preview: coverOf(c, name),
      })),
    }),
    ...(isOver && { correct: isRight(question, answer), description }),
    ...(isOver && type === 'text' && { comment: 'Срок считают со дня, следующего за покупкой.' }),
  }
}

function card(c: Call, test: Test, me: Person) {
  const latest = attemptsOf(c, test, me).at(-1)
  const status = latest ? resultOf(test, latest).status : 'none'
  return {
    id: test.id,
    title: test.title,
    summary: test.summary,
    preview_image: coverOf(c, `test-${test.id}`),
    publicationDate: seconds(test.published),
    category: categories.find(({ id }) => id === test.category),
    links: [{ id: test.id, type: 'test/test', status, score: test.score }],
    review: status === 'review',
    deadline: test.deadline ? Number(seconds(test.deadline)) : 0,
    expired: Boolean(test.deadline && test.deadline.getTime() < Date.now()),
    timeAvailableFrom: test.timeAvailable?.[0] ?? 0,
    timeAvailableTo: test.timeAvailable?.[1] ?? 0,
  }
}

function fullRecord(c: Call, test: Test, me: Person) {
  const { world, origin } = c.var
  const attempts = attemptsOf(c, test, me)
  const results = attempts.map((attempt) => resultOf(test, attempt))
  const last = attempts.at(-1)
  const opensAt = test.pause && last?.finished ? last.finished + test.pause * 1000 : 0
  const isRunning = last !== undefined && !last.finished
  const used = attempts.filter(({ finished }) => finished).length
  const isUsedUp = test.attemptsTotal !== null && used >= test.attemptsTotal
  const percents = results.flatMap(({ percent, status }) =>
    status === 'in_progress' ? [] : (percent ?? []),
  )
  const lesson = test.lesson === undefined ? undefined : world.lessons[test.lesson]
  return {
    ...card(c, test, me),
    text: `<p>${test.summary}. Отвечайте спокойно: вернуться к заданному вопросу нельзя, зато ответы сохраняются после каждого.</p>`,
    url: `${origin}/study/test/${test.id}`,
    proctoring: Boolean(test.isProctored),
    favorite: world.tests.favorites.has(keyOf(test, me)),
    lesson: lesson && { title: lesson.title, url: `${origin}/study/lessons/${lesson.id}` },
    score: test.score,
    scoreFull: test.scoreFull,
    scoreRewarded: results.some(({ status }) => status === 'success'),
    scoreFullRewarded: percents.includes(100),
    threshold: test.threshold,
    questionsCount: test.questions.length,
    attemptsTotal: test.attemptsTotal,
    errorsCount: Math.floor((test.questions.length * (100 - test.threshold)) / 100),
    secondsTotal: test.secondsTotal ?? 0,
    status: {
      status: results.at(-1)?.status ?? 'none',
      attempts: used,
      available: isRunning || (!isUsedUp && opensAt <= Date.now()),
      percent: percents.length > 0 ? Math.max(...percents) : null,
      ...(opensAt > Date.now() && { nextAttemptDate: wallClock(new Date(opensAt)) }),
    },
  }
}

/** A test for other modules. */
export function testCard(c: Call, id: string, me: Person) {
  const test = c.var.world.tests.items.find((item) => item.id === id)
  if (!test) return undefined
  const record = fullRecord(c, test, me)
  const { attemptsTotal } = test
  return { ...record, isUsedUp: attemptsTotal !== null && record.status.attempts >= attemptsTotal }
}

/** The previous and next material in the plan or quest of the request. */
function context(c: Call) {
  const { contextType, contextId } = c.req.query()
  if (!contextType || !contextId) return { type: null, id: null, prev: null, next: null }
  const { studyPlans, quests } = c.var.world
  const { neighbours } = contextType === 'plan' ? studyPlans : quests
  const links = neighbours(c, contextId, find(c).id, signedIn(c))
  if (links) return { type: contextType, id: contextId, ...links }
  const { lessons, tests } = c.var.world
  const [lesson] = lessons
  const next = tests.items[(tests.items.indexOf(find(c)) + 1) % tests.items.length]!
  return {
    type: contextType,
    id: contextId,
    prev: lesson && { type: 'lesson/lesson', id: lesson.id, title: lesson.title, available: true },
    next: { type: 'test/test', id: next.id, title: next.title, available: true },
  }
}

function session(c: Call, test: Test, attempt: Attempt, me: Person) {
  const isOver = Boolean(attempt.finished)
  return {
    id: attempt.id,
    ...resultOf(test, attempt),
    questions: test.questions.map((question, i) =>
      questionRecord(c, question, i, attempt.answers[i + 1], isOver),
    ),
    questionsAnswered: isOver ? test.questions.length : answeredCount(test, attempt),
    questionsTotal: test.questions.length,
    secondsLeft: isOver ? 0 : secondsLeft(test, attempt),
    secondsTotal: test.secondsTotal ?? 0,
    test: fullRecord(c, test, me),
  }
}

/** Questions are answered one after the other. */
function answeredCount({ questions }: Test, { answers }: Attempt): number {
  const open = questions.findIndex((_question, i) => answers[i + 1] === undefined)
  return open === -1 ? questions.length : open
}

const find = (c: Call) => findById(c, c.var.world.tests.items)

export const tests = portalModule()

tests.get('/api/v1/test', (c) => {
  const me = signedIn(c)
  const category = Number(c.req.query('category') ?? 0)
  const shown = c.var.world.tests.items.filter((test) => !category || test.category === category)
  const page = paged(c, shown, 10)
  return c.json({ ...page, items: page.items.map((test) => card(c, test, me)), categories })
})

tests.get('/api/v1/test/:id', (c) => {
  const me = signedIn(c)
  const test = find(c)
  const over = attemptsOf(c, test, me).filter(({ finished }) => finished)
  return c.json({
    test: fullRecord(c, test, me),
    sessions: over.map((attempt) => ({
      id: attempt.id,
      finish: seconds(new Date(attempt.finished!)),
      ...resultOf(test, attempt),
    })),
    context: context(c),
  })
})

/** Returns the running attempt, also if its time has just run out, or starts a new one. */
tests.get('/api/v1/test/:id/pass', (c) => {
  const me = signedIn(c)
  const test = find(c)
  const before = c.var.world.tests.attempts.get(keyOf(test, me))?.at(-1)
  const wasRunning = before !== undefined && !before.finished
  const attempts = attemptsOf(c, test, me)
  let attempt = attempts.at(-1)
  if (!attempt || !wasRunning) {
    if (!fullRecord(c, test, me).status.available) {
      refuse(c, 403, {
        ru: 'Сейчас этот тест пройти нельзя',
        en: 'This test is not available now',
        ky: 'Азыр бул тесттен өтүүгө болбойт',
        uz: 'Hozir bu testdan oʻtib boʻlmaydi',
      })
    }
    attempt = { id: String(1800 + attempts.length), started: Date.now(), answers: {} }
    attempts.push(attempt)
  }
  return c.json({ session: session(c, test, attempt, me), context: context(c) })
})

tests.post('/api/v1/test/:id/pass', async (c) => {
  const me = signedIn(c)
  const test = find(c)
  const attempt = attemptsOf(c, test, me).at(-1) ?? refuse(c, 404, notFound)
  if (answeredCount(test, attempt) === test.questions.length) {
    refuse(c, 409, {
      ru: 'Этот тест уже завершён',
      en: 'This test is already finished',
      ky: 'Бул тест бүткөн',
      uz: 'Bu test yakunlangan',
    })
  }
  if (!attempt.finished) {
    Object.assign(attempt.answers, await c.req.json())
    if (answeredCount(test, attempt) === test.questions.length) {
      const { scoreRewarded } = fullRecord(c, test, me)
      attempt.finished = Date.now()
      if (!scoreRewarded) me.score += resultOf(test, attempt).scoreTotal
    }
  }
  return c.json({ session: session(c, test, attempt, me), context: context(c) })
})

tests.get('/api/v1/test/:id/result/:attempt', (c) => {
  const me = signedIn(c)
  const test = find(c)
  const attempt = findById(c, attemptsOf(c, test, me), 'attempt')
  return c.json({ session: session(c, test, attempt, me), context: context(c) })
})

tests.post('/api/v1/favorite/:way{add|remove}', async (c) => {
  const me = signedIn(c)
  const id = (await readForm(c)).text('id')
  const test = c.var.world.tests.items.find((item) => item.id === id)
  if (!test) return refuse(c, 404, notFound)
  const { favorites } = c.var.world.tests
  const status = c.req.param('way') === 'add'
  if (status) favorites.add(keyOf(test, me))
  else favorites.delete(keyOf(test, me))
  return c.json({ status })
})
