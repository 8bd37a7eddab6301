import { keepFile } from './files'
import {
  notFound,
  paged,
  portalModule,
  readForm,
  refuse,
  seconds,
  signedIn,
  type Call,
} from './http'
import { fullName, type Person } from './people'
import { daysAgo } from './times'
import { personOf, personSummary } from './users'
import { fileRecord } from './writing'

interface Option {
  id: number
  text: string
  points: number
}

interface Question {
  id: number
  text: string
  type: 'single' | 'multiple' | 'free' | 'file'
  options: Option[]
  /** For questions without options: the points for any answer. */
  points: number
  commented: boolean
  required: boolean
}

interface Checklist {
  id: number
  title: string
  blocks: { id: number; title: string; questions: Question[] }[]
}

interface Answer {
  value?: string | number | number[] | null
  comment?: string
  no_data?: boolean
}

/** A checklist about an employee. */
export interface ChecklistExam {
  id: number
  checklistId: number
  userId: number
  authorId: number
  start: Date
  finish: Date | null
  status: 'in_progress' | 'draft' | 'complete'
  answers: Map<number, Answer>
}

export interface ChecklistsWorld {
  exams: ChecklistExam[]
}

type QuestionRow = Omit<Question, 'id' | 'options' | 'points' | 'commented' | 'required'> &
  Partial<Pick<Question, 'points' | 'commented' | 'required'>> & { options?: [string, number][] }

const yesNo: [string, number][] = [
  ['Да', 2],
  ['Частично', 1],
  ['Нет', 0],
]

const rows: { title: string; blocks: { title: string; questions: QuestionRow[] }[] }[] = [
  {
    title: 'Обслуживание покупателя в торговом зале',
    blocks: [
      {
        title: 'Встреча и выявление потребности',
        questions: [
          {
            text: 'Поздоровался с покупателем <b>первым</b> и установил зрительный контакт',
            type: 'single',
            options: yesNo,
            required: true,
            commented: true,
          },
          {
            text: 'Что сотрудник узнал, прежде чем предложить товар?',
            type: 'multiple',
            options: [
              ['Для какого помещения', 1],
              ['Размеры и цвет', 1],
              ['Бюджет', 1],
              ['К какому дню нужен товар', 1],
            ],
          },
        ],
      },
      {
        title: 'Презентация и завершение покупки',
        questions: [
          {
            text: 'Показал товар в интерьерной зоне и дал его потрогать',
            type: 'single',
            options: yesNo,
            required: true,
          },
          {
            text: 'Что получилось особенно хорошо, а что стоит отработать до следующей аттестации?',
            type: 'free',
            points: 2,
            required: true,
          },
          { text: 'Фото интерьерной зоны после консультации', type: 'file', points: 1 },
        ],
      },
    ],
  },
  {
    title: 'Открытие смены и подготовка магазина к приходу первых покупателей',
    blocks: [
      {
        title: 'До открытия дверей',
        questions: [
          {
            text: 'Свет, музыка и ароматизация включены за 15 минут до открытия',
            type: 'single',
            options: yesNo,
            required: true,
          },
          {
            text: 'Ценники на входной группе актуальны',
            type: 'single',
            options: yesNo,
            commented: true,
          },
        ],
      },
    ],
  },
  {
    title: 'Кассовая дисциплина',
    blocks: [
      {
        title: 'Работа с кассой',
        questions: [
          {
            text: 'Пересчитал разменный фонд и записал сумму в журнал',
            type: 'single',
            options: yesNo,
            required: true,
          },
          { text: 'Замечания по кассовому месту', type: 'free', points: 1 },
        ],
      },
    ],
  },
]

let lastId = 0
const nextId = () => ++lastId
const checklistsOfCompany: Checklist[] = rows.map(({ title, blocks }, i) => ({
  id: i + 1,
  title,
  blocks: blocks.map((block) => ({
    id: nextId(),
    title: block.title,
    questions: block.questions.map(({ options = [], ...question }) => ({
      points: 0,
      commented: false,
      required: false,
      ...question,
      id: nextId(),
      options: options.map(([text, points]) => ({ id: nextId(), text, points })),
    })),
  })),
}))

