import { keepFile } from './files'
import {
  inOwnOrder,
  notFound,
  pagedInOrder,
  portalModule,
  readForm,
  refuse,
  seconds,
  signedIn,
  type Call,
} from './http'
import type { Person } from './people'
import { criteria, type HistoryEntry, type Photo } from './photo-reports-example'
import { allowed, isAdmin, photosOf, roles, imageAnswer } from './photo-reports-rights'
import { personOf, personSummary } from './users'
import { fileRecord, withMentions } from './writing'

/** Photos of a report: evaluation, new versions, comments. */
export const photoReportPhotos = portalModule()

const base = '/api/v1/photo-report'
const world = (c: Call) => c.var.world.photoReports

function find(
  c: Call,
  matches: (photo: Photo) => boolean = ({ id }) => id === Number(c.req.param('id')),
) {
  const me = signedIn(c)
  const report = world(c).reports.find((report) => photosOf(report).some(matches))
  if (!report) return refuse(c, 404, notFound)
  const all = photosOf(report, (photos) => inOwnOrder(c, photos))
  const at = all.findIndex(matches)
  const photo = all[at]!
  const { isStaff, isInspector } = roles(c, me, report.departmentId)
  allowed(c, isStaff || isInspector)
  const isOpen = report.status === 'in_work' || report.status === 'modification'
  return {
    me,
    report,
    photo,
    prevPhotoId: all[at - 1]?.id ?? null,
    nextPhotoId: all[at + 1]?.id ?? null,
    rights: {
      canUpdate: isStaff && isOpen && photo.status === 'modification',
      canDelete: isStaff && isOpen && photo.authorId === me.id && photo.status === 'new',
      canComment: true,
      canModerate: isInspector && report.status === 'check',
      canRate: isInspector && report.status === 'check',
    },
  }
}

function photoAnswer(
  c: Call,
  { me, report, photo, prevPhotoId, nextPhotoId, rights }: ReturnType<typeof find>,
) {
  const zone = report.zones.find((zone) =>
    [zone, ...zone.subZones].some((block) => block.photos.includes(photo)),
  )!
  const block = zone.subZones.find(({ photos }) => photos.includes(photo))
  return {
    id: photo.id,
    image: imageAnswer(c, photo),
    status: photo.status,
    percent: photo.percent,
    zones: [zone, ...(block ? [block] : [])].map(({ title }) => ({ title })),
    comments: {
      new:
        photo.history.some(({ type, authorId }) => type === 'comment' && authorId !== me.id) &&
        !photo.readBy.has(me.id),
    },
    prevPhotoId,
    nextPhotoId,
    criteria: {
      items: criteria.map((criterion) => ({
        ...criterion,
        selected: photo.marks?.has(criterion.id) ?? null,
      })),
    },
    ...rights,
  }
}

photoReportPhotos.get(`${base}/photo/:id`, (c) => c.json({ photo: photoAnswer(c, find(c)) }))

photoReportPhotos.delete(`${base}/photo/:id`, (c) => {
  const { report, photo, rights } = find(c)
  allowed(c, rights.canDelete)
  for (const block of report.zones.flatMap((zone) => [zone, ...zone.subZones])) {
    block.photos = block.photos.filter((other) => other !== photo)
  }
  return c.json({ result: true })
})

function addEntry(
  c: Call,
  photo: Photo,
  me: Person,
  more: Omit<HistoryEntry, 'id' | 'authorId' | 'created'>,
) {
  const added = { id: (world(c).lastId += 1), authorId: me.id, created: new Date(), ...more }
  photo.history.unshift(added)
  return added
}

function setStatus(c: Call, photo: Photo, me: Person, toStatus: Photo['status']) {
  addEntry(c, photo, me, { type: 'status', fromStatus: photo.status, toStatus })
  photo.status = toStatus
}

