import { expect, test } from 'vitest'
import { answerWith } from '@/test-portal'
import { restartApp } from '@/test-setup'
import { mainAction, periodOf, reports, sideAction, type PhotoReport } from './report'
import { useReportStore } from './report-store'
import { blockStatus, countEmptyBlocks, shownBlocks, toZone, zoneStatus } from './zone'

const report = (more: Partial<PhotoReport>) =>
  ({ canSubmit: null, canAccept: null, canDecline: null, canCleanup: null, ...more }) as PhotoReport

test.each<[Partial<PhotoReport>, string | undefined]>([
  [{ status: 'check', canAccept: true, canDecline: true }, 'accept'],
  [{ status: 'check', canAccept: false, canDecline: true }, 'decline'],
  [{ status: 'check', canAccept: false, canDecline: false }, 'decline, disabled'],
  [{ status: 'check', canAccept: false, canSubmit: true }, undefined],
  [{ status: 'in_work', canSubmit: true }, 'submit'],
  [{ status: 'modification', canSubmit: false, canAccept: true }, 'submit, disabled'],
  [{ status: 'completed' }, undefined],
])('the main action of the report %o is %s', (fields, expected) => {
  const action = mainAction(report(fields), 0)
  expect(action && action.step + (action.disabled ? ', disabled' : '')).toBe(expected)
})

test('a disabled action explains why', () => {
  expect(mainAction(report({ status: 'in_work', canSubmit: false }), 2)?.tooltip).toBeTruthy()
  expect(sideAction(report({ canCleanup: false }))).toMatchObject({ disabled: true })
  expect(sideAction(report({ canCleanup: false }))?.tooltip).toBeTruthy()
  expect(sideAction(report({}))).toBeUndefined()
})

test('a period is shown as far as its dates are known', () => {
  const day = (date: string) => new Date(date).getTime() / 1000
  const [start, finish] = [day('2021-03-03T09:00'), String(day('2021-03-05T09:00'))]
  expect(periodOf({ start, finish })).toMatch(/^3 — 5 .*2021/)
  expect(periodOf({ start: null, finish: null })).toBe('')
})

test('a zone’s own photos count as a block', () => {
  const photos = (totalRecords: number, ids: number[]) => ({
    items: ids.map((id) => ({ id })),
    pagination: { currentPage: 1, totalPages: 2, totalRecords },
  })
  const zone = toZone({
    id: 1,
    title: 'Зал',
    status: 'accepted',
    globalStatus: 'modification',
    photos: photos(0, []),
    subZones: [
      { id: 2, title: 'Полки', status: 'modification', photos: photos(12, [7, 8]) },
      { id: 3, title: 'Свет', status: 'new', photoCount: 4, photos: null },
    ],
  })
  expect(zone.blocks.map(blockStatus)).toEqual(['empty', 'modification', 'new'])
  expect(zoneStatus(zone)).toBe('modification')
  expect(countEmptyBlocks([zone])).toBe(1)
  expect(shownBlocks(zone, () => false).map(({ id }) => id)).toEqual([2, 3])
  expect(shownBlocks(zone, () => true)).toHaveLength(3)
  // Photos that came only as a number are still to be loaded.
  expect(zone.blocks.map(({ page }) => page)).toEqual([1, 1, 0])

  // A photo was just uploaded into an empty block.
  expect(blockStatus({ ...zone.blocks[0]!, status: 'empty', count: 1 })).toBe('new')
})

test('an uploaded photo whose answer was lost is found on any page', async () => {
  restartApp()
  const path = '/api/v1/photo-report/reports/5/zones/8'
  let name = ''
  const requests = answerWith({
    // The photo is saved, but the answer is empty.
    [`POST ${path}`]: async ({ data }) => {
      name = data.get('file').name
      return {}
    },
    [`GET ${path}`]: async ({ params: { page } }) => {
      const items = [{ id: page, image: { name: page === 3 ? name : 'Полка.jpg' } }]
      return { data: { data: { items, pagination: { currentPage: page, totalPages: 4 } } } }
    },
  })
  const file = new File(['.'], 'Полка.jpg', { lastModified: 1 })
  const card = await useReportStore().uploadPhoto({ reportId: 5, blockId: 8, file })
  expect(card.id).toBe(3)
  expect(requests.filter(({ method }) => method === 'POST')).toHaveLength(1)
})

test('the user’s photos count as deleted if the answer is lost and none is left', async () => {
  let canCleanup = true
  const path = '/api/v1/photo-report/reports/5'
  answerWith({
    [`GET ${path}`]: async () => ({ data: { report: { id: 5, status: 'in_work', canCleanup } } }),
    async [`POST ${path}/cleanup`]() {
      canCleanup = false
      return { status: 504 }
    },
  })
  await useReportStore().takeStep({ id: 5, step: 'cleanup' })
  expect(reports.get(5)).toMatchObject({ canCleanup: false })
})
