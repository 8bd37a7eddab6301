import { defineStore } from 'pinia'
import { Failure } from '@/core/failure'
import { checkSaved } from '@/core/offline/if-unanswered'
import { checkSavedInList } from '@/core/offline/check-saved-in-list'
import { hasSameWords } from '@/core/offline/same-words'
import { toArray, recordIn, withId } from '@/core/portal/answer'
import { toFormData, toUrlEncoded } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { uploadForm, type UploadOptions } from '@/core/portal/upload'
import { useAuthStore } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import { emptyList, hasMoreAfter, type Pagination } from '@/patterns/lists/paged'
import type { FileItem } from '@/ui/files/file'
import type { HistoryEntry } from './history'
import { photos, putPhotos, type Criterion, type PhotoAnswer } from './photo'

/** What an answer doesn't name isn't allowed. */
const noRights = {
  canUpdate: false,
  canDelete: false,
  canComment: false,
  canModerate: false,
  canRate: false,
}

interface CommentContent {
  text: string
  files: Id[]
}

async function readPhoto(id: Id): Promise<PhotoAnswer> {
  const { data } = await portalHttpClient.get<{ photo: PhotoAnswer }>(
    portalPath`/api/v1/photo-report/photo/${id}`,
  )
  return withId(data.photo, id)
}

/** One photo: judging it, new versions of it, and what is said about it. */
export const usePhotoStore = defineStore('photoreportsPhoto', {
  state: () => ({
    /** What has happened to the photo that is looked at, the newest first. */
    history: emptyList<HistoryEntry>(),
    historyOf: null as Id | null,
  }),
  actions: {
    /** Begins the history of a photo anew: the list loads by itself. */
    openHistory(id: Id) {
      this.historyOf = id
      this.history = emptyList()
    },

    put(photo: PhotoAnswer) {
      putPhotos([
        { ...noRights, prevPhotoId: null, nextPhotoId: null, ...photo, isFullRecord: true },
      ])
    },

    async getPhoto(id: Id) {
      this.put(await readPhoto(id))
    },

    async deletePhoto(id: Id) {
      await portalHttpClient.delete(portalPath`/api/v1/photo-report/photo/${id}`)
      photos.remove(id)
    },

    async judge({
      id,
      verdict,
      criteria,
    }: {
      id: Id
      verdict: 'accept' | 'decline'
      criteria: Id[]
    }) {
      const path = portalPath`/api/v1/photo-report/photo/${id}/${verdict}`
      const form = toFormData({ criteria })
      async function find() {
        const photo = await readPhoto(id)
        const isJudged = photo.status === (verdict === 'accept' ? 'accepted' : 'modification')
        const isSo = ({ id, selected }: Criterion) =>
          Boolean(selected) === criteria.some((one) => sameId(one, id))
        return isJudged && photo.criteria?.items.every(isSo) ? { photo } : undefined
      }
      const { data } = await portalHttpClient.post<{ photo: PhotoAnswer }>(path, form, {
        ifUnanswered: checkSaved(find, { record: 'photo' }),
      })
      this.put(data.photo)
    },

    /** A new version of the photo; without a file the portal only learns that it is mended. */
    async fix({ id, file }: { id: Id; file?: File }) {
      const uploaded =
        file &&
        (await uploadForm<{ file: { id: Id } }>(
          portalPath`/api/v1/photo-report/photo/${id}/update/upload`,
          { file },
        ))
      if (file && !uploaded?.file?.id) throw new Failure('The portal has no such file')
      // Only read: the block that sends it goes with the right to, and has to tell the report first.
      const find = async () => ((await readPhoto(id)).status === 'modification' ? undefined : {})
      // Another file is another version.
      const content = file ? [file.name, file.size, file.lastModified] : 'fixed'
      await portalHttpClient.patch<object>(
        portalPath`/api/v1/photo-report/photo/${id}/update`,
        toUrlEncoded({ file: uploaded?.file.id }),
        { ifUnanswered: checkSaved(find, { content }) },
      )
    },

    async getHistory({ id, page }: { id: Id; page: number }) {
      const { data } = await portalHttpClient.get<{
        data: { items?: HistoryEntry[] | null; pagination: Pagination } | null
      }>(portalPath`/api/v1/photo-report/photo/${id}/comments`, { params: { page, pageSize: 20 } })
      this.countComments(id, 0)
      const { items, pagination } = data.data ?? {}
      return { items: toArray(items), hasMore: hasMoreAfter(pagination), pagination }
    },

    /** Whoever has opened the comments has seen the new ones. */
    countComments(id: Id, more: number) {
      const count = photos.get(id)?.comments.count ?? 0
      photos.put({ id, comments: { count: Math.max(0, count + more), new: false } })
    },

    async addComment({ id, ...content }: { id: Id } & CommentContent): Promise<HistoryEntry> {
      const isComplete = sameId(this.historyOf, id) && !this.history.hasMore
      const { data } = await portalHttpClient.post<{ data: HistoryEntry }>(
        portalPath`/api/v1/photo-report/photo/${id}/comments`,
        toFormData(content),
        {
          ifUnanswered: checkSavedInList({
            cached: isComplete ? this.history.items : undefined,
            list: (page) => this.getHistory({ id, page }),
            isIt: ({ type, text, author }) =>
              type === 'comment' &&
              sameId(author.id, useAuthStore().userId) &&
              hasSameWords(text, content.text),
            answer: (entry) => ({ data: entry }),
            record: 'data',
          }),
        },
      )
      const entry = data.data
      this.countComments(id, 1)
      if (sameId(this.historyOf, id)) {
        // What was asked for before it would come without it.
        if (this.history.page === 0) this.openHistory(id)
        // A page that was on its way may have brought it already.
        else if (!this.history.items.some((one) => sameId(one.id, entry.id)))
          this.history.items = [entry, ...this.history.items]
      }
      return entry
    },

    async changeComment({ id, ...content }: { id: Id } & CommentContent): Promise<void> {
      const { data } = await portalHttpClient.patch<{ data: HistoryEntry }>(
        portalPath`/api/v1/photo-report/comment/${id}`,
        toUrlEncoded(content),
        { ifUnanswered: 'again' },
      )
      const entry = recordIn(data.data)
      if (!entry) this.history = emptyList()
      else this.history.items = this.history.items.map((one) => (one.id === id ? entry : one))
    },

    async deleteComment({ id, photoId }: { id: Id; photoId: Id }) {
      await portalHttpClient.delete(portalPath`/api/v1/photo-report/comment/${id}`)
      this.countComments(photoId, -1)
      this.history.items = this.history.items.filter((one) => one.id !== id)
    },

    async uploadFile({
      id,
      file,
      ...options
    }: { id: Id; file: File } & UploadOptions): Promise<FileItem> {
      const answer = await uploadForm<{ file: FileItem }>(
        portalPath`/api/v1/photo-report/photo/${id}/comments/upload`,
        { file },
        options,
      )
      return answer.file
    },
  },
})
