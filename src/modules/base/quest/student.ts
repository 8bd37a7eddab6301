import { entityTable, type Id } from '@/core/store/entities'
import { ordinal, t } from '@/core/texts'
import type { PlanNavigationItem } from '@/patterns/materials/QvArticlePlanNavigation.vue'
import { unreviewed, type Reviewed } from '@/patterns/materials/reviewed'
import type { MaterialStatus } from '@/patterns/materials/step'
import { anchorOf, ownStatus, readMaterial, type StageMaterial } from './material'

interface WithReview extends Reviewed {
  /** The review has questions besides the score. Only then a button leads to it. */
  withSurvey: boolean
}

/** A stage in the answer of its quest. */
export interface StageSummary {
  id: Id
  stageNumber: number
  title: string
  preview_image?: string
  containsNewMaterial?: boolean
  status: MaterialStatus
}

/** The next material of a quest. */
interface NextStep {
  /** It can't be opened yet. */
  disabled?: boolean
  hasIncompleteMaterial?: boolean
  buttonStatus?: string
  materialType?: string
  materialEntityId?: Id
  /** The id of the `StageMaterial`. */
  materialId?: Id
}

/** A quest in the student's view. The answer's further fields are for the window of rewards. */
export interface StudentQuest extends WithReview {
  id: Id
  title: string
  preview_image?: string
  containsNewMaterial: boolean
  stagesCount: number
  materialsCount: number
  status: MaterialStatus
  childrens: StageSummary[]
  nextStep: NextStep
  /** Loaded by its own request: the list's answer contains no stages. */
  isFullRecord: boolean
}

export interface StudentStage extends WithReview {
  id: Id
  questId: Id
  stageNumber: number
  title: string
  status: MaterialStatus
  childrens: StageMaterial[]
}

export const studentQuests = entityTable<StudentQuest>('quests-student', () => ({
  ...unreviewed(),
  withSurvey: false,
  title: '',
  containsNewMaterial: false,
  stagesCount: 0,
  materialsCount: 0,
  status: {},
  childrens: [],
  nextStep: {},
  isFullRecord: false,
}))

export const studentStages = entityTable<StudentStage>('quests-student-stage', () => ({
  ...unreviewed(),
  withSurvey: false,
  questId: '',
  stageNumber: 1,
  title: '',
  status: {},
  childrens: [],
}))

export function putStage(stage: StudentStage, questId: Id): StudentStage {
  studentStages.put({ ...stage, questId, childrens: (stage.childrens || []).map(readMaterial) })
  return studentStages.get(stage.id)!
}

/** "2 этап", "Stage 2". */
export function stageTitle({ stageNumber }: Pick<StageSummary, 'stageNumber'>): string {
  return ordinal(stageNumber, t('quests.views.QuestStudentStage.stage_postfix'))
}

/** The button below a quest; undefined when nothing is left to study. */
export function proceedOfQuest({ status, nextStep }: StudentQuest) {
  if (status.status === 'success' || !nextStep.hasIncompleteMaterial) return undefined
  const isStart = nextStep.buttonStatus === 'start'
  return {
    text: isStart ? 'quest_start' : 'quest_continue',
    disabled: Boolean(nextStep.disabled),
    type: nextStep.materialType,
  }
}

const isOpen = ({ status }: StageMaterial) =>
  status.status === 'none' || status.status === 'in_progress'

/** The button below a stage, with the material that it opens. */
export function proceedOfStage({ status, childrens }: StudentStage) {
  if (status.status === 'success') return undefined
  // Skip courses in which no material can be opened.
  const child = childrens.find((material) =>
    material.type === 'course'
      ? isOpen(material) && material.childrens?.some(isOpen)
      : material.status.status === 'none',
  )
  const next = child?.type === 'course' ? child.childrens?.find(isOpen) : child
  const workStatus = next && ownStatus(next)
  const isChecked = workStatus === 'checking' || workStatus === 'redo'
  const isSignedUp = next?.type === 'event' && Boolean(workStatus?.includes('registration'))
  const isStarted = status.status !== 'none' || isChecked || isSignedUp
  return {
    text: isStarted ? 'quest_continue' : 'quest_start',
    next: isSignedUp || (isChecked && next?.type === 'task') ? undefined : next,
  }
}

/** The review is open and not completed. */
export function canRateQuest({ quiz, withSurvey, isQuizAvailable }: WithReview): boolean {
  return Boolean(quiz && !quiz.isCompleted && withSurvey && isQuizAvailable)
}

export function canRateStage({ quiz, withSurvey, isQuizAvailable }: WithReview): boolean {
  if (!quiz || !withSurvey || !isQuizAvailable) return false
  const isScored = Boolean(quiz.quizProgress?.materialReviewProgress)
  return !isScored || quiz.questionsCompleted !== quiz.questionsTotal
}

/**
 * The stage's materials in the order of study. A course is replaced by its materials. An event leads to
 * the stage's page, where it is chosen.
 */
export function stageSteps(stage: StudentStage): PlanNavigationItem[] {
  const step = ({ type, status, data }: StageMaterial): PlanNavigationItem => ({
    id: data.id ?? '',
    questId: stage.questId,
    stageId: stage.id,
    type,
    status,
    title: data.title ?? '',
  })
  return stage.childrens.flatMap((material) => {
    if (material.type === 'course') return (material.childrens ?? []).map(step)
    const ownStep = { ...step(material), hash: `#${anchorOf(material.id)}` }
    if (material.type !== 'event') return ownStep
    return { ...ownStep, type: 'event-quest', title: eventTitle(material.data) }
  })
}

/** Before an event is chosen `text` is a hint, afterwards it is the event's article. */
function eventTitle({ id, title, text }: StageMaterial['data']): PlanNavigationItem['title'] {
  if (Array.isArray(text)) return text
  return (
    (id === undefined ? text : title) || [
      'quests.components.qv-quest-student-stage-material-card-event.event_title_postfix',
    ]
  )
}
