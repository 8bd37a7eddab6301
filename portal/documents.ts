import { exampleFile, filePath, keepFile } from './files'
import { findById, paged, portalModule, readForm, refuse, signedIn, type Call } from './http'
import { personSummary } from './users'

interface DocumentKind {
  id: number
  title: string
  color: string
  hasTemplate: boolean
  /** HTML. */
  instruction: string
  /** The person responsible; some documents have none. */
  responsibleId: number | null
}

interface DocumentRequest {
  documentId: number
  personId: number
  files: string[]
  comment: string
}

/** Documents that employees can request. */
export interface DocumentsWorld {
  kinds: DocumentKind[]
  requests: DocumentRequest[]
}

const steps =
  '<p>Справку готовим три рабочих дня и присылаем на вашу почту.</p><ul><li>Укажите в комментарии, для какой организации она нужна.</li><li>Если нужен оригинал с печатью, напишите, в какой магазин его привезти.</li></ul><p>Вопросы: <a href="tel:+78125550204">отдел кадров, 204</a>.</p>'

type Row = Pick<DocumentKind, 'title'> & Partial<DocumentKind>

const rows: Row[] = [
  { title: 'Справка о доходах', color: '47,111,237', instruction: steps, responsibleId: 22 },
  {
    title: 'Заявление на отпуск',
    color: '11,125,78',
    hasTemplate: true,
    instruction:
      '<p>Подайте заявление не позднее чем за 14 дней.</p><div class="accordion"><p class="accordion-title">Кто согласует даты</p><p>Управляющий магазином. Поставьте его в копию.</p></div>',
    responsibleId: 22,
  },
  {
    title: 'Заявление на перевод в другой магазин',
    color: '138,70,211',
    hasTemplate: true,
    responsibleId: 4,
  },
  { title: 'Копия трудового договора', color: '194,87,0', instruction: steps, responsibleId: 20 },
  {
    title: 'Возмещение расходов на медицинскую комиссию',
    color: '204,54,48',
    hasTemplate: true,
    instruction: '<p>Приложите чек и копию договора с клиникой.</p>',
    responsibleId: 20,
  },
  { title: 'Пропуск на парковку', color: '15,118,130', responsibleId: 25 },
  { title: 'Доступ к складской программе', color: '83,92,107', instruction: steps },
  { title: 'Справка для посольства', color: '47,111,237', instruction: steps, responsibleId: 22 },
]

export function exampleDocuments(): DocumentsWorld {
  return {
    requests: [],
    kinds: rows.map((row, i) => ({
      id: 21 + i,
      color: '47,111,237',
      hasTemplate: false,
      instruction: '',
      responsibleId: null,
      ...row,
    })),
  }
}

function responsible(c: Call, { responsibleId }: DocumentKind) {
  const person = c.var.world.people.find(({ id }) => id === responsibleId)
  if (!person) return null
  const { avatar, ...summary } = personSummary(c, person)
  return {
    ...summary,
    userId: person.id,
    email: person.email,
    messenger: !person.deleted,
    avatar: { ...avatar, deleted: person.deleted },
  }
}

function card(c: Call, kind: DocumentKind) {
  const { id, title, color, hasTemplate } = kind
  const url = exampleFile(c, id, `${title}.docx`).link
  return { id, title, color, url, hasTemplate, responsible: responsible(c, kind) }
}

export const documents = portalModule()

documents.get('/api/v1/documents', (c) => {
  signedIn(c)
  const { items, pagination } = paged(c, c.var.world.documents.kinds)
  return c.json({ items: items.map((kind) => card(c, kind)), pagination })
})

const find = (c: Call) => findById(c, c.var.world.documents.kinds)

documents.get('/api/v1/documents/:id', (c) => {
  signedIn(c)
  const kind = find(c)
  return c.json({ item: { ...card(c, kind), instruction: kind.instruction } })
})

documents.post('/api/v1/documents/uploadFile', async (c) => {
  signedIn(c)
  const file = (await readForm(c)).file('file')
  if (!file) {
    return refuse(c, 400, {
      ru: 'Выберите файл',
      en: 'Choose a file',
      ky: 'Файлды тандаңыз',
      uz: 'Faylni tanlang',
    })
  }
  const stored = await keepFile(c.var.world, file)
  const { id, name } = stored
  const ext = name.slice(name.lastIndexOf('.') + 1)
  const link = c.var.origin + filePath(stored)
  return c.json({ file: { id, name, ext, size: file.size, link } })
})

documents.post('/api/v1/documents/:id/send', async (c) => {
  const me = signedIn(c)
  const kind = find(c)
  const form = await readForm(c)
  const files = form.texts('files[]')
  if (kind.hasTemplate && files.length === 0) {
    return refuse(c, 400, {
      ru: 'Приложите заполненный шаблон',
      en: 'Attach the filled-in template',
      ky: 'Толтурулган үлгүнү тиркеңиз',
      uz: 'Toʻldirilgan shablonni biriktiring',
    })
  }
  c.var.world.documents.requests.push({
    documentId: kind.id,
    personId: me.id,
    files,
    comment: form.text('comment'),
  })
  return c.json({ result: true })
})