photoReportPhotos.post(`${base}/photo/:id/:verdict{accept|decline}`, async (c) => {
  const { photo, me, rights } = find(c)
  allowed(c, rights.canRate)
  const form = await readForm(c)
  photo.marks = new Set(criteria.flatMap((_, i) => Number(form.text(`criteria[${i}]`)) || []))
  photo.percent = photo.marks.size * 25
  setStatus(c, photo, me, c.req.param('verdict') === 'accept' ? 'accepted' : 'modification')
  return c.json({ photo: photoAnswer(c, find(c)) })
})

async function upload(c: Call) {
  const file = (await readForm(c)).file('file') ?? refuse(c, 400, notFound)
  return c.json({ file: fileRecord(c, await keepFile(c.var.world, file)) })
}

photoReportPhotos.post(`${base}/photo/:id/update/upload`, async (c) => {
  allowed(c, find(c).rights.canUpdate)
  return upload(c)
})

photoReportPhotos.patch(`${base}/photo/:id/update`, async (c) => {
  const { photo, me, rights } = find(c)
  allowed(c, rights.canUpdate)
  const id = Number((await readForm(c)).text('file'))
  const file = c.var.world.files.find((file) => file.id === id)
  if (file) {
    photo.image = { id: file.id, name: file.name }
    addEntry(c, photo, me, { type: 'image', image: photo.image })
  }
  setStatus(c, photo, me, 'fixed')
  return c.json({ result: true })
})

function entryAnswer(c: Call, entry: HistoryEntry, me: Person) {
  const author = personOf(c, entry.authorId)
  const isOwn = entry.authorId === me.id
  return {
    ...entry,
    author: personSummary(c, author),
    created: seconds(entry.created),
    image: entry.image && imageAnswer(c, { image: entry.image }),
    files: c.var.world.files
      .filter(({ id }) => entry.files?.some((file) => file.id === id))
      .map((file) => fileRecord(c, file)),
    canEdit: entry.type === 'comment' && isOwn,
    canDelete: entry.type === 'comment' && (isOwn || isAdmin(me)),
  }
}

photoReportPhotos.get(`${base}/photo/:id/comments`, (c) => {
  const { photo, me } = find(c)
  photo.readBy.add(me.id)
  const { items, pagination } = pagedInOrder(
    c,
    photo.history,
    Number(c.req.query('pageSize')) || 20,
  )
  return c.json({ data: { items: items.map((entry) => entryAnswer(c, entry, me)), pagination } })
})

async function content(c: Call) {
  const form = await readForm(c)
  const files = Array.from({ length: 5 }, (_, i) => Number(form.text(`files[${i}]`)))
  return {
    text: withMentions(form.text('text')),
    files: files.flatMap((id) => {
      const file = c.var.world.files.find((file) => file.id === id)
      return file ? [{ id: file.id, name: file.name }] : []
    }),
  }
}

photoReportPhotos.post(`${base}/photo/:id/comments`, async (c) => {
  const { photo, me } = find(c)
  const added = addEntry(c, photo, me, { type: 'comment', ...(await content(c)) })
  return c.json({ data: entryAnswer(c, added, me) })
})

photoReportPhotos.post(`${base}/photo/:id/comments/upload`, async (c) => {
  find(c)
  return upload(c)
})

function findComment(c: Call) {
  const id = Number(c.req.param('comment'))
  const { photo, me } = find(c, ({ history }) => history.some((entry) => entry.id === id))
  return { photo, me, comment: photo.history.find((entry) => entry.id === id)! }
}

photoReportPhotos.patch(`${base}/comment/:comment`, async (c) => {
  const { me, comment } = findComment(c)
  allowed(c, entryAnswer(c, comment, me).canEdit)
  Object.assign(comment, await content(c), { modified: true })
  return c.json({ data: entryAnswer(c, comment, me) })
})

photoReportPhotos.delete(`${base}/comment/:comment`, (c) => {
  const { photo, me, comment } = findComment(c)
  allowed(c, entryAnswer(c, comment, me).canDelete)
  photo.history = photo.history.filter((entry) => entry !== comment)
  return c.json({ result: true })
})
