import { toArray } from '@/core/portal/answer'
import { entityTable, type Id } from '@/core/store/entities'
import type { Dayjs } from '@/core/texts/dayjs'
import type { PlanNavigationItem } from '@/patterns/materials/QvArticlePlanNavigation.vue'
import type { MaterialLink } from '@/patterns/materials/QvLinks.vue'
import { datesAhead, type MaterialStatus } from '@/patterns/materials/step'
import type { Rewards } from './rewards/rewards'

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
  isFullRecord: boolean
}

/** Every plan that the app has seen. */
export const studyPlans = entityTable<StudyPlan>('study-plans', () => ({
  title: '',
  containsNewMaterial: false,
  status: {},
  nextStep: null,
  materials: [],
  isFullRecord: false,
}))

/** The portal may leave out the status of what nobody has opened. */
export const readMaterials = (sent: readonly StudyPlanMaterial[]): StudyPlanMaterial[] =>
  toArray(sent, { status: {}, new: false }).map((material) => ({
    ...material,
    childrens: material.childrens && readMaterials(material.childrens),
  }))

/** Why a material can't be opened yet. */
export const lockText = 'plan.components.qv-plan-full-materials-list'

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

/** "From 3 March to 12 March": the dates that are still to come. */
export const availability = (status: MaterialStatus, now?: Dayjs) =>
  datesAhead(status, 'plan.components.qv-plan-availability-date.plan_deadline', now)
