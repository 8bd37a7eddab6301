import { defineStore } from 'pinia'
import { Failure } from '@/core/failure'
import { checkSaved } from '@/core/offline/if-unanswered'
import { endsOf, endsOn, findSent, isNewestFirst } from '@/core/offline/check-saved-in-list'
import { discardArrived, sendToList } from '@/core/offline/own-queue'
import { waitingRequests } from '@/core/offline/waiting'
import { hasSameContent } from '@/core/offline/same-words'
import { toArray, recordIn } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { goneError, portalHttpClient, portalPath } from '@/core/portal/http'
import { uploadForm, type UploadOptions } from '@/core/portal/upload'
import { sameId, type Id } from '@/core/store/entities'
import type { FileItem } from '@/ui/files/file'
import type { CommentsSummary } from '@/patterns/comments/comments'
import type { Votes } from '@/patterns/likes/votes'
import {
  emptyList,
  hasMoreAfter,
  type Page,
  type Paged,
  type Pagination,
} from '@/patterns/lists/paged'
import { comments, readComment, type CommentContent, type PortalComment } from './comment'

/** The comments of one item. */
export interface Thread {
  list: Paged<Id>
  /** How many there are, as far as the portal has told. */
  total?: number
  /** Written here since the list was read, newest first. */
  written: Id[]
}

async function fetchComments(item: Commented, page = 1) {
  const { data } = await portalHttpClient.get<CommentList>('/api/v1/comment/list', {
    params: { ...item, page: page > 1 ? page : undefined },
  })
  if (!data.result) throw new Failure('The portal has no comments for this item')
  return { items: toArray(data.data?.items), pagination: data.data?.pagination }
}

/** Under which keys the portal files the comments of an item. */
export type Commented = Pick<CommentsSummary, 'model' | 'id'>

interface CommentList {
  result: boolean
  data: { items: PortalComment[]; pagination: Pagination } | null
}

export const threadKey = ({ model, id }: Commented) => `${model}/${id}`

/** Repeated names are how the portal takes the files of a comment. */
function contentForm({ text, files }: { text: string; files: Id[] }): FormData {
  const form = new FormData()
  if (text) form.append('text', text)
  for (const id of files) form.append('files[]', String(id))
  return form
}

export interface SentComment extends CommentContent {
  item: Commented
  localId: string
}

interface ChangedComment {
  item: Commented
  id: Id
  text: string
  files: Id[]
}

async function postComment({ model, id }: Commented, content: { text: string; files: Id[] }) {
  const { data } = await portalHttpClient.post<{ comment: PortalComment }>(
    '/api/v1/comment',
    contentForm(content),
    { params: { model, id } },
  )
  return recordIn(data.comment)
}

