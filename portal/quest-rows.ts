import { lessonId } from './lessons'

/** A material of a stage. */
export interface Slot {
  id: number
  type: 'lesson' | 'test' | 'task' | 'event' | 'dialog'
  /** The id of the lesson, test, task or dialog. Empty for events, which students choose. */
  item: string
  isNew?: boolean
}
export interface Stage {
  id: number
  title: string
  slots: Slot[]
  /** Days from now. */
  opensIn?: number
  deadlineIn?: number
  score?: number
}
export interface Quest {
  id: number
  title: string
  stages: Stage[]
  /** The number of materials that students have completed in the example data. */
  past: number
  opensIn?: number
  deadlineIn?: number
  /** The quest that has to be completed before. */
  after?: number
  text?: string
  score?: number
  mentors: number[]
  students: number[]
}

type SlotRow = [type: Slot['type'], item: string, isNew?: 'new']
const lesson = (i: number, isNew?: 'new'): SlotRow => ['lesson', lessonId(i), isNew]
const event: SlotRow = ['event', '']

type StageRow = Omit<Stage, 'id' | 'slots'> & { slots: SlotRow[] }
type Row = Omit<Quest, 'id' | 'stages' | 'past' | 'mentors' | 'students'> &
  Partial<Quest> & { rows: StageRow[] }

const rows: Row[] = [
  {
    title: 'Путь наставника',
    past: 4,
    deadlineIn: 40,
    score: 200,
    text: '<p>Квест для тех, кто готов вести новичков. Вы научитесь <strong>слушать, показывать и отпускать</strong>.</p><p>На каждом этапе есть задание: его проверяет ваш наставник.</p>',
    mentors: [4, 22],
    students: [1, 14],
    rows: [
      {
        title: 'Зачем нужен наставник',
        score: 20,
        slots: [lesson(2), lesson(10), ['test', '51']],
      },
      {
        title: 'Первая встреча с&nbsp;новичком: как расположить к себе и договориться о правилах',
        deadlineIn: 12,
        score: 50,
        slots: [lesson(8), event, ['task', '1'], lesson(9), ['dialog', '38']],
      },
      { title: 'Обратная связь', opensIn: 9, slots: [lesson(11), ['task', '2'], ['test', '52']] },
      { title: 'Новичок работает сам', slots: [lesson(13), event] },
    ],
  },
  {
    title: 'Открываем магазин: от ключа до первой смены',
    past: 1,
    deadlineIn: 60,
    mentors: [7],
    students: [1],
    rows: [
      { title: 'Утро до открытия', slots: [lesson(16), ['task', '3'], lesson(17)] },
      { title: 'Первая смена', slots: [lesson(18), ['test', '51']] },
    ],
  },
  {
    title: 'Витрина, которая продаёт',
    past: 3,
    score: 60,
    mentors: [22],
    students: [1],
    rows: [
      { title: 'Полка', slots: [lesson(3), lesson(19)] },
      { title: 'Свет и цвет', slots: [lesson(21), lesson(5, 'new')] },
    ],
  },
  {
    title: 'Мастер-наставник',
    after: 176,
    mentors: [4],
    students: [1],
    rows: [{ title: 'Учим учить', slots: [lesson(23), lesson(24)] }],
  },
  {
    title: 'Сезон подарков',
    past: 1,
    deadlineIn: -6,
    mentors: [22],
    students: [1],
    rows: [
      { title: 'Упаковка', slots: [lesson(15), lesson(31)] },
      { title: 'Очередь перед праздником', slots: [lesson(30)] },
    ],
  },
  {
    title: 'Адаптация продавца: первые девяносто дней',
    deadlineIn: 25,
    mentors: [1, 14],
    students: [2, 3, 6, 9, 10, 11, 12, 13, 15, 17, 18, 23, 24],
    text: '<p>Новичок проходит квест вместе с наставником: вы видите каждый шаг и проверяете задания.</p>',
    rows: [
      { title: 'Знакомство', slots: [lesson(2), lesson(10), ['test', '51']] },
      { title: 'Разговор с покупателем', slots: [lesson(0), ['task', '4'], ['test', '52'], event] },
      { title: 'Самостоятельная смена', slots: [lesson(1), ['task', '5'], ['dialog', '37']] },
    ],
  },
  {
    title: 'Кассовая дисциплина',
    mentors: [1],
    students: [12, 13],
    rows: [{ title: 'Открыть и закрыть смену', slots: [lesson(7), ['task', '6']] }],
  },
  ...[
    'Товарный знаток: текстиль',
    'Товарный знаток: свет',
    'Товарный знаток: посуда',
    'Сервис',
  ].map((title, i) => ({
    title,
    past: i,
    mentors: [22],
    students: [1, 2, 12],
    rows: [{ title: 'Основы', slots: [lesson(36 + i), lesson(40 + i)] }],
  })),
]

export const exampleQuestRows: Quest[] = rows.map(({ rows: stages, ...row }, i) => {
  const id = 176 + i
  return {
    past: 0,
    mentors: [],
    students: [],
    ...row,
    id,
    stages: stages.map(({ slots, ...stage }, j) => {
      const stageId = id * 10 + j + 1
      return {
        ...stage,
        id: stageId,
        slots: slots.map(([type, item, isNew], k) => ({
          id: stageId * 10 + k + 1,
          type,
          item,
          isNew: isNew === 'new',
        })),
      }
    }),
  }
})
