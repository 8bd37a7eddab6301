import { filePath } from './files'
import { refuse, type Call } from './http'
import type { Person } from './people'
import type { Photo, Report } from './photo-reports-example'
import type { Texts } from './texts'

export const photosOf = (
  report: Report,
  inOrder: (photos: Photo[]) => Photo[] = (photos) => photos,
): Photo[] =>
  report.zones.flatMap((zone) => [zone, ...zone.subZones].flatMap(({ photos }) => inOrder(photos)))

export const isAdmin = (me: Person) => me.permissions.includes('photo_report_admin')

/** Whether a person takes photos in a department or judges them. */
export function roles(c: Call, me: Person, departmentId: number) {
  const department = c.var.world.photoReports.departments.find(({ id }) => id === departmentId)
  return {
    isStaff: department?.staffIds.includes(me.id) ?? false,
    isInspector: department?.inspectorIds.includes(me.id) || isAdmin(me),
  }
}

const forbidden: Texts = {
  ru: 'Сейчас это действие недоступно',
  en: 'This action is not available now',
  ky: 'Бул аракет азыр жеткиликсиз',
  uz: 'Bu amal hozir mavjud emas',
}
export const allowed = (c: Call, isAllowed: unknown) => isAllowed || refuse(c, 403, forbidden)

export function imageAnswer(c: Call, { image }: Pick<Photo, 'image'>) {
  return {
    ...image,
    link: c.var.origin + filePath({ ...image, type: '', bytes: new ArrayBuffer(0) }),
  }
}
