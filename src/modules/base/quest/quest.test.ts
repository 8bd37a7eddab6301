import { expect, test } from 'vitest'
import { dayjs } from '@/core/texts/dayjs'
import { setTexts } from '@/core/texts/texts'
import type { MaterialStatus } from '@/patterns/materials/step'
import { startOf } from './event-choice'
import type { StageMaterial } from './material'
import { availability } from './status'
import {
  canRateStage,
  proceedOfStage,
  putStage,
  stageSteps,
  studentStages,
  type StudentStage,
} from './student'
import texts from './texts/ru.json'

setTexts('ru', 'modules', texts)

const now = dayjs('2026-05-10 12:00:00')

test.each<[text: string, status: MaterialStatus]>([
  ['С 15 мая', { openDate: '2026-05-15 00:00:00' }],
  ['С 15 мая по 20 мая', { openDate: '2026-05-15 00:00:00', deadlineDate: '2026-05-20 00:00:00' }],
  ['До 20 мая', { deadlineDate: '2026-05-20 00:00:00', openDate: '' }],
  // After the opening date no dates show.
  ['', { openDate: '2026-05-01 00:00:00', deadlineDate: '2026-05-20 00:00:00' }],
  ['Срок истёк 1 мая', { status: 'expired', deadlineDate: '2026-05-01 00:00:00' }],
  ['', { status: 'expired' }],
  ['', { status: 'success', deadlineDate: '2026-05-20 00:00:00' }],
])('shows "%s" for the status %j', (text, status) => {
  expect(availability(status, now)).toBe(text)
})

const material = (
  type: string,
  status: MaterialStatus['status'],
  ownStatus?: string,
  childrens?: StageMaterial[],
): StageMaterial => ({
  id: `${type}-material`,
  type,
  materialNumber: 1,
  status: { status },
  data: { id: type, title: type, ...(ownStatus && { status: { status: ownStatus } }) },
  childrens,
})
const stageOf = (...childrens: StageMaterial[]): StudentStage =>
  putStage(
    {
      id: 5,
      stageNumber: 2,
      title: '',
      status: { status: 'in_progress' },
      childrens,
    } as StudentStage,
    7,
  )

test.each<[next: string | undefined, materials: StageMaterial[]]>([
  ['test', [material('lesson', 'success'), material('test', 'none'), material('task', 'none')]],
  [undefined, [material('lesson', 'success'), material('task', 'none', 'checking')]],
  [undefined, [material('task', 'none', 'redo'), material('test', 'none')]],
  // An event has to be chosen; after the registration there is nothing to do.
  ['event', [material('event', 'none')]],
  [undefined, [material('event', 'none', 'registration_accepted')]],
  [undefined, [material('lesson', 'success'), material('test', 'locked')]],
  // A course has no page of its own: its first open material is next.
  [
    'test',
    [
      material('course', 'in_progress', '', [
        material('lesson', 'success'),
        material('test', 'none'),
      ]),
    ],
  ],
  [
    'lesson',
    [material('course', 'in_progress', '', [material('test', 'fail')]), material('lesson', 'none')],
  ],
])('the next material is %s', (next, materials) => {
  expect(proceedOfStage(stageOf(...materials))?.next?.type).toBe(next)
})

test('the steps of a stage include the materials of courses, and events by their card', () => {
  const slot = { ...material('event', 'none'), id: 31, data: { text: 'Выберите тренинг' } }
  const course = material('course', 'none', '', [
    material('lesson', 'none'),
    material('test', 'none'),
  ])
  expect(stageSteps(stageOf(material('task', 'success'), course, slot))).toMatchObject([
    { type: 'task', id: 'task', questId: '7', stageId: 5, hash: '#elementtask-material' },
    { type: 'lesson', id: 'lesson' },
    { type: 'test', id: 'test' },
    { type: 'event-quest', title: 'Выберите тренинг', hash: '#element31' },
  ])
  expect(studentStages.get(5)?.childrens).toHaveLength(3)
})

test('a stage can be rated until the last question is answered', () => {
  const stage = { ...stageOf(), withSurvey: true, isQuizAvailable: true }
  const scored = { quizProgress: { materialReviewProgress: { score: 5 } }, questionsTotal: 2 }
  const quizzes = [
    null,
    {},
    { questionsTotal: 2, questionsCompleted: 2, quizProgress: {} },
    { ...scored, questionsCompleted: 1 },
    { ...scored, questionsCompleted: 2 },
  ]
  expect(quizzes.map((quiz) => canRateStage({ ...stage, quiz }))).toEqual([
    false,
    true,
    true,
    true,
    false,
  ])
})

test('events are grouped by the day and their own time zone', () => {
  const lateInMoscow = { id: 1, title: '', startDate: String(dayjs.utc('2026-05-10 20:30').unix()) }
  expect(startOf(lateInMoscow, 'Asia/Bishkek')).toEqual({
    day: '2026-05-11 +06:00',
    title: '11 мая · Понедельник',
    time: '02:30',
    zone: 'UTC\u00A0+06:00',
  })
  const inMoscow = { ...lateInMoscow, serverTimezone: 'Europe/Moscow' }
  expect(startOf(inMoscow, '+06:00')).toMatchObject({
    time: '23:30',
    zone: 'UTC\u00A0+03:00',
  })
})
