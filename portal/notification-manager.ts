import { portalModule, refuse, signedIn } from './http'
import type { Person } from './people'

/** Who is notified of what. */
export interface NotificationManagerWorld {
  /** What a person has switched, by the person's id: "comment.push" to on or off. */
  switched: Map<number, Record<string, boolean>>
}

export function exampleNotificationManager(_people: Person[]): NotificationManagerWorld {
  return { switched: new Map() }
}

const channels = ['notice', 'push', 'email'] as const

/** On (+), off (-) or not offered (0), in the order of the channels. */
type Look = `${'+' | '-' | '0'}${'+' | '-' | '0'}${'+' | '-' | '0'}`

interface Node {
  type: 'block' | 'recipient' | 'config'
  name: string
  label: string
  look?: Look
  items?: Node[]
  editable?: number
}

const config = (name: string, label: string, look: Look, editable = 1): Node => ({
  type: 'config',
  name,
  label,
  look,
  editable,
})
const recipient = (name: string, label: string, items: Node[]): Node => ({
  type: 'recipient',
  name,
  label,
  items,
})
const block = (name: string, label: string, items: Node[]): Node => ({
  type: 'block',
  name,
  label,
  items,
})

const tabs = [
  {
    name: 'study',
    label: 'Обучение',
    items: [
      block('tests', 'Тесты', [
        recipient('student', 'Сотруднику', [
          config('test_assigned', 'Назначен новый тест', '+++'),
          config('test_deadline', 'Срок теста подходит к концу', '++-'),
          config('test_result', 'Проверяющий поставил оценку', '+-0'),
        ]),
        recipient('head', 'Руководителю', [
          config('test_team_failed', 'Сотрудник не прошёл обязательный тест', '+-+'),
          config('test_team_expired', 'Сотрудник просрочил обязательный тест', '+++'),
        ]),
      ]),
      block('quests', 'Квесты', [
        recipient('student', 'Сотруднику', [
          config('quest_stage', 'Открылся следующий этап', '++0'),
          config('quest_task', 'Наставник проверил задание', '+++'),
        ]),
        config('quest_news', 'В квесте появились новые материалы', '+--'),
      ]),
      block('lessons', 'Уроки', [
        config('lesson_published', 'Опубликован новый урок', '+-0'),
        config('safety', 'Обязательный инструктаж по охране труда', '+++', 0),
      ]),
    ],
  },
  {
    name: 'talk',
    label: 'Общение',
    items: [
      block('comments', 'Комментарии и упоминания', [
        config('comment_reply', 'Ответ на ваш комментарий', '++-'),
        config('comment_mention', 'Вас упомянули в комментарии', '++0'),
      ]),
      block('feast', 'Праздники', [
        config('birthday', 'День рождения коллеги из вашего отдела', '+-0'),
      ]),
    ],
  },
]

type Sent = Omit<Node, 'look' | 'items'> & Record<string, unknown>

function sent({ look, items, ...node }: Node, switched: Record<string, boolean>): Sent {
  const values = channels.map((channel, i) => {
    const sign = look?.[i] ?? '0'
    return [channel, sign === '0' ? null : (switched[`${node.name}.${channel}`] ?? sign === '+')]
  })
  return {
    ...node,
    ...Object.fromEntries(values),
    ...(items && { items: items.map((item) => sent(item, switched)) }),
  }
}

const model = (switched: Record<string, boolean> = {}) => ({
  model: {
    tabs: tabs.map((tab) => ({ ...tab, items: tab.items.map((item) => sent(item, switched)) })),
  },
})

export const notificationManager = portalModule()

const path = '/api/v1/notification_manager/configs'

notificationManager.get(path, (c) =>
  c.json(model(c.var.world.notificationManager.switched.get(signedIn(c).id))),
)

notificationManager.post(path, async (c) => {
  const { id } = signedIn(c)
  const { switched } = c.var.world.notificationManager
  const { configs } = (await c.req.json().catch(() => ({}))) as {
    configs?: Record<string, boolean>
  }
  if (!configs) {
    return refuse(c, 400, {
      ru: 'Не указано, что сохранить',
      en: 'Nothing to save was given',
      ky: 'Эмнени сактоо керектиги көрсөтүлгөн жок',
      uz: 'Nimani saqlash kerakligi koʻrsatilmagan',
    })
  }
  const all = { ...switched.get(id), ...configs }
  switched.set(id, all)
  return c.json(model(all))
})
