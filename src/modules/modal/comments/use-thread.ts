import { computed, reactive, toRefs, watch } from 'vue'
import { hasFailed, sendInQueue } from '@/core/offline/own-queue'
import { isStored, useNetworkStore, type StoredRequest } from '@/core/offline/network'
import { sendQuery } from '@/core/offline/send-query'
import { useUsersStore } from '@/core/session/users'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showUndoToast } from '@/core/windows/toast'
import { usePagedList, type PagedListView } from '@/patterns/lists/use-paged-list'
import { blankComment, comments, type Comment, type CommentContent } from './comment'
import { threadKey, unsentIn, useCommentsStore, type Commented, type SentComment } from './store'

/** Its key stays when the portal gives a new comment its id. */
export interface CommentRow {
  id: Id
  comment: Comment
  /** The portal doesn't have it yet. */
  unsent?: StoredRequest<SentComment>
}

/** Under which name the change of a comment is kept. */
export const draftOf = (id: Id) => `comment/${id}`

/** The comments of an item, and everything that a person does with them. */
export function useThread(item: Commented) {
  const store = useCommentsStore()
  const thread = store.openThread(item)
  /** The name of what is being written here. */
  const draft = `comments/${threadKey(item)}`
  /** Deleting moves the later pages up: the next one alone would leave out a comment. */
  let isShifted = false

  const loadPage = (page: number) => sendQuery('get', store.getCommentsList, { ...item, page })
  const list = usePagedList({
    list: () => thread.list,
    async load(page) {
      const wanted = await loadPage(page)
      if (page === 1 || !isShifted) return wanted
      const { items } = await loadPage(page - 1)
      isShifted = false
      return { ...wanted, items: [...items, ...wanted.items] }
    },
    isInWindow: true,
  })

  const ids = computed(() => [...new Set([...thread.written, ...thread.list.items])])
  /** Those that are still there, on the portal and in sight. */
  const shown = computed(() =>
    ids.value.flatMap((id) => comments.get(id) ?? []).filter(({ isDeleted }) => !isDeleted),
  )
  const rows = computed<CommentRow[]>(() => [
    ...unsentIn(item).reverse().map(unsentRow),
    ...shown.value.map((comment) => ({ id: comment.localId || comment.id, comment })),
  ])
  const hasRows = computed(() => rows.value.length > 0)

  // One that has arrived shows that the others can be read, too.
  watch(
    () => thread.written.length,
    () => list.isLoaded || list.isLoading || void list.refresh(),
  )

  return {
    draft,

    /** For `QvPagedList`; what was written shows also when the rest could not be loaded. */
    list: reactive({
      ...toRefs(list),
      items: rows,
      isLoaded: computed(() => list.isLoaded || hasRows.value),
      isEmpty: computed(() => list.isLoaded && !hasRows.value),
      isUnreachable: computed(() => list.isUnreachable && !hasRows.value),
    }) as PagedListView<CommentRow>,

    /** Of those on the portal; unknown before it has told. */
    total: computed(() =>
      thread.total === undefined
        ? undefined
        : thread.total - (ids.value.length - shown.value.length),
    ),

    /** How many wait for the network. */
    waiting: () => unsentIn(item).filter((one) => !hasFailed(one)).length,

    write: (content: CommentContent): Promise<void> =>
      sendInQueue(draft, store.sendComment, { item, ...content }),

    /** Whether the change stands. */
    edit: ({ id }: Comment, { text, files }: CommentContent): Promise<boolean> =>
      comments.change(
        id,
        { text, files, modified: true },
        () => {
          const change = { item, id, text, files: files.map((file) => file.id) }
          const options = { draft: draftOf(id), refetch: store.getComment, ifGone: draft }
          return sendQuery('set', store.sendEditComment, change, options)
        },
        (edited) => edited && { text: edited.text, files: edited.files },
      ),

    /** The comment goes at once; the portal hears of it when nobody has taken that back. */
    remove: ({ id }: Comment) =>
      comments.change(
        id,
        { isDeleted: true },
        async () => {
          const end = await showUndoToast({
            message: t('comments.views.ModalCommentActions.alert_deleted_comment_message'),
            undoText: t('comments.views.ModalCommentActions.alert_delete_post_cancel_button'),
          })
          if (end === 'gone') {
            await sendQuery('set', store.deleteComment, id, { isDurable: true })
            isShifted = true
          }
          return end
        },
        (end) => ({ isDeleted: end === 'gone' }),
      ),
  }
}

function unsentRow(unsent: StoredRequest<SentComment>): CommentRow {
  const { localId: id, text, files } = unsent.query
  const { me } = useUsersStore()
  const name = String(me.name || `${me.firstName ?? ''} ${me.lastName ?? ''}`)
  const waits = useNetworkStore().isOffline && (isStored(unsent) ? 'waiting' : 'unkept')
  const comment: Comment = {
    ...blankComment(),
    id,
    author: { ...me, name },
    text,
    files,
    publicationDate: unsent.time / 1000,
    state: hasFailed(unsent) ? 'failed' : waits || 'sending',
  }
  return { id, comment, unsent }
}
