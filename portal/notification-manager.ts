/*
 * Serves a tree of notification settings and saves the switches that a person changes. The tree
 * with its defaults is fixed and shared by everyone; a person's changes are kept apart in a flat
 * record and laid over the defaults each time an answer is built. Reading and saving both go
 * through model, which walks the tabs with sent, so both give the same shape. Saving merges the
 * changes first and answers with the whole tree.
 */
import { portalModule, refuse, signedIn, speak } from './http'
import { labels } from './labels'
import type { Texts } from './texts'

/** Notification settings. */
export interface NotificationManagerWorld {
  /** Changed switches by the person's id, as "comment.push": true. */
  switched: Map<number, Record<string, boolean>>
}

/**
 * Nobody has an entry at first, which means the defaults apply to everyone.
 */
export function exampleNotificationManager(): NotificationManagerWorld {
  return { switched: new Map() }
}

/**
 * The position here is the position of the sign in a Look, so another order would change the
 * meaning of every look below. The names also become keys of the answer and the endings of the
 * saved keys, so after a renaming the switches saved under the old name would no longer be found.
 */
const channels = ['notice', 'push', 'email'] as const

/** On (+), off (-) or missing (0), in the order of the channels. */
type Look = `${'+' | '-' | '0'}${'+' | '-' | '0'}${'+' | '-' | '0'}`

/**
 * Blocks hold recipients or configs, recipients hold configs, and configs are the leaves. Only
 * configs have look and editable, and only the other two have items. The type allows other
 * mixtures; it is the three helpers below that keep to this.
 */
interface Node {
  type: 'block' | 'recipient' | 'config'
  name: string
  label: Texts
  look?: Look
  items?: Node[]
  editable?: number
}

/**
 * The name is the first half of the saved key, with no tab, block or recipient in it. It therefore
 * has to be unique among all the configs, or two settings would share their switches. Recipients
 * may repeat a name, as student does, because no switch is looked up for them.
 */
const config = (name: string, label: Texts, look: Look, editable = 1): Node => ({
  type: 'config',
  name,
  label,
  look,
  editable,
})
const recipient = (name: string, label: Texts, items: Node[]): Node => ({
  type: 'recipient',
  name,
  label,
  items,
})
const block = (name: string, label: Texts, items: Node[]): Node => ({
  type: 'block',
  name,
  label,
  items,
})

const tabs = [
  {
    name: 'study',
    label: { ru: 'Обучение', en: 'Study', ky: 'Окуу', uz: 'Taʼlim' },
    items: [
      block('tests', labels.test, [
        recipient(
          'student',
          { ru: 'Сотруднику', en: 'To the employee', ky: 'Кызматкерге', uz: 'Xodimga' },
          [
            config(
              'test_assigned',
              {
                ru: 'Назначен новый тест',
                en: 'A new test is assigned',
                ky: 'Жаңы тест дайындалды',
                uz: 'Yangi test tayinlandi',
              },
              '+++',
            ),
            config(
              'test_deadline',
              {
                ru: 'Срок теста подходит к концу',
                en: 'A test is due soon',
                ky: 'Тесттин мөөнөтү бүтүп баратат',
                uz: 'Test muddati tugayapti',
              },
              '++-',
            ),
            config(
              'test_result',
              {
                ru: 'Проверяющий поставил оценку',
                en: 'A test has been marked',
                ky: 'Текшерүүчү баа койду',
                uz: 'Tekshiruvchi baho qoʻydi',
              },
              '+-0',
            ),
          ],
        ),
        recipient(
          'head',
          { ru: 'Руководителю', en: 'To the manager', ky: 'Жетекчиге', uz: 'Rahbarga' },
          [
            config(
              'test_team_failed',
              {
                ru: 'Сотрудник не прошёл обязательный тест',
                en: 'An employee failed a required test',
                ky: 'Кызматкер милдеттүү тесттен өткөн жок',
                uz: 'Xodim majburiy testdan oʻtmadi',
              },
              '+-+',
            ),
            config(
              'test_team_expired',
              {
                ru: 'Сотрудник просрочил обязательный тест',
                en: 'An employee missed the deadline of a required test',
                ky: 'Кызматкер милдеттүү тесттин мөөнөтүн өткөрүп жиберди',
                uz: 'Xodim majburiy test muddatini oʻtkazib yubordi',
              },
              '+++',
            ),
          ],
        ),
      ]),
      block('quests', labels.quest, [
        recipient(
          'student',
          { ru: 'Сотруднику', en: 'To the employee', ky: 'Кызматкерге', uz: 'Xodimga' },
          [
            config(
              'quest_stage',
              {
                ru: 'Открылся следующий этап',
                en: 'The next stage is open',
                ky: 'Кийинки этап ачылды',
                uz: 'Keyingi bosqich ochildi',
              },
              '++0',
            ),
            config(
              'quest_task',
              {
                ru: 'Наставник проверил задание',
                en: 'The mentor has checked a task',
                ky: 'Насаатчы тапшырманы текшерди',
                uz: 'Ustoz topshiriqni tekshirdi',
              },
              '+++',
            ),
          ],
        ),
        config(
          'quest_news',
          {
            ru: 'В квесте появились новые материалы',
            en: 'A quest has new materials',
            ky: 'Квестте жаңы материалдар пайда болду',
            uz: 'Kvestda yangi materiallar paydo boʻldi',
          },
          '+--',
        ),
      ]),
      block('lessons', labels.lesson, [
        config(
          'lesson_published',
          {
            ru: 'Опубликован новый урок',
            en: 'A new lesson is published',
            ky: 'Жаңы сабак жарыяланды',
            uz: 'Yangi dars eʼlon qilindi',
          },
          '+-0',
        ),
        config(
          'safety',
          {
            ru: 'Обязательный инструктаж по охране труда',
            en: 'Required safety briefing',
            ky: 'Эмгекти коргоо боюнча милдеттүү нускама',
            uz: 'Mehnat muhofazasi boʻyicha majburiy yoʻriqnoma',
          },
          '+++',
          0,
        ),
      ]),
    ],
  },
  {
    name: 'talk',
    label: { ru: 'Общение', en: 'Communication', ky: 'Баарлашуу', uz: 'Muloqot' },
    items: [
      block(
        'comments',
        {
          ru: 'Комментарии и упоминания',
          en: 'Comments and mentions',
          ky: 'Комментарийлер жана эскерүүлөр',
          uz: 'Izohlar va eslatmalar',
        },
        [
          config(
            'comment_reply',
            {
              ru: 'Ответ на ваш комментарий',
              en: 'A reply to your comment',
              ky: 'Комментарийиңизге жооп',
              uz: 'Izohingizga javob',
            },
            '++-',
          ),
          config(
            'comment_mention',
            {
              ru: 'Вас упомянули в комментарии',
              en: 'You are mentioned in a comment',
              ky: 'Сизди комментарийде эскеришти',
              uz: 'Sizni izohda eslashdi',
            },
            '++0',
          ),
        ],
      ),
      block('feast', { ru: 'Праздники', en: 'Celebrations', ky: 'Майрамдар', uz: 'Bayramlar' }, [
        config(
          'birthday',
          {
            ru: 'День рождения коллеги из вашего отдела',
            en: 'A birthday in your department',
            ky: 'Бөлүмүңүздөгү кесиптешиңиздин туулган күнү',
            uz: 'Boʻlimingizdagi hamkasbning tugʻilgan kuni',
          },
          '+-0',
        ),
      ]),
    ],
  },
]

