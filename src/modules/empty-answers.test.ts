import { beforeEach, expect, test } from 'vitest'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { transport } from '@/core/portal/http'
import { usePhotoStore } from './base/photoreports/photo-store'
import { useQuestMentorStore } from './base/quest/mentor-store'
import { useQuizStore } from './base/quiz/store'

beforeEach(() => {
  usePlatformStore().baseUrl = 'https://portal.example'
  useAuthStore().$patch({ token: 'secret', userId: 1 })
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
  '%s isn’t done where the portal tells nothing of it, not even when it is asked',
  async (_what, write) => {
    transport.send = async (config) => ({ data: [], status: 200, config })
    await expect(write()).rejects.toThrow('without its record')
  },
)