/** Answers to all questions: the best option, or the second one for a weaker result. */
function answersTo(checklistId: number, isBest = true): Map<number, Answer> {
  const questions = checklistsOfCompany[checklistId - 1]!.blocks.flatMap(
    ({ questions }) => questions,
  )
  return new Map(
    questions.map(({ id, type, options, commented }): [number, Answer] => {
      const [best, second = best] = options
      const chosen = isBest ? best : second
      const comment =
        commented && !isBest ? 'Улыбнулась, но ждала, пока покупатель спросит сам.' : ''
      if (type === 'single') return [id, { value: chosen?.id ?? null, comment }]
      if (type === 'multiple')
        return [id, { value: options.slice(0, isBest ? 4 : 2).map((option) => option.id) }]
      if (type === 'free')
        return [
          id,
          { value: 'Отлично рассказывает о тканях.\nОтработать: предложить доставку до оплаты.' },
        ]
      return [id, { no_data: true }]
    }),
  )
}

export function exampleChecklists(): ChecklistsWorld {
  const exams: Omit<ChecklistExam, 'id'>[] = [
    exam({ userId: 3, checklistId: 1, authorId: 1, days: 12, status: 'complete', isBest: false }),
    exam({ userId: 3, checklistId: 2, authorId: 21, days: 40, status: 'complete' }),
    exam({ userId: 3, checklistId: 3, authorId: 1, days: 1, status: 'draft' }),
    exam({ userId: 3, checklistId: 1, authorId: 21, days: 0, status: 'in_progress' }),
    exam({ userId: 2, checklistId: 1, authorId: 1, days: 20, status: 'complete' }),
    exam({ userId: 12, checklistId: 3, authorId: 1, days: 400, status: 'complete', isBest: false }),
    exam({ userId: 1, checklistId: 1, authorId: 7, days: 95, status: 'complete' }),
    exam({ userId: 1, checklistId: 2, authorId: 4, days: 31, status: 'complete', isBest: false }),
    exam({ userId: 14, checklistId: 1, authorId: 1, days: 60, status: 'complete' }),
  ]
  return { exams: exams.map((exam, i) => ({ id: i + 101, ...exam })) }
}

function exam({
  days,
  isBest,
  ...row
}: Pick<ChecklistExam, 'userId' | 'checklistId' | 'authorId' | 'status'> & {
  days: number
  isBest?: boolean
}): Omit<ChecklistExam, 'id'> {
  const isComplete = row.status === 'complete'
  return {
    ...row,
    start: daysAgo(days),
    finish: isComplete ? daysAgo(days) : null,
    answers: isComplete ? answersTo(row.checklistId, isBest) : new Map(),
  }
}

export const checklists = portalModule()

const tabTitles = {
  'checklist-team': { ru: 'Команда', en: 'Team', ky: 'Команда', uz: 'Jamoa' },
  'checklist-assigned': { ru: 'Назначенные', en: 'Assigned', ky: 'Дайындалган', uz: 'Tayinlangan' },
  'checklist-my': {
    ru: 'Мои чек-листы',
    en: 'My checklists',
    ky: 'Менин чек-листтерим',
    uz: 'Mening chek-listlarim',
  },
}

const teamOf = (c: Call, me: Person) =>
  c.var.world.people.filter(({ managerId }) => managerId === me.id)

/** Managers also evaluate some people of other shops. */
function assignedTo(c: Call, me: Person): Person[] {
  if (teamOf(c, me).length === 0) return []
  return c.var.world.people.filter(({ id }) => [14, 15, 17, 23].includes(id) && id !== me.id)
}

const mayCheck = (c: Call, me: Person, id: number) =>
  [...teamOf(c, me), ...assignedTo(c, me)].some((person) => person.id === id)

function employee(c: Call, person: Person) {
  const hasMessengers = person.id % 2 === 1
  return {
    ...personSummary(c, person),
    phone: person.phone,
    email: person.email,
    telegram: hasMessengers ? `bereg_${person.login}` : '',
    whatsapp: hasMessengers ? person.phone : '',
    gender: /[ая]$/.test(person.lastName) ? 0 : 1,
  }
}

const examsOf = (c: Call, userId: number) =>
  c.var.world.checklists.exams
    .filter((exam) => exam.userId === userId)
    .sort((a, b) => b.start.getTime() - a.start.getTime())

