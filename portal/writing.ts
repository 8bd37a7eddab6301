import { filePath, keepFile, type StoredFile } from './files'
import { portalModule, readForm, refuse, say, signedIn, type Call } from './http'
import type { Texts } from './texts'

/** Files, pictures, videos and emoji in texts. */
export const writing = portalModule()

/** A mention is sent as "@id5 (Анна Соколова)" and shown as a link. */
export const withMentions = (text: string) =>
  text.replaceAll(/@id(\d+) \(([^)<]+)\)/g, '<a href="/profile/$1">$2</a>')

/** HTML of a text from a plain field. */
export const asMarkup = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('\n', '<br>')

export const mebibyte = 1024 * 1024

const tooLarge: Texts = {
  ru: 'Файл слишком большой',
  en: 'The file is too large',
  ky: 'Файл өтө чоң',
  uz: 'Fayl juda katta',
}
const wrongType: Texts = {
  ru: 'Файлы такого типа загрузить нельзя',
  en: 'Files of this type can’t be uploaded',
  ky: 'Мындай түрдөгү файлдарды жүктөөгө болбойт',
  uz: 'Bunday turdagi fayllarni yuklab bo‘lmaydi',
}

/** Stores the posted file or refuses it. */
export async function takeFile(c: Call, types: RegExp, limit: number): Promise<StoredFile> {
  signedIn(c)
  const file = (await readForm(c)).file('file')
  if (!file || !types.test(file.name)) return refuse(c, 400, wrongType)
  if (file.size > limit) return refuse(c, 400, tooLarge)
  return keepFile(c.var.world, file)
}

export const pictures = /\.(png|jpe?g|gif|svg|heif|webp)$/i
export const documents = /\.(png|jpe?g|svg|gif|heif|pdf|docx?|xlsx?)$/i
/** All types but programs and archives. */
export const safeFiles =
  /^(?!.*\.(php|zip|rar|7z|exe|apk|bat|cmd|com|js|jar|msi|ppt|sh|tar|tgz|gz)$).+$/i
const media = /\.(png|jpe?g|gif|svg|heif|webp|mp4|mov|webm)$/i

export function fileRecord(c: Call, file: StoredFile) {
  const link = c.var.origin + filePath(file)
  const dot = file.name.lastIndexOf('.')
  return {
    id: file.id,
    name: file.name,
    title: file.name.slice(0, dot),
    link,
    ext: file.name.slice(dot + 1).toLowerCase(),
    size: file.bytes.byteLength,
    preview_image: pictures.test(file.name) ? link : null,
    lockDownload: false,
  }
}

for (const module of ['pulse', 'task']) {
  writing.post(`/api/v1/${module}/uploadImage`, async (c) =>
    c.json({ file: fileRecord(c, await takeFile(c, pictures, 10 * mebibyte)) }),
  )
  writing.post(`/api/v1/${module}/uploadFile`, async (c) =>
    c.json({ file: fileRecord(c, await takeFile(c, documents, 20 * mebibyte)) }),
  )
}

writing.post('/api/tinymce/upload', async (c) =>
  c.json([{ real_link: filePath(await takeFile(c, media, 1024 * mebibyte)) }]),
)

const eyes = [
  '<circle cx="17" cy="20" r="2.6"/><circle cx="31" cy="20" r="2.6"/>',
  '<path d="M13 21q4-5 8 0M27 21q4-5 8 0" fill="none" stroke="#4a3213" stroke-width="2.4"/>',
  '<circle cx="17" cy="20" r="2.6"/><path d="M27 20h8" stroke="#4a3213" stroke-width="2.4"/>',
  '<g fill="#d1493f"><path d="M17 25l-5-5a3 3 0 0 1 5-3 3 3 0 0 1 5 3zM31 25l-5-5a3 3 0 0 1 5-3 3 3 0 0 1 5 3z"/></g>',
  '<path d="M10 17h12v4a5 5 0 0 1-12 0zM26 17h12v4a5 5 0 0 1-12 0zM22 18h4v2h-4z"/>',
  '<circle cx="17" cy="20" r="4.4" fill="#fff"/><circle cx="31" cy="20" r="4.4" fill="#fff"/><circle cx="17" cy="20" r="2"/><circle cx="31" cy="20" r="2"/>',
]
const mouths = [
  '<path d="M15 29q9 9 18 0" fill="none" stroke="#4a3213" stroke-width="2.6" stroke-linecap="round"/>',
  '<path d="M14 28h20a10 10 0 0 1-20 0z"/>',
  '<path d="M17 33h14" stroke="#4a3213" stroke-width="2.6" stroke-linecap="round"/>',
  '<path d="M16 35q8-8 16 0" fill="none" stroke="#4a3213" stroke-width="2.6" stroke-linecap="round"/>',
  '<circle cx="24" cy="33" r="4"/>',
]
const skins = ['#ffd35c', '#ffb46b', '#9fd8a4', '#9cc9f2']

const things = [
  ['#d1493f', '<path d="M24 40C8 29 7 20 11 15c4-4 10-2 13 3 3-5 9-7 13-3 4 5 3 14-13 25z"/>'],
  ['#f0a442', '<path d="M24 7l5 12 13 1-10 8 3 13-11-7-11 7 3-13-10-8 13-1z"/>'],
  ['#0f8a56', '<path d="M8 25l6-6 7 7 14-15 6 6-20 21z"/>'],
  ['#4a6fa5', '<path d="M9 20h30v20H9zM7 13h34v6H7zM21 13h6v27h-6z"/>'],
  ['#0f7682', '<path d="M5 26c6-5 13-5 19 0s13 5 19 0v8c-6 5-13 5-19 0s-13-5-19 0z"/>'],
  ['#7e5ba8', '<path d="M12 10h24v8a12 12 0 0 1-24 0zM22 29h4v7h-4zM15 36h18v5H15z"/>'],
] as const

const categories = [
  {
    systemName: 'faces',
    name: { ru: 'Лица', en: 'Faces', ky: 'Жүздөр', uz: 'Yuzlar' } as Texts,
    count: eyes.length * mouths.length * skins.length,
  },
  {
    systemName: 'things',
    name: { ru: 'Знаки', en: 'Signs', ky: 'Белгилер', uz: 'Belgilar' } as Texts,
    count: things.length,
  },
]

writing.get('/api/v1/comment/graphics', (c) => {
  signedIn(c)
  return c.json(
    categories.map(({ systemName, name, count }) => ({
      systemName,
      name: say(c, name),
      smiles: Array.from({ length: count }, (_, id) => ({
        id: `${systemName}-${id}`,
        img: `/smileys/${systemName}/${id}.svg`,
      })),
    })),
  )
})

writing.get('/smileys/:category/:name', (c) => {
  const id = Number.parseInt(c.req.param('name'), 10)
  return c.body(
    `<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48" viewBox="0 0 48 48">${
      c.req.param('category') === 'faces' ? face(id) : thing(id)
    }</svg>`,
    200,
    { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' },
  )
})

function face(id: number): string {
  const mouth = mouths[id % mouths.length]
  const pair = eyes[Math.floor(id / mouths.length) % eyes.length]
  const skin = skins[Math.floor(id / mouths.length / eyes.length) % skins.length]
  return `<circle cx="24" cy="24" r="21" fill="${skin}"/><g fill="#4a3213">${pair}${mouth}</g>`
}

function thing(id: number): string {
  const [color, shape] = things[id % things.length]!
  return `<g fill="${color}">${shape}</g>`
}
