import { defineStore } from 'pinia'
import { plainText } from '@/core/html/text'
import { profileLinksToMentions } from '@/ui/editor/mentions'
import { sendOnce } from '@/core/offline/send-once'
import { arrivedAs, unsentTable, type Tried } from '@/core/store/unsent'
import { listOf, recordIn } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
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
import {
  comments,
  readComment,
  type Comment,
  type CommentContent,
  type PortalComment,
} from './comment'

/** The comments of one item. */
export interface Thread {
  list: Paged<Id>
  /** How many there are, as far as the portal has told. */
  total?: number
  /**
   * Written here, newest first: on their way, not delivered, or newer than the list. They outlive the
   * window, so nothing that somebody wrote is lost with a bad network.
   */
  written: Id[]
}

/** A comment that the portal doesn't have yet, as the phone keeps it. */
interface UnsentComment extends CommentContent, Tried {
  thread: string
  id: string
  author: Comment['author']
  publicationDate: number
}
const unsent = unsentTable<UnsentComment>('comments')

/** The portal makes links of names. */
const wordsOf = ({ text, files }: { text?: string | null; files?: { id: Id }[] | null }) =>
  JSON.stringify([plainText(profileLinksToMentions(text ?? '')), files?.map(({ id }) => id) ?? []])

const isSame = (lost: UnsentComment) => (one: PortalComment) =>
  sameId(one.author?.id, lost.author.id) && wordsOf(one) === wordsOf(lost)

async function fetchComments(item: Commented, page = 1) {
  const { data } = await portalHttpClient.get<CommentList>('/api/v1/comment/list', {
    params: { ...item, page: page > 1 ? page : undefined },
  })
  if (!data.result) throw new Error('The portal has no comments for this item')
  return { items: listOf(data.data?.items), pagination: data.data?.pagination }
}

/** Under which keys the portal files the comments of an item. */
export type Commented = Pick<CommentsSummary, 'model' | 'id'>

interface CommentList {
  result: boolean
  data: { items: PortalComment[]; pagination: Pagination } | null
}

export const keyOf = ({ model, id }: Commented) => `${model}/${id}`

const isDelivered = (id: Id) => comments.get(id)?.state === 'delivered'

/** Repeated names are how the portal takes the files of a comment. */
function contentForm({ text, files }: { text: string; files: Id[] }): FormData {
  const form = new FormData()
  if (text) form.append('text', text)
  for (const id of files) form.append('files[]', String(id))
  return form
}

interface SentComment {
  item: Commented
  localId: Id
  text: string
  files: Id[]
}

