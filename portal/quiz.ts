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
  type Call,
} from './http'
import type { Person } from './people'

interface Question {
  type: 'standard' | 'open' | 'evaluation'
  answerType?: 'standard' | 'button' | 'image'
  text: string
  options?: (string | { text: string; picture: string })[]
  isMultiple?: boolean
  required?: boolean
  withComment?: boolean
}

interface Quiz {
  id: number
  title: string
  previewText: string
  welcomeText: string
  picture?: string
  isNew?: boolean
  anonymous?: boolean
  karma: number
  estimate: number
  questions: Question[]
  /** The review of a material, which isn't in the list of surveys. */
  isReview?: boolean
}

interface Answer {
  values: string[]
  comment: string
}

interface Progress {
  /** By the question's index. A skipped one has no values. */
  answers: Map<number, Answer>
  score?: number
}

/** Surveys and the reviews of materials. */
export interface QuizzesWorld {
  items: Quiz[]
  /** By "person:survey". */
  progress: Map<string, Progress>
}

const review: Question[] = [
  {
    type: 'standard',
    answerType: 'button',
    text: 'Что помогло больше всего?',
    options: ['Примеры из жизни', 'Картинки', 'Короткий текст', 'Вопрос в конце'],
    isMultiple: true,
    required: true,
  },
  { type: 'open', text: 'Чего не хватило?' },
]

const topics: [title: string, previewText: string][] = [
  ['Удобно ли в подсобке', 'Чайник, шкафчики, свет: расскажите, что починить первым'],
  ['Форма на лето', 'Выбираем ткань и цвет рубашек для зала'],
  ['Как вам новая касса', 'Три вопроса после первого месяца работы'],
  ['Корпоративная библиотека', 'Какие книги купить в этом квартале'],
  ['Собрания по понедельникам', 'Оставить, сократить или отменить?'],
  ['Безопасность на складе', 'Где вы чувствуете себя неуверенно'],
  ['Обеды', 'Что поставить в холодильник у служебного входа'],
  ['Наставники', 'Помог ли вам ваш наставник в первые недели'],
  ['Новогодний вечер', 'Место, музыка и дата, которая подойдёт большинству'],
]

export function exampleQuizzes(people: Person[]): QuizzesWorld {
  const items: Quiz[] = [
    {
      id: 215,
      title: 'Как вам работается в этом сезоне',
      previewText: 'Пять вопросов о смене, команде и графике. Ответы увидит только отдел персонала',
      welcomeText:
        'Сезон подарков позади, и нам важно знать, каким он был для вас.\n\nОпрос анонимный: мы видим ответы, но не имена. Чем честнее вы ответите, тем легче будет следующий декабрь.',
      picture: 'season',
      isNew: true,
      anonymous: true,
      karma: 30,
      estimate: 3,
      questions: [
        {
          type: 'standard',
          answerType: 'standard',
          text: '<p>Как вы чувствовали себя <b>к концу смены</b>?</p>',
          options: [
            'Бодро, оставались силы на вечер',
            'Нормально, как обычно',
            'Уставали больше, чем в другие месяцы',
            'Сил не оставалось совсем',
          ],
          required: true,
          withComment: true,
        },
        {
          type: 'standard',
          answerType: 'button',
          text: 'Что помогало? Выберите всё, что подходит',
          options: ['Команда', 'Премия', 'Удобный график', 'Горячий чай', 'Покупатели', 'Ничего'],
          isMultiple: true,
        },
        {
          type: 'evaluation',
          text: 'Руководитель слышит меня, когда я говорю о трудностях',
          required: true,
        },
        {
          type: 'standard',
          answerType: 'image',
          text: 'Какую витрину поставим в феврале?',
          options: [
            { text: 'Тёплый вечер', picture: 'window-evening' },
            { text: 'Первая капель', picture: 'window-spring' },
            { text: 'Море', picture: 'window-sea' },
          ],
        },
        { type: 'open', text: 'Что изменить к следующему сезону в первую очередь?' },
      ],
    },
    ...topics.map(([title, previewText], i): Quiz => ({
      id: 216 + i,
      title,
      previewText,
      welcomeText: `${previewText}.\n\nЭто займёт пару минут.`,
      picture: i % 3 === 1 ? `topic-${i}` : undefined,
      karma: i % 2 ? 0 : 10,
      estimate: i % 3 === 2 ? 0 : 1 + (i % 4),
      questions: [
        { type: 'evaluation', text: `${title}: насколько вы довольны?`, required: true },
        { type: 'open', text: 'Что бы вы сделали иначе?' },
      ],
    })),
    ...[901, 902, 903].map((id): Quiz => ({
      id,
      title: 'Отзыв',
      previewText: '',
      welcomeText: '',
      karma: 10,
      estimate: 1,
      questions: id === 903 ? [] : review,
      isReview: true,
    })),
  ]
  const [first] = people
  const answer = (...values: string[]): Answer => ({ values, comment: '' })
  return {
    items,
    progress: new Map([
      [`${first!.id}:216`, { answers: new Map([[0, answer('6')]]) }],
      [
        `${first!.id}:218`,
        {
          answers: new Map([
            [0, answer('9')],
            [1, answer('Добавила бы горячие клавиши\nи звук помягче')],
          ]),
        },
      ],
      [
        `${first!.id}:219`,
        {
          answers: new Map([
            [0, answer('8')],
            [1, answer()],
          ]),
        },
      ],
    ]),
  }
}

