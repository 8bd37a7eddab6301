import { defineStore } from 'pinia'
import { Failure } from '@/core/failure'
import { checkSaved } from '@/core/offline/if-unanswered'
import { endsOf, endsOn, findSent, isNewestFirst } from '@/core/offline/check-saved-in-list'
import { discardArrived, sendToList } from '@/core/offline/unsent-items'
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
  /** The number of comments; undefined before the first answer. */
  total?: number
  /** Comments sent from this phone since the list was loaded, newest first. */
  added: Id[]
  /** A deletion has moved the following comments up by one: the next page alone would skip one. */
  isShifted?: boolean
}

async function fetchComments(item: Commented, page = 1) {
  const { data } = await portalHttpClient.get<CommentList>('/api/v1/comment/list', {
    params: { ...item, page: page > 1 ? page : undefined },
  })
  if (!data.result) throw new Failure('The portal has no comments for this item')
  return { items: toArray(data.data?.items), pagination: data.data?.pagination }
}

/** The portal's keys of an item's comments. */
export type Commented = Pick<CommentsSummary, 'model' | 'id'>

interface CommentList {
  result: boolean
  data: { items: PortalComment[]; pagination: Pagination } | null
}

export const threadKey = ({ model, id }: Commented) => `${model}/${id}`

/** The portal expects the field `files[]` once for each file. */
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

interface EditedComment {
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
      this.threads[threadKey(item)] ??= { list: emptyList(), added: [] }
      return this.threads[threadKey(item)]!
    },

    async getCommentsList({ page, ...item }: Commented & { page: number }): Promise<Page<Id>> {
      const addedBefore = this.threads[threadKey(item)]?.added ?? []
      const { items, pagination } = await fetchComments(item, page)
      const thread = this.threads[threadKey(item)]
      if (thread?.isShifted && page > 1) {
        items.unshift(...(await fetchComments(item, page - 1)).items)
        thread.isShifted = false
      }
      comments.put(items.map(readComment))
      if (thread) {
        const addedMeanwhile = thread.added.filter((id) => !addedBefore.includes(id))
        // The first page contains the comments that were added before the request.
        if (page === 1) {
          thread.added = addedMeanwhile
          discardArrived(unsentComments(item), endsOn({ items, pagination }))
        }
        thread.total = (pagination?.totalRecords ?? items.length) + addedMeanwhile.length
      }
      return { items: items.map(({ id }) => id), hasMore: hasMoreAfter(pagination) }
    },

    /** Called by `sendInQueue`, which shows the comment until it is sent. */
    async sendComment(comment: SentComment) {
      const { item, localId, text, files } = comment
      const { list, added = [] } = this.threads[threadKey(item)] ?? {}
      const rows = list?.items.flatMap((id) => comments.get(id) ?? []) ?? []
      // The loaded pages include the end of the list at which new comments appear.
      const isCacheSufficient = list?.hasMore === false || isNewestFirst(rows)
      const fetchPage = (page: number) => fetchComments(item, page)
      await sendToList(comment, {
        cached: isCacheSufficient ? [...added, ...list!.items] : undefined,
        ends: () => endsOf(fetchPage),
        find: (...sent) => findSent(fetchPage, ...sent),
        write: () => postComment(item, { text, files: files.map(({ id }) => id) }),
        take: (arrived) => {
          comments.put({ ...readComment(arrived), localId })
          const thread = this.threads[threadKey(item)]
          if (!thread || thread.list.items.some((id) => sameId(id, arrived.id))) return
          thread.added = [arrived.id, ...thread.added]
          if (thread.total !== undefined) thread.total += 1
        },
      })
    },

    /** The portal has no request for a single comment: search its last known page first, then the others. */
    async getComment({ item, id }: { item: Commented; id: Id }) {
      async function find(page: number) {
        const { items, pagination } = await fetchComments(item, page)
        return {
          found: items.find((comment) => sameId(comment.id, id)),
          pages: pagination?.totalPages ?? 1,
        }
      }
      const { items = [], page: loadedPages = 1 } = this.threads[threadKey(item)]?.list ?? {}
      const index = items.findIndex((itemId) => sameId(itemId, id))
      const first = index < 0 ? 1 : Math.ceil(((index + 1) * loadedPages) / items.length)
      let { found, pages } = await find(first)
      for (let page = 1; !found && page <= pages; page += 1) {
        // New or deleted comments may have moved it to another page.
        if (page !== first) ({ found, pages } = await find(page))
      }
      if (!found) throw goneError()
      return readComment(found)
    },

    async sendEditComment({ item, id, ...content }: EditedComment) {
      const expected = { text: content.text, files: content.files.map((id) => ({ id })) }
      const { data } = await portalHttpClient.post<{ comment?: PortalComment }>(
        portalPath`/api/v1/comment/${id}`,
        contentForm(content),
        {
          ifUnanswered: checkSaved(async () => {
            const comment = await this.getComment({ item, id })
            return hasSameContent(comment, expected) ? { comment } : undefined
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
        const isOther = (commentId: Id) => !sameId(commentId, id)
        if ([...thread.added, ...thread.list.items].every(isOther)) continue
        thread.added = thread.added.filter(isOther)
        thread.list.items = thread.list.items.filter(isOther)
        if (thread.total) thread.total -= 1
        thread.isShifted = true
      }
    },

    async sendVote({ commentId, votes }: { commentId: Id; votes: Votes }) {
      await portalHttpClient.post(
        portalPath`/api/v1/comment/${commentId}/vote`,
        toFormData({ vote: votes.vote }),
        { ifUnanswered: 'again' },
      )
    },

    /** `subject`: the reason as text in the user's language. */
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

/** The comments that wait in the offline queue, oldest first. */
export const unsentComments = (item: Commented) =>
  waitingRequests(useCommentsStore().sendComment).filter(
    ({ query }) => threadKey(query.item) === threadKey(item),
  )
