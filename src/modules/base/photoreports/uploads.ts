import { effectScope, shallowReactive, watch } from 'vue'
import { draftsWithFiles } from '@/core/drafts/files'
import { isRetryable } from '@/core/offline/offline-error'
import { currentPage } from '@/core/router/current'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { useUploads } from '@/patterns/files/use-uploads'
import { imageMimeTypes } from '@/ui/files/validate-files'
import { photos } from './photo'
import { usePhotoStore } from './photo-store'
import { reports } from './report'
import { useReportStore } from './report-store'

interface BlockUploads {
  blockId: Id
  uploads: ReturnType<typeof begin>
}

const blocks = shallowReactive(new Map<string, BlockUploads>())

/** The photos of a report that aren't on the portal yet are kept on the phone, by the report's blocks. */
const draftOf = (reportId: Id, blockId: Id | '') => `photo-report/${reportId}/${blockId}`
const blocksOf = (reportId: Id) =>
  [...blocks].filter(([draft]) => draft.startsWith(draftOf(reportId, '')))

/**
 * The photos on their way into a block of a report. They outlive its page and a restart: whoever has
 * taken them in a basement may go on.
 */
export function uploadsOf(reportId: Id, blockId: Id): BlockUploads['uploads'] {
  const draft = draftOf(reportId, blockId)
  const cached = blocks.get(draft)
  if (cached) return cached.uploads
  const uploads = effectScope(true).run(() => begin(reportId, blockId, draft))!
  blocks.set(draft, { blockId, uploads })
  return uploads
}

/** What was taken before a restart goes on its way, whichever page is looked at. */
export function resumeDrafts(drafts: string[]): void {
  for (const draft of drafts) {
    const [, reportId = '', blockId = ''] = draft.split('/')
    uploadsOf(reportId, blockId)
  }
}
export const resumeUploads = async (reportId: Id) =>
  resumeDrafts(await draftsWithFiles(draftOf(reportId, '')))

/** The photos of a block that the portal lacks. */
export const openPhotos = (reportId: Id, blockId: Id) =>
  blocks.get(draftOf(reportId, blockId))?.uploads.running ?? []

/** Whoever sends the report away now would leave photos behind. */
export function isUploadingTo(reportId: Id): boolean {
  return blocksOf(reportId).some(([, { uploads }]) => uploads.isUploading)
}

/** The block with photos that haven't arrived, if there is one; the user has been told. */
export async function unfinishedBlock(reportId: Id): Promise<Id | undefined> {
  const open = blocksOf(reportId).find(([, { uploads }]) => uploads.running.length > 0)
  return open && !(await open[1].uploads.finish()) ? open[1].blockId : undefined
}

/** A photo that was sent back: its new version stays on the phone until it is confirmed. */
export const newVersionDraft = (reportId: Id, photoId: Id | '') =>
  `photo-fix/${reportId}/${photoId}`
/** By their drafts: the question and the photo's window may be closed before they have arrived. */
export const newVersionsOnTheirWay = shallowReactive(new Set<string>())

/** The photo whose new version nobody has confirmed, if there is one; the user is told. */
export async function unconfirmedPhoto(reportId: Id): Promise<Id | undefined> {
  const { getPhoto } = usePhotoStore()
  for (const draft of await draftsWithFiles(newVersionDraft(reportId, ''))) {
    const id = draft.slice(newVersionDraft(reportId, '').length)
    // It may have been mended on another phone, or be gone. While nobody can tell, it counts.
    const isOpen = await getPhoto(id).then(() => photos.get(id)?.canUpdate, isRetryable)
    if (!isOpen) continue
    void showToast({ message: t('editor.upload_open') })
    return id
  }
  return undefined
}

function begin(reportId: Id, blockId: Id, draft: string) {
  const store = useReportStore()
  const uploads = useUploads({
    draft,
    limit: 9,
    types: imageMimeTypes,
    oneByOne: true,
    isNewestFirst: true,
    async about() {
      const report =
        reports.get(reportId) ?? (await store.getReport(reportId).catch(() => undefined))
      return report?.title ?? t('photoreports.module.title')
    },
    async upload(file, options) {
      const photo = await store.uploadPhoto({ reportId, blockId, file, ...options })
      // Photos of another status are being looked at.
      if (!['new', undefined].includes(currentPage().query.status?.toString())) {
        void showToast({ message: t('photoreports.comments.photo_uploaded') })
      }
      return photo
    },
  })
  watch(
    () => uploads.isUploading,
    (isUploading) => {
      if (isUploading) return
      // Rights and figures of the report follow its photos. Those are there already, but the portal
      // may also have got one whose answer was lost.
      store.getReport(reportId).catch(() => {})
      const view = { reportId, status: 'all' } as const
      if (store.zonesOf(view)) store.getPhotos({ ...view, blockId, page: 1 }).catch(() => {})
    },
  )
  return uploads
}

/** The report is gone, or the user's photos in it are, and with them whatever was still to come. */
export function discardUploads(reportId: Id): void {
  for (const [, { uploads }] of blocksOf(reportId)) uploads.discard()
}