const categories = (c: Call) => [
  {
    name: 'not_passed',
    title: say(c, {
      ru: 'Не пройденные',
      en: 'Not completed',
      ky: 'Өтүлбөгөн',
      uz: 'Yakunlanmagan',
    }),
  },
  {
    name: 'passed',
    title: say(c, { ru: 'Пройденные', en: 'Completed', ky: 'Өтүлгөн', uz: 'Yakunlangan' }),
  },
]

const progressOf = (c: Call, quiz: Quiz, me: Person): Progress => {
  const { progress } = c.var.world.quizzes
  const key = `${me.id}:${quiz.id}`
  const own = progress.get(key) ?? { answers: new Map() }
  progress.set(key, own)
  return own
}
function isCompleted(quiz: Quiz, { answers }: Progress): boolean {
  return answers.size === quiz.questions.length && quiz.questions.length > 0
}

function options(c: Call, { options: all = [] }: Question) {
  return all.map((option, i) =>
    typeof option === 'string'
      ? { id: i + 1, text: option }
      : { id: i + 1, text: option.text, image: coverOf(c, option.picture) },
  )
}

function record(c: Call, quiz: Quiz, me: Person) {
  const progress = progressOf(c, quiz, me)
  const isDone = isCompleted(quiz, progress)
  const answered = [...progress.answers.values()].filter(({ values }) => values.length > 0)
  return {
    id: quiz.id,
    title: quiz.title,
    previewText: quiz.previewText,
    previewImage: quiz.picture ? coverOf(c, quiz.picture) : '',
    isNew: Boolean(quiz.isNew) && progress.answers.size === 0,
    anonymous: Boolean(quiz.anonymous),
    karma: quiz.karma,
    estimate: quiz.estimate,
    isStarted: progress.answers.size > 0,
    isCompleted: isDone,
    questionsTotal: quiz.questions.length,
    questionsCompleted: answered.length,
    category: categories(c)[Number(isDone)],
  }
}

/** With the given answers. */
function fullRecord(c: Call, quiz: Quiz, me: Person) {
  const { answers } = progressOf(c, quiz, me)
  return {
    ...record(c, quiz, me),
    welcomeText: quiz.welcomeText,
    quizProgress: {
      questionProgresses: quiz.questions.map((question, i) => ({
        text: question.text,
        originalQuestion: {
          answerType: question.answerType,
          answerOptions: options(c, question),
        },
        answers: (answers.get(i)?.values ?? []).map((value) => ({ value })),
      })),
    },
  }
}

