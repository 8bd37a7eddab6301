import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { connectPortalClient } from '@/core/portal/connect'
import { usePlatformStore } from '@/core/portal/platform'
import { answerWith } from '@/test-portal'
import QvLessonVote from './components/QvLessonVote.vue'
import { lessons, putLessons } from './lesson'
import { useLessonsStore } from './store'

test('a like outlasts an answer that is older', async () => {
  connectPortalClient()
  usePlatformStore().$patch({ baseUrl: 'https://portal.example' })
  const lesson = { id: 'a1', text: '<p>Тарелки</p>', votes: { count: 3, vote: 0 } }
  let arrive = () => {}
  const late = new Promise<void>((resolve) => (arrive = resolve))
  answerWith({
    'GET /api/v1/lesson/a1': () => late.then(() => ({ data: { data: lesson } })),
    'POST /api/v1/lesson/a1/vote': {},
  })
  putLessons([lesson])
  const loaded = useLessonsStore().getLessonById('a1')
  await mount(QvLessonVote, { props: { article: lessons.get('a1')! } }).trigger('click')
  arrive()
  await loaded
  expect(lessons.get('a1')!.votes).toEqual({ count: 4, vote: 1 })
})
