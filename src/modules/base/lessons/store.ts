import { defineStore } from 'pinia'
import { Failure } from '@/core/failure'
import { useNetworkStore } from '@/core/offline/network'
import { checkSaved } from '@/core/offline/if-unanswered'
import { hasSameWords } from '@/core/offline/same-words'
import { recordIn, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { Refusal } from '@/core/portal/refusal'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { emptyFeed, newFeed, withCategories } from '@/patterns/feed/feed'
import { voteAt } from '@/patterns/likes/vote-at'
import { putPage, type Page, type SentPage } from '@/patterns/lists/paged'
import { useSavedStore, type SavedRecord } from '@/modules/core/saved/store'
import { lessons, putLessons, type LessonRecord, type VerificationQuestion } from './lesson'

export const sorts = [
  { value: 'date', title: 'lessons.store.items_sort_date' },
  { value: 'popularity', title: 'lessons.store.items_sort_popularity' },
]
export const requireds = [
  { value: '', title: 'lessons.store.items_requireds_all' },
  { value: '1', title: 'lessons.store.items_requireds_required' },
  { value: '0', title: 'lessons.store.items_requireds_optional' },
]

interface VerificationAnswer {
  lessonId: Id
  /** The question's text. */
  text?: string
  answers: Id[]
}

export const useLessonsStore = defineStore('lessons', {
  state: () => ({
    /** The lists contain ids; the lessons are in the table `lessons`. */
    categories: newFeed<Id>(),
    activeSortIndex: 0,
    activeRequiredIndex: 0,
  }),
  actions: {
    async getLessons({ category, page }: { category: Id; page: number }): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<SentPage<LessonRecord>>('/api/v1/lesson', {
        params: {
          page,
          category,
          sort: sorts[this.activeSortIndex]!.value,
          direction: 'DESC',
          required: requireds[this.activeRequiredIndex]!.value,
        },
      })
      this.categories = withCategories(this.categories, data.categories)
      return putPage(putLessons, data)
    },

    setOrder(order: { sort?: number; required?: number }) {
      this.activeSortIndex = order.sort ?? this.activeSortIndex
      this.activeRequiredIndex = order.required ?? this.activeRequiredIndex
      emptyFeed(this.categories)
    },

    /** Shows the lesson saved on the phone, then loads it from the portal. */
    async getLessonById(id: Id): Promise<LessonRecord> {
      const saved = await useSavedStore().getSavedItemById(id)
      // A lesson loaded since the start is newer and contains likes that wait for the network.
      if (saved && !lessons.get(id)?.isFullRecord) {
        putLessons([{ ...(saved.entity as Partial<LessonRecord>), isFullRecord: true }])
      }
      if (useNetworkStore().isOffline) {
        const cached = lessons.get(id)
        if (cached?.isFullRecord) return cached
        throw new Failure('The lesson is not kept on this phone')
      }
      const { data } = await portalHttpClient.get<{ data: LessonRecord }>(
        portalPath`/api/v1/lesson/${id}`,
      )
      const lesson = withId(data.data, id)
      putLessons([{ ...lesson, isFullRecord: true }])
      void useSavedStore().update(lesson)
      return lesson
    },

    /** A lesson in a mentor's view. */
    async getLessonPreviewById(id: Id) {
      const { data } = await portalHttpClient.get<{ lesson: LessonRecord }>(
        portalPath`/api/v1/quest/lessonPreview/${id}`,
      )
      return data.lesson
    },
    /** A team member's lesson in the manager's view. */
    async getLessonPreview({ lessonId, subordinateId }: { lessonId: Id; subordinateId: Id }) {
      const { data } = await portalHttpClient.get<{ data: LessonRecord }>(
        portalPath`/api/v1/study/lesson/${lessonId}/preview/${subordinateId}`,
      )
      return data.data
    },

    async setFavorite({ id, favorite }: { id: Id; favorite: boolean }) {
      const { data } = await portalHttpClient.post<{ data: SavedRecord }>(
        portalPath`/api/v1/lesson/${id}/favorite`,
        toFormData({ favorite: favorite ? 1 : 0 }),
        { ifUnanswered: 'again' },
      )
      const saved = useSavedStore()
      const record = recordIn(data.data)
      if (!record) return saved.syncData().catch(() => {})
      await saved.keep(record)
      await saved.getIdbItems()
    },

    setVote: voteAt('/api/v1/lesson'),

    async sendVerificationQuestion({ lessonId, text, answers }: VerificationAnswer) {
      // The answer may have waited for the network. It must not count if the question has changed since.
      const current = await portalHttpClient.get<{ data: LessonRecord }>(
        portalPath`/api/v1/lesson/${lessonId}`,
      )
      const currentText = current.data.data?.verificationQuestion?.text
      if (currentText && !hasSameWords(currentText, text)) {
        putLessons([{ ...current.data.data, isFullRecord: true }])
        throw new Refusal(t('lessons.components.qv-verification-question.changed'))
      }
      const form = new FormData()
      for (const id of answers) form.append('answers[]', String(id))
      type Question = Partial<VerificationQuestion>
      // Only a right answer counts as found: a wrong one may be from an earlier attempt.
      const findPassed = async (): Promise<{ data: Question } | undefined> => {
        const lesson = await this.getLessonById(lessonId)
        const isPassed = lesson.isVerificationQuestionPassed
        return isPassed
          ? { data: { ...lesson.verificationQuestion, status: 'success' } }
          : undefined
      }
      const { data } = await portalHttpClient.post<{ data: Question }>(
        portalPath`/api/v1/lesson/${lessonId}/verification`,
        form,
        { ifUnanswered: checkSaved(findPassed, { record: 'data', isStep: true }) },
      )
      // The portal may send only the status: keep the question for the next attempt.
      const previous = lessons.get(lessonId)?.verificationQuestion
      const question: Question = { ...previous, timer: undefined, ...data.data }
      const isPassed = question.status === 'success'
      lessons.put({
        id: lessonId,
        verificationQuestion: question,
        ...(isPassed && { isVerificationQuestionPassed: true }),
      })
      // The answer may have waited for the network, and the lesson's page may be closed: its saved copy is updated here.
      if (isPassed) void this.getLessonById(lessonId).catch(() => {})
      return question
    },
  },
})
