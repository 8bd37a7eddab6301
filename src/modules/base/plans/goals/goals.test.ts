import { expect, test } from 'vitest'
import { dayjs } from '@/core/texts/dayjs'
import { addKeyResult, formOf, goalData, isComplete } from './form'
import { deadlineOf, goals, keyResultsOf, putGoals, type Goal, type GoalAnswer } from './goal'
import { goalRights, keyResultRights } from './rights'

const inDays = (days: number) => dayjs().add(days, 'day').unix()

function goal(fields: Partial<GoalAnswer> = {}): Goal {
  putGoals([{ id: 5, title: 'Цель', value: 100, progress: 40, priority: 'low', ...fields }])
  return goals.get(5)!
}

test.each([
  ['active', 'own', false, 'edit complete delete progress'],
  ['active', 'own', true, 'progress'],
  ['active', 'manager', false, 'approve edit complete delete progress'],
  ['active', 'manager', true, 'edit complete delete progress'],
  ['completed', 'own', false, 'delete'],
  ['completed', 'own', true, ''],
  ['completed', 'manager', false, 'delete'],
  ['completed', 'manager', true, 'delete'],
] as const)('%s goals, %s page, approved: %s → %s', (listType, viewer, isApproved, wanted) => {
  const isManager = viewer === 'manager'
  const current = { ...goal(), approvedById: isApproved ? 7 : null }
  const rights = goalRights(current, { listType, isManager })
  expect(rights.join(' ')).toBe(wanted)

  const isBlockedByApprove = true
  const onlyProgress = listType === 'active' ? ['progress'] : []
  expect(goalRights({ ...current, isBlockedByApprove }, { listType, isManager })).toEqual(
    onlyProgress,
  )
  const ofResult = listType === 'active' ? rights.filter((right) => !/appr|comp/.test(right)) : []
  expect(keyResultRights(current, rights, { listType })).toEqual(ofResult)
  expect(keyResultRights({ ...current, isBlockedByApprove }, rights, { listType })).toEqual(
    onlyProgress,
  )
})

test.each([
  ['today is in time', { deadlineAt: inDays(0) }, undefined],
  [
    'yesterday is overdue, and no longer at risk',
    { deadlineAt: inDays(-1), inRisk: true },
    'overdue',
  ],
  ['at risk', { deadlineAt: String(inDays(9)), inRisk: true }, 'in_risk_zone'],
  ['reached', { deadlineAt: inDays(-1), inRisk: true, progress: 100 }, undefined],
  [
    'the date of the first key result',
    { deadlineAt: null, keyResults: [{ id: 6, deadlineAt: inDays(-2) }] },
    'overdue',
  ],
] as const)('deadline: %s', (_case, fields, state) => {
  const current = goal(fields as Partial<GoalAnswer>)
  const deadline = deadlineOf(current, 'active')
  expect([deadline !== undefined, deadline?.state]).toEqual([true, state])
  expect(deadlineOf(current, 'completed')?.state).toBeUndefined()
})

test('a goal with key results is measured by them, and they are sent with it', () => {
  const unit = { id: 'pieces', text: 'Штуки' }
  const current = goal({
    value: 12,
    valueUnit: 'hours',
    deadlineAt: dayjs('2027-05-31').unix(),
    keyResults: [{ id: 6, title: 'Первый', value: 4, valueUnit: unit }],
  })
  expect(keyResultsOf(current)).toHaveLength(1)
  const form = formOf(current)
  expect(isComplete(form)).toBe(true)
  addKeyResult(form)
  expect(isComplete(form)).toBe(false)
  Object.assign(form.keyResults[1]!, { title: 'Второй', targetValue: '2', unit: 'hours' })
  expect(isComplete(form)).toBe(true)
  expect(goalData(form)).toEqual({
    title: 'Цель',
    value: '100',
    valueUnit: 'percents',
    priority: 'low',
    deadlineAt: '31.05.2027',
    keyResults: [
      { title: 'Первый', value: '4', valueUnit: 'pieces' },
      { title: 'Второй', value: '2', valueUnit: 'hours' },
    ],
  })

  form.deadline = ''
  expect(isComplete(form)).toBe(false)
  expect(isComplete(form, { needsDeadline: false })).toBe(true)
})