type Sent = Omit<Node, 'look' | 'items'> & Record<string, unknown>

/**
 * Replaces the look by one key per channel and does the same for everything below the node. For
 * test_result, with the look +-0 and a saved "test_result.push": true, notice is true by default,
 * push is true because it was switched, and email is null.
 */
function sent({ look, items, ...node }: Node, switched: Record<string, boolean>): Sent {
  const values = channels.map((channel, i) => {
    // Blocks and recipients have no look, so all their channels count as 0 and come out as null.
    const sign = look?.[i] ?? '0'
    // A 0 is decided before the saved switches are consulted, so a missing channel stays null
    // whatever was saved. The saved value is taken with ?? because false has to win over a default
    // of +; with || it would be lost.
    return [channel, sign === '0' ? null : (switched[`${node.name}.${channel}`] ?? sign === '+')]
  })
  // Configs get no items key at all, rather than an empty list.
  return {
    ...node,
    ...Object.fromEntries(values),
    ...(items && { items: items.map((item) => sent(item, switched)) }),
  }
}

/**
 * The default parameter serves people who have never saved anything, for whom the map gives
 * undefined. New objects are built for the tabs and nodes, so one person's switches never get into
 * the shared tree. Labels are still whole Texts here, and both handlers pass the result through
 * speak.
 */
const model = (switched: Record<string, boolean> = {}) => ({
  model: {
    tabs: tabs.map((tab) => ({ ...tab, items: tab.items.map((item) => sent(item, switched)) })),
  },
})

export const notificationManager = portalModule()

const path = '/api/v1/notification_manager/configs'

notificationManager.get(path, (c) =>
  c.json(speak(c, model(c.var.world.notificationManager.switched.get(signedIn(c).id)))),
)

notificationManager.post(path, async (c) => {
  const { id } = signedIn(c)
  const { switched } = c.var.world.notificationManager
  // A body that can't be parsed as JSON becomes an empty object and so ends in the 400 below
  // instead of an exception.
  const { configs } = (await c.req.json().catch(() => ({}))) as {
    configs?: Record<string, boolean>
  }
  // An empty configs object is not refused: it changes nothing and is answered with the current
  // tree.
  if (!configs) {
    return refuse(c, 400, {
      ru: 'Не указано, что сохранить',
      en: 'Nothing to save was given',
      ky: 'Эмнени сактоо керектиги көрсөтүлгөн жок',
      uz: 'Nimani saqlash kerakligi koʻrsatilmagan',
    })
  }
  // Sent switches come last to win over saved ones, and those not mentioned stay. If
  // comment_reply.push is saved as false and comment_reply.email is sent as true, both are in the
  // result. On a first save there is nothing to spread.
  const all = { ...switched.get(id), ...configs }
  switched.set(id, all)
  // Built from the merged record, so the answer already shows what was just saved.
  return c.json(speak(c, model(all)))
})
