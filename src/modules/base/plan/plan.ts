import { listOf } from '@/core/portal/answer'
import { entityTable, type Id } from '@/core/store/entities'
import { formatDate, parseUtc, t } from '@/core/texts'
import { dayjs, type Dayjs } from '@/core/texts/dayjs'
import type { PlanNavigationItem } from '@/patterns/materials/QvArticlePlanNavigation.vue'
import type { MaterialLink } from '@/patterns/materials/QvLinks.vue'
import type { Rewards } from './rewards/rewards'

/** How far a plan or one of its materials has come; the portal decides all of it. */
export interface MaterialStatus {
  status?: 'none' | 'in_progress' | 'success' | 'fail' | 'expired' | 'locked'
  percent?: number
  /** In UTC, as "2026-03-05 21:30:00"; empty without a date. */
  openDate?: string
  deadlineDate?: string
  completed?: boolean
}

export interface StudyPlanMaterial {
  id: Id
  /** Courses hold lessons and tests. */
  type: string
  title: string
  preview_image?: string
  /** Added after the plan had been completed. */
  new?: boolean
  status: MaterialStatus
  childrens?: StudyPlanMaterial[]
  links?: MaterialLink[]
  /** A test that waits for its reviewer. */
  review?: boolean
}

/** The material that the plan goes on with. */
interface NextStep {
  /** Nothing can be opened now. */
  disabled?: boolean
  hasIncompleteMaterial?: boolean
  materialType?: string
  materialEntityId?: Id
}

export interface StudyPlan extends Rewards {
  id: Id
  title: string
  preview_image?: string
  wallpaper?: string
  containsNewMaterial: boolean
  status: MaterialStatus
  nextStep: NextStep | null
  materials: StudyPlanMaterial[]
  /** Read from the plan's own call; the list tells no materials. */
  isWhole: boolean
}

/** Every plan that the app has seen. */
export const studyPlans = entityTable<StudyPlan>('study-plans', () => ({
  title: '',
  containsNewMaterial: false,
  status: {},
  nextStep: null,
  materials: [],
  isWhole: false,
}))

/** The portal may leave out the status of what nobody has opened. */
export const readMaterials = (sent: readonly StudyPlanMaterial[]): StudyPlanMaterial[] =>
  listOf(sent, { status: {} }).map((material) => ({
    ...material,
    childrens: material.childrens && readMaterials(material.childrens),
  }))

/** The kinds that a plan shows; others only take their place in the order of study. */
export const isLessonOrTest = ({ type }: StudyPlanMaterial) => type === 'lesson' || type === 'test'

/** The plan's materials in the order of study; those of a course stand in its place. */
export function planSteps({ id: planId, materials }: StudyPlan): PlanNavigationItem[] {
  return materials
    .flatMap((material) => (material.type === 'course' ? (material.childrens ?? []) : [material]))
    .map(({ id, type, status, title }) => ({ id, planId, type, status, title }))
}

/** What stands at the foot of a plan's page; nothing when there is nothing left to do. */
export function proceedButton({ status, nextStep, containsNewMaterial }: StudyPlan) {
  const hasMore = Boolean(nextStep?.hasIncompleteMaterial)
  const isNew = status.status === 'none'
  const isWanted = containsNewMaterial || (hasMore && status.status !== 'success')
  if (!isWanted || !(isNew || hasMore)) return undefined
  return { text: isNew ? 'plan_start' : 'plan_continue', disabled: Boolean(nextStep?.disabled) }
}

export function dateOf(moment?: string): Dayjs | undefined {
  return moment ? parseUtc(moment) : undefined
}

const day = (date: Dayjs) => formatDate(date, 'D MMMM')

/** "From 3 March to 12 March": the dates that are still to come. */
export function availability({ openDate, deadlineDate }: MaterialStatus, now = dayjs()): string {
  const [opens, ends] = [dateOf(openDate), dateOf(deadlineDate)]
  if ([opens, ends].some((date) => date && !date.isAfter(now))) return ''
  const text = 'plan.components.qv-plan-availability-date.plan_deadline'
  if (opens && ends) {
    return t(`${text}_start_prefix`) + day(opens) + t(`${text}_date_separator`) + day(ends)
  }
  if (opens) return t(`${text}_start_prefix`) + day(opens)
  return ends ? t(`${text}_end_prefix`) + day(ends) : ''
}
