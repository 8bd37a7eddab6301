import type { Id } from '@/core/store/entities'
import { readDeadline, writeDeadline } from '../deadline'
import { keyResultsOf, unitId, type Goal } from './goal'
import type { GoalData } from './store'

/** The target value is a whole number, kept as typed. */
export interface TargetForm {
  targetValue: string
  unit: string
}

export interface KeyResultForm extends TargetForm {
  /** The portal's id; new ones get -1, -2 and so on. */
  id: Id
  title: string
}

export interface GoalForm extends TargetForm {
  title: string
  priority: string
  /** As "2027-05-31". */
  deadline: string
  keyResults: KeyResultForm[]
}

const titleAndTarget = (goal: Goal) => ({
  title: goal.title,
  targetValue: String(goal.value || ''),
  unit: unitId(goal),
})

export function formOf(goal?: Goal): GoalForm {
  if (!goal) {
    return { title: '', targetValue: '', unit: '', priority: '', deadline: '', keyResults: [] }
  }
  const keyResults = keyResultsOf(goal).map((result) => ({
    id: result.id,
    ...titleAndTarget(result),
  }))
  return {
    ...titleAndTarget(goal),
    // A goal with key results is measured by them, in per cent.
    ...(keyResults.length > 0 && wholeTarget),
    priority: goal.priority,
    deadline: readDeadline(goal.deadlineAt)?.format('YYYY-MM-DD') ?? '',
    keyResults,
  }
}

const wholeTarget: TargetForm = { targetValue: '100', unit: 'percents' }

export function addKeyResult(form: GoalForm): void {
  if (form.keyResults.length === 0) Object.assign(form, wholeTarget)
  const id = Math.min(0, ...form.keyResults.map((result) => Number(result.id))) - 1
  form.keyResults.push({ id, title: '', targetValue: '', unit: '' })
}

export function isComplete(form: GoalForm, { needsDeadline = true } = {}): boolean {
  const isMeasured = ({ targetValue, unit }: TargetForm) => targetValue !== '' && unit !== ''
  const measured = form.keyResults.length > 0 ? form.keyResults : [form]
  return (
    [form, ...form.keyResults].every(({ title }) => title.trim() !== '') &&
    measured.every(isMeasured) &&
    form.priority !== '' &&
    (form.deadline !== '' || !needsDeadline)
  )
}

export function goalData(form: GoalForm): GoalData {
  return {
    title: form.title,
    value: form.targetValue,
    valueUnit: form.unit,
    priority: form.priority,
    deadlineAt: form.deadline && writeDeadline(form.deadline),
    keyResults: form.keyResults.map(({ title, targetValue, unit }) => ({
      title,
      value: targetValue,
      valueUnit: unit,
    })),
  }
}
