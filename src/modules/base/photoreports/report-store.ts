import { defineStore } from 'pinia'
import { restartSnapshot } from '@/core/offline/restart-snapshot'
import { checkSaved } from '@/core/offline/if-unanswered'
import { toArray, withId } from '@/core/portal/answer'
import { toFormData, toUrlEncoded } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { uploadForm, type UploadOptions } from '@/core/portal/upload'
import { sameId, type Id } from '@/core/store/entities'
import { hasMoreAfter } from '@/patterns/lists/paged'
import { photos, putPhotos, type Photo, type PhotoAnswer, type PhotoStatus } from './photo'
import { noReportRights, reports, type PhotoReport, type ReportStep } from './report'
import { toZone, type Block, type PhotosAnswer, type Zone, type ZoneAnswer } from './zone'

/** A report and its filter: all photos, or those of one status. */
export interface View {
  reportId: Id
  status: PhotoStatus | 'all'
}

const keyOf = ({ reportId, status }: View) => `${reportId}/${status}`

function photosIn(zones: readonly ZoneAnswer[]): PhotoAnswer[] {
  return zones.flatMap((zone) =>
    [zone, ...(zone.subZones ?? [])].flatMap(({ photos }) => photos?.items ?? []),
  )
}

interface Snapshot {
  zones: Record<string, Zone[]>
  records: PhotoReport[]
  photos: Photo[]
}
/** Keeps the last opened reports for a restart offline. */
const snapshot: () => Partial<Snapshot> = restartSnapshot('photoreport', () => {
  const opened = Object.entries(useReportStore().zones).slice(-5)
  const blocks = opened.flatMap(([, zones]) => zones).flatMap((zone) => zone.blocks)
  return {
    zones: Object.fromEntries(opened),
    records: opened.flatMap(([key]) => reports.get(key.split('/')[0]) ?? []),
    photos: blocks.flatMap((block) => block.photos).flatMap((id) => photos.get(id) ?? []),
  }
})

