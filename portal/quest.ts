import { inDays } from './times'
import { fileRecord, withMentions } from './writing'
import { dialogCards } from './dialogs'
import { eventCard } from './events'
import { exampleFile } from './files'
import {
  notFound,
  paged,
  portalModule,
  readForm,
  refuse,
  say,
  seconds,
  signedIn,
  type Call,
} from './http'
import { lessonCard } from './lessons'
import type { Person } from './people'
import { exampleQuestRows, type Quest, type Slot, type Stage } from './quest-rows'
import { exampleQuestTasks, type QuestTask } from './quest-tasks'
import { ownReview } from './quiz'
import { testCard } from './tests'
import { personOf, personSummary } from './users'

export interface Message {
  author: number
  date: Date
  status: string
  text: string
  files: string[]
  fileIds: number[]
}
interface Thread {
  status: string
  messages: Message[]
}

export interface QuestsWorld {
  items: Quest[]
  tasks: Map<string, QuestTask>
  /** The messages about a task, by "student/slot". */
  threads: Map<string, Thread>
  /** The ids of chosen events, by "student/slot". */
  choices: Map<string, string>
  /** "student/slot" of tests that were failed in the last attempt. */
  failed: Set<string>
  /** For the answers of tests, which contain the previous and the next material. */
  neighbours: typeof questNeighbours
}

/** "2026-03-05 21:30:00". */
const moment = (days?: number) =>
  days === undefined ? '' : inDays(days).toISOString().slice(0, 19).replace('T', ' ')
const keyOf = (person: Person | number, slot: Slot | number) =>
  `${typeof person === 'number' ? person : person.id}/${typeof slot === 'number' ? slot : slot.id}`
const slotsOf = ({ stages }: Quest) => stages.flatMap(({ slots }) => slots)

/** The students of the example mentor have different progress. */
const pastOf = (quest: Quest, person: number) =>
  quest.mentors.includes(1)
    ? Math.floor(((person * 5) % 11) * (slotsOf(quest).length / 11)) + (person % 2)
    : quest.past

export function exampleQuests(): QuestsWorld {
  const world: QuestsWorld = {
    items: structuredClone(exampleQuestRows),
    tasks: exampleQuestTasks,
    threads: new Map(),
    choices: new Map(),
    failed: new Set(),
    neighbours: questNeighbours,
  }
  for (const quest of world.items.filter(({ mentors }) => mentors.includes(1))) {
    for (const student of quest.students) {
      const next = slotsOf(quest)[pastOf(quest, student)]
      if (next?.type === 'test') world.failed.add(keyOf(student, next))
      if (next?.type !== 'task') continue
      world.threads.set(keyOf(student, next), {
        status: 'checking',
        messages: [
          {
            author: student,
            date: inDays(-1.3),
            status: 'checking',
            text: '<p>Провели три разговора, вот вопросы, которые сработали. Труднее всего было не перечислять характеристики.</p>',
            files: ['Разговоры за неделю.pdf'],
            fileIds: [],
          },
        ],
      })
    }
  }
  // One of the manager's own tasks was returned.
  world.threads.set(keyOf(1, 17712), {
    status: 'redo',
    messages: [
      {
        author: 4,
        date: inDays(-0.4),
        status: 'redo',
        text: '<p>Места выбраны точно. Добавьте, пожалуйста, что бы вы там изменили и почему.</p>',
        files: [],
        fileIds: [],
      },
    ],
  })
  return world
}

