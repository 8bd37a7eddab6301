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
  uploads: ReturnType<typeof createUploads>
}

const blocks = shallowReactive(new Map<string, BlockUploads>())

/** Photos that aren't uploaded yet are kept on the phone, with a draft for each block. */
const draftOf = (reportId: Id, blockId: Id | '') => `photo-report/${reportId}/${blockId}`
const blocksOf = (reportId: Id) =>
  [...blocks].filter(([draft]) => draft.startsWith(draftOf(reportId, '')))

/**
 * The uploads into a block of a report. They survive leaving the page and a restart, as photos are often
 * taken without a network.
 */
export function uploadsOf(reportId: Id, blockId: Id): BlockUploads['uploads'] {
  const draft = draftOf(reportId, blockId)
  const cached = blocks.get(draft)
  if (cached) return cached.uploads
  const uploads = effectScope(true).run(() => createUploads(reportId, blockId, draft))!
  blocks.set(draft, { blockId, uploads })
  return uploads
}

/** Continues uploads after a restart, whatever page is open. */
export function resumeDrafts(drafts: string[]): void {
  for (const draft of drafts) {
    const [, reportId = '', blockId = ''] = draft.split('/')
    uploadsOf(reportId, blockId)
  }
}
export const resumeUploads = async (reportId: Id) =>
  resumeDrafts(await draftsWithFiles(draftOf(reportId, '')))

/** The unfinished uploads into a block. */
export const runningUploads = (reportId: Id, blockId: Id) =>
  blocks.get(draftOf(reportId, blockId))?.uploads.running ?? []

export function isUploadingTo(reportId: Id): boolean {
  return blocksOf(reportId).some(([, { uploads }]) => uploads.isUploading)
}

/** A block with photos that couldn't be uploaded, if there is one. The user is told. */
export async function unfinishedBlock(reportId: Id): Promise<Id | undefined> {
  const unfinished = blocksOf(reportId).find(([, { uploads }]) => uploads.running.length > 0)?.[1]
  return unfinished && !(await unfinished.uploads.finish()) ? unfinished.blockId : undefined
}

/** The new version of a photo that was sent back is kept on the phone until confirmed. */
export const newVersionDraft = (reportId: Id, photoId: Id | '') =>
  `photo-fix/${reportId}/${photoId}`
/** Drafts of new versions being sent. Global, as the photo's window may be closed meanwhile. */
export const newVersionsInProgress = shallowReactive(new Set<string>())

/** A photo with an unconfirmed new version, if there is one. The user is told. */
export async function unconfirmedPhoto(reportId: Id): Promise<Id | undefined> {
  const { getPhoto } = usePhotoStore()
  for (const draft of await draftsWithFiles(newVersionDraft(reportId, ''))) {
    const id = draft.slice(newVersionDraft(reportId, '').length)
    // The photo may have been fixed on another phone or deleted. Without an answer it counts.
    const isUnconfirmed = await getPhoto(id).then(() => photos.get(id)?.canUpdate, isRetryable)
    if (!isUnconfirmed) continue
    void showToast({ message: t('editor.upload_open') })
    return id
  }
  return undefined
}

function createUploads(reportId: Id, blockId: Id, draft: string) {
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
      // The current filter hides the new photo.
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
      // The report's rights and numbers depend on its photos. The photos are reloaded, too: the portal
      // may have saved one whose answer was lost.
      store.getReport(reportId).catch(() => {})
      const view = { reportId, status: 'all' } as const
      if (store.zonesOf(view)) store.getPhotos({ ...view, blockId, page: 1 }).catch(() => {})
    },
  )
  return uploads
}

/** Cancels the uploads after the report or the user's photos in it were deleted. */
export function discardUploads(reportId: Id): void {
  for (const [, { uploads }] of blocksOf(reportId)) uploads.discard()
}
