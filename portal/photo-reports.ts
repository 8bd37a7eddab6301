import { keepFile } from './files'
import {
  findById,
  notFound,
  paged,
  portalModule,
  readForm,
  refuse,
  say,
  seconds,
  signedIn,
  type Call,
} from './http'
import { fullName, type Person } from './people'
import {
  exampleReports,
  templates,
  type Photo,
  type Report,
  type Zone,
} from './photo-reports-example'
import { photoReportPhotos } from './photo-reports-photos'
import { allowed, isAdmin, photosOf, roles, imageAnswer } from './photo-reports-rights'
import { inDays } from './times'
import { personSummary } from './users'

interface Department {
  id: number
  title: string
  headId: number | null
  inspectorIds: number[]
  /** People who take the photos. */
  staffIds: number[]
}

/** Photo reports. */
export interface PhotoReportsWorld {
  departments: Department[]
  reports: Report[]
  lastId: number
}

const cities = ['Казань', 'Самара', 'Уфа', 'Пермь', 'Омск', 'Тверь', 'Бишкек', 'Ташкент']
const streets = ['Речная', 'Садовая', 'Вокзальная']

export function examplePhotoReports(people: Person[]): PhotoReportsWorld {
  const of = (department: string) =>
    people.filter((person) => person.department === department).map(({ id }) => id)
  const department = (
    id: number,
    title: string,
    headId: number | null,
    inspectorIds: number[],
    staffIds: number[] = of(title),
  ) => ({ id, title, headId, inspectorIds, staffIds })
  return {
    departments: [
      department(1, 'Магазин «Маяк»', 1, [14, 4, 16]),
      department(2, 'Магазин «Набережная»', 14, [1]),
      department(3, 'Склад', 16, [1, 4]),
      department(
        4,
        'Выездная торговля и сезонные ярмарки Приволжского федерального округа',
        1,
        [],
        [1],
      ),
      ...cities.flatMap((city, i) =>
        streets.map((street, j) =>
          department(10 + i * 3 + j, `${city}, ${street} улица`, 14, [1, 4], [14]),
        ),
      ),
    ],
    ...exampleReports(),
  }
}

export const photoReports = portalModule()
photoReports.route('/', photoReportPhotos)

const base = '/api/v1/photo-report'
const world = (c: Call) => c.var.world.photoReports
function findDepartment(c: Call) {
  const me = signedIn(c)
  const department = findById(c, world(c).departments)
  const { isStaff, isInspector } = roles(c, me, department.id)
  allowed(c, isStaff || isInspector)
  return { me, department, isStaff, isInspector }
}

function findReport(c: Call) {
  const me = signedIn(c)
  const report = findById(c, world(c).reports)
  const { isStaff, isInspector } = roles(c, me, report.departmentId)
  allowed(c, isStaff || isInspector)
  return { me, report }
}

/** The average score of the judged photos. */
function percentOf(report: Report): number | null {
  const judged = photosOf(report).flatMap(({ percent }) => percent ?? [])
  if (judged.length === 0 || report.status === 'in_work') return null
  return Math.round(judged.reduce((sum, percent) => sum + percent, 0) / judged.length)
}

function reportAnswer(c: Call, report: Report, me: Person) {
  const { isStaff, isInspector } = roles(c, me, report.departmentId)
  const { status } = report
  const photos = photosOf(report)
  const isOpen = status === 'in_work' || status === 'modification'
  const blocks = report.zones.flatMap((zone) => [zone, ...zone.subZones])
  const percent = percentOf(report)
  const department = world(c).departments.find(({ id }) => id === report.departmentId)!
  return {
    id: report.id,
    title: report.title,
    description: report.description,
    status,
    percent,
    start: seconds(report.start),
    finish: report.finish && seconds(report.finish),
    new: !report.seenBy.has(me.id),
    department: { id: department.id, title: department.title },
    canUpload: isStaff && isOpen,
    canEdit: isStaff && status === 'in_work',
    canDelete: (isStaff && status === 'in_work') || isAdmin(me),
    canDownload: percent !== null,
    ...(isStaff &&
      isOpen && {
        canSubmit:
          status === 'in_work'
            ? blocks.every((block) => block.photos.length > 0)
            : photos.every((photo) => photo.status !== 'modification'),
        canCleanup: photos.some(({ authorId }) => authorId === me.id),
      }),
    ...(isInspector &&
      status === 'check' && {
        canAccept: photos.length > 0 && photos.every((photo) => photo.status === 'accepted'),
        canDecline: photos.some((photo) => photo.status === 'modification'),
      }),
  }
}

