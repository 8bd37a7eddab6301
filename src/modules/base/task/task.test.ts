import { expect, test } from 'vitest'
import { answerWith } from '@/test-portal'
import { useTaskStore } from './store'
import { tasks, type TaskAnswer } from './task'

test.each<[fields: string[], message: TaskAnswer['message'], answer: object]>([
  [['text=Готово'], { text: 'Готово', files: [] }, { message: [] }],
  [['files[]=7', 'files[]=9'], { text: '', files: [{ id: 7 }, { id: 9 }] }, { message: 'Принято' }],
])('an answer is sent as %j and changes the task’s status', async (fields, message, data) => {
  const requests = answerWith({ 'POST /api/v1/task/5': { data } })
  tasks.put({ id: 5, status: { status: 'redo' }, messages: [] })
  await useTaskStore().sendTask({ id: 5, message })
  const form = requests[0]!.data as FormData
  expect([...form].map((field) => field.join('='))).toEqual(fields)
  expect(tasks.get(5)).toMatchObject({ status: { status: 'checking' }, messages: [] })
})