/** The data from the material's own module. */
function dataOf(c: Call, slot: Slot, person: Person) {
  const { quests, events } = c.var.world
  const key = keyOf(person, slot)
  const link = (status = 'none', id: string | number = slot.item) => ({
    id,
    type: `${slot.type}/${slot.type}`,
    status,
    score: 0,
  })
  if (slot.type === 'lesson') return lessonCard(c, slot.item, person)
  if (slot.type === 'test') {
    const test = testCard(c, slot.item, person)
    if (!test || (test.status.status !== 'fail' && !quests.failed.has(key))) return test
    // A failed test with attempts left isn't failed in the quest.
    return { ...test, status: { status: quests.failed.has(key) ? 'fail' : 'none' } }
  }
  if (slot.type === 'event') {
    const chosen = events.items.find(({ id }) => String(id) === quests.choices.get(key))
    if (!chosen) return { links: [] }
    const card = eventCard(c, chosen, person)
    return {
      ...card,
      date: card.startDate,
      timezone: card.serverTimezone,
      links: [link('none', chosen.id)],
    }
  }
  if (slot.type === 'dialog') {
    const { title, status } = dialogCards(c, person).find(({ id }) => String(id) === slot.item)!
    return { id: slot.item, title, status, links: [link(status.status)] }
  }
  const { title } = quests.tasks.get(slot.item)!
  const status = quests.threads.get(key)?.status ?? 'in_progress'
  return {
    id: slot.item,
    title,
    preview_image: `${c.var.origin}/picture/cover/task-${slot.item}.svg`,
    status: { status },
    links: [link(status === 'complete' ? 'success' : 'none')],
  }
}

const passed = ['success', 'complete']

/** The quest's materials in order. Each opens after the previous one, and not before its stage's date. */
function progress(c: Call, quest: Quest, person: Person) {
  let isNext = !(quest.opensIn && quest.opensIn > 0)
  const past = pastOf(quest, person.id)
  return quest.stages.flatMap((stage) =>
    stage.slots.map((slot) => {
      const index = slotsOf(quest).indexOf(slot)
      const data: { status?: { status?: string } } = { ...dataOf(c, slot, person) }
      const ownStatus = data.status?.status ?? 'none'
      const isPast = index < past && !slot.isNew
      const isDone = isPast || passed.includes(ownStatus)
      const isEarly = stage.opensIn !== undefined && stage.opensIn > 0
      const isFailed = !isDone && ownStatus === 'fail'
      const status = isDone ? 'success' : !isNext || isEarly ? 'locked' : isFailed ? 'fail' : 'none'
      if (!isDone) isNext = false
      if (isPast && slot.type !== 'event') {
        data.status = { status: slot.type === 'task' ? 'complete' : 'success' }
      }
      return { stage, slot, status, isDone, data: { ...data, new: slot.isNew } }
    }),
  )
}
type Progress = ReturnType<typeof progress>

/** The materials before and after a test; undefined if the quest doesn't contain it. */
function questNeighbours(c: Call, questId: string, testId: string, me: Person) {
  const quest = c.var.world.quests.items.find(({ id }) => String(id) === questId)
  if (!quest?.students.includes(me.id)) return undefined
  const steps = progress(c, quest, me)
  const index = steps.findIndex(({ slot }) => slot.type === 'test' && slot.item === testId)
  const record = (step?: Progress[number]) => {
    if (!step) return null
    const { slot, stage, status } = step
    // An event that isn't chosen yet has no page of its own: it is chosen on the stage's page.
    const { id = slot.item, title = 'Мероприятие' } = step.data as { id?: string; title?: string }
    return {
      type: `${slot.type}/${slot.type}`,
      id,
      title,
      available: status !== 'locked',
      url: `/study/quest/stage/${stage.id}?questId=${questId}`,
    }
  }
  return index === -1
    ? undefined
    : { prev: record(steps[index - 1]), next: record(steps[index + 1]) }
}

/** A task of the person's quests, by its own id or by that of its slot. */
export function taskOfQuest(c: Call, id: string, person: Person) {
  const { items, tasks } = c.var.world.quests
  const steps = items
    .filter(({ students }) => students.includes(person.id))
    .flatMap((quest) => progress(c, quest, person))
  const step = steps.find(
    ({ slot }) => slot.type === 'task' && [slot.item, String(slot.id)].includes(id),
  )
  if (!step) return undefined
  const { slot, data } = step
  return {
    ...tasks.get(slot.item)!,
    id: slot.item,
    key: keyOf(person, slot),
    status: data.status?.status ?? 'in_progress',
  }
}