export const useCommentsStore = defineStore('comments', {
  state: () => ({ threads: {} as Record<string, Thread> }),
  actions: {
    openThread(item: Commented): Thread {
      this.threads[threadKey(item)] ??= { list: emptyList(), written: [] }
      return this.threads[threadKey(item)]!
    },

    async getCommentsList({ page, ...item }: Commented & { page: number }): Promise<Page<Id>> {
      const before = this.threads[threadKey(item)]?.written ?? []
      const { items, pagination } = await fetchComments(item, page)
      comments.put(items.map(readComment))
      const thread = this.threads[threadKey(item)]
      if (thread) {
        const newer = thread.written.filter((id) => !before.includes(id))
        // A first page that was asked for after they had arrived holds them.
        if (page === 1) {
          thread.written = newer
          discardArrived(unsentIn(item), endsOn({ items, pagination }))
        }
        thread.total = (pagination?.totalRecords ?? items.length) + newer.length
      }
      return { items: items.map(({ id }) => id), hasMore: hasMoreAfter(pagination) }
    },

    /** Of a comment that stands in its place already: `sendInQueue`. */
    async sendComment(comment: SentComment) {
      const { item, localId, text, files } = comment
      const { list, written = [] } = this.threads[threadKey(item)] ?? {}
      const rows = list?.items.flatMap((id) => comments.get(id) ?? []) ?? []
      const isEnough = list?.hasMore === false || isNewestFirst(rows)
      const fetchPage = (page: number) => fetchComments(item, page)
      await sendToList(comment, {
        cached: isEnough ? [...written, ...list!.items] : undefined,
        ends: () => endsOf(fetchPage),
        find: (...sent) => findSent(fetchPage, ...sent),
        write: () => postComment(item, { text, files: files.map(({ id }) => id) }),
        take: (arrived) => {
          comments.put({ ...readComment(arrived), localId })
          const thread = this.threads[threadKey(item)]
          if (!thread || thread.list.items.some((id) => sameId(id, arrived.id))) return
          thread.written = [arrived.id, ...thread.written]
          if (thread.total !== undefined) thread.total += 1
        },
      })
    },

    /** The portal tells comments by their lists only: first comes the page on which it was read. */
    async getComment({ item, id }: { item: Commented; id: Id }) {
      async function find(page: number) {
        const { items, pagination } = await fetchComments(item, page)
        return {
          found: items.find((one) => sameId(one.id, id)),
          pages: pagination?.totalPages ?? 1,
        }
      }
      const { items = [], page: read = 1 } = this.threads[threadKey(item)]?.list ?? {}
      const place = items.findIndex((one) => sameId(one, id))
      const first = place < 0 ? 1 : Math.ceil(((place + 1) * read) / items.length)
      let { found, pages } = await find(first)
      for (let page = 1; !found && page <= pages; page += 1) {
        // Others were deleted or written since.
        if (page !== first) ({ found, pages } = await find(page))
      }
      if (!found) throw goneError()
      return readComment(found)
    },

    async sendEditComment({ item, id, ...content }: ChangedComment) {
      const wanted = { text: content.text, files: content.files.map((id) => ({ id })) }
      const { data } = await portalHttpClient.post<{ comment?: PortalComment }>(
        portalPath`/api/v1/comment/${id}`,
        contentForm(content),
        {
          ifUnanswered: checkSaved(async () => {
            const comment = await this.getComment({ item, id })
            return hasSameContent(comment, wanted) ? { comment } : undefined
          }),
        },
      )
      const changed = recordIn(data.comment)
      const comment = changed && readComment(changed)
      if (comment) comments.put(comment)
      return comment
    },

    async deleteComment(id: Id) {
      await portalHttpClient.post(portalPath`/api/v1/comment/${id}/delete`)
      for (const thread of Object.values(this.threads)) {
        const isOther = (one: Id) => !sameId(one, id)
        if ([...thread.written, ...thread.list.items].every(isOther)) continue
        thread.written = thread.written.filter(isOther)
        thread.list.items = thread.list.items.filter(isOther)
        if (thread.total) thread.total -= 1
      }
    },

    async sendVote({ commentId, votes }: { commentId: Id; votes: Votes }) {
      await portalHttpClient.post(
        portalPath`/api/v1/comment/${commentId}/vote`,
        toFormData({ vote: votes.vote }),
        { ifUnanswered: 'again' },
      )
    },

    /** `subject` is the reason in the words of the person's language. */
    async sendCommentComplaint({ commentId, subject }: { commentId: Id; subject: string }) {
      const { data } = await portalHttpClient.post<{ comment?: PortalComment }>(
        portalPath`/api/v1/comment/${commentId}/complain`,
        toFormData({ subject }),
      )
      const comment = recordIn(data.comment)
      if (comment) comments.put(readComment(comment))
    },

    async uploadFile({ file, ...options }: UploadOptions & { file: File }): Promise<FileItem> {
      const path = '/api/v1/comment/upload/file'
      return (await uploadForm<{ file: FileItem }>(path, { file }, options)).file
    },
  },
})

/** What the portal doesn't have yet, the oldest first. */
export const unsentIn = (item: Commented) =>
  waitingRequests(useCommentsStore().sendComment).filter(
    ({ query }) => threadKey(query.item) === threadKey(item),
  )