function employees(c: Call, people: Person[]) {
  const name = (c.req.query('name') ?? '').toLowerCase()
  const found = people.filter((person) => fullName(person).toLowerCase().includes(name))
  const page = paged(c, found, 10)
  return {
    data: {
      ...page,
      items: page.items.map((person) => {
        const finished = examsOf(c, person.id).filter(({ finish }) => finish)
        return {
          user: employee(c, person),
          countExam: finished.length,
          lastExam: finished[0] ? seconds(finished[0].finish!) : null,
          deleted: person.deleted,
        }
      }),
    },
  }
}

function isChosen({ value }: Answer, { id }: Option): boolean {
  return Array.isArray(value) ? value.includes(id) : value === id
}

function pointsOf({ options, type, points }: Question, answer: Answer = {}) {
  const values = options.map((option) => option.points)
  const best = type === 'multiple' ? values.reduce((a, b) => a + b, 0) : Math.max(points, ...values)
  if (answer.no_data) return { points: 0, maxPoint: 0 }
  const chosen = options.filter((option) => isChosen(answer, option))
  const scored = chosen.reduce((sum, option) => sum + option.points, 0)
  return { points: options.length > 0 ? scored : answer.value ? points : 0, maxPoint: best }
}

function shownQuestion(c: Call, question: Question, answer: Answer = {}) {
  const { value } = answer
  const { id, text, type, options, commented, required } = question
  const uploaded = type === 'file' && c.var.world.files.find((file) => file.id === value)
  return {
    id,
    text,
    type,
    commented,
    required,
    options: options.map((option) => ({
      id: option.id,
      text: option.text,
      selected: isChosen(answer, option),
    })),
    ...(type === 'free' && typeof value === 'string' && { value }),
    files: uploaded ? [fileRecord(c, uploaded)] : [],
    comment: answer.comment,
    no_data: answer.no_data ?? false,
    answered: Array.isArray(value) ? value.length > 0 : Boolean(value),
    ...pointsOf(question, answer),
  }
}

const sum = (numbers: number[]) => numbers.reduce((a, b) => a + b, 0)

function shownExam(c: Call, { id, checklistId, authorId, userId, answers }: ChecklistExam) {
  return {
    id,
    author: employee(c, personOf(c, authorId)),
    user: employee(c, personOf(c, userId)),
    blocks: checklistsOfCompany[checklistId - 1]!.blocks.map((block) => {
      const questions = block.questions.map((question) =>
        shownQuestion(c, question, answers.get(question.id)),
      )
      return {
        id: block.id,
        title: block.title,
        points: sum(questions.map(({ points }) => points)),
        maxPoints: sum(questions.map(({ maxPoint }) => maxPoint)),
        questions,
      }
    }),
  }
}

function examList(c: Call, userId: number) {
  const title = (c.req.query('title') ?? '').toLowerCase()
  const titleOf = ({ checklistId }: ChecklistExam) => checklistsOfCompany[checklistId - 1]!.title
  const found = examsOf(c, userId).filter((exam) => titleOf(exam).toLowerCase().includes(title))
  const page = paged(c, found, 10)
  return {
    ...page,
    items: page.items.map((exam) => {
      const { blocks } = shownExam(c, exam)
      return {
        id: exam.id,
        checklist: { title: titleOf(exam) },
        author: employee(c, personOf(c, exam.authorId)),
        start: seconds(exam.start),
        finish: exam.finish && seconds(exam.finish),
        points: sum(blocks.map(({ points }) => points)),
        maxPoints: sum(blocks.map(({ maxPoints }) => maxPoints)),
        status: exam.status,
        countExam: found.length,
      }
    }),
  }
}

const forbidden = {
  ru: 'Вы не проверяете этого сотрудника',
  en: "You don't check this employee",
  ky: 'Сиз бул кызматкерди текшербейсиз',
  uz: 'Siz bu xodimni tekshirmaysiz',
}

checklists.get('/api/v1/checklist/tabs', (c) => {
  const me = signedIn(c)
  const isShown = {
    'checklist-team': teamOf(c, me).length > 0,
    'checklist-assigned': assignedTo(c, me).length > 0,
    'checklist-my': true,
  }
  const ids = Object.keys(tabTitles) as (keyof typeof tabTitles)[]
  return c.json({
    data: ids
      .filter((id) => isShown[id])
      .map((id) => ({ id, title: tabTitles[id][c.var.language] })),
  })
})

checklists.get('/api/v1/checklist/team', (c) => c.json(employees(c, teamOf(c, signedIn(c)))))

