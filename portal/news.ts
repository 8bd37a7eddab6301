import { commentsSummary } from './comments'
import { coverOf, exampleFile } from './files'
import {
  inOwnOrder,
  notFound,
  paged,
  portalModule,
  refuse,
  seconds,
  signedIn,
  vote,
  type Call,
} from './http'
import type { Person } from './people'
import { hoursAgo } from './times'
import { personOf, personSummary } from './users'

interface Piece {
  id: number
  title: string
  summary: string
  /** HTML. */
  text: string
  category: number
  published: Date
  authorId: number
  isPinned: boolean
  gallery: string[]
  files: string[]
  tags: string[]
  views: number
  likes: Set<number>
}

/** News, newest first. */
export interface NewsWorld {
  items: Piece[]
}

const categories = [
  { id: 1, title: 'Компания' },
  { id: 2, title: 'Магазины и склады' },
  { id: 3, title: 'Люди' },
  { id: 4, title: 'Обучение и развитие' },
  { id: 5, title: 'Благотворительность' },
]

type Row = Pick<Piece, 'title' | 'summary' | 'text' | 'category'> & Partial<Piece>

const rows: Row[] = [
  {
    id: 41,
    title: 'Новый склад открывается в январе',
    summary: 'Двенадцать тысяч метров, тёплые раздевалки и своя столовая',
    category: 2,
    isPinned: true,
    text: '<p>20 января мы открываем склад в Зеленодольске. Он примет весь товар для магазинов Поволжья, и заказы будут приезжать на день раньше.</p><h2>Что изменится для магазинов</h2><ul><li>Поставки — пять раз в неделю вместо трёх.</li><li>Хрупкое упаковывают на складе, а не в подсобке.</li><li>Возвраты забирает та же машина.</li></ul><p>Экскурсия для управляющих — 17 января, записывайтесь у своего регионального менеджера.</p>',
    gallery: ['warehouse-1', 'warehouse-2', 'warehouse-3', 'warehouse-4'],
    files: ['График поставок.xlsx'],
    tags: ['склад', 'поставки'],
  },
  {
    id: 43,
    title: 'Как добраться до нового склада',
    summary: 'Автобус от метро, стоянка и пропуск на первый день',
    category: 2,
    text: '<p>Служебный автобус отправляется от станции «Северный вокзал» в 7:10, 8:10 и 19:30. Место занимать не нужно: хватит всем.</p><p>Для машин — стоянка на 140 мест за вторым корпусом. Номер машины сообщите охране накануне, до 18:00.</p>',
    files: ['Схема проезда.pdf'],
    tags: ['склад'],
  },
  {
    id: 3,
    title: 'Новый год в «Тёплом береге»',
    summary: 'Праздник 27 декабря: кто приходит, что надеть и как привести детей',
    category: 1,
    text: '<p>Встречаемся <strong>27 декабря в 18:00</strong> в «Маяке». Будет горячий ужин, музыка и ярмарка, где можно обменять баллы на подарки.</p><blockquote>Дресс-код один: вам должно быть тепло.</blockquote><p>Детская программа начинается в 16:00. Запишите детей до 20 декабря — каждому приготовят подарок.</p>',
    gallery: ['party-1', 'party-2', 'party-3'],
    tags: ['праздник', 'дети'],
  },
  {
    title: 'Корпоративная медицина: что войдёт в полис с января',
    summary: 'Стоматология, телемедицина и скидка для семьи',
    category: 1,
    text: '<p>С 1 января полис получают все, кто работает у нас больше трёх месяцев.</p><table><thead><tr><th>Услуга</th><th>Сотрудник</th><th>Семья</th></tr></thead><tbody><tr><td>Терапевт и анализы</td><td>Бесплатно</td><td>Скидка 40%</td></tr><tr><td>Стоматология</td><td>До 60 000 ₽ в год</td><td>Скидка 20%</td></tr><tr><td>Врач по видео</td><td>Круглосуточно</td><td>Круглосуточно</td></tr></tbody></table><p>Карта придёт на почту до 25 декабря.</p>',
    files: ['Программа страхования.pdf', 'Список клиник.xlsx'],
    tags: ['здоровье', 'льготы'],
  },
  {
    title: 'Марина Белкина — управляющая года',
    summary: 'Как магазин в Казани стал первым по отзывам покупателей',
    category: 3,
    text: '<p>Год назад в магазине на Баумана не хватало четырёх продавцов. Сегодня туда стоит очередь из желающих работать.</p><p>«Я просто перестала решать за людей, — говорит Марина. — Смена сама выбирает, кто где стоит и когда уходит на обед».</p>',
    gallery: ['belkina-1', 'belkina-2'],
    tags: ['люди'],
  },
  {
    title: 'Открыт набор в школу наставников',
    summary: 'Шесть встреч, один ученик и доплата за каждый месяц',
    category: 4,
    text: '<p>Школа начинается 15 января. Мы ищем тех, кто помнит свой первый день и хочет, чтобы у новичков он был лучше.</p><ol><li>Напишите руководителю, что хотите участвовать.</li><li>Пройдите урок «Обратная связь, которую слышат».</li><li>Придите на первую встречу.</li></ol>',
    tags: ['обучение', 'наставники'],
  },
  {
    title: 'Собрали 412 коробок для детских домов',
    summary: 'Спасибо всем, кто вязал, покупал и упаковывал',
    category: 5,
    text: '<p>Коробки уже едут в девять городов. В каждой — плед, книга и письмо, написанное от руки.</p><p>Отдельное спасибо складу: машины дали бесплатно, а водители отказались от доплаты.</p>',
    gallery: Array.from({ length: 12 }, (_, i) => `charity-${i}`),
    tags: ['помощь'],
  },
  {
    title: 'График работы магазинов в праздники',
    summary: '31 декабря до 18:00, 1 января отдыхаем все',
    category: 2,
    text: '<p>31 декабря магазины работают до 18:00, 1 января закрыты, со 2 по 8 января — с 11:00 до 20:00. Работа в праздники оплачивается вдвойне.</p>',
    files: ['График смен.pdf'],
  },
  {
    title: 'Поздравляем с десятилетием в компании',
    summary: 'В декабре таких людей одиннадцать',
    category: 3,
    text: '<p>Они помнят первый магазин, бумажные ценники и то, как мы впервые продали больше ста ламп за день. Поздравьте их лично, а подарок от компании мы уже отправили.</p>',
    gallery: ['anniversary'],
    tags: ['люди', 'праздник'],
  },
  {
    title: 'Английский для отдела закупок: места ещё есть',
    summary: 'Две группы, вечером и утром, занятия по видеосвязи',
    category: 4,
    text: '<p>Курс длится четыре месяца. Компания оплачивает его полностью, если вы посетили не меньше двадцати занятий из тридцати двух.</p>',
    tags: ['обучение'],
  },
]

