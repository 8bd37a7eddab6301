import { expect, test } from 'vitest'
import { dayjs } from '@/core/texts/dayjs'
import { setTexts } from '@/core/texts/texts'
import type { MaterialStatus } from '@/patterns/materials/step'
import { availability, planSteps, proceedButton, type StudyPlan } from './plan'
import texts from './texts/ru.json'

setTexts('ru', 'modules', texts)

const plan = (fields: Partial<StudyPlan>): StudyPlan => ({
  id: 31,
  title: '',
  containsNewMaterial: false,
  status: {},
  nextStep: null,
  materials: [],
  isFullRecord: true,
  ...fields,
})

test('the button to continue is shown while there is something to learn', () => {
  const cases: [MaterialStatus['status'], hasMore: boolean, hasNew: boolean, text?: string][] = [
    ['none', true, false, 'plan_start'],
    ['none', false, true, 'plan_start'],
    ['none', false, false],
    ['in_progress', true, false, 'plan_continue'],
    ['fail', true, false, 'plan_continue'],
    ['in_progress', false, true],
    ['success', true, true, 'plan_continue'],
    ['success', true, false],
    ['success', false, true],
  ]
  expect(
    cases.map(
      ([status, hasIncompleteMaterial, containsNewMaterial]) =>
        proceedButton(
          plan({ status: { status }, nextStep: { hasIncompleteMaterial }, containsNewMaterial }),
        )?.text,
    ),
  ).toEqual(cases.map(([, , , text]) => text))
})

test('shows only future dates, read as UTC', () => {
  const now = dayjs.utc('2026-03-05 21:00:00')
  const past = '2026-03-05 20:59:00'
  const soon = '2026-03-05 21:30:00'
  const later = '2026-04-02 00:00:00'
  const cases: [openDate: string, deadlineDate: string, text: string][] = [
    [soon, '', 'С 5 марта'],
    [past, '', ''],
    ['', later, 'До 2 апреля'],
    ['', past, ''],
    [soon, later, 'С 5 марта по 2 апреля'],
    [past, later, ''],
    ['', '', ''],
  ]
  expect(
    cases.map(([openDate, deadlineDate]) => availability({ openDate, deadlineDate }, now)),
  ).toEqual(cases.map(([, , text]) => text))
})

test('the steps of a course replace it in the order of study', () => {
  const step = (type: string, id: number) => ({ id, type, title: '', status: {} })
  const materials = [
    step('lesson', 1),
    step('dialog', 2),
    { ...step('course', 7), childrens: [step('test', 3), step('lesson', 4)] },
    step('course', 8),
  ]
  expect(planSteps(plan({ materials })).map(({ id, planId }) => [id, planId])).toEqual([
    [1, 31],
    [2, 31],
    [3, 31],
    [4, 31],
  ])
})