function step(c: Call, quiz: Quiz, me: Person) {
  const { answers } = progressOf(c, quiz, me)
  const open = quiz.questions.findIndex((_question, i) => !answers.has(i))
  const question = quiz.questions[open]
  return {
    questionNumber: open === -1 ? quiz.questions.length : open + 1,
    questionsTotal: quiz.questions.length,
    isCompleted: open === -1,
    question: question && {
      id: quiz.id * 10 + open,
      type: question.type,
      answerType: question.answerType,
      text: question.text,
      isMultiple: Boolean(question.isMultiple),
      required: Boolean(question.required),
      withComment: Boolean(question.withComment),
      // A record by id, as some portals send it.
      answerOptions: Object.fromEntries(options(c, question).map((option) => [option.id, option])),
    },
  }
}

const find = (c: Call) => findById(c, c.var.world.quizzes.items)

/** The review of a material. */
export function materialReview(c: Call, id: number, me: Person) {
  const quiz = c.var.world.quizzes.items.find((item) => item.id === id)!
  const progress = progressOf(c, quiz, me)
  return {
    id,
    questionsTotal: quiz.questions.length,
    questionsCompleted: progress.answers.size,
    isCompleted: isCompleted(quiz, progress),
    quizProgress: {
      materialReviewProgress: progress.score ? { score: progress.score } : null,
      questionProgresses: [],
    },
  }
}

/** Creates the review of a material if there is none yet. */
export function ownReview(c: Call, id: number, me: Person) {
  const { items } = c.var.world.quizzes
  const pattern = items.find(({ isReview }) => isReview)!
  if (!items.some((quiz) => quiz.id === id)) items.push({ ...pattern, id })
  const quiz = materialReview(c, id, me)
  return { quiz, hasUserReceivedFeedbackReward: quiz.isCompleted }
}

export const quizzes = portalModule()

quizzes.get('/api/v1/quiz', (c) => {
  const me = signedIn(c)
  const isPassed = c.req.query('category') === 'passed'
  const listed = c.var.world.quizzes.items.filter(({ isReview }) => !isReview)
  const records = listed.map((quiz) => record(c, quiz, me))
  const page = paged(
    c,
    records.filter((quiz) => quiz.isCompleted === isPassed),
    6,
  )
  return c.json({
    ...page,
    dummy: { url: me.isAdministrator ? `${c.var.origin}/admin/quiz/create` : '' },
    categories: categories(c).map((category, i) => ({
      ...category,
      hasNew: i === 0 && records.some(({ isNew }) => isNew),
    })),
  })
})

quizzes.get('/api/v1/quiz/item/:id', (c) => {
  const me = signedIn(c)
  return c.json({ quiz: fullRecord(c, find(c), me) })
})

quizzes.post('/api/v1/quiz/start/:id', (c) => {
  const me = signedIn(c)
  return c.json(step(c, find(c), me))
})

quizzes.post('/api/v1/quiz/answerMaterialReview//:id', async (c) => {
  const me = signedIn(c)
  const score = Number((await readForm(c)).text('score'))
  progressOf(c, find(c), me).score = score
  return c.json({ result: true })
})

quizzes.post(
  '/api/v1/quiz/:kind{answerOpen|answerEvaluation|answerStandard|answer}/:id/:question',
  async (c) => {
    const me = signedIn(c)
    const quiz = find(c)
    const index = Number(c.req.param('question')) - quiz.id * 10
    const question = quiz.questions[index] ?? refuse(c, 404, notFound)
    const form = await readForm(c)
    const several = Array.from({ length: 20 }, (_, i) => form.text(`value[${i}]`))
    const values = [form.text('value'), ...several].filter(Boolean)
    if (question.required && values.length === 0) {
      refuse(c, 422, {
        ru: 'На этот вопрос нужен ответ',
        en: 'This question needs an answer',
        ky: 'Бул суроого жооп керек',
        uz: 'Bu savolga javob kerak',
      })
    }
    const { answers } = progressOf(c, quiz, me)
    if (answers.has(index)) {
      refuse(c, 409, {
        ru: 'На этот вопрос вы уже ответили',
        en: 'You have already answered this question',
        ky: 'Бул суроого жооп бергенсиз',
        uz: 'Bu savolga javob bergansiz',
      })
    }
    answers.set(index, { values, comment: form.text('comment') })
    return c.json({ ...step(c, quiz, me), result: { karma: quiz.karma } })
  },
)
