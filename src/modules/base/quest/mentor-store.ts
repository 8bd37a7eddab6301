import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { assertRecord, toArray, withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import { emptyFeed } from '@/patterns/feed/feed'
import { emptyList, hasMoreAfter, type Pagination } from '@/patterns/lists/paged'
import { messagesIn } from '@/patterns/tasks/task'
import {
  isFailedTest,
  mentorQuests,
  mentorStudents,
  putStudent,
  studentKey,
  type MentorQuest,
  type StudentAddress,
  type StudentAnswer,
} from './mentor'
import { useQuestStore } from './store'
import {
  studentTasks,
  taskKey,
  type StudentTask,
  type TaskAddress,
  type TaskRating,
} from './task-review'

export const sorts = [
  { value: 'progress', title: 'quests.store.items_sort_progress' },
  { value: 'deadline', title: 'quests.store.items_sort_deadline' },
]
export const filters = [
  { value: '1', title: 'quests.store.items_sort_all' },
  { value: 'checking', title: 'quests.store.items_filter_checking' },
  { value: 'redo', title: 'quests.store.items_filter_redo' },
  { value: 'completed', title: 'quests.store.items_filter_completed' },
  { value: 'failed', title: 'quests.store.items_filter_failed' },
]

/** A mentor's quests. */
export const useQuestMentorStore = defineStore('quest-mentor', {
  state: () => ({
    /** The open quest. */
    questId: '' as Id,
    /** The `studentKey`s of its students. */
    students: emptyList<string>(),
    /** The order and the filter apply to the students of all quests. */
    activeSortIndex: 0,
    activeFilterIndex: 0,
  }),
  actions: {
    openQuest(id: Id) {
      if (sameId(this.questId, id)) return
      this.questId = id
      this.students = emptyList()
    },

    setOrder(order: { sort?: number; filter?: number }) {
      this.activeSortIndex = order.sort ?? this.activeSortIndex
      this.activeFilterIndex = order.filter ?? this.activeFilterIndex
      this.students = emptyList()
      emptyFeed(useQuestStore().categories)
    },

    async getMentorQuestById({ id, page }: { id: Id; page: number }) {
      const { data } = await portalHttpClient.get<{
        quest: MentorQuest & { students: StudentAnswer[]; pagination: Pagination }
      }>(portalPath`/api/v1/quest/mentor/${id}`, {
        params: {
          page,
          sorting: sorts[this.activeSortIndex]!.value,
          status: filters[this.activeFilterIndex]!.value,
        },
      })
      const { students, pagination, ...quest } = withId(data.quest, id)
      mentorQuests.put(quest)
      const { id: questId, title } = quest
      // A link may contain another id than the quest's own.
      if (sameId(this.questId, id)) this.questId = questId
      const items = (students ?? []).map((student) =>
        putStudent({ ...student, quest: { title } }, questId),
      )
      return { questId, items, hasMore: hasMoreAfter(pagination) }
    },

    async getMentorQuestStudentById({ questId, studentId }: StudentAddress) {
      const { data } = await portalHttpClient.get<{ student: StudentAnswer }>(
        portalPath`/api/v1/quest/mentor/${questId}/student/${studentId}`,
      )
      const student = assertRecord(data.student)
      putStudent({ ...student, id: studentId, isFullRecord: true }, questId)
    },

    async getMentorQuestStudentTaskById(task: TaskAddress) {
      const { data } = await portalHttpClient.get<{ task: StudentTask }>(taskPath(task))
      const { messages, ...record } = assertRecord(data.task)
      studentTasks.put({
        ...record,
        messages: toArray(messages, { author: {} }),
        id: taskKey(task),
      })
    },

    async sendTaskRate({ rate, message, ...task }: TaskRating) {
      const form = new FormData()
      form.append('status', rate)
      if (message?.text) form.append('text', message.text)
      for (const { id } of message?.files ?? []) form.append('files[]', String(id))
      const { data } = await portalHttpClient.post<object>(taskPath(task), form, {
        ifUnanswered: checkSaved(async () => {
          await this.getMentorQuestStudentTaskById(task)
          return studentTasks.get(taskKey(task))?.status.status === 'checking' ? undefined : {}
        }),
      })
      // Here and not on the page, as the rating may have waited for the network.
      void this.getMentorQuestStudentById(task).catch(() => {})
      // After a restart the task isn't loaded: there is nothing to update.
      const cached = studentTasks.get(taskKey(task))
      if (!cached) return
      const sentMessages = messagesIn(data)
      studentTasks.put({
        id: cached.id,
        status: { ...cached.status, status: rate },
        messages: [...sentMessages, ...cached.messages],
      })
      if (message && sentMessages.length === 0)
        await this.getMentorQuestStudentTaskById(task).catch(() => {})
    },

    async sendMentorQuestStudentDropTest({
      questId,
      studentId,
      testId,
    }: StudentAddress & { testId: Id }) {
      const student = { questId, studentId }
      const find = async () => {
        await this.getMentorQuestStudentById(student)
        const stages = mentorStudents.get(studentKey(student))?.childrens ?? []
        const materials = stages.flatMap(({ childrens }) => childrens ?? [])
        const test = materials.find(
          (material) => isFailedTest(material) && sameId(material.id, testId),
        )
        return test ? undefined : {}
      }
      await portalHttpClient.post<object>(
        portalPath`/api/v1/quest/mentor/${questId}/student/${studentId}/dropTest/${testId}`,
        undefined,
        { ifUnanswered: checkSaved(find) },
      )
      // Here and not on the page, as the request may have waited for the network.
      void this.getMentorQuestStudentById({ questId, studentId }).catch(() => {})
    },
  },
})

const taskPath = ({ questId, studentId, taskId }: TaskAddress) =>
  portalPath`/api/v1/quest/mentor/${questId}/student/${studentId}/task/${taskId}`