/** Sent a second time, a comment whose answer was lost would stand there twice. */
async function findArrived(item: Commented, localId: string): Promise<PortalComment | undefined> {
  const lost = unsent.get(localId)
  if (!lost) return undefined
  const isUnknown = lost.isTried || lost.after === undefined
  const newest = isUnknown ? (await fetchComments(item)).items : []
  const { after = newest[0]?.id ?? null } = lost
  unsent.keep(localId, { ...lost, isTried: true, after })
  return arrivedAs(lost, newest, isSame(lost))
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
      const key = keyOf(item)
      this.threads[key] ??= { list: emptyList(), written: [] }
      const thread = this.threads[key]
      // The app was ended before they had arrived.
      for (const { thread: itsThread, ...comment } of unsent.all()) {
        if (itsThread !== key || thread.written.includes(comment.id)) continue
        comments.put({ ...comment, localId: comment.id, state: 'failed' })
        thread.written = [comment.id, ...thread.written]
      }
      return thread
    },

    /** Shown at once, and kept until the portal has it. */
    addWritten(item: Commented, comment: Omit<UnsentComment, 'thread' | 'after'>) {
      const thread = this.openThread(item)
      const newest = [...thread.written, ...thread.list.items].find(isDelivered)
      const after = newest ?? (thread.list.page > 0 ? null : undefined)
      unsent.keep(comment.id, { ...comment, thread: keyOf(item), after })
      comments.put({ ...comment, localId: comment.id })
      thread.written = [comment.id, ...thread.written]
    },
    removeWritten(item: Commented, id: Id) {
      const thread = this.openThread(item)
      thread.written = thread.written.filter((writtenId) => writtenId !== id)
      unsent.forget(String(id))
      comments.remove(id)
    },
    /** What seemed lost and stands among the newest comments all the same. */
    dropArrived(item: Commented, newest: PortalComment[]) {
      for (const lost of unsent.all().filter(({ thread }) => thread === keyOf(item))) {
        const hasFailed = comments.get(lost.id)?.state === 'failed'
        if (hasFailed && arrivedAs(lost, newest, isSame(lost))) this.removeWritten(item, lost.id)
      }
    },

    async getCommentsList({ page, ...item }: Commented & { page: number }): Promise<Page<Id>> {
      const delivered = this.threads[keyOf(item)]?.written.filter(isDelivered) ?? []
      const { items, pagination } = await fetchComments(item, page)
      comments.put(items.map(readComment))
      const thread = this.threads[keyOf(item)]
      if (thread) {
        // A first page that was asked for after they had arrived holds them.
        if (page === 1) {
          thread.written = thread.written.filter((id) => !delivered.includes(id))
          this.dropArrived(item, items)
        }
        const newer = thread.written.filter((id) => isDelivered(id) && !delivered.includes(id))
        thread.total = (pagination?.totalRecords ?? items.length) + newer.length
      }
      return { items: items.map(({ id }) => id), hasMore: hasMoreAfter(pagination) }
    },

    /** `localId` is the phone's own id, under which the comment stands until now. */
    async sendComment({ item, localId, ...content }: SentComment) {
      // Given up while it waited for the network.
      if (!comments.get(localId) && !unsent.get(String(localId))) return
      comments.put({ id: localId, state: 'sending' })
      let comment: PortalComment
      try {
        const find = () => findArrived(item, String(localId))
        const sent = (await find()) ?? (await postComment(item, content)) ?? (await find())
        if (!sent) throw new Error('An answer without its record')
        comment = sent
      } catch (error) {
        comments.put({ id: localId, state: 'failed' })
        throw error
      }
      comments.put({ ...readComment(comment), localId: String(localId) })
      const thread = this.threads[keyOf(item)]
      if (thread) {
        const isListed = thread.list.items.includes(comment.id)
        thread.written = thread.written.map((one) => (one === localId ? comment.id : one))
        if (thread.total !== undefined && !isListed) thread.total += 1
      }
      unsent.forget(String(localId))
      comments.remove(localId)
    },

    async sendEditComment({ id, ...content }: { id: Id; text: string; files: Id[] }) {
      const wanted = wordsOf({ text: content.text, files: content.files.map((id) => ({ id })) })
      const { comment } = await sendOnce(`comment/${id}`, {
        content,
        before: () => null,
        write: async () => {
          const path = portalPath`/api/v1/comment/${id}`
          const { data } = await portalHttpClient.post<{ comment: PortalComment }>(
            path,
            contentForm(content),
          )
          return { comment: recordIn(data.comment) }
        },
        // The portal tells comments by their lists only.
        find: async () => {
          const all = Object.entries(this.threads)
          const [key = ''] = all.find(([, { list }]) => list.items.includes(id)) ?? []
          const [, model, itemId] = /^(.+)\/(.+)$/.exec(key) ?? []
          if (!model || !itemId) return undefined
          const { items } = await fetchComments({ model, id: itemId })
          const comment = items.find((one) => sameId(one.id, id) && wordsOf(one) === wanted)
          return comment && { comment }
        },
      })
      const edited = comment && readComment(comment)
      if (edited) comments.put(edited)
      return edited
    },

    async deleteComment(id: Id) {
      await portalHttpClient.post(portalPath`/api/v1/comment/${id}/delete`)
      for (const thread of Object.values(this.threads)) {
        if (![...thread.written, ...thread.list.items].includes(id)) continue
        thread.written = thread.written.filter((writtenId) => writtenId !== id)
        thread.list.items = thread.list.items.filter((writtenId) => writtenId !== id)
        if (thread.total) thread.total -= 1
      }
    },

    async sendVote({ commentId, votes }: { commentId: Id; votes: Votes }) {
      await portalHttpClient.post(
        portalPath`/api/v1/comment/${commentId}/vote`,
        toFormData({ vote: votes.vote }),
      )
    },

    /** `subject` is the reason in the words of the person's language. */
    async sendCommentComplaint({ commentId, subject }: { commentId: Id; subject: string }) {
      const { data } = await portalHttpClient.post<{ comment?: PortalComment }>(
        portalPath`/api/v1/comment/${commentId}/complain`,
        toFormData({ subject }),
      )
      if (data.comment) comments.put(readComment(data.comment))
    },

    async uploadFile({ file, ...options }: UploadOptions & { file: File }): Promise<FileItem> {
      const path = '/api/v1/comment/upload/file'
      return (await uploadForm<{ file: FileItem }>(path, { file }, options)).file
    },
  },
})
