import { expect, test } from 'vitest'
import { usePlatformStore } from '@/core/portal/platform'
import { setTexts } from '@/core/texts/texts'
import {
  addToSection,
  canDownload,
  contentsText,
  librarySection,
  remainingItems,
  withLaterPages,
  type LibraryFile,
} from './material'
import ru from './texts/ru.json'

setTexts('ru', 'modules', ru)

const records = (from: number, count: number) =>
  Array.from({ length: count }, (_, i) => ({ id: from + i }))
const page = (currentPage: number, items: { id: number }[], totalRecords: number) =>
  librarySection('files', {
    items,
    pagination: { currentPage, recordsPerPage: 24, totalRecords, totalPages: 4 },
  })

test('"show more" shows the next page’s size and the rest; repeated items are listed once', () => {
  const section = page(1, records(1, 24), 76 + 24)
  expect(remainingItems(section)).toEqual({ next: 24, rest: 76 })
  addToSection(section, page(2, records(24, 24), 50))
  expect(section.items).toHaveLength(47)
  expect(remainingItems(section)).toEqual({ next: 3, rest: 3 })
  addToSection(section, page(4, records(48, 2), 50))
  expect(remainingItems(section)).toBeUndefined()
})

test('a folder opened again keeps its later pages if the first page is unchanged', () => {
  const known = page(1, records(1, 24), 48)
  addToSection(known, page(2, records(25, 24), 48))
  const reload = (from: number, total: number) => {
    const fresh = { items: [page(1, records(from, 24), total)], hasMore: false }
    return withLaterPages(fresh, [known]).items[0]!.items.length
  }
  expect([reload(1, 48), reload(1, 49), reload(2, 48)]).toEqual([48, 24, 24])
})

test.each([
  [{}, '0\u00A0файлов'],
  [{ folders: 0, files: 0, pages: 21 }, '21\u00A0страница'],
  [{ folders: 2, files: 3, pages: 0 }, '2\u00A0папки\u00A0 3\u00A0файла'],
])('a folder with %o shows "%s"', (counters, text) => {
  expect(contentsText(counters)).toBe(text)
})

test.each([
  [{ ext: 'PDF' }, true, false],
  [{ ext: 'pdf', lockDownload: true }, false, false],
  [{ ext: 'docx' }, true, true],
  [{ ext: 'docx', link: '' }, false, false],
])('%o can be downloaded: %s; if the portal forbids PDF downloads: %s', (record, allowed, kept) => {
  const article = { file: { link: 'https://x/1', ...record } } as LibraryFile
  usePlatformStore().$patch({ pdfDownloadAvailable: true })
  expect(canDownload(article)).toBe(allowed)
  usePlatformStore().$patch({ pdfDownloadAvailable: false })
  expect(canDownload(article)).toBe(kept)
})