checklists.get('/api/v1/checklist/assigned', (c) =>
  c.json(employees(c, assignedTo(c, signedIn(c)))),
)

checklists.get('/api/v1/checklist', (c) => {
  const me = signedIn(c)
  const list = examList(c, me.id)
  const items = list.items.filter(({ status }) => status === 'complete')
  return c.json({ data: { ...list, items } })
})

checklists.get('/api/v1/checklist/user/:userId', (c) => {
  const me = signedIn(c)
  const person = personOf(c, Number(c.req.param('userId')))
  if (!mayCheck(c, me, person.id)) return refuse(c, 403, forbidden)
  // There are no checklists for trainees.
  const available = person.position === 'Стажёр' ? [] : checklistsOfCompany
  return c.json({
    user: employee(c, person),
    checklists: available.map(({ id, title }) => ({ id, title })),
    data: examList(c, person.id),
  })
})

function openExam(c: Call): ChecklistExam {
  const me = signedIn(c)
  const [userId, id] = [Number(c.req.param('userId')), Number(c.req.param('examId'))]
  const found = c.var.world.checklists.exams.find(
    (exam) => exam.id === id && exam.userId === userId,
  )
  if (!found) return refuse(c, 404, notFound)
  if (me.id !== userId && !mayCheck(c, me, userId)) return refuse(c, 403, forbidden)
  return found
}

checklists.get('/api/v1/checklist/user/:userId/exam/:examId', (c) =>
  c.json({ data: shownExam(c, openExam(c)) }),
)

checklists.post('/api/v1/checklist/user/:userId/create/:checklistId', (c) => {
  const me = signedIn(c)
  const userId = Number(c.req.param('userId'))
  const checklistId = Number(c.req.param('checklistId'))
  if (!mayCheck(c, me, userId)) return refuse(c, 403, forbidden)
  if (!checklistsOfCompany[checklistId - 1]) return refuse(c, 404, notFound)
  const { exams } = c.var.world.checklists
  const id = 1 + Math.max(100, ...exams.map((exam) => exam.id))
  exams.push({
    id,
    checklistId,
    userId,
    authorId: me.id,
    start: new Date(),
    finish: null,
    status: 'in_progress',
    answers: new Map(),
  })
  return c.json({ data: { id } })
})

checklists.post('/api/v1/checklist/user/:userId/exam/:examId/submit', async (c) => {
  const exam = openExam(c)
  if (exam.authorId !== signedIn(c).id && exam.status === 'in_progress')
    return refuse(c, 403, forbidden)
  if (exam.status === 'complete')
    return refuse(c, 400, {
      ru: 'Чек-лист уже опубликован, изменить его нельзя',
      en: 'The checklist is published and can no longer be changed',
      ky: 'Чек-лист жарыяланган, аны өзгөртүүгө болбойт',
      uz: 'Chek-list eʼlon qilingan, uni oʻzgartirib boʻlmaydi',
    })
  const { submitType, data = {} } = await c.req.json<{
    submitType: 'draft' | 'complete' | 'clear'
    data?: Record<string, Answer>
  }>()
  if (submitType === 'clear') {
    exam.answers.clear()
    exam.status = 'in_progress'
  } else if (submitType === 'draft') {
    // A draft contains only changes.
    for (const [id, answer] of Object.entries(data))
      exam.answers.set(Number(id), { ...exam.answers.get(Number(id)), ...answer })
    exam.status = 'draft'
  } else {
    const questions = shownExam(c, exam).blocks.flatMap((block) => block.questions)
    if (questions.some(({ answered, no_data }) => !answered && !no_data))
      return refuse(c, 400, {
        ru: 'Ответьте на все вопросы чек-листа',
        en: 'Answer all questions of the checklist',
        ky: 'Чек-листтин бардык суроолоруна жооп бериңиз',
        uz: 'Chek-listning barcha savollariga javob bering',
      })
    exam.status = 'complete'
    exam.finish = new Date()
  }
  return c.json({ data: shownExam(c, exam) })
})

checklists.post('/api/v1/checklist/file/upload', async (c) => {
  signedIn(c)
  const file = (await readForm(c)).file('file')
  if (!file) return refuse(c, 400, notFound)
  const { id } = await keepFile(c.var.world, file)
  return c.json({ file: { id } })
})
