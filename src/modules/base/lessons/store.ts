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
  /** What was asked. */
  text?: string
  answers: Id[]
}

export const useLessonsStore = defineStore('lessons', {
  state: () => ({
    /** Ids only: the lessons themselves are shared with other screens. */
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

    arrange(order: { sort?: number; required?: number }) {
      this.activeSortIndex = order.sort ?? this.activeSortIndex
      this.activeRequiredIndex = order.required ?? this.activeRequiredIndex
      emptyFeed(this.categories)
    },

    /** The copy on the phone shows at once; the portal's answer replaces it. */
    async getLessonById(id: Id): Promise<LessonRecord> {
      const saved = await useSavedStore().getSavedItemById(id)
      // What was read since the start is newer: it holds likes that still wait for the network.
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
      return lesson
    },

    /** A lesson as a mentor sees it. */
    async getLessonPreviewById(id: Id) {
      const { data } = await portalHttpClient.get<{ lesson: LessonRecord }>(
        portalPath`/api/v1/quest/lessonPreview/${id}`,
      )
      return data.lesson
    },
    /** A lesson as a manager sees it of somebody in the team. */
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
      // An answer that waited for the network would count for whatever the lesson asks by then.
      const now = await portalHttpClient.get<{ data: LessonRecord }>(
        portalPath`/api/v1/lesson/${lessonId}`,
      )
      const asks = now.data.data?.verificationQuestion?.text
      if (asks && !hasSameWords(asks, text)) {
        putLessons([{ ...now.data.data, isFullRecord: true }])
        throw new Refusal(t('lessons.components.qv-verification-question.changed'))
      }
      const form = new FormData()
      for (const id of answers) form.append('answers[]', String(id))
      type Question = Partial<VerificationQuestion>
      // A wrong answer may be an earlier one.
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
      // It may tell no more than how the answer was judged: the question is still needed for the next try.
      const asked = lessons.get(lessonId)?.verificationQuestion
      const question: Question = { ...asked, timer: undefined, ...data.data }
      // Whoever answered without a network has left the page by now.
      const isPassed = question.status === 'success'
      lessons.put({
        id: lessonId,
        verificationQuestion: question,
        ...(isPassed && { isVerificationQuestionPassed: true }),
      })
      return question
    },
  },
})
