import { entityTable, type Id } from '@/core/store/entities'
import { ordinal, t } from '@/core/texts'
import type { PlanNavigationItem } from '@/patterns/materials/QvArticlePlanNavigation.vue'
import { unreviewed, type Reviewed } from '@/patterns/materials/reviewed'
import type { MaterialStatus } from '@/patterns/materials/step'
import { anchorOf, ownStatus, readMaterial, type StageMaterial } from './material'

/** At its end stands a review. */
interface Surveyed extends Reviewed {
  /** Questions follow the score: worth a button at the foot of the page. */
  withSurvey: boolean
}

/** A stage as its quest tells it. */
export interface StageSummary {
  id: Id
  stageNumber: number
  title: string
  preview_image?: string
  containsNewMaterial?: boolean
  status: MaterialStatus
}

/** The material that a quest goes on with. */
interface NextStep {
  /** Nothing can be opened now. */
  disabled?: boolean
  hasIncompleteMaterial?: boolean
  buttonStatus?: string
  materialType?: string
  materialEntityId?: Id
  /** Its place in the stage. */
  materialId?: Id
}

/** A quest as its student sees it; what it promises is read by the window of rewards. */
export interface StudentQuest extends Surveyed {
  id: Id
  title: string
  preview_image?: string
  containsNewMaterial: boolean
  stagesCount: number
  materialsCount: number
  status: MaterialStatus
  childrens: StageSummary[]
  nextStep: NextStep
  /** Read from the quest's own call; the list tells no stages. */
  isFullRecord: boolean
}

export interface StudentStage extends Surveyed {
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

/** The button at the foot of a quest's page; nothing when there is nothing left to study. */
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

/** The button at the foot of a stage's page, with the material that it leads to. */
export function proceedOfStage({ status, childrens }: StudentStage) {
  if (status.status === 'success') return undefined
  // A course with nothing left to open doesn't hold up what follows it.
  const place = childrens.find((one) =>
    one.type === 'course'
      ? isOpen(one) && one.childrens?.some(isOpen)
      : one.status.status === 'none',
  )
  const next = place?.type === 'course' ? place.childrens?.find(isOpen) : place
  const workStatus = next && ownStatus(next)
  const isChecked = workStatus === 'checking' || workStatus === 'redo'
  const isSignedUp = next?.type === 'event' && Boolean(workStatus?.includes('registration'))
  const isStarted = status.status !== 'none' || isChecked || isSignedUp
  return {
    text: isStarted ? 'quest_continue' : 'quest_start',
    next: isSignedUp || (isChecked && next?.type === 'task') ? undefined : next,
  }
}

/** Whether the review is worth a button: it is open, and something of it is still to be answered. */
export function isQuestToRate({ quiz, withSurvey, isQuizAvailable }: Surveyed): boolean {
  return Boolean(quiz && !quiz.isCompleted && withSurvey && isQuizAvailable)
}

export function isStageToRate({ quiz, withSurvey, isQuizAvailable }: Surveyed): boolean {
  if (!quiz || !withSurvey || !isQuizAvailable) return false
  const isScored = Boolean(quiz.quizProgress?.materialReviewProgress)
  return !isScored || quiz.questionsCompleted !== quiz.questionsTotal
}

/**
 * The stage's materials in the order of study; those of a course stand in its place. An event is
 * chosen on the stage's own page, so its step leads to its place there.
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
    const placed = { ...step(material), hash: `#${anchorOf(material.id)}` }
    if (material.type !== 'event') return placed
    return { ...placed, type: 'event-quest', title: eventCaption(material.data) }
  })
}

/** Once an event is chosen, its `text` is the article about it. */
function eventCaption({ id, title, text }: StageMaterial['data']): PlanNavigationItem['title'] {
  if (Array.isArray(text)) return text
  const words = id === undefined ? text : title
  return (
    words || ['quests.components.qv-quest-student-stage-material-card-event.event_title_postfix']
  )
}
