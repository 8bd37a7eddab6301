import { effectScope, shallowReactive, watch, type EffectScope } from 'vue'
import { useNetworkStore } from '@/core/offline/network'
import { useAuthStore } from '@/core/session/auth'
import type { Id } from '@/core/store/entities'
import { useUploads, type UploadsView } from '@/patterns/files/use-uploads'
import { imageMimeTypes } from '@/ui/files/file'
import { useReportStore } from './report-store'

interface BlockUploads {
  uploads: UploadsView
  scope: EffectScope
}

const blocks = shallowReactive(new Map<string, BlockUploads>())

/**
 * The photos on their way into a block of a report. They outlive its page: whoever has taken them in a
 * basement may go on, and what didn't arrive goes out by itself once there is a network.
 */
export function uploadsOf(reportId: Id, blockId: Id): UploadsView {
  const key = `${reportId}/${blockId}`
  const known = blocks.get(key)
  if (known) return known.uploads
  const scope = effectScope(true)
  const uploads = scope.run(() => begin(reportId, blockId))!
  blocks.set(key, { uploads, scope })
  return uploads
}

/** Whoever sends the report away now would leave photos behind. */
export function isUploadingTo(reportId: Id): boolean {
  return [...blocks].some(
    ([key, { uploads }]) => key.startsWith(`${reportId}/`) && uploads.isUploading,
  )
}

function begin(reportId: Id, blockId: Id): UploadsView {
  const store = useReportStore()
  const network = useNetworkStore()
  const uploads = useUploads({
    limit: 9,
    types: imageMimeTypes,
    inTurn: true,
    isNewestFirst: true,
    upload: (file, options) => store.uploadPhoto({ reportId, blockId, file, ...options }),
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
  watch(
    () => network.isOffline,
    (isOffline) => {
      if (isOffline) return
      for (const { id, hasFailed } of uploads.running) if (hasFailed) void uploads.retry(id)
    },
  )
  // What one person has taken is no business of the next.
  watch(
    () => useAuthStore().userId,
    () => forgetUploads(),
  )
  return uploads
}

/** Those of a report that is gone, or all. */
export function forgetUploads(reportId?: Id): void {
  for (const [key, { scope }] of blocks) {
    if (reportId !== undefined && !key.startsWith(`${reportId}/`)) continue
    blocks.delete(key)
    scope.stop()
  }
}
