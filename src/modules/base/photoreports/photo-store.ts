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
import { deletions, emptyList, hasMoreAfter, type Pagination } from '@/patterns/lists/paged'
import type { FileItem } from '@/ui/files/file'
import { commentFields, withAuthor, type HistoryEntry } from './history'
import { photos, putPhotos, type Criterion, type PhotoAnswer } from './photo'

/** Rights that are missing in an answer are false. */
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

/** One photo: evaluation, new versions, history and comments. */
export const usePhotoStore = defineStore('photoreportsPhoto', {
  state: () => ({
    /** The history of the open photo, newest first. */
    history: emptyList<HistoryEntry>(),
    historyOf: null as Id | null,
  }),
  actions: {
    /** Starts an empty history; the list then loads it. */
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
        const isSaved = ({ id, selected }: Criterion) =>
          Boolean(selected) === criteria.some((chosen) => sameId(chosen, id))
        return isJudged && photo.criteria?.items.every(isSaved) ? { photo } : undefined
      }
      const { data } = await portalHttpClient.post<{ photo: PhotoAnswer }>(path, form, {
        ifUnanswered: checkSaved(find, { record: 'photo' }),
      })
      this.put(data.photo)
    },

    /** Sends a new version of the photo, or without a file only marks it as fixed. */
    async fix({ id, file }: { id: Id; file?: File }) {
      const uploaded =
        file &&
        (await uploadForm<{ file: { id: Id } }>(
          portalPath`/api/v1/photo-report/photo/${id}/update/upload`,
          { file },
        ))
      if (file && !uploaded?.file?.id) throw new Failure('The answer to the upload lacks the file')
      // Doesn't store the photo: without `canUpdate` the form would disappear before the report is updated.
      const find = async () => ((await readPhoto(id)).status === 'modification' ? undefined : {})
      // Distinguishes requests with different files.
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
      this.changeCommentCount(id, 0)
      const { items, pagination } = data.data ?? {}
      return {
        items: toArray(items).map(withAuthor),
        hasMore: hasMoreAfter(pagination),
        pagination,
      }
    },

    /** Changes the number of comments. New ones count as seen, as the history is open. */
    changeCommentCount(id: Id, difference: number) {
      const count = photos.get(id)?.comments.count ?? 0
      photos.put({ id, comments: { count: Math.max(0, count + difference), new: false } })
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
            isSame: ({ type, text, author }) =>
              type === 'comment' &&
              sameId(author.id, useAuthStore().userId) &&
              hasSameWords(text, content.text),
            answer: (entry) => ({ data: entry }),
            record: 'data',
          }),
        },
      )
      const entry = data.data
      this.changeCommentCount(id, 1)
      if (sameId(this.historyOf, id)) {
        // The first page is still loading, without the new comment: load it again.
        if (this.history.page === 0) this.openHistory(id)
        // A page requested at the same time may already contain it.
        else if (!this.history.items.some((item) => sameId(item.id, entry.id)))
          this.history.items = [entry, ...this.history.items]
      }
      return entry
    },

    showChanged(entry: HistoryEntry) {
      this.history.items = this.history.items.map((item) => (item.id === entry.id ? entry : item))
    },

    /** The portal has no request for a single comment, but the first page usually contains it. */
    async getComment({ id, photoId }: { id: Id; photoId: Id }) {
      const { items } = await this.getHistory({ id: photoId, page: 1 })
      const comment = items.find((item) => item.id === id)
      if (!comment) throw new Failure('The comment isn’t on the first page')
      this.showChanged(comment)
      return commentFields(comment)
    },

    async changeComment({ id, text, files }: { id: Id; photoId: Id } & CommentContent) {
      const { data } = await portalHttpClient.patch<{ data: HistoryEntry }>(
        portalPath`/api/v1/photo-report/comment/${id}`,
        toUrlEncoded({ text, files }),
        { ifUnanswered: 'again' },
      )
      const entry = recordIn(data.data)
      if (entry) this.showChanged(entry)
      else this.history = emptyList()
    },

    async deleteComment({ id, photoId }: { id: Id; photoId: Id }) {
      await portalHttpClient.delete(portalPath`/api/v1/photo-report/comment/${id}`)
      this.changeCommentCount(photoId, -1)
      this.history.items = this.history.items.filter((item) => item.id !== id)
      deletions.value += 1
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