function statusOf(steps: Progress, { opensIn, deadlineIn }: Pick<Stage, 'opensIn' | 'deadlineIn'>) {
  const required = steps.filter(({ slot }) => !slot.isNew)
  const done = required.filter(({ isDone }) => isDone).length
  const isLocked = required.every(({ status }) => status === 'locked')
  const isLate = deadlineIn !== undefined && deadlineIn < 0
  const status =
    done === required.length
      ? 'success'
      : isLate
        ? 'expired'
        : isLocked
          ? 'locked'
          : done > 0
            ? 'in_progress'
            : 'none'
  return {
    status,
    percent: Math.round((done / required.length) * 100),
    openDate: moment(opensIn),
    deadlineDate: moment(deadlineIn),
  }
}

const hasNew = (steps: Progress) => steps.some(({ slot, isDone }) => slot.isNew && !isDone)

function stageSummary(c: Call, stage: Stage, number: number, steps: Progress) {
  return {
    id: stage.id,
    stageNumber: number,
    title: stage.title,
    preview_image: number % 3 ? `${c.var.origin}/picture/cover/stage-${stage.id}.svg` : '',
    containsNewMaterial: hasNew(steps),
    status: statusOf(steps, stage),
  }
}

const materialsOf = (steps: Progress) =>
  steps.map(({ slot, status, data }, i) => ({
    id: slot.id,
    type: slot.type,
    materialNumber: i + 1,
    status: { status, percent: status === 'success' ? 100 : 0 },
    data,
  }))

function summary(c: Call, quest: Quest, steps: Progress) {
  const me = signedIn(c)
  const required = c.var.world.quests.items.find(
    (other) =>
      other.id === quest.after && statusOf(progress(c, other, me), other).status !== 'success',
  )
  const status = statusOf(steps, quest)
  return {
    id: quest.id,
    title: quest.title,
    preview_image: `${c.var.origin}/picture/cover/quest-${quest.id}.svg`,
    stagesCount: quest.stages.length,
    materialsCount: slotsOf(quest).length,
    containsNewMaterial: hasNew(steps),
    status: required
      ? {
          ...status,
          status: 'locked',
          requiredQuests: [{ id: required.id, title: required.title }],
        }
      : status,
  }
}

function fullRecord(c: Call, quest: Quest, me: Person) {
  const steps = progress(c, quest, me)
  const next = steps.find(({ isDone }) => !isDone)
  const people = (ids: number[]) =>
    c.var.world.people
      .filter(({ id }) => ids.includes(id))
      .map((person) => ({ ...personSummary(c, person), email: person.email }))
  const isOver = statusOf(steps, quest).status === 'success'
  const { quiz, hasUserReceivedFeedbackReward } = ownReview(c, quest.id, me)
  return {
    quest: {
      ...summary(c, quest, steps),
      childrens: quest.stages.map((stage, i) =>
        stageSummary(
          c,
          stage,
          i + 1,
          steps.filter((step) => step.stage === stage),
        ),
      ),
      nextStep: {
        disabled: !next || next.status !== 'none',
        hasIncompleteMaterial: next !== undefined,
        buttonStatus: steps.some(({ isDone }) => isDone) ? 'continue' : 'start',
        materialType: next?.slot.type,
        materialEntityId: (next?.data as { id?: string } | undefined)?.id ?? next?.slot.item,
        materialId: next?.slot.id,
        questId: quest.id,
      },
      text: quest.text,
      score: quest.score ?? 0,
      scoreInTime: quest.score ? quest.score / 2 : 0,
      mentors: people(quest.mentors),
      responsibles: people([4]),
      badges: [],
      feedbackReward: 10,
      hasUserReceivedFeedbackReward,
    },
    quiz,
    withSurvey: true,
    isQuizAvailable: isOver,
  }
}

function find(c: Call, side: 'students' | 'mentors'): Quest {
  const me = signedIn(c)
  const quest = c.var.world.quests.items.find(({ id }) => String(id) === c.req.param('id'))
  return quest?.[side].includes(me.id) ? quest : refuse(c, 404, notFound)
}

const questsOf = (c: Call, side: 'students' | 'mentors') => {
  const me = signedIn(c)
  return c.var.world.quests.items.filter((quest) => quest[side].includes(me.id))
}

/** The person's quests, for other modules. */
export const questCards = (c: Call, me: Person) =>
  c.var.world.quests.items
    .filter(({ students }) => students.includes(me.id))
    .map((quest) => summary(c, quest, progress(c, quest, me)))

export const quests = portalModule()

