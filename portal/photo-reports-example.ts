import { daysAgo } from './times'

type PhotoStatus = 'new' | 'modification' | 'fixed' | 'accepted'

interface Image {
  id: number
  name: string
}

export interface HistoryEntry {
  id: number
  type: 'comment' | 'image' | 'status'
  authorId: number
  created: Date
  modified?: boolean
  text?: string
  image?: Image
  files?: Image[]
  fromStatus?: PhotoStatus
  toStatus?: PhotoStatus
}

export interface Photo {
  id: number
  image: Image
  authorId: number
  status: PhotoStatus
  percent: number | null
  /** The criteria met at the last evaluation. */
  marks: Set<number> | null
  readBy: Set<number>
  /** Newest first. */
  history: HistoryEntry[]
}

interface Block {
  id: number
  title: string
  photos: Photo[]
}

export interface Zone extends Block {
  description: string
  subZones: Block[]
}

export interface Report {
  id: number
  departmentId: number
  title: string
  description: string
  status: 'in_work' | 'check' | 'modification' | 'completed'
  start: Date
  finish: Date | null
  modified: Date
  seenBy: Set<number>
  zones: Zone[]
}

/** The criteria for photos; titles are HTML. */
export const criteria = [
  { id: 1, title: 'Товар стоит <b>по планограмме</b>' },
  { id: 2, title: 'Ценники на месте и читаются' },
  { id: 3, title: 'Полки, витрина и пол чистые' },
  { id: 4, title: 'Проход свободен, ничего не мешает покупателю' },
]

type ZoneRow = [title: string, description: string, ...subZones: string[]]

const hall: ZoneRow[] = [
  [
    'Входная группа',
    'Первое, что видит покупатель. Снимайте с улицы и сразу за дверью.',
    'Вывеска и витрина',
    'Стойка с новинками',
  ],
  [
    'Торговый зал',
    'Каждая полка целиком, от края до края.',
    'Текстиль',
    'Посуда и сервировка стола',
    'Свет',
  ],
  ['Касса', 'Прилавок, упаковка и товары у кассы.'],
]

export const templates: { id: number; title: string; deadline: number; zones: ZoneRow[] }[] = [
  { id: 1, title: 'Выкладка торгового зала', deadline: 3, zones: hall },
  {
    id: 2,
    title: 'Готовность магазина к открытию',
    deadline: 1,
    zones: [
      hall[0]!,
      [
        'Подсобные помещения',
        'Порядок там, куда покупатель не заходит.',
        'Склад',
        'Комната отдыха',
      ],
    ],
  },
  { id: 3, title: 'Сезонное оформление', deadline: 0, zones: [hall[0]!] },
]

export function exampleReports(): { reports: Report[]; lastId: number } {
  let lastId = 100
  const next = () => (lastId += 1)
  const photo = (
    status: PhotoStatus,
    authorId: number,
    inspectorId: number,
    days: number,
  ): Photo => {
    const id = next()
    const image = { id, name: `photo-${id}.jpg` }
    const isJudged = status === 'accepted' || status === 'modification'
    const marks = status === 'accepted' ? [1, 2, 3, 4].slice(0, 3 + (id % 2)) : [2, 3]
    return {
      id,
      image,
      authorId,
      status,
      marks: isJudged ? new Set(marks) : null,
      percent: isJudged ? marks.length * 25 : null,
      readBy: new Set(id % 2 ? [1] : []),
      history: [
        ...(status === 'modification'
          ? [
              {
                id: next(),
                type: 'comment' as const,
                authorId: inspectorId,
                created: daysAgo(days - 0.6),
                text: '<p>Поправьте, пожалуйста, ценники на второй полке: с прохода не видно цену.</p>',
              },
            ]
          : []),
        ...(isJudged
          ? [
              {
                id: next(),
                type: 'status' as const,
                authorId: inspectorId,
                created: daysAgo(days - 0.5),
                fromStatus: 'new' as const,
                toStatus: status,
              },
            ]
          : []),
        { id: next(), type: 'image', authorId, created: daysAgo(days), image },
      ],
    }
  }

  /** Fills the blocks in order with photos of these statuses; "" leaves a block empty. */
  const report = (
    departmentId: number,
    template: number,
    title: string,
    status: Report['status'],
    days: number,
    photos: (PhotoStatus | '')[],
    [authorId, inspectorId]: [number, number],
    counts: number[] = [],
  ): Report => {
    let at = 0
    const fill = () => {
      const kind = photos[at % photos.length]
      const count = counts[at] ?? 2
      at += 1
      return kind
        ? Array.from({ length: count }, () => photo(kind, authorId, inspectorId, days))
        : []
    }
    return {
      id: next(),
      departmentId,
      title,
      description: templates.find(({ id }) => id === template)!.title,
      status,
      start: daysAgo(days),
      finish: days % 5 === 4 ? null : daysAgo(days - 3),
      modified: daysAgo(days / 2),
      seenBy: new Set(days > 10 ? [1, 2, 4, 14] : []),
      zones: templates
        .find(({ id }) => id === template)!
        .zones.map(([name, description, ...subZones]) => ({
          id: next(),
          title: name,
          description,
          photos: fill(),
          subZones: subZones.map((title) => ({ id: next(), title, photos: fill() })),
        })),
    }
  }

  const lighthouse: [number, number] = [1, 14]
  const embankment: [number, number] = [14, 1]
  return {
    reports: [
      report(
        1,
        1,
        'Новогодняя выкладка',
        'in_work',
        1,
        ['new', 'new', '', 'new', 'new', '', ''],
        lighthouse,
        [3, 1],
      ),
      report(
        1,
        1,
        'Зал после переоценки',
        'modification',
        4,
        ['accepted', 'modification', 'accepted', 'accepted'],
        lighthouse,
      ),
      report(1, 2, 'Открытие после ремонта', 'check', 6, ['new'], lighthouse),
      ...['Ноябрь', 'Октябрь', 'Сентябрь', 'Август', 'Июль', 'Июнь', 'Май', 'Апрель', 'Март'].map(
        (month, i) =>
          report(
            1,
            1,
            `Выкладка зала. ${month}`,
            'completed',
            30 * (i + 1) + i,
            ['accepted'],
            lighthouse,
          ),
      ),
      report(
        2,
        1,
        'Зимняя витрина и торговый зал',
        'check',
        2,
        ['new', 'accepted', 'fixed', 'new'],
        embankment,
        [12, 2],
      ),
      report(2, 2, 'Готовность к инвентаризации', 'check', 5, ['accepted'], embankment),
      report(2, 3, 'Осеннее оформление', 'completed', 71, ['accepted'], embankment),
      report(3, 2, 'Зона приёмки товара', 'modification', 9, ['modification', 'accepted'], [16, 1]),
      report(10, 1, 'Выкладка торгового зала', 'check', 3, ['new'], embankment),
      report(14, 3, 'Зимние витрины', 'modification', 7, ['modification'], embankment),
    ],
    lastId: 100_000,
  }
}
