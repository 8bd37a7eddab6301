import { computed, onScopeDispose, shallowRef } from 'vue'
import { escapeHtml } from '@/core/html/text'
import { profileLinksToMentions } from '@/core/messages/mentions'
import { t } from '@/core/texts'
import { useUploads } from '@/patterns/files/use-uploads'
import type { Comment, CommentContent } from './comment'
import { useCommentsStore } from './store'
import type { useThread } from './use-thread'

/** A name at the beginning tells whom the comment answers; nothing else does. */
const greeting = ({ author }: Comment) =>
  author.firstName && !author.deleted ? `${escapeHtml(author.firstName)},&nbsp;` : ''

const isGreeting = (text: string, to: Comment | undefined) =>
  to !== undefined && text.replaceAll('\u00A0', '&nbsp;') === greeting(to)

/**
 * What is being written: a new comment, which outlives the window until it is sent, or a change to an
 * older one. An answer is a new comment that begins with a name.
 */
export function useComposer(thread: ReturnType<typeof useThread>) {
  const replied = shallowRef<Comment>()
  const edited = shallowRef<{ comment: Comment } & CommentContent>()

  const content = computed<CommentContent>({
    get: () => edited.value ?? thread.draft.value,
    set({ text, files }) {
      if (edited.value) edited.value = { ...edited.value, text, files }
      else thread.draft.value = { text, files }
    },
  })
  const text = computed({
    get: () => content.value.text,
    set: (text) => (content.value = { ...content.value, text }),
  })
  const files = computed({
    get: () => content.value.files,
    set: (files) => (content.value = { ...content.value, files }),
  })
  const uploads = useUploads({
    files,
    limit: 5,
    size: 20 * 1024 * 1024,
    upload: (file, options) => useCommentsStore().uploadFile({ file, ...options }),
  })

  /** A file on its way belongs to what was written when it was chosen. */
  function turnTo(next: typeof edited.value) {
    for (const { id } of uploads.running) uploads.remove(id)
    edited.value = next
  }

  function cancelReply() {
    if (isGreeting(text.value, replied.value)) text.value = ''
    replied.value = undefined
  }

  // What is kept for the next time is no answer any more.
  onScopeDispose(cancelReply)

  return {
    text,
    files,
    uploads,
    edited,
    /** For the strip over the field. */
    answered: computed(() => {
      const { author, ...comment } = replied.value ?? {}
      return (
        author && {
          ...comment,
          author: author.deleted
            ? t('comments.components.qv-comment.deleted_user')
            : (author.name ?? ''),
        }
      )
    }),
    cancel: () => (edited.value ? turnTo(undefined) : cancelReply()),

    reply(comment: Comment) {
      if (edited.value) turnTo(undefined)
      cancelReply()
      replied.value = comment
      text.value = greeting(comment) + text.value
    },

    edit(comment: Comment) {
      cancelReply()
      turnTo({ comment, text: profileLinksToMentions(comment.text), files: [...comment.files] })
    },

    async send(): Promise<void> {
      const ready = { ...content.value }
      const { comment } = edited.value ?? {}
      if (!comment) {
        thread.draft.value = { text: '', files: [] }
        replied.value = undefined
        await thread.write(ready)
        return
      }
      turnTo(undefined)
      // What was refused is there again to be mended.
      if (!(await thread.edit(comment, ready)) && !edited.value) turnTo({ comment, ...ready })
    },
  }
}