quests.get('/api/v1/quest_tabs', (c) => {
  const items = []
  if (questsOf(c, 'students').length > 0) items.push({ key: 'student', title: '' })
  if (questsOf(c, 'mentors').length > 0) items.push({ key: 'mentor', title: '' })
  return c.json({ items: items.length > 0 ? items : [{ key: 'student', title: '' }] })
})

quests.get('/api/v1/quest', (c) => c.json(paged(c, questCards(c, signedIn(c)), 6)))

quests.get('/api/v1/quest/mentor', (c) => {
  const page = paged(c, questsOf(c, 'mentors'), 8)
  const items = page.items.map((quest) => ({
    ...summary(c, quest, []),
    containsNewMaterial: false,
    status: {},
    studentsCount: quest.students.length,
  }))
  return c.json({ ...page, items })
})

/** A student in the mentor's view, with the materials of all stages. */
function student(c: Call, quest: Quest, person: Person) {
  const steps = progress(c, quest, person)
  const last = steps.filter(({ isDone }) => isDone).at(-1)
  const states = materialsOf(steps).map(({ type, data }) => `${type} ${data.status?.status}`)
  return {
    id: person.id,
    attention: states.includes('test fail') || states.includes('task checking'),
    containsNewMaterial: hasNew(steps),
    lastStudiedMaterial: last
      ? {
          stageId: last.stage.id,
          materialId: last.slot.id,
          text: say(c, {
            ru: 'Последний материал',
            en: 'Latest material',
            ky: 'Акыркы материал',
            uz: 'Oxirgi material',
          }),
          title: (last.data as { title?: string }).title ?? 'Мероприятие',
        }
      : {},
    user: { ...personSummary(c, person), messenger: true },
    status: statusOf(steps, quest),
    childrens: quest.stages.map((stage, i) => {
      const own = steps.filter((step) => step.stage === stage)
      return { ...stageSummary(c, stage, i + 1, own), childrens: materialsOf(own) }
    }),
  }
}
type Student = ReturnType<typeof student>

const hasTask = (state: string) => (student: Student) =>
  student.childrens.some(({ childrens }) =>
    childrens.some(({ type, data }) => type === 'task' && data.status?.status === state),
  )
const studentFilters: Record<string, (student: Student) => boolean> = {
  checking: hasTask('checking'),
  redo: hasTask('redo'),
  completed: ({ status }) => status.status === 'success',
  failed: ({ status }) => status.status === 'fail' || status.status === 'expired',
}

quests.get('/api/v1/quest/mentor/:id', (c) => {
  const quest = find(c, 'mentors')
  const { sorting, status = '1' } = c.req.query()
  const all = c.var.world.people
    .filter(({ id }) => quest.students.includes(id))
    .map((person) => student(c, quest, person))
    .filter(studentFilters[status] ?? (() => true))
    .sort((a, b) => (sorting === 'deadline' ? a.id - b.id : b.status.percent - a.status.percent))
  const { items, pagination } = paged(c, all, 6)
  const { id, title, text } = quest
  // The list contains no stages.
  const students = items.map(({ childrens: _stages, ...item }) => item)
  return c.json({ quest: { id, title, text, score: quest.score ?? 0, students, pagination } })
})

function findStudent(c: Call, quest: Quest): Person {
  const id = Number(c.req.param('studentId'))
  const person = quest.students.includes(id) && c.var.world.people.find((item) => item.id === id)
  return person || refuse(c, 404, notFound)
}

quests.get('/api/v1/quest/mentor/:id/student/:studentId', (c) => {
  const quest = find(c, 'mentors')
  const { id, title } = quest
  return c.json({
    student: { ...student(c, quest, findStudent(c, quest)), quest: { id, title } },
  })
})

quests.post('/api/v1/quest/mentor/:id/student/:studentId/dropTest/:slot', (c) => {
  const person = findStudent(c, find(c, 'mentors'))
  c.var.world.quests.failed.delete(keyOf(person, Number(c.req.param('slot'))))
  return c.json({ result: true })
})

