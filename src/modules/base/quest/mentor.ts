import { toArray } from '@/core/portal/answer'
import type { UserAvatar } from '@/core/session/user-record'
import { entityTable, type Id } from '@/core/store/entities'
import type { MaterialStatus } from '@/patterns/materials/step'
import { ownStatus, readMaterial, type StageMaterial } from './material'
import type { StageSummary } from './student'

/** A quest as its mentor sees it; its students are listed apart. */
export interface MentorQuest {
  id: Id
  title: string
  preview_image?: string
  containsNewMaterial: boolean
  stagesCount: number
  materialsCount: number
  studentsCount: number
}

/** A stage of one student, with what the student did in it. */
export interface StudentsStage extends StageSummary {
  childrens?: StageMaterial[]
}

export interface MentorStudent {
  /** Of the record: the same student may go through several quests. */
  id: string
  questId: Id
  studentId: Id
  /** The student waits for the mentor. */
  attention: boolean
  containsNewMaterial: boolean
  lastStudiedMaterial: { stageId?: Id; materialId?: Id; text?: string; title?: string }
  user: { id?: Id; name?: string; post?: string; avatar?: UserAvatar; messenger?: boolean }
  quest: { title?: string }
  status: MaterialStatus
  childrens: StudentsStage[]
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
}))

export interface StudentAddress {
  questId: Id
  studentId: Id
}
export const studentKey = ({ questId, studentId }: StudentAddress) => `${questId}/${studentId}`

/** A student as the portal sends one. */
export type SentStudent = Omit<Partial<MentorStudent>, 'id'> & { id: Id }

/** Puts a student of this quest and tells the record's id. */
export function putStudent({ id: studentId, childrens, ...sent }: SentStudent, questId: Id) {
  const id = studentKey({ questId, studentId })
  const stages =
    childrens &&
    toArray(childrens, { status: {} }).map((stage) => ({
      ...stage,
      childrens: stage.childrens?.map(readMaterial),
    }))
  mentorStudents.put({ ...sent, childrens: stages, id, questId, studentId })
  return id
}

export const hasFailedTest = (one: StageMaterial) =>
  one.type === 'test' && ownStatus(one) === 'fail'
const isToCheck = (one: StageMaterial) => one.type === 'task' && ownStatus(one) === 'checking'

/** Whether a material waits for the mentor: a failed test to be assigned anew, a task to be checked. */
export const needsMentor = (one: StageMaterial) => hasFailedTest(one) || isToCheck(one)
