import { beforeEach, expect, test } from 'vitest'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { transport } from '@/core/portal/http'
import { useNotificationsStore } from './core/notifications/store'
import { useCommunityStore } from './base/community/store'
import { useHelpfulResourcesStore } from './base/helpful_resources/store'
import { usePhotoStore } from './base/photoreports/photo-store'
import { useQuestMentorStore } from './base/quest/mentor-store'
import { usePulseStore } from './base/pulse/store'
import { useQuizStore } from './base/quiz/store'
import { useSearchStore } from './base/search/store'
import { useTeamStore } from './base/team/store'

beforeEach(() => {
  usePlatformStore().baseUrl = 'https://portal.example'
  useAuthStore().$patch({ token: 'secret', userId: 1 })
})

test.each<[what: string, load: () => Promise<unknown>]>([
  ['notices', () => useNotificationsStore().getNotifications()],
  ['posts', () => usePulseStore().getPulse()],
  ['posts of a community', () => useCommunityStore().getCommunityById({ id: 1 })],
  ['its members', () => useCommunityStore().getMembersById({ id: 1 })],
  ['surveys', () => useQuizStore().getQuizList({ category: 'passed', page: 1 })],
  ['departments', () => useTeamStore().getDepartmentsByTeamId({ id: 1, page: 1 })],
  ['hits', () => useSearchStore().getSearch()],
  ['links', () => useHelpfulResourcesStore().getList({ page: 1, pageSize: 20, term: '' })],
])('%s that the portal leaves out are none', async (_what, load) => {
  const pagination = { currentPage: 1, totalPages: 1 }
  const data = { pagination, criteria: { pagination }, community: { id: 1 } }
  transport.send = async (config) => ({ data, status: 200, config })
  expect(await load()).toMatchObject({ items: [], hasMore: false })
})

const place = { questId: 1, studentId: 2 }
const question = { id: 3, kind: 'open' }
test.each<[what: string, write: () => Promise<unknown>]>([
  ['a mended photo', () => usePhotoStore().fix({ id: 5 })],
  [
    'a test to be done again',
    () => useQuestMentorStore().sendMentorQuestStudentDropTest({ ...place, testId: 4 }),
  ],
  [
    'a rated task',
    () => useQuestMentorStore().sendTaskRate({ ...place, taskId: 4, rate: 'complete' }),
  ],
  ['a begun survey', () => useQuizStore().setStartQuiz(6)],
  [
    'the answer to a question',
    () => useQuizStore().setAnswerQuizQuestion({ quizId: 6, question, value: 'Yes' }),
  ],
])(
  '%s has failed if neither its answer nor the check contains the record',
  async (_what, write) => {
    transport.send = async (config) => ({ data: [], status: 200, config })
    await expect(write()).rejects.toThrow('without its record')
  },
)