/** A photo as in the blocks of a report. */
function card(c: Call, photo: Photo, me: Person) {
  const comments = photo.history.filter(({ type }) => type === 'comment')
  return {
    id: photo.id,
    image: imageAnswer(c, photo),
    status: photo.status,
    percent: photo.percent,
    comments: {
      count: comments.length,
      new: comments.some(({ authorId }) => authorId !== me.id) && !photo.readBy.has(me.id),
    },
  }
}

function pageOf(c: Call, photos: Photo[], me: Person, status?: string) {
  const shown = photos.filter((photo) => !status || photo.status === status)
  const { items, pagination } = paged(c, shown, Number(c.req.query('pageSize')) || 10)
  return { items: items.map((photo) => card(c, photo, me)), pagination }
}

/** The most urgent status of the photos. */
function statusOf(photos: Photo[]) {
  const order = ['modification', 'new', 'fixed', 'accepted'] as const
  return order.find((status) => photos.some((photo) => photo.status === status)) ?? 'empty'
}

function zoneAnswer(c: Call, zone: Zone, me: Person) {
  const status = c.req.query('status')
  return {
    id: zone.id,
    title: zone.title,
    description: zone.description,
    status: statusOf(zone.photos),
    globalStatus: statusOf([zone, ...zone.subZones].flatMap(({ photos }) => photos)),
    photos: pageOf(c, zone.photos, me, status),
    subZones: zone.subZones.map(({ id, title, photos }) => ({
      id,
      title,
      status: statusOf(photos),
      photoCount: photos.length,
      photos: pageOf(c, photos, me, status),
    })),
  }
}

const tabTitles = {
  my: { ru: 'Мои отделы', en: 'My departments', ky: 'Менин бөлүмдөрүм', uz: 'Boʻlimlarim' },
  inspect: { ru: 'На проверке', en: 'To review', ky: 'Текшерүүдө', uz: 'Tekshiruvda' },
}

photoReports.get(`${base}/departments/tabs`, (c) => {
  const me = signedIn(c)
  const { departments } = world(c)
  const is = (role: 'isStaff' | 'isInspector') =>
    departments.some(({ id }) => roles(c, me, id)[role])
  return c.json({
    tabs: [
      ...(is('isStaff') ? [{ key: 'my', text: say(c, tabTitles.my), role: 'employee' }] : []),
      ...(is('isInspector')
        ? [{ key: 'inspect', text: say(c, tabTitles.inspect), role: 'inspector' }]
        : []),
    ],
  })
})

photoReports.get(`${base}/departments`, (c) => {
  const me = signedIn(c)
  const { tab, search = '', sort = 'last_modified', direction } = c.req.query()
  const rows = world(c)
    .departments.filter(({ id, title }) => {
      const { isStaff, isInspector } = roles(c, me, id)
      const isOfTab =
        tab === 'my' ? isStaff : tab === 'inspect' ? isInspector : isStaff || isInspector
      return isOfTab && title.toLowerCase().includes(search.toLowerCase())
    })
    .map(({ id, title }) => {
      const reports = world(c).reports.filter(({ departmentId }) => departmentId === id)
      const changed = Math.max(0, ...reports.map(({ modified }) => modified.getTime()))
      return {
        id,
        title,
        new: reports.some(({ seenBy }) => !seenBy.has(me.id)),
        lastModified: changed ? seconds(new Date(changed)) : null,
        inWorkAmount: reports.filter(({ status }) => status === 'check').length,
        inModificationAmount: reports.filter(({ status }) => status === 'modification').length,
      }
    })
  const value = (row: (typeof rows)[number]) =>
    sort === 'in_work_amount'
      ? row.inWorkAmount
      : sort === 'in_modification_amount'
        ? row.inModificationAmount
        : Number(row.lastModified)
  rows.sort((a, b) => (direction === 'ASC' ? 1 : -1) * (value(a) - value(b)))
  return c.json({ data: paged(c, rows, 15) })
})

