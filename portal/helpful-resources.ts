/*
 * Lists links to helpful resources and lets each person pin some of them to the top. The resources
 * are shared by everyone, while pins are kept per person in `world.helpfulResources`. The list
 * call searches, puts the person's pins first and then cuts a page; the other call switches one
 * pin on or off, which the next list shows.
 */
import { notFound, paged, portalModule, refuse, signedIn } from './http'
import type { Person } from './people'

interface Resource {
  id: number
  title: string
  text: string
  /** The name of its picture, if it has one. */
  picture: string | null
  /**
   * The example rows hold full addresses, portal paths, a `tel:` number and a bare host name; the
   * list call passes them on as they stand.
   */
  url: string
  isActive: boolean
}

/** Helpful resources. */
export interface HelpfulResourcesWorld {
  items: Resource[]
  /** Ids of links, by the person's id; the newest first. */
  pinned: Map<number, number[]>
}

/**
 * The picture comes last so that a row can leave it out; it then becomes null.
 */
type Row = [title: string, text: string, url: string, picture?: string]

const rows: Row[] = [
  ['График смен', 'Кто и когда работает в вашем магазине', 'https://smena.example/grafik', 'clock'],
  [
    'Заказ спецодежды',
    'Фартуки, жилеты и обувь. Доставка в магазин по вторникам',
    '/library/category/3',
  ],
  ['Почта', 'Корпоративный ящик', 'mail.bereg.example', 'mail'],
  ['Горячая линия', 'Круглосуточно и анонимно', 'tel:+78005550112'],
  ['Учебный портал по охране труда и промышленной безопасности', '', 'https://safety.example'],
  ['Скидки партнёров', 'Спорт, кино и рестораны для сотрудников', 'https://perks.example', 'gift'],
  ['Как добраться до склада', 'Схема проезда и расписание автобуса', '/news/43', 'bus'],
  ['Уроки', 'Всё обучение в одном месте', '/study/lessons', 'lessons'],
  ['Старый сайт заявок', 'Закрыт с ноября', 'https://old.example'],
]

/**
 * Ids follow the position in the joined rows, so 9 + 15 rows get ids 1 to 24, and a row put in the
 * middle shifts the ids after it. Everyone starts with resource 1 pinned. With 20 per page, the
 * second page has 4 items.
 */
export function exampleHelpfulResources(people: Person[]): HelpfulResourcesWorld {
  const more = [
    'Адреса магазинов',
    'Банк: зарплатная карта',
    'Бронирование переговорных',
    'Витрина недели',
    'Доставка обедов',
    'Каталог для дизайнеров',
    'Медицинский полис',
    'Обмен книгами',
    'Оценка поставщиков',
    'Погода для водителей',
    'Ремонт оборудования',
    'Словарь терминов',
    'Такси для сотрудников',
    'Фотобанк',
    'Юридическая помощь',
  ].map((title): Row => [title, '', 'https://bereg.example'])
  return {
    pinned: new Map(people.map(({ id }) => [id, [1]])),
    items: [...rows, ...more].map(([title, text, url, picture = null], i) => ({
      id: i + 1,
      title,
      text,
      picture,
      url,
      isActive: title !== 'Старый сайт заявок',
    })),
  }
}

export const helpfulResources = portalModule()

helpfulResources.get('/api/v1/usefulResources/list', (c) => {
  const me = signedIn(c)
  const { items, pinned } = c.var.world.helpfulResources
  const own = pinned.get(me.id) ?? []
  const term = (c.req.query('term') ?? '').toLowerCase()
  // Without a term, everything matches. Case is ignored, and the text is searched as well as the
  // title.
  const found = items.filter(({ title, text }) => `${title} ${text}`.toLowerCase().includes(term))
  // Goes through the pins, not the resources, to keep the newest pin first. Pins that the search
  // didn't find drop out: with pins 7 and 1 and found items 1, 3 and 4, the list is 1, 3, 4.
  const first = own.flatMap((id) => found.filter((item) => item.id === id))
  const all = [...first, ...found.filter(({ id }) => !own.includes(id))]
  // Paged after the pins are moved up, so they lead the whole list and not each page. A missing,
  // zero or non-numeric size becomes 20.
  const page = paged(c, all, Number(c.req.query('pageSize')) || 20)
  return c.json({
    ...page,
    items: page.items.map(({ id, title, text, picture, url, isActive }) => ({
      id,
      title,
      text,
      url,
      image: picture && { id, name: `${picture}.svg` },
      pinned: own.includes(id),
      active: isActive,
    })),
  })
})

helpfulResources.post('/api/v1/usefulResources/:id/pinned', (c) => {
  const me = signedIn(c)
  const { items, pinned } = c.var.world.helpfulResources
  const id = Number(c.req.param('id'))
  // Checked before the change, so that unknown ids don't get into the pins. An id that isn't a
  // number matches nothing and ends here too.
  if (!items.some((item) => item.id === id)) return refuse(c, 404, notFound)
  const own = pinned.get(me.id) ?? []
  // From pins 3 and 1, a call for 5 gives 5, 3, 1, and a second call for 5 gives 3, 1 again.
  pinned.set(me.id, own.includes(id) ? own.filter((other) => other !== id) : [id, ...own])
  return c.json({ result: true })
})