export function messageRecord(c: Call, { author, date, status, text, files, fileIds }: Message) {
  const { files: uploaded } = c.var.world
  const kept = uploaded.filter(({ id }) => fileIds.includes(id))
  return {
    author: personSummary(c, personOf(c, author)),
    publicationDate: seconds(date),
    status,
    text,
    files: [
      ...files.map((name, i) => exampleFile(c, 900 + i, name)),
      ...kept.map((file) => fileRecord(c, file)),
    ],
  }
}

function findTask(c: Call) {
  const quest = find(c, 'mentors')
  const person = findStudent(c, quest)
  const slot = slotsOf(quest).find(({ id }) => String(id) === c.req.param('slot'))
  if (slot?.type !== 'task') return refuse(c, 404, notFound)
  const { tasks, threads } = c.var.world.quests
  const key = keyOf(person, slot)
  const thread = threads.get(key) ?? { status: 'complete', messages: [] }
  threads.set(key, thread)
  return { slot, thread, task: tasks.get(slot.item)! }
}

quests.get('/api/v1/quest/mentor/:id/student/:studentId/task/:slot', (c) => {
  const { slot, thread, task } = findTask(c)
  return c.json({
    task: {
      id: slot.id,
      title: task.title,
      text: task.text,
      mentorTip: task.tip ?? {},
      status: { status: thread.status },
      messages: thread.messages.map((message) => messageRecord(c, message)),
    },
  })
})

quests.post('/api/v1/quest/mentor/:id/student/:studentId/task/:slot', async (c) => {
  const me = signedIn(c)
  const { thread } = findTask(c)
  const form = await readForm(c)
  thread.status = form.text('status')
  const [text, fileIds] = [withMentions(form.text('text')), form.texts('files[]').map(Number)]
  if (!text && fileIds.length === 0) return c.json({ message: [] })
  const message = {
    author: me.id,
    date: new Date(),
    status: thread.status,
    text,
    files: [],
    fileIds,
  }
  thread.messages.unshift(message)
  return c.json({ message: messageRecord(c, message) })
})

quests.get('/api/v1/quest/:id', (c) => c.json(fullRecord(c, find(c, 'students'), signedIn(c))))

function findStage(c: Call) {
  const quest = find(c, 'students')
  const index = quest.stages.findIndex(({ id }) => String(id) === c.req.param('stageId'))
  const stage = quest.stages[index]
  return stage ? { quest, stage, number: index + 1 } : refuse(c, 404, notFound)
}

quests.get('/api/v1/quest/:id/stage/:stageId', (c) => {
  const me = signedIn(c)
  const { quest, stage, number } = findStage(c)
  const steps = progress(c, quest, me).filter((step) => step.stage === stage)
  const summary = stageSummary(c, stage, number, steps)
  return c.json({
    stage: {
      ...summary,
      childrens: materialsOf(steps),
      score: stage.score ?? 0,
      badges: [],
      ...ownReview(c, stage.id, me),
      withSurvey: true,
      isQuizAvailable: summary.status.status === 'success',
      feedbackReward: 5,
    },
  })
})

quests.get('/api/v1/quest/:id/stage/:stageId/event/:slot', (c) => {
  const me = signedIn(c)
  findStage(c)
  const { events, quests } = c.var.world
  const chosen = quests.choices.get(keyOf(me, Number(c.req.param('slot'))))
  const offered = events.items
    .filter(({ isForQuests }) => isForQuests)
    .sort((a, b) => a.start.getTime() - b.start.getTime())
  const page = paged(c, offered, 8)
  return c.json({
    ...page,
    items: page.items.map((event) => ({
      ...eventCard(c, event, me),
      selected: String(event.id) === chosen,
    })),
    timezone: '+03:00',
  })
})

quests.post('/api/v1/quest/:id/stage/:stageId/event/:slot', async (c) => {
  const me = signedIn(c)
  findStage(c)
  const id = (await readForm(c)).text('eventId')
  const { events, quests } = c.var.world
  const event = events.items.find((item) => String(item.id) === id)
  if (!event) return refuse(c, 404, notFound)
  const key = keyOf(me, Number(c.req.param('slot')))
  const previous = events.items.find((item) => String(item.id) === quests.choices.get(key))
  previous?.requests.delete(me.id)
  event.requests.set(me.id, 'registration_accepted')
  quests.choices.set(key, id)
  return c.json({ event: eventCard(c, event, me) })
})
