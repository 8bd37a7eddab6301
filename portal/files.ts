/*
 * Keeps uploaded files in the world's memory and serves them back at addresses built from their id
 * and name. Where no upload matches, the same address answers with a drawn picture. Example files
 * are stored nowhere: `exampleFile` describes one with a link, and the `/files/` call makes its
 * content from the name when the link is opened.
 */
import { getCookie } from 'hono/cookie'
import { portalModule, sessionCookie, signedIn, type Call } from './http'
import { pdfDocument } from './pdf'
import { drawnCover } from './pictures'
import type { World } from './world'

export interface StoredFile {
  id: number
  name: string
  type: string
  bytes: ArrayBuffer
}

/** Uploaded files. */
export const files = portalModule()

export async function keepFile(world: World, file: File): Promise<StoredFile> {
  const bytes = await file.arrayBuffer()
  // Taken after the `await`, with no pause before the push, so two uploads at the same time can't
  // get the same id. Ids 2 and 7 give 8; the 0 makes the first id 1 when there are no files.
  const id = 1 + Math.max(0, ...world.files.map(({ id }) => id))
  const stored = { id, name: file.name, type: file.type, bytes }
  world.files.push(stored)
  return stored
}

/** Address of an uploaded file. */
export function filePath({ id, name }: StoredFile): string {
  // Encoding keeps a name with a slash, space or `?` within one part of the path, so the route
  // below still matches it.
  return `/api/v1/image/${id}/${encodeURIComponent(name)}`
}

/** Address of an example picture, which is drawn by its name. */
export const coverOf = (c: Call, name: string) => `${c.var.origin}/picture/cover/${name}.svg`

/** Uploaded or example picture. */
files.get('/api/v1/image/:id/:name', (c) => {
  const { id, name } = c.req.param()
  // Both parts must match, and the id is compared as text: `01` doesn't find file 1.
  const file = c.var.world.files.find((file) => String(file.id) === id && file.name === name)
  if (!file) return drawnCover(c, `${id}/${name}`)
  // The type is the one the upload came with. `sandbox` keeps scripts in an HTML or SVG upload
  // from running when it is opened as a page, and `nosniff` holds the browser to the declared
  // type.
  return c.body(file.bytes, 200, {
    'Content-Type': file.type,
    'Content-Security-Policy': 'sandbox',
    'X-Content-Type-Options': 'nosniff',
  })
})

/** An example file of any name; its content is made when it is requested. */
export function exampleFile(c: Call, id: number, name: string, size = 184_320) {
  // The name needs a dot. `plan.v2.pdf` gives the ext `pdf` and, with four characters cut off the
  // end, the title `plan.v2`.
  const ext = name.slice(name.lastIndexOf('.') + 1)
  const link = `${c.var.origin}/files/${encodeURIComponent(name)}`
  // The same extensions as in the `/files/` call below, which draws a picture for them; keep the
  // two patterns in step, or previews would link to a document.
  const isPicture = /^(jpe?g|png)$/i.test(ext)
  return {
    id,
    name,
    title: name.slice(0, -ext.length - 1),
    link,
    ext,
    size,
    preview_image: isPicture ? link : null,
    lockDownload: false,
  }
}

files.get('/files/:name', (c) => {
  const { name } = c.req.param()
  // Comes before the session check, so pictures load without a token or cookie.
  if (/\.(jpe?g|png)$/i.test(name)) return drawnCover(c, name)
  // The app sends its token, the portal's own pages their cookie.
  if (!c.var.world.sessions.has(getCookie(c, sessionCookie) ?? '')) signedIn(c)
  // Every name that gets here receives the same kind of PDF content; the ending decides just the
  // headers, so a `.pdf` opens in the browser and others are downloaded.
  const isPdf = /\.pdf$/i.test(name)
  const type = isPdf ? 'application/pdf' : 'application/octet-stream'
  const kind = isPdf ? 'inline' : 'attachment'
  return c.body(exampleDocument(name), 200, {
    'Content-Type': type,
    'Content-Disposition': `${kind}; filename*=UTF-8''${encodeURIComponent(name)}`,
    'X-Content-Type-Options': 'nosniff',
  })
})

/**
 * Only the first title depends on the name: `plan.pdf` is headed `plan`.
 */
function exampleDocument(name: string): ArrayBuffer {
  return pdfDocument([
    {
      title: name.replace(/\.\w+$/, ''),
      paragraphs: [
        'Этот документ помогает новым сотрудникам сети «Тёплый берег» быстро войти в работу: кто за что отвечает, где искать ответы и что делать, если что-то пошло не так.',
        'Прочитайте его до конца первой недели. Вопросы задавайте наставнику или в разделе «Сообщество».',
      ],
    },
    {
      title: 'Первый день',
      paragraphs: [
        '1. Получите пропуск и форму у администратора смены.',
        '2. Пройдите вводный инструктаж по охране труда (40 минут).',
        '3. Познакомьтесь с командой и откройте в приложении свой план обучения.',
        'К концу дня у вас должен быть доступ к кассе, графику смен и базе знаний.',
      ],
    },
    {
      title: 'Гости и сервис',
      paragraphs: [
        'Здороваемся первыми, отвечаем на звонок до третьего гудка, просьбу гостя доводим до результата сами.',
        'Если гость недоволен: выслушайте, извинитесь, предложите решение в пределах 3 000 рублей и сообщите старшему смены.',
      ],
    },
    {
      title: 'Кому позвонить',
      paragraphs: [
        'Старший смены — 101, служба безопасности — 112, отдел персонала — 204.',
        'Эл. почта поддержки указана в приложении, в разделе «Помощь».',
      ],
    },
  ])
}
