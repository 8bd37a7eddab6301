import { createMemoryHistory, createRouter } from 'vue-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { usePlatformStore } from '@/core/portal/platform'
import { setCurrentRouter } from '@/core/router/current'
import { useAuthStore } from '@/core/session/auth'
import { modalsStack } from '@/core/windows/stack'
import { toasts } from '@/core/windows/toast'
import { openImageViewer } from '@/ui/media/image-viewer'
import { fileIconName, fileSize, openFile, type FileItem } from './file'
import { validateFiles } from './validate-files'
import { pdfSource } from './pdf/pdf-source'

vi.mock('@/ui/media/image-viewer')

const portal = 'https://portal.example'
beforeEach(() => {
  usePlatformStore().baseUrl = portal
  useAuthStore().setToken('secret')
})

test.for([
  [999, '0 КБ'],
  [1_000_000, '1000 КБ'],
  [1_000_001, '1 МБ'],
  [10_485_760, '10,4 МБ'],
] as const)('%d bytes are %s', ([size, text]) => {
  expect(fileSize({ size })).toBe(text)
})

test.for([
  [{ ext: 'PPTX' }, 'ppt'],
  [{ link: `${portal}/report.PDF?version=1.2#page=3` }, 'file-pdf'],
  [{ ext: '', link: 'photo.JPeG' }, 'file-image'],
  [{ link: `${portal}/files/12` }, 'file'],
  [{}, 'file'],
] as const)('%o has the icon %s', ([file, icon]) => {
  expect(fileIconName(file)).toBe(icon)
})

const file = (name: string, more: Partial<FileItem> = {}): FileItem => {
  return { id: name, name, title: 'Отчёт', size: 1, link: `${portal}/${name}`, ...more }
}
const drawing = file('scheme.svg', { preview_image: 'small.png' })
const photo = file('photo.JPG')

test.for([
  ['a photo', photo, {}, 'viewer photo.JPG'],
  ['a photo beside others', photo, { galleryItems: [drawing] }, 'viewer photo.JPG scheme.svg'],
  ['a drawing with a preview', drawing, { galleryItems: [photo, drawing] }, 'viewer scheme.svg'],
  ['a drawing without', file('scheme.svg'), {}, 'portal scheme.svg'],
  ['a photo in a list', photo, { isOpenGallery: false }, 'portal photo.JPG'],
  ['a table', file('table.xlsx'), { isShowDownloadConfirm: false }, 'portal table.xlsx'],
  ['a PDF', file('report.PDF'), {}, '/pdf-viewer?file=report.PDF&title=Отчёт'],
  [
    'a locked PDF',
    file('report.pdf', { lockDownload: true }),
    { isOpenGallery: false },
    '/pdf-viewer?file=report.pdf&title=Отчёт&disablePdfDownload=true',
  ],
] as const)('opening %s', async ([, file, options, place]) => {
  const component = { render: () => null }
  const routes = [
    { path: '/', component },
    { path: '/pdf-viewer', name: 'pdf-viewer', component },
  ]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push('/')
  setCurrentRouter(router)
  const seen: string[] = []
  const plain = (address: string) => decodeURIComponent(address).replaceAll(`${portal}/`, '')
  router.afterEach(({ fullPath }) => void seen.push(plain(fullPath)))
  vi.mocked(openImageViewer).mockImplementation((first, all = []) => {
    expect(all).toContain(first)
    seen.push(`viewer ${all.map(plain).join(' ')}`)
  })
  vi.stubGlobal('open', (url: string) => {
    seen.push(`portal ${plain(new URL(url).searchParams.get('returnUrl')!)}`)
  })
  await openFile(file, options)
  await vi.waitFor(() => expect(seen).toEqual([place]))
})

test('a question may be asked before a file opens in the browser, once for a double tap', async () => {
  const open = vi.fn()
  vi.stubGlobal('open', open)
  const plan = file('plan.docx')
  const opened = openFile(plan, { isShowDownloadConfirm: true })
  expect(open).not.toHaveBeenCalled()
  modalsStack.pop()?.listeners.closed(true)
  await opened
  await openFile(plan)
  expect(open).toHaveBeenCalledOnce()
})

const picked = (name: string, type = '', size = 10) => {
  return new File([new Uint8Array(size)], name, { type })
}
const pdf = picked('Отчёт.PDF', 'application/pdf')
const png = picked('схема.png', 'image/png')
const exe = picked('setup.exe')
const film = picked('film.pdf', '', 11_000_000)

test.for([
  ['nothing', [], {}, false, 0],
  ['one file', pdf, {}, ['Отчёт.PDF'], 0],
  ['a wrong type and one too many', [exe, pdf], {}, ['Отчёт.PDF'], 2],
  ['only wrong ones', [exe, film], { maxCount: 2 }, { types: 1, size: 1, maxCount: false }, 2],
  ['an empty one', [picked('пусто.pdf', '', 0), pdf], { maxCount: 2 }, ['Отчёт.PDF'], 1],
  ['any size', film, { size: 0 }, ['film.pdf'], 0],
  ['any type', exe, { types: [] }, ['setup.exe'], 0],
  [
    'types as text',
    [pdf, png, exe],
    { types: '.pdf, image/*', maxCount: -3 },
    ['Отчёт.PDF', 'схема.png'],
    1,
  ],
  [
    'a name that only ends like a type',
    picked('xpng'),
    {},
    { types: 1, size: false, maxCount: false },
    1,
  ],
  ['too many, first ones kept', [pdf, png], {}, ['Отчёт.PDF'], 1],
  [
    'too many, all declined',
    [pdf, png],
    { maxCountProcess: 'decline' },
    { types: false, size: false, maxCount: true },
    1,
  ],
  ['more than fit beside the others', [pdf, png], { maxCount: 3, taken: 2 }, ['Отчёт.PDF'], 1],
  [
    'a wrong one, which declines all',
    [pdf, exe],
    { maxCount: 2, declineOnAnyError: true },
    { types: 1, size: false, maxCount: false },
    1,
  ],
] as const)('choosing %s', ([, files, options, expected, messages]) => {
  const answer = validateFiles(files, options)
  const got = answer && !answer.withErrors ? answer.files.map(({ name }) => name) : answer
  expect(got).toEqual(
    expected === false || Array.isArray(expected) ? expected : { withErrors: true, ...expected },
  )
  const shown = toasts.pop()?.message ?? ''
  expect(shown.match(/<p>.+?<\/p>/g) ?? []).toHaveLength(messages)
})

test.for([
  [`${portal}/files/a.pdf`, true],
  ['/files/a.pdf', true],
  [`${portal}:8443/a.pdf`, false],
  [`${portal}.evil.example/a.pdf`, false],
  [`https://evil.example/?from=${portal}/a.pdf`, false],
  ['//evil.example/a.pdf', false],
  // Requested by https.
  ['http://portal.example/a.pdf', true],
] as const)('the request for %s contains the token: %s', ([address, isPortal]) => {
  const { httpHeaders, withCredentials } = pdfSource(address)
  expect(httpHeaders).toEqual(isPortal ? { authorization: 'secret' } : undefined)
  expect(withCredentials).toBe(isPortal)
})
