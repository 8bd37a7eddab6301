import { expect, test } from 'vitest'
import { dayjs } from '@/core/texts/dayjs'
import { setTexts } from '@/core/texts/texts'
import type { MaterialStatus } from '@/patterns/materials/step'
import { startOf } from './event-choice'
import type { StageMaterial } from './material'
import { availability } from './status'
import {
  isStageToRate,
  proceedOfStage,
  putStage,
  stageSteps,
  studentStages,
  type StudentStage,
} from './student'
import texts from './texts/ru.json'

setTexts('ru', 'modules', texts)

const now = dayjs('2026-05-10 12:00:00')

test.each<[line: string, status: MaterialStatus]>([
  ['С 15 мая', { openDate: '2026-05-15 00:00:00' }],
  ['С 15 мая по 20 мая', { openDate: '2026-05-15 00:00:00', deadlineDate: '2026-05-20 00:00:00' }],
  ['До 20 мая', { deadlineDate: '2026-05-20 00:00:00', openDate: '' }],
  // It has opened: there is nothing to wait for.
  ['', { openDate: '2026-05-01 00:00:00', deadlineDate: '2026-05-20 00:00:00' }],
  ['Срок истёк 1 мая', { status: 'expired', deadlineDate: '2026-05-01 00:00:00' }],
  ['', { status: 'expired' }],
  ['', { status: 'success', deadlineDate: '2026-05-20 00:00:00' }],
])('"%s" tells when there is time', (line, status) => {
  expect(availability(status, now)).toBe(line)
})

const material = (
  type: string,
  status: MaterialStatus['status'],
  own?: string,
  childrens?: StageMaterial[],
): StageMaterial => ({
  id: `${type}-place`,
  type,
  materialNumber: 1,
  status: { status },
  data: { id: type, title: type, ...(own && { status: { status: own } }) },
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
  // An event to be chosen leads to its place, one that was signed up for only waits.
  ['event', [material('event', 'none')]],
  [undefined, [material('event', 'none', 'registration_accepted')]],
  [undefined, [material('lesson', 'success'), material('test', 'locked')]],
  // A course has no page: its first open material has.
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
])('a stage goes on with %s', (next, materials) => {
  expect(proceedOfStage(stageOf(...materials))?.next?.type).toBe(next)
})

test('materials lead from one to the next: through courses, and to the place of an event', () => {
  const slot = { ...material('event', 'none'), id: 31, data: { text: 'Выберите тренинг' } }
  const course = material('course', 'none', '', [
    material('lesson', 'none'),
    material('test', 'none'),
  ])
  expect(stageSteps(stageOf(material('task', 'success'), course, slot))).toMatchObject([
    { type: 'task', id: 'task', questId: '7', stageId: 5, hash: '#elementtask-place' },
    { type: 'lesson', id: 'lesson' },
    { type: 'test', id: 'test' },
    { type: 'event-quest', title: 'Выберите тренинг', hash: '#element31' },
  ])
  expect(studentStages.get(5)?.childrens).toHaveLength(3)
})

test('a stage asks for its review until the last question is answered', () => {
  const stage = { ...stageOf(), withSurvey: true, isQuizAvailable: true }
  const scored = { quizProgress: { materialReviewProgress: { score: 5 } }, questionsTotal: 2 }
  const quizzes = [
    null,
    {},
    { questionsTotal: 2, questionsCompleted: 2, quizProgress: {} },
    { ...scored, questionsCompleted: 1 },
    { ...scored, questionsCompleted: 2 },
  ]
  expect(quizzes.map((quiz) => isStageToRate({ ...stage, quiz }))).toEqual([
    false,
    true,
    true,
    true,
    false,
  ])
})

test('an event stands under the day on which it starts where it takes place', () => {
  const lateInMoscow = { id: 1, title: '', startDate: String(dayjs.utc('2026-05-10 20:30').unix()) }
  expect(startOf(lateInMoscow, 'Asia/Bishkek')).toEqual({
    day: '2026-05-11',
    title: '11 мая · Понедельник',
    time: '02:30',
  })
  expect(startOf({ ...lateInMoscow, serverTimezone: 'Europe/Moscow' }, '').time).toBe('23:30')
})