photoReports.get(`${base}/departments/:id{[0-9]+}`, (c) => {
  const { department, isStaff } = findDepartment(c)
  const { people } = c.var.world
  const person = (id: number | null) => people.find((person) => person.id === id)
  const head = person(department.headId)
  return c.json({
    data: {
      id: department.id,
      title: department.title,
      ...(head && { head: { id: head.id, name: fullName(head) } }),
      inspectors: department.inspectorIds.flatMap((id) => {
        const inspector = person(id)
        return inspector ? [{ ...personSummary(c, inspector), url: `/profile/${id}` }] : []
      }),
      hasRules: true,
      canCreateReport: isStaff ? department.id !== 4 : null,
      templates:
        isStaff && department.id !== 4
          ? templates.map(({ id, title, deadline }) => ({ id, title, deadline }))
          : [],
    },
  })
})

photoReports.get(`${base}/departments/:id{[0-9]+}/reports`, (c) => {
  const { me, department } = findDepartment(c)
  const { status = 'all', title = '' } = c.req.query()
  const shown = world(c)
    .reports.filter(
      (report) =>
        report.departmentId === department.id &&
        (status === 'all' || report.status === status) &&
        report.title.toLowerCase().includes(title.toLowerCase()),
    )
    .sort((a, b) => b.start.getTime() - a.start.getTime())
  const { items, pagination } = paged(c, shown, 10)
  return c.json({ data: { items: items.map((report) => reportAnswer(c, report, me)), pagination } })
})

photoReports.post(`${base}/departments/:id{[0-9]+}/reports`, async (c) => {
  const { me, department, isStaff } = findDepartment(c)
  allowed(c, isStaff)
  const form = await readForm(c)
  const template = templates.find(({ id }) => String(id) === form.text('template'))
  const title = form.text('title').trim()
  if (!template || !title || title.length > 80) {
    return refuse(c, 400, {
      ru: 'Выберите шаблон и дайте фотоотчёту название',
      en: 'Choose a template and name the photo audit',
      ky: 'Үлгүнү тандап, фотоотчётко ат бериңиз',
      uz: 'Andozani tanlang va fotohisobotga nom bering',
    })
  }
  const next = () => (world(c).lastId += 1)
  const report: Report = {
    id: next(),
    departmentId: department.id,
    title,
    description: template.title,
    status: 'in_work',
    start: new Date(),
    finish: inDays(template.deadline),
    modified: new Date(),
    seenBy: new Set([me.id]),
    zones: template.zones.map(([name, description, ...subZones]) => ({
      id: next(),
      title: name,
      description,
      photos: [],
      subZones: subZones.map((title) => ({ id: next(), title, photos: [] })),
    })),
  }
  world(c).reports.push(report)
  return c.json({ report: reportAnswer(c, report, me) })
})

photoReports.get(`${base}/manual`, (c) => {
  signedIn(c)
  return c.json({
    manualText: `<h3>Что снимаем</h3><p>Каждую зону — целиком, при рабочем освещении и до открытия магазина. На фото видны ценники и края полок.</p>
      <h3>Как оцениваем</h3><ul><li>товар стоит по планограмме;</li><li>ценники на месте и читаются;</li><li>полки и пол чистые;</li><li>проход шире 120 сантиметров.</li></ul>
      <p>Фото, которое не прошло проверку, нужно исправить <b>в течение суток</b>. Подробнее — в <a href="/library/category/3">стандартах выкладки</a>.</p>`,
  })
})

photoReports.get(`${base}/reports/:id{[0-9]+}`, (c) => {
  const { me, report } = findReport(c)
  report.seenBy.add(me.id)
  return c.json({ report: reportAnswer(c, report, me) })
})

