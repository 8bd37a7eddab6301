import { notFound, portalModule, readForm, refuse, signedIn, type Call } from './http'
import type { Person } from './people'
import { taskOfQuest, messageRecord, type Message } from './quest'
import { ownReview } from './quiz'
import { withMentions } from './writing'

interface OwnTask {
  id: string
  title: string
  text: string
}

/** Tasks outside of quests. */
export interface TasksWorld {
  items: OwnTask[]
}

export function exampleTasks(): TasksWorld {
  return {
    items: [
      {
        id: '213',
        title: 'Фото витрины к Новому году',
        text: '<p>Сфотографируйте витрину <strong>снаружи и изнутри</strong>, днём и после заката.</p><p>Расскажите в двух словах, что изменили по сравнению с прошлым годом и на что смотрят прохожие.</p>',
      },
    ],
  }
}

/** The task with the messages of the person and the reviewer. */
function find(c: Call, me: Person) {
  const { tasks, quests } = c.var.world
  const id = c.req.param('id')!
  const own = tasks.items.find((task) => task.id === id)
  const task = own
    ? { ...own, key: `${me.id}/task-${id}`, status: 'in_progress' }
    : (taskOfQuest(c, id, me) ?? refuse(c, 404, notFound))
  const thread = quests.threads.get(task.key) ?? { status: task.status, messages: [] }
  return { task, thread }
}

export const tasks = portalModule()

tasks.get('/api/v1/task/:id', (c) => {
  const me = signedIn(c)
  const { task, thread } = find(c, me)
  const { id, title, text } = task
  return c.json({
    task: {
      id,
      title,
      text,
      wallpaper: '',
      status: { status: thread.status },
      messages: thread.messages.map((message) => messageRecord(c, message)),
      ...ownReview(c, 60_000 + Number(id), me),
      isQuizAvailable: thread.status === 'complete',
      feedbackReward: 5,
    },
  })
})

tasks.post('/api/v1/task/:id', async (c) => {
  const me = signedIn(c)
  const { task, thread } = find(c, me)
  const form = await readForm(c)
  const [text, fileIds] = [withMentions(form.text('text')), form.texts('files[]').map(Number)]
  if (!['in_progress', 'redo'].includes(thread.status) || (!text && fileIds.length === 0)) {
    return refuse(c, 400, {
      ru: 'Сейчас ответ отправить нельзя',
      en: 'The answer can’t be sent now',
      ky: 'Азыр жоопту жөнөтүүгө болбойт',
      uz: 'Hozir javobni yuborib boʻlmaydi',
    })
  }
  const status = 'checking'
  const message: Message = { author: me.id, date: new Date(), status, text, files: [], fileIds }
  c.var.world.quests.threads.set(task.key, { status, messages: [message, ...thread.messages] })
  return c.json({ message: messageRecord(c, message) })
})