/** One report: its zones and the photos in them. */
export const useReportStore = defineStore('photoreportsReport', {
  state() {
    const { zones = {}, records = [], photos: savedPhotos = [] } = snapshot()
    reports.put(records.filter(({ id }) => !reports.get(id)))
    photos.put(savedPhotos)
    /** By view, so that a late answer can't get into another one. */
    return { zones }
  },
  getters: {
    zonesOf: (state) => (view: View) => state.zones[keyOf(view)],
  },
  actions: {
    /** With the upload tile, a page has one photo less. */
    viewParams({ reportId, status }: View) {
      return {
        pageSize: reports.get(reportId)?.canUpload ? 9 : 10,
        status: status === 'all' ? undefined : status,
      }
    },

    async getReport(id: Id): Promise<PhotoReport> {
      const { data } = await portalHttpClient.get<{ report: PhotoReport }>(
        portalPath`/api/v1/photo-report/reports/${id}`,
      )
      const report = withId(data.report, id)
      reports.put({ ...noReportRights, ...report, isFullRecord: true })
      return report
    },

    async getZones(view: View) {
      const { data } = await portalHttpClient.get<{ data: ZoneAnswer[] }>(
        portalPath`/api/v1/photo-report/reports/${view.reportId}/zones`,
        { params: { page: 1, ...this.viewParams(view) } },
      )
      const zones = toArray(data.data)
      putPhotos(photosIn(zones))
      // Moves the view to the end, as the snapshot keeps the last ones.
      delete this.zones[keyOf(view)]
      this.zones[keyOf(view)] = zones.map(toZone)
    },

    findBlocks(view: View, id: Id): Block[] {
      const blocks = (this.zonesOf(view) ?? []).flatMap((zone) => zone.blocks)
      return blocks.filter((block) => sameId(block.id, id))
    },

    /** The portal ignores the filter here: pages are loaded until one contains a matching photo. */
    async getPhotos({
      blockId,
      page,
      ...view
    }: View & { blockId: Id; page: number }): Promise<void> {
      const { data } = await portalHttpClient.get<{ data: PhotosAnswer | null }>(
        portalPath`/api/v1/photo-report/reports/${view.reportId}/zones/${blockId}`,
        { params: { page, ...this.viewParams(view) } },
      )
      const { items, pagination } = data.data ?? {}
      const answers = toArray(items)
      putPhotos(answers)
      const matches = ({ status }: PhotoAnswer) => view.status === 'all' || status === view.status
      const ids = answers.filter(matches).map(({ id }) => id)
      const hasMore = hasMoreAfter(pagination)
      let needsNextPage = false
      for (const block of this.findBlocks(view, blockId)) {
        // The block was reloaded meanwhile.
        if (page > 1 && block.page !== page - 1) continue
        const photos = page === 1 ? ids : [...new Set([...block.photos, ...ids])]
        needsNextPage = hasMore && photos.length === (page === 1 ? 0 : block.photos.length)
        block.photos = photos
        block.count = pagination?.totalRecords ?? photos.length
        block.page = page
        block.hasMore = hasMore
      }
      if (needsNextPage) await this.getPhotos({ ...view, blockId, page: page + 1 })
    },

    async uploadPhoto({
      reportId,
      blockId,
      file,
      ...options
    }: { reportId: Id; blockId: Id; file: File } & UploadOptions): Promise<{ id: Id }> {
      const address = portalPath`/api/v1/photo-report/reports/${reportId}/zones/${blockId}`
      // Makes the file name unique, to find the photo if the answer is lost: phones reuse names.
      const mark = `${file.lastModified.toString(36)}-${file.size.toString(36)}`
      const [, stem, ending] = /^(.*?)(\.[^.]*)?$/.exec(file.name)!
      const marked = new File([file], `${stem}-${mark}${ending ?? ''}`, file)
      /** Searches all pages, as portals differ in their order. */
      async function find(page: number): Promise<{ card: PhotoAnswer } | undefined> {
        const { data } = await portalHttpClient.get<{ data: PhotosAnswer | null }>(address, {
          params: { page, pageSize: 10 },
        })
        const { items, pagination } = data.data ?? {}
        const card = toArray(items).find(({ image }) => image?.name.includes(mark))
        if (card) return { card }
        return hasMoreAfter(pagination) ? find(page + 1) : undefined
      }
      const { card } = await uploadForm<{ card: PhotoAnswer }>(
        address,
        { file: marked },
        {
          ...options,
          ifUnanswered: checkSaved(() => find(1), {
            record: 'card',
            name: `photo/${reportId}/${blockId}/${mark}`,
          }),
        },
      )
      putPhotos([card])
      for (const status of ['all', 'new'] as const) {
        for (const block of this.findBlocks({ reportId, status }, blockId)) {
          block.photos = [card.id, ...block.photos]
          block.count += 1
        }
      }
      return card
    },

    async rename({ id, title }: { id: Id; title: string }) {
      const { data } = await portalHttpClient.patch<{ report: PhotoReport }>(
        portalPath`/api/v1/photo-report/reports/${id}`,
        toUrlEncoded({ title }),
        { ifUnanswered: 'again' },
      )
      reports.put({ ...data.report, id, title: data.report?.title ?? title })
    },

    /** Changes the report's status, or deletes the user's photos. */
    async takeStep({ id, step }: { id: Id; step: ReportStep }) {
      const path = portalPath`/api/v1/photo-report/reports/${id}/${step}`
      const before = async () => (reports.get(id) ?? (await this.getReport(id))).status
      const find = async (before: PhotoReport['status']) => {
        const report = await this.getReport(id)
        // Deleting the user's photos doesn't change the status.
        const isDone = step === 'cleanup' ? !report.canCleanup : report.status !== before
        return isDone ? { report } : undefined
      }
      const { data } = await portalHttpClient.post<{ report: PhotoReport }>(path, toFormData({}), {
        ifUnanswered: checkSaved(find, { before, record: 'report', name: `photo-report/${id}` }),
      })
      reports.put({ ...noReportRights, ...data.report })
    },
  },
})