export function exampleNews(people: Person[]): NewsWorld {
  const writers = people.slice(1, 9)
  // Enough older news for several pages.
  const items = Array.from({ length: rows.length * 4 }, (_, i): Piece => {
    const row = rows[i % rows.length]!
    const years = Math.floor(i / rows.length)
    return {
      id: 100 + i,
      published: hoursAgo(i * 29 + 2),
      authorId: writers[i % writers.length]!.id,
      isPinned: false,
      gallery: [],
      files: [],
      tags: [],
      views: 120 + ((i * 67) % 400),
      likes: new Set(people.slice(2, 2 + ((i * 5 + 4) % 14)).map(({ id }) => id)),
      ...row,
      ...(years > 0 && {
        id: 100 + i,
        title: `${row.title}: как это было ${years === 1 ? 'год' : `${years} года`} назад`,
        isPinned: false,
      }),
    }
  })
  return { items }
}

/** The portal's links name news by this code. */
const codeOf = ({ id }: Piece) => `n${(id * 7919).toString(36)}w`

/** For lists. */
export function card(c: Call, piece: Piece) {
  return {
    id: piece.id,
    title: piece.title,
    summary: piece.summary,
    preview_image: coverOf(c, `news-${piece.id}`),
    publicationDate: seconds(piece.published),
    category: categories.find(({ id }) => id === piece.category),
    links: [],
  }
}

function whole(c: Call, piece: Piece, me: Person) {
  const author = personOf(c, piece.authorId)
  return {
    ...card(c, piece),
    text: piece.text,
    wallpaper: coverOf(c, `news-wide-${piece.id}`),
    author: { ...personSummary(c, author), email: author.email, messenger: true },
    votes: { count: piece.likes.size, vote: Number(piece.likes.has(me.id)) },
    comments: commentsSummary(
      c,
      { model: 'news/news', id: piece.id },
      `${c.var.origin}/news/${codeOf(piece)}`,
    ),
    gallery: piece.gallery.map((name) => ({ image: coverOf(c, name), preview: coverOf(c, name) })),
    files: piece.files.map((name, i) => exampleFile(c, i + 1, name)),
    tags: piece.tags.map((name, i) => ({ id: i + 1, name, description: '' })),
  }
}

function find(c: Call): Piece {
  const idOrCode = c.req.param('id')
  const piece = c.var.world.news.items.find(
    (one) => String(one.id) === idOrCode || codeOf(one) === idOrCode,
  )
  return piece ?? refuse(c, 404, notFound)
}

export const news = portalModule()

news.get('/api/v1/news', (c) => {
  signedIn(c)
  const { category, sort } = c.req.query()
  const shown = c.var.world.news.items
    .filter((piece) => !Number(category) || piece.category === Number(category))
    .sort((a, b) =>
      sort === 'popularity' ? b.views - a.views : b.published.getTime() - a.published.getTime(),
    )
  const page = paged(c, shown, 10)
  return c.json({ ...page, items: page.items.map((piece) => card(c, piece)), categories })
})

news.get('/api/v1/news/:id', (c) => {
  const me = signedIn(c)
  const piece = find(c)
  piece.views += 1
  return c.json({ data: whole(c, piece, me) })
})

news.post('/api/v1/news/:id/vote', vote(find))

/** For the home page. */
news.get('/api/v1/dashboard/news', (c) => {
  signedIn(c)
  const latest = c.var.world.news.items.slice(0, 3)
  // Without the usual field `data`, as on some portals.
  return c.json({
    news: inOwnOrder(c, latest).map((piece) => ({ ...card(c, piece), pinned: piece.isPinned })),
  })
})
