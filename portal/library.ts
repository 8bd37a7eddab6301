import { commentsSummary } from './comments'
import { exampleFile } from './files'
import {
  findById,
  inOwnOrder,
  paged,
  portalModule,
  seconds,
  signedIn,
  vote,
  type Call,
} from './http'
import type { Person } from './people'
import { hoursAgo } from './times'

interface Material {
  id: number
  title: string
  /** HTML. */
  text: string
  category: number
  /** The parent folder; null at the top. */
  directory: number | null
  published: Date
  changed: Date
  /** People who have read its current version, by id, the latest last. */
  seenBy: Set<number>
}

interface LibraryFile extends Material {
  /** With its extension. */
  name: string
  size: number
  isLocked: boolean
}

interface LibraryPage extends Material {
  files: string[]
  tags: string[]
  views: number
  likes: Set<number>
}

/** The library. */
export interface LibraryWorld {
  folders: Material[]
  files: LibraryFile[]
  pages: LibraryPage[]
  /** Page size by kind. */
  perPage: number
}

const categories = [
  { id: 3, title: 'Стандарты и регламенты' },
  { id: 5, title: 'Товар' },
  { id: 7, title: 'Кадры и льготы' },
  { id: 9, title: 'Бренд и реклама' },
]

type FolderRow = [id: number, category: number, directory: number | null, title: string]

const folderRows: FolderRow[] = [
  [11, 3, null, 'Стандарты сервиса'],
  [12, 3, null, 'Охрана труда'],
  [13, 5, null, 'Каталоги поставщиков'],
  [14, 7, null, 'Отпуска и больничные'],
  [15, 9, null, 'Фирменный стиль'],
  [16, 3, 11, 'Работа с возражениями'],
  [17, 3, 11, 'Возврат и обмен'],
  [18, 9, 15, 'Логотипы'],
  [19, 9, null, 'Для новых сотрудников'],
]

type FileRow = [category: number, directory: number | null, name: string, size: number]

const fileRows: FileRow[] = [
  [3, null, 'Памятка по выкладке.pdf', 1_550_000],
  [3, null, 'Правила внутреннего трудового распорядка.pdf', 2_840_000],
  [7, null, 'Заявление на материальную помощь.docx', 24_300],
  [5, null, 'Прайс-лист: зима.xlsx', 418_000],
  [9, null, 'Витрина «Северное сияние».jpg', 3_200_000],
  [9, null, 'Ролик для экранов в зале.mp4', 48_700_000],
  [3, 11, 'Скрипт приветствия.docx', 31_000],
  [3, 11, 'Чек-лист открытия магазина.xlsx', 52_400],
  [3, 12, 'Инструкция по пожарной безопасности.pdf', 980_000],
  [3, 12, 'План эвакуации.JPG', 1_240_000],
  [5, 13, 'Текстиль: весна.pdf', 18_400_000],
  [5, 13, 'Светильники.pdf', 22_100_000],
  [7, 14, 'Заявление на отпуск.docx', 22_000],
  [7, 14, 'Заявление на отпуск без сохранения заработной платы.docx', 22_600],
  [9, 15, 'Презентация о компании.pptx', 9_300_000],
  [9, 18, 'Логотип цветной.png', 84_000],
  [9, 18, 'Логотип одноцветный.png', 61_000],
]

type PageRow = Pick<LibraryPage, 'title' | 'text' | 'category'> & Partial<LibraryPage>

const pageRows: PageRow[] = [
  {
    title: 'Как оформить возврат',
    category: 3,
    text: '<p>Покупатель приносит товар в течение 14 дней. Чек не обязателен: найдите покупку по номеру карты или телефону.</p><ol><li>Осмотрите товар вместе с покупателем.</li><li>Заполните заявление на кассе.</li><li>Верните деньги тем же способом, которым их получили.</li></ol><h2>Когда возврат невозможен</h2><p>Если посудой пользовались, а текстиль постирали. Предложите ремонт или обмен, см. <a href="/library/category/3">стандарты и регламенты</a>.</p>',
    files: ['Заявление на возврат.docx', 'Памятка кассира.pdf'],
    tags: ['возврат', 'касса'],
  },
  {
    title: 'Словарь тканей',
    category: 5,
    text: '<p><strong>Перкаль</strong> — плотный хлопок без блеска, дышит и не мнётся.</p><p><strong>Сатин</strong> — гладкий и чуть блестящий, прохладный летом.</p><p><strong>Фланель</strong> — мягкая и тёплая, для тех, кто мёрзнет.</p>',
    tags: ['текстиль'],
  },
  {
    title: 'Льготы от первого дня до десятого года',
    category: 7,
    text: '<p>Скидка 25% на всё в наших магазинах действует с первого рабочего дня. Через три месяца вы получаете полис, через год — пять дополнительных дней отпуска.</p>',
    tags: ['льготы'],
  },
  {
    title: 'Голос бренда: как мы пишем',
    category: 9,
    text: '<p>Пишем так, как говорим с гостем у полки: просто, тепло и по делу. Не обещаем «лучшее», а рассказываем, чем вещь хороша.</p>',
    tags: ['тексты'],
  },
  {
    title: 'Видео с конференции управляющих',
    category: 3,
    text: '',
    files: ['Программа.pdf'],
  },
  {
    title: 'Сложный разговор с гостем',
    category: 3,
    directory: 11,
    text: '<p>Сначала выслушайте до конца. Потом повторите просьбу своими словами и предложите два решения.</p>',
    tags: ['сервис'],
  },
]

