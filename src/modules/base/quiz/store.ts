import { defineStore } from 'pinia'
import { assertRecord, toArray, withId } from '@/core/portal/answer'
import { checkSaved } from '@/core/offline/if-unanswered'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import { emptyFeed, type FeedCategory } from '@/patterns/feed/feed'
import { emptyList, type Page, type Pagination } from '@/patterns/lists/paged'
import type { AnswerValue } from '@/patterns/questions/question'
import {
  putQuizzes,
  readPassing,
  type QuizPassing,
  type QuizQuestion,
  type SentPassing,
  type SentQuiz,
} from './quiz'

interface QuizList {
  items: SentQuiz[]
  pagination?: Pagination
  categories?: { name: string; title: string; hasNew?: boolean }[]
  dummy?: { url?: string }
}

interface QuizReply {
  quizId: Id
  question: Pick<QuizQuestion, 'id' | 'kind'>
  value?: AnswerValue
  comment?: string
}

const answerPaths: Partial<Record<string, string>> = {
  open: 'answerOpen',
  evaluation: 'answerEvaluation',
  standard: 'answerStandard',
}

/** Only questions of the type "standard" accept several options. */
function formValue(kind: string, value: AnswerValue | undefined): string | readonly Id[] | null {
  if (value === undefined || value === null || value === '') return null
  if (kind === 'standard' && typeof value === 'object') return value
  const first = typeof value === 'object' ? value[0] : value
  return first === undefined ? null : String(first)
}

/** Starts or continues a survey. */
const start = async (id: Id) =>
  assertRecord(
    (await portalHttpClient.post<SentPassing>(portalPath`/api/v1/quiz/start/${id}`)).data,
  )

export const useQuizStore = defineStore('quiz', {
  state: () => ({
    /** The titles are in the answer of the first list. */
    categories: ['not_passed', 'passed'].map((id): FeedCategory<Id> => ({
      id,
      title: '',
      list: emptyList(),
    })),
    /** The page for creating surveys; empty for users without the right. */
    adminURL: '',
    /** The progress of opened surveys and reviews, by id. */
    passing: {} as Record<string, QuizPassing>,
    /** The scores given since the app was started, by review id. */
    scores: {} as Record<string, number>,
  }),
  actions: {
    async getQuizList({ category, page }: { category: Id; page: number }): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<QuizList>('/api/v1/quiz', {
        params: { category, page },
      })
      const items = toArray(data.items)
      putQuizzes(items)
      this.adminURL = data.dummy?.url ?? ''
      const find = (name: Id) => this.categories.find(({ id }) => id === name)
      if (data.categories?.length) {
        this.categories = data.categories.map(({ name, title, hasNew }) => ({
          id: name,
          title,
          new: hasNew,
          list: find(name)?.list ?? emptyList(),
        }))
      }
      const loaded = page === 1 ? [] : (find(category)?.list.items ?? [])
      // A refreshed page may be followed by pages that are loaded already.
      const index = loaded.findIndex((id) => sameId(id, items[0]?.id))
      const before = index < 0 ? loaded.length : index
      const { length } = items
      return {
        items: items.map(({ id }) => id),
        hasMore: length > 0 && (data.pagination?.totalRecords ?? 0) > before + length,
      }
    },

    async getFullVersionQuiz(id: Id) {
      const { data } = await portalHttpClient.get<{ quiz: SentQuiz }>(
        portalPath`/api/v1/quiz/item/${id}`,
      )
      const quiz = withId(data.quiz, id)
      putQuizzes([quiz], true)
      return quiz
    },

    async setStartQuiz(id: Id) {
      const before = this.passing[String(id)]
      const answer = await start(id)
      // The user has answered the cached question meanwhile: that progress is newer.
      const cached = this.passing[String(id)]
      if (cached && cached !== before) return cached
      return (this.passing[String(id)] = readPassing(answer))
    },

    async setAnswerQuizQuestion({ quizId, question, value, comment }: QuizReply) {
      async function findNext() {
        const next = await start(quizId)
        const isOpen = !next.isCompleted && sameId(next.question?.id, question.id)
        return isOpen ? undefined : { ...next, result: true }
      }
      const { data } = await portalHttpClient.post<SentPassing>(
        portalPath`/api/v1/quiz/${answerPaths[question.kind] ?? 'answer'}/${quizId}/${question.id}`,
        toFormData({ value: formValue(question.kind, value), comment: comment || null }),
        { ifUnanswered: checkSaved(findNext, { isStep: true }) },
      )
      const passing = (this.passing[String(quizId)] = readPassing(data))
      // The survey is now in another category.
      if (passing.isCompleted) emptyFeed(this.categories)
      return passing
    },

    async setAnswerMaterialReview({ id, score }: { id: Id; score: number }) {
      // The double slash is required by the portal.
      await portalHttpClient.post(
        portalPath`/api/v1/quiz/answerMaterialReview//${id}`,
        toFormData({ score }),
        { ifUnanswered: 'again' },
      )
      this.scores[String(id)] = score
    },
  },
})
