import { toArray } from '@/core/portal/answer'
import { entityTable, type Id } from '@/core/store/entities'
import type { Dayjs } from '@/core/texts/dayjs'
import type { PlanNavigationItem } from '@/patterns/materials/QvArticlePlanNavigation.vue'
import type { MaterialLink } from '@/patterns/materials/QvLinks.vue'
import { datesAhead, type MaterialStatus } from '@/patterns/materials/step'
import type { Rewards } from './rewards/rewards'

export interface StudyPlanMaterial {
  id: Id
  /** "lesson", "test", "course" or another kind. Courses contain lessons and tests. */
  type: string
  title: string
  preview_image?: string
  /** Added after the plan was completed. */
  new?: boolean
  status: MaterialStatus
  childrens?: StudyPlanMaterial[]
  links?: MaterialLink[]
  /** The test waits for its review. */
  review?: boolean
}

/** The next material of the plan. */
interface NextStep {
  /** The next material is locked. */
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
  /** Loaded with its materials, which the list lacks. */
  isFullRecord: boolean
}

export const studyPlans = entityTable<StudyPlan>('study-plans', () => ({
  title: '',
  containsNewMaterial: false,
  status: {},
  nextStep: null,
  materials: [],
  isFullRecord: false,
}))

/** Fills in missing fields: the portal may leave out the status of unopened materials. */
export const readMaterials = (materials: readonly StudyPlanMaterial[]): StudyPlanMaterial[] =>
  toArray(materials, { status: {}, new: false }).map((material) => ({
    ...material,
    childrens: material.childrens && readMaterials(material.childrens),
  }))

/** The group of text keys that explain a locked material. */
export const lockText = 'plan.components.qv-plan-full-materials-list'

/** Other kinds aren't shown in a plan, but belong to its order of study. */
export const isLessonOrTest = ({ type }: StudyPlanMaterial) => type === 'lesson' || type === 'test'

/** The plan's materials in the order of study, with courses replaced by their materials. */
export function planSteps({ id: planId, materials }: StudyPlan): PlanNavigationItem[] {
  return materials
    .flatMap((material) => (material.type === 'course' ? (material.childrens ?? []) : [material]))
    .map(({ id, type, status, title }) => ({ id, planId, type, status, title }))
}

/** The button to start or continue a plan; undefined when nothing is left to do. */
export function proceedButton({ status, nextStep, containsNewMaterial }: StudyPlan) {
  const hasMore = Boolean(nextStep?.hasIncompleteMaterial)
  const isNew = status.status === 'none'
  const hasWork = containsNewMaterial || (hasMore && status.status !== 'success')
  if (!hasWork || !(isNew || hasMore)) return undefined
  return { text: isNew ? 'plan_start' : 'plan_continue', disabled: Boolean(nextStep?.disabled) }
}

/** Future dates, such as "From 3 March to 12 March". */
export const availability = (status: MaterialStatus, now?: Dayjs) =>
  datesAhead(status, 'plan.components.qv-plan-availability-date.plan_deadline', now)