export const libraryTags = [...new Set(pageRows.flatMap(({ tags = [] }) => tags))]

export function exampleLibrary(people: Person[]): LibraryWorld {
  const everybody = people.map(({ id }) => id)
  // The newest materials are unread by everybody.
  const dated = (i: number) => ({
    published: hoursAgo(30 + i * 41),
    changed: hoursAgo(5 + i * 29),
    seenBy: new Set(i < 2 ? [] : everybody),
  })
  const notes: LibraryPage[] = Array.from({ length: 26 }, (_, i) => ({
    ...dated(i + 6),
    id: 120 + i,
    title: `Вопросы покупателей, выпуск ${26 - i}`,
    category: 5,
    directory: null,
    text: '<p>Каждую неделю собираем вопросы, на которые не нашлось ответа у полки, и отвечаем на них вместе с закупщиками.</p>',
    files: [],
    tags: ['вопросы'],
    views: 40 + ((i * 37) % 90),
    likes: new Set(everybody.slice(3, 4 + (i % 9))),
  }))
  return {
    perPage: 12,
    folders: folderRows.map(([id, category, directory, title], i) => ({
      ...dated(i),
      id,
      category,
      directory,
      title,
      text:
        id === 11
          ? '<p>Всё, что нужно знать о встрече гостя: от приветствия до прощания. Обновляется каждый квартал.</p>'
          : '',
    })),
    files: fileRows.map(([category, directory, name, size], i) => ({
      ...dated(i),
      id: 201 + i,
      category,
      directory,
      name,
      size,
      title: name.replace(/\.\w+$/, ''),
      text: i === 0 ? '<p>Распечатайте и повесьте в подсобке.</p>' : '',
      isLocked: name.startsWith('Светильники'),
    })),
    pages: [
      ...pageRows.map((row, i): LibraryPage => ({
        ...dated(i),
        id: 31 + i,
        directory: null,
        files: [],
        tags: [],
        views: 180 - i * 13,
        likes: new Set(everybody.slice(2, 5 + i)),
        ...row,
      })),
      ...notes,
    ],
  }
}

const materialUrl = (c: Call, kind: string, { id }: Material) =>
  `${c.var.origin}/library/${kind}/${id}`

function common(c: Call, material: Material, kind: string) {
  return {
    id: material.id,
    type: kind,
    title: material.title,
    directory: material.directory,
    category: categories.find(({ id }) => id === material.category),
    // Addresses on the portal are relative.
    url: materialUrl(c, kind, material).slice(c.var.origin.length),
    cover: null,
  }
}

function folderRecord(c: Call, folder: Material, me: Person) {
  const { folders, files, pages } = c.var.world.library
  const inside = <T extends Material>(all: T[]) => all.filter((one) => one.directory === folder.id)
  const children = [inside(folders), inside(files), inside(pages)] as const
  return {
    ...common(c, folder, 'folder'),
    text: folder.text,
    counters: {
      folders: children[0].length,
      files: children[1].length,
      pages: children[2].length,
    },
    hasModified: [...children[1], ...children[2]].some(({ seenBy }) => !seenBy.has(me.id)),
  }
}

function fileRecord(c: Call, file: LibraryFile, me: Person) {
  return {
    ...common(c, file, 'file'),
    description: file.text,
    file: { ...exampleFile(c, file.id, file.name, file.size), lockDownload: file.isLocked },
    modified: !file.seenBy.has(me.id),
  }
}

function pageCard(c: Call, page: LibraryPage, me: Person) {
  return {
    ...common(c, page, 'page'),
    publicationDate: seconds(page.published),
    modified: !page.seenBy.has(me.id),
  }
}

const sorts: Record<string, (a: Material, b: Material) => number> = {
  title: (a, b) => a.title.localeCompare(b.title, 'ru'),
  date: (a, b) => b.published.getTime() - a.published.getTime(),
  modified: (a, b) => b.changed.getTime() - a.changed.getTime(),
}