photoReports.patch(`${base}/reports/:id{[0-9]+}`, async (c) => {
  const { me, report } = findReport(c)
  allowed(c, reportAnswer(c, report, me).canEdit)
  const title = (await readForm(c)).text('title').trim()
  if (!title) {
    return refuse(c, 400, {
      ru: 'Введите название фотоотчёта',
      en: 'Enter the name of the photo audit',
      ky: 'Фотоотчёттун атын жазыңыз',
      uz: 'Fotohisobot nomini kiriting',
    })
  }
  report.title = title.slice(0, 80)
  return c.json({ report: reportAnswer(c, report, me) })
})

photoReports.delete(`${base}/reports/:id{[0-9]+}`, (c) => {
  const { me, report } = findReport(c)
  allowed(c, reportAnswer(c, report, me).canDelete)
  world(c).reports = world(c).reports.filter((other) => other !== report)
  return c.json({ result: true })
})

photoReports.get(`${base}/reports/:id{[0-9]+}/zones`, (c) => {
  const { me, report } = findReport(c)
  return c.json({ data: report.zones.map((zone) => zoneAnswer(c, zone, me)) })
})

photoReports.get(`${base}/reports/:id{[0-9]+}/download`, (c) => {
  const { report } = findReport(c)
  return c.text(`${report.title}: ${percentOf(report)}`)
})

function findBlock(c: Call) {
  const { me, report } = findReport(c)
  const block = report.zones
    .flatMap((zone) => [zone, ...zone.subZones])
    .find(({ id }) => id === Number(c.req.param('zone')))
  return block ? { me, report, block } : refuse(c, 404, notFound)
}

photoReports.get(`${base}/reports/:id{[0-9]+}/zones/:zone`, (c) => {
  const { me, block } = findBlock(c)
  // Unlike the zones, this address has no filter.
  return c.json({ data: pageOf(c, block.photos, me) })
})

photoReports.post(`${base}/reports/:id{[0-9]+}/zones/:zone`, async (c) => {
  const { me, report, block } = findBlock(c)
  allowed(c, reportAnswer(c, report, me).canUpload)
  const file = (await readForm(c)).file('file')
  if (!file?.type.startsWith('image/')) {
    return refuse(c, 400, {
      ru: 'Портал принимает только фотографии',
      en: 'The portal takes photos only',
      ky: 'Портал сүрөттөрдү гана кабыл алат',
      uz: 'Portal faqat suratlarni qabul qiladi',
    })
  }
  const { id, name } = await keepFile(c.var.world, file)
  const photo: Photo = {
    id: (world(c).lastId += 1),
    image: { id, name },
    authorId: me.id,
    status: 'new',
    percent: null,
    marks: null,
    readBy: new Set(),
    history: [
      {
        id: (world(c).lastId += 1),
        type: 'image',
        authorId: me.id,
        created: new Date(),
        image: { id, name },
      },
    ],
  }
  block.photos.unshift(photo)
  report.modified = new Date()
  return c.json({ card: card(c, photo, me) })
})

const steps = {
  submit: { right: 'canSubmit', status: 'check' },
  accept: { right: 'canAccept', status: 'completed' },
  decline: { right: 'canDecline', status: 'modification' },
} as const

photoReports.post(`${base}/reports/:id{[0-9]+}/:step{submit|accept|decline}`, (c) => {
  const { me, report } = findReport(c)
  const step = steps[c.req.param('step') as keyof typeof steps]
  const rights: Partial<Record<string, unknown>> = reportAnswer(c, report, me)
  allowed(c, rights[step.right])
  Object.assign(report, { status: step.status, modified: new Date(), seenBy: new Set([me.id]) })
  return c.json({ report: reportAnswer(c, report, me) })
})

photoReports.post(`${base}/reports/:id{[0-9]+}/cleanup`, (c) => {
  const { me, report } = findReport(c)
  allowed(c, reportAnswer(c, report, me).canCleanup)
  for (const block of report.zones.flatMap((zone) => [zone, ...zone.subZones])) {
    block.photos = block.photos.filter(({ authorId }) => authorId !== me.id)
  }
  return c.json({ report: reportAnswer(c, report, me) })
})
