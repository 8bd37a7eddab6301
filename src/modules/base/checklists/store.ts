import { defineStore } from 'pinia'
import { draftNow, keepDraft } from '@/core/drafts/drafts'
import { finishDraft, sendDraft } from '@/core/drafts/send-draft'
import { endsOf, checkSavedInList } from '@/core/offline/check-saved-in-list'
import { checkSaved } from '@/core/offline/if-unanswered'
import { hasSameWords } from '@/core/offline/same-words'
import { restartSnapshot } from '@/core/offline/restart-snapshot'
import { toArray, recordIn, withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { uploadForm, type UploadOptions } from '@/core/portal/upload'
import { useAuthStore } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import { emptyList, hasMoreAfter, rowsOfPeople, type Paged } from '@/patterns/lists/paged'
import type {
  ChecklistAnswerEntry,
  ChecklistAnswers,
  ChecklistEmployee,
  ChecklistExam,
  ChecklistExamItem,
  ChecklistPage,
  ChecklistQuestion,
  ChecklistSummary,
  ChecklistTab,
  ChecklistTeamItem,
} from './checklist'
import { lastOpened } from './last-opened'
import { tabNames } from './routes'

/** A row of an employee list, with the employee's id. */
export type EmployeeRow = ChecklistTeamItem & { id: Id }

/** An employee with their checklists and those that can be begun. */
export interface UserPage {
  user: ChecklistEmployee | null
  data: Paged<ChecklistExamItem>
  available: ChecklistSummary[]
}

interface ListQuery {
  page: number
  /** The search text. */
  term?: string
}

export interface ExamAddress {
  userId: Id
  examId: Id
}

/** By question id. */
export type Answers = Record<string, ChecklistAnswerEntry>

/** The name of the draft with the unsent answers. */
export const answersDraft = ({ userId, examId }: ExamAddress) => `checklist/${userId}/${examId}`
const unsentAnswers = (exam: ExamAddress) => draftNow(answersDraft(exam)) as Answers | undefined

const examsOf = (page: ChecklistPage<ChecklistExamItem> | null) => ({
  items: toArray(page?.items, { checklist: {}, author: {}, points: 0, maxPoints: 0 }),
  hasMore: hasMoreAfter(page?.pagination),
  pagination: page?.pagination,
})

/** Fills in missing points and texts, and turns numeric answers into texts. */
function readExam(answer: ChecklistExam, id: Id): ChecklistExam {
  const exam = withId(answer, id)
  const blocks = toArray(exam.blocks, { points: 0, maxPoints: 0 }).map((block) => ({
    ...block,
    questions: toArray(block.questions, { points: 0, maxPoint: 0, value: '', comment: '' }),
  }))
  return { ...exam, blocks }
}

async function fetchEmployees(list: 'team' | 'assigned', { page, term }: ListQuery) {
  const { data } = await portalHttpClient.get<{ data: ChecklistPage<ChecklistTeamItem> | null }>(
    `/api/v1/checklist/${list}`,
    { params: { page, name: term } },
  )
  const { items, pagination } = data.data ?? {}
  return {
    items: rowsOfPeople(toArray(items, { countExam: 0 })),
    hasMore: hasMoreAfter(pagination),
  }
}

const snapshot: () => object = restartSnapshot('checklists', () => lastOpened(useChecklistsStore()))

export const useChecklistsStore = defineStore('checklists', {
  state: () => ({
    /** Null until loaded. */
    sections: null as ChecklistTab[] | null,
    team: emptyList<EmployeeRow>(),
    assigned: emptyList<EmployeeRow>(),
    /** Checklists about the user. */
    checklists: emptyList<ChecklistExamItem>(),
    /** By the employee's id. */
    users: {} as Record<string, UserPage>,
    /** Opened checklists by id. */
    exams: {} as Record<string, ChecklistExam>,
    /** The ids of opened checklists, last one first. */
    opened: [] as string[],
    /** The ids of checklists that were published since the start. */
    published: [] as Id[],
    /** What was answered since a form was opened, by the id of its checklist. */
    answers: {} as Record<string, Answers>,
    ...snapshot(),
  }),
  getters: {
    questionOf:
      ({ exams }) =>
      ({ examId }: ExamAddress, questionId: Id): ChecklistQuestion | undefined =>
        exams[examId]?.blocks
          .flatMap(({ questions }) => questions)
          .find(({ id }) => sameId(id, questionId)),
    /** Answers that the portal's record may not have yet. */
    answersOf:
      ({ answers }) =>
      (exam: ExamAddress): Answers =>
        answers[exam.examId] ?? unsentAnswers(exam) ?? {},
  },
  actions: {
    async getTabs() {
      const { data } = await portalHttpClient.get<{ data: ChecklistTab[] }>(
        '/api/v1/checklist/tabs',
      )
      this.sections = toArray(data.data).filter(({ id }) => tabNames.includes(id))
    },
    getTeam: (query: ListQuery) => fetchEmployees('team', query),
    getAssigned: (query: ListQuery) => fetchEmployees('assigned', query),
    async getChecklistTab({ userId, page, term }: ListQuery & { userId: Id }) {
      const { data } = await portalHttpClient.get<{ data: ChecklistPage<ChecklistExamItem> }>(
        '/api/v1/checklist',
        { params: { page, userId, title: term } },
      )
      return examsOf(data.data)
    },

    openUser(userId: string): UserPage {
      this.users[userId] ??= { user: null, available: [], data: emptyList() }
      return this.users[userId]
    },
    async getUser({ userId, page, term }: ListQuery & { userId: string }) {
      const { data } = await portalHttpClient.get<{
        user: ChecklistEmployee
        checklists?: ChecklistSummary[] | null
        data: ChecklistPage<ChecklistExamItem>
      }>(portalPath`/api/v1/checklist/user/${userId}`, { params: { page, title: term } })
      const employee = this.openUser(userId)
      employee.user = data.user
      employee.available = toArray(data.checklists)
      return examsOf(data.data)
    },

    /** Begins a checklist about an employee; resolves to its id. */
    async createChecklistExam({ userId, checklistId }: { userId: Id; checklistId: Id }) {
      const { available } = this.openUser(String(userId))
      const { title } = available.find(({ id }) => sameId(id, checklistId)) ?? {}
      const search = { userId: String(userId), page: 1, term: title }
      const { data } = await portalHttpClient.post<{ data: { id: Id } }>(
        portalPath`/api/v1/checklist/user/${userId}/create/${checklistId}`,
        undefined,
        {
          ifUnanswered: checkSavedInList({
            list: (page) => this.getUser({ ...search, page }),
            // Another evaluator may have begun the same one.
            isSame: ({ checklist, author, status }) =>
              hasSameWords(checklist.title, title) &&
              sameId(author.id, useAuthStore().userId) &&
              status === 'in_progress',
            answer: ({ id }) => ({ data: { id } }),
            record: 'data',
            name: `checklist/of/${userId}`,
          }),
        },
      )
      const { id } = data.data
      void this.listBegun(search, id).catch(() => {})
      return id
    },
    /** Adds a new checklist to the employee's list, for a return offline. */
    async listBegun(search: ListQuery & { userId: string }, examId: Id) {
      const ends = await endsOf((page) => this.getUser({ ...search, page }))
      const begun = ends.flat().find(({ id }) => sameId(id, examId))
      const { data: list } = this.openUser(search.userId)
      if (begun && !list.items.some(({ id }) => sameId(id, examId))) list.items.unshift(begun)
    },
    async getChecklistView({ userId, examId }: ExamAddress) {
      const { data } = await portalHttpClient.get<{ data: ChecklistExam }>(
        portalPath`/api/v1/checklist/user/${userId}/exam/${examId}`,
      )
      this.exams[examId] = readExam(data.data, examId)
      this.opened = [...new Set([String(examId), ...this.opened])]
    },
    async submitChecklistExam({ userId, examId, data }: ExamAddress & { data: ChecklistAnswers }) {
      // Only the employee's list tells whether it is published.
      const findPublished = async () => {
        for (let page = 1; ; page += 1) {
          const { items, hasMore } = await this.getUser({ userId: String(userId), page })
          const found = items.find(({ id }) => sameId(id, examId))
          if (found || !hasMore) return found?.status === 'complete' ? {} : undefined
        }
      }
      const isPublication = data.submitType === 'complete'
      const { data: answer } = await portalHttpClient.post<{ data?: ChecklistExam }>(
        portalPath`/api/v1/checklist/user/${userId}/exam/${examId}/submit`,
        data,
        { ifUnanswered: isPublication ? checkSaved(findPublished, { isStep: true }) : undefined },
      )
      const exam = recordIn(answer.data)
      if (exam) this.exams[examId] = readExam(exam, examId)
      else await this.getChecklistView({ userId, examId }).catch(() => {})
    },
    /** Begins with what isn't sent yet. */
    openForm(exam: ExamAddress): Answers {
      this.answers[exam.examId] = { ...unsentAnswers(exam) }
      return this.answers[exam.examId]!
    },
    /** It may have been opened again meanwhile. */
    closeForm({ examId }: ExamAddress, answers: Answers) {
      if (this.answers[examId] === answers) delete this.answers[examId]
    },
    /** Keeps an answer until `submitKeptAnswers` has sent it, whether its form is open or not. */
    keepAnswer(exam: ExamAddress, questionId: Id, entry: ChecklistAnswerEntry) {
      const { [exam.examId]: shown } = this.answers
      if (shown) shown[questionId] = entry
      // Another window may have kept others.
      keepDraft(answersDraft(exam), { ...unsentAnswers(exam), [questionId]: entry })
    },
    /**
     * Called by the offline queue until the portal has answered. An open form sends all its answers: the draft has
     * only the unsent ones, as it is stored at each letter.
     */
    submitKeptAnswers(exam: ExamAddress) {
      return sendDraft(answersDraft(exam), (unsent: Answers) => {
        const data = { ...this.answers[exam.examId], ...unsent }
        return this.submitChecklistExam({ ...exam, data: { submitType: 'draft', data } })
      })
    },
    /** Publishes or clears a checklist. */
    async finishExam({ submitType, ...exam }: ExamAddress & Pick<ChecklistAnswers, 'submitType'>) {
      await finishDraft(answersDraft(exam), () =>
        this.submitChecklistExam({ ...exam, data: { submitType } }),
      )
      if (submitType === 'complete') this.published.push(exam.examId)
    },
    async uploadChecklistFile({ file, ...options }: UploadOptions & { file: File }) {
      const answer = await uploadForm<{ file: { id: Id } }>(
        '/api/v1/checklist/file/upload',
        { file },
        options,
      )
      return answer.file.id
    },
  },
})
