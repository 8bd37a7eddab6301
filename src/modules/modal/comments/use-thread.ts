import { computed, reactive, toRefs, watch } from 'vue'
import { hasFailed, sendInQueue } from '@/core/offline/unsent-items'
import { isStored, useNetworkStore, type StoredRequest } from '@/core/offline/network'
import { sendQuery } from '@/core/offline/send-query'
import { useUsersStore } from '@/core/session/users'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showUndoToast } from '@/core/windows/toast'
import { usePagedList, type PagedListView } from '@/patterns/lists/use-paged-list'
import { blankComment, comments, type Comment, type CommentContent } from './comment'
import {
  threadKey,
  unsentComments,
  useCommentsStore,
  type Commented,
  type SentComment,
} from './store'

export interface CommentRow {
  /** The key of the row, which stays when the portal gives a new comment its id. */
  id: Id
  comment: Comment
  /** The queued request of an unsent comment. */
  unsent?: StoredRequest<SentComment>
}

/** The name of the draft of an edit. */
export const editDraftName = (id: Id) => `comment/${id}`

/** The comments of an item, with the user's actions. */
export function useThread(item: Commented) {
  const store = useCommentsStore()
  const thread = store.openThread(item)
  /** The name of the draft of a new comment. */
  const draft = `comments/${threadKey(item)}`

  const list = usePagedList({
    list: () => thread.list,
    load: (page) => sendQuery('get', store.getCommentsList, { ...item, page }),
    isInWindow: true,
  })

  const ids = computed(() => [...new Set([...thread.added, ...thread.list.items])])
  const visible = computed(() =>
    ids.value.flatMap((id) => comments.get(id) ?? []).filter(({ isDeleted }) => !isDeleted),
  )
  const rows = computed<CommentRow[]>(() => [
    ...unsentComments(item).reverse().map(unsentRow),
    ...visible.value.map((comment) => ({ id: comment.localId || comment.id, comment })),
  ])
  const hasRows = computed(() => rows.value.length > 0)

  // If the list couldn't be loaded before, a sent comment shows that the portal is available again.
  watch(
    () => thread.added.length,
    () => list.isLoaded || list.isLoading || void list.refresh(),
  )

  return {
    draft,

    /** For `QvPagedList`. The user's own comments show even if the list couldn't be loaded. */
    list: reactive({
      ...toRefs(list),
      items: rows,
      isLoaded: computed(() => list.isLoaded || hasRows.value),
      isEmpty: computed(() => list.isLoaded && !hasRows.value),
      isUnreachable: computed(() => list.isUnreachable && !hasRows.value),
    }) as PagedListView<CommentRow>,

    /** The number of comments on the portal; undefined before its first answer. */
    total: computed(() =>
      thread.total === undefined
        ? undefined
        : thread.total - (ids.value.length - visible.value.length),
    ),

    countQueued: () => unsentComments(item).filter((request) => !hasFailed(request)).length,

    write: (content: CommentContent): Promise<void> =>
      sendInQueue(draft, store.sendComment, { item, ...content }),

    /** Returns whether the portal has accepted the edit or it waits for the network. */
    edit: ({ id }: Comment, { text, files }: CommentContent): Promise<boolean> =>
      comments.change(
        id,
        { text, files, modified: true },
        () => {
          const change = { item, id, text, files: files.map((file) => file.id) }
          const options = { draft: editDraftName(id), refetch: store.getComment, ifGone: draft }
          return sendQuery('set', store.sendEditComment, change, options)
        },
        (edited) => edited && { text: edited.text, files: edited.files },
      ),

    /** Hides the comment at once. The request is sent when the time for undoing it is over. */
    remove: ({ id }: Comment) =>
      comments.change(
        id,
        { isDeleted: true },
        async () => {
          const end = await showUndoToast({
            message: t('comments.views.ModalCommentActions.alert_deleted_comment_message'),
            undoText: t('comments.views.ModalCommentActions.alert_delete_post_cancel_button'),
          })
          if (end === 'gone') await sendQuery('set', store.deleteComment, id, { isDurable: true })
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
