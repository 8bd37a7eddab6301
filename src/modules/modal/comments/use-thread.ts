import { computed, reactive, toRefs } from 'vue'
import { tellReason } from '@/core/portal/tell-failure'
import { sendQuery } from '@/core/offline/send-query'
import { useUsersStore } from '@/core/session/users'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showUndoToast } from '@/core/windows/toast'
import { usePagedList, type PagedListView } from '@/patterns/lists/use-paged-list'
import type { FileItem } from '@/ui/files/file'
import { comments, type Comment, type CommentContent } from './comment'
import { keyOf, useCommentsStore, type Commented } from './store'

/** Its key stays when the portal gives a new comment its id. */
export interface CommentRow {
  id: Id
  comment: Comment
}

/** Under which name the change of a comment is kept. */
export const draftOf = (id: Id) => `comment/${id}`

const idsOf = (files: FileItem[]) => files.map(({ id }) => id)

/** The comments of an item, and everything that a person does with them. */
export function useThread(item: Commented) {
  const store = useCommentsStore()
  const thread = store.openThread(item)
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

  const all = computed(() =>
    [...new Set([...thread.written, ...thread.list.items])].flatMap((id) => comments.get(id) ?? []),
  )
  const rows = computed<CommentRow[]>(() =>
    all.value
      .filter(({ isDeleted }) => !isDeleted)
      .map((comment) => ({ id: comment.localId || comment.id, comment })),
  )
  const hasRows = computed(() => rows.value.length > 0)

  async function deliver({ id, text, files }: Pick<Comment, 'id' | 'text' | 'files'>) {
    comments.put({ id, state: 'sending' })
    try {
      const comment = { item, localId: id, text, files: idsOf(files) }
      await sendQuery('set', store.sendComment, comment)
    } catch (error) {
      // It waits for the network, or can be sent again.
      comments.put({ id, state: 'failed' })
      return tellReason(error)
    }
    if (!list.isLoaded && !list.isLoading) void list.refresh()
  }

  return {
    /** The name of what is being written here. */
    draft: `comments/${keyOf(item)}`,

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
        : thread.total - all.value.filter(({ isDeleted }) => isDeleted).length,
    ),

    write(content: CommentContent): Promise<void> {
      const id = `${Date.now()}-${Math.random().toString(36).slice(2, 11)}`
      const { me } = useUsersStore()
      const { deleted = false, firstName = '', lastName = '' } = me
      store.addWritten(item, {
        ...content,
        id,
        author: {
          id: me.id,
          name: String(me.name || `${firstName} ${lastName}`),
          firstName,
          avatar: me.avatar,
          deleted,
        },
        publicationDate: Math.floor(Date.now() / 1000),
      })
      return deliver(comments.get(id)!)
    },

    deliver,

    /** Takes away what was never delivered. */
    discard: ({ id }: Comment): void => store.removeWritten(item, id),

    /** Whether the change stands. */
    edit: ({ id }: Comment, { text, files }: CommentContent): Promise<boolean> =>
      comments.change(
        id,
        { text, files, modified: true },
        () => {
          const change = { id, text, files: idsOf(files) }
          return sendQuery('set', store.sendEditComment, change, { draft: draftOf(id) })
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
            await sendQuery('set', store.deleteComment, id)
            isShifted = true
          }
          return end
        },
        (end) => ({ isDeleted: end === 'gone' }),
      ),
  }
}
