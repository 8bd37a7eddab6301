import { toArray } from '@/core/portal/answer'
import type { UserAvatar } from '@/core/session/user-record'
import { entityTable, type Id } from '@/core/store/entities'
import type { MaterialStatus } from '@/patterns/materials/step'
import { ownStatus, readMaterial, type StageMaterial } from './material'
import type { StageSummary } from './student'

/** A quest in the mentor's view. */
export interface MentorQuest {
  id: Id
  title: string
  preview_image?: string
  containsNewMaterial: boolean
  stagesCount: number
  materialsCount: number
  studentsCount: number
}

/** A stage with a student's progress. */
export interface StudentsStage extends StageSummary {
  childrens?: StageMaterial[]
}

export interface MentorStudent {
  /** The `studentKey`: a student may have several quests. */
  id: string
  questId: Id
  studentId: Id
  /** The mentor has to check a task or reassign a test. */
  attention: boolean
  containsNewMaterial: boolean
  lastStudiedMaterial: { stageId?: Id; materialId?: Id; text?: string; title?: string }
  user: { id?: Id; name?: string; post?: string; avatar?: UserAvatar; messenger?: boolean }
  quest: { title?: string }
  status: MaterialStatus
  childrens: StudentsStage[]
  /** Loaded by its own request: the quest's answer contains no stages. */
  isFullRecord: boolean
}

export const mentorQuests = entityTable<MentorQuest>('quests-mentor', () => ({
  title: '',
  containsNewMaterial: false,
  stagesCount: 0,
  materialsCount: 0,
  studentsCount: 0,
}))

export const mentorStudents = entityTable<MentorStudent>('quests-mentor-student', () => ({
  questId: '',
  studentId: '',
  attention: false,
  containsNewMaterial: false,
  lastStudiedMaterial: {},
  user: {},
  quest: {},
  status: {},
  childrens: [],
  isFullRecord: false,
}))

export interface StudentAddress {
  questId: Id
  studentId: Id
}
export const studentKey = ({ questId, studentId }: StudentAddress) => `${questId}/${studentId}`

export type StudentAnswer = Omit<Partial<MentorStudent>, 'id'> & { id: Id }

/** Stores a student of the quest and returns the `studentKey`. */
export function putStudent({ id: studentId, childrens, ...answer }: StudentAnswer, questId: Id) {
  const id = studentKey({ questId, studentId })
  const stages =
    childrens &&
    toArray(childrens, { status: {} }).map((stage) => ({
      ...stage,
      childrens: stage.childrens?.map(readMaterial),
    }))
  mentorStudents.put({ ...answer, childrens: stages, id, questId, studentId })
  return id
}

export const isFailedTest = (material: StageMaterial) =>
  material.type === 'test' && ownStatus(material) === 'fail'
const isUncheckedTask = (material: StageMaterial) =>
  material.type === 'task' && ownStatus(material) === 'checking'

export const needsMentor = (material: StageMaterial) =>
  isFailedTest(material) || isUncheckedTask(material)