/** The direct contents of a folder, filtered. Without a folder a search finds the contents of all. */
function inFolder<T extends Material>(c: Call, all: T[], directory: number | null): T[] {
  const term = (c.req.query('term') ?? '').toLowerCase()
  const category = Number(c.req.query('category')) || 0
  const shown = all
    .filter((one) => (term && directory === null) || one.directory === directory)
    .filter((one) => !category || one.category === category)
    .filter(({ title }) => title.toLowerCase().includes(term))
  return shown.sort(sorts[c.req.query('sort') ?? 'date'])
}

const sections = {
  folders: (c: Call, me: Person, directory: number | null) => {
    const { items, pagination } = paged(c, inFolder(c, c.var.world.library.folders, directory), 12)
    return { items: items.map((folder) => folderRecord(c, folder, me)), pagination }
  },
  files: (c: Call, me: Person, directory: number | null) => {
    const { files, perPage } = c.var.world.library
    const { items, pagination } = paged(c, inFolder(c, files, directory), perPage)
    return { items: items.map((file) => fileRecord(c, file, me)), pagination }
  },
  pages: (c: Call, me: Person, directory: number | null) => {
    const { pages, perPage } = c.var.world.library
    const { items, pagination } = paged(c, inFolder(c, pages, directory), perPage)
    return { items: items.map((page) => pageCard(c, page, me)), pagination }
  },
}

const folderOf = (c: Call) => findById(c, c.var.world.library.folders)

function listing(c: Call, folder: Material | null) {
  const me = signedIn(c)
  const directory = folder && folder.id
  return {
    folders: sections.folders(c, me, directory),
    files: sections.files(c, me, directory),
    pages: sections.pages(c, me, directory),
    directory: folder && folderRecord(c, folder, me),
  }
}

export const library = portalModule()

library.get('/api/v1/library', (c) => c.json({ data: listing(c, null), categories }))
library.get('/api/v1/library/directory/:id', (c) => c.json({ data: listing(c, folderOf(c)) }))

for (const kind of ['folders', 'files', 'pages'] as const) {
  library.get(`/api/v1/library/${kind}`, (c) =>
    c.json({ data: sections[kind](c, signedIn(c), null) }),
  )
  library.get(`/api/v1/library/${kind}/:id`, (c) =>
    c.json({ data: sections[kind](c, signedIn(c), folderOf(c).id) }),
  )
}

function see(material: Material, me: Person) {
  material.seenBy.delete(me.id)
  material.seenBy.add(me.id)
}

library.get('/api/v1/library/page/:id', (c) => {
  const me = signedIn(c)
  const { pages, folders } = c.var.world.library
  const page = findById(c, pages)
  const folder = folders.find(({ id }) => id === page.directory)
  const isNew = !page.seenBy.has(me.id)
  see(page, me)
  page.views += 1
  return c.json({
    page: {
      ...pageCard(c, page, me),
      modified: isNew,
      directory: folder ? folderRecord(c, folder, me) : null,
      wallpaper: `${c.var.origin}/picture/cover/library-${page.id}.svg`,
      text: page.text,
      files: page.files.map((name, i) => exampleFile(c, i + 1, name)),
      tags: page.tags.length > 0 ? page.tags.map((name, i) => ({ id: i + 1, name })) : null,
      votes: { count: page.likes.size, vote: Number(page.likes.has(me.id)) },
      comments: commentsSummary(
        c,
        { model: 'lib/library_file', id: page.id },
        materialUrl(c, 'page', page),
      ),
      views: { views: page.views },
    },
  })
})

library.post(
  '/api/v1/library/page/:id/vote',
  vote((c) => findById(c, c.var.world.library.pages)),
)

library.get('/api/v1/library/file/:id', (c) => {
  const me = signedIn(c)
  const file = findById(c, c.var.world.library.files)
  see(file, me)
  return c.json({ data: fileRecord(c, file, me) })
})

/** For the home page: new materials, or the ones read last. */
library.get('/api/v1/dashboard/library/:list', (c) => {
  const me = signedIn(c)
  const { files, pages } = c.var.world.library
  const isNewest = c.req.param('list') === 'new'
  const all = [...files, ...pages].sort(isNewest ? sorts.date : sorts.modified)
  const items = inOwnOrder(c, all.slice(0, 4)).map((one) => {
    const url = materialUrl(c, 'name' in one ? 'file' : 'page', one)
    const { id, title } = one
    const isNew = !one.seenBy.has(me.id)
    return 'name' in one
      ? { id, title, type: 'file', file: exampleFile(c, id, one.name, one.size), url, new: isNew }
      : { id, title, type: 'page', file: null, url, new: isNew }
  })
  return c.json({ data: { items } })
})
