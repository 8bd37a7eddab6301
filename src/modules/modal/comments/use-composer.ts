import { computed, onScopeDispose, shallowRef } from 'vue'
import { draftNow, dropDraft } from '@/core/drafts/drafts'
import { useDraft } from '@/core/drafts/use-draft'
import { escapeHtml } from '@/core/html/text'
import { profileLinksToMentions } from '@/ui/editor/mentions'
import { t } from '@/core/texts'
import { useUploads } from '@/patterns/files/use-uploads'
import { comments, type Comment, type CommentContent } from './comment'
import { useCommentsStore } from './store'
import { draftOf, type useThread } from './use-thread'

/** A name at the beginning tells whom the comment answers; nothing else does. */
const nameOf = ({ author }: Comment) =>
  author.firstName && !author.deleted ? `${escapeHtml(author.firstName)},` : ''
const greeting = (to: Comment) => nameOf(to) && `${nameOf(to)}&nbsp;`

const isGreeting = (text: string, to: Comment | undefined) =>
  to !== undefined && text.replaceAll('\u00A0', '&nbsp;') === greeting(to)

/** In the line where the words begin, in place of the name that stood there. */
function greet(text: string, to: Comment, before = to): string {
  const [start = ''] = /^(?:<p\b[^>]*>)?/i.exec(text) ?? []
  const words = text.slice(start.length)
  const former = [before, to].map(nameOf).find((name) => name && words.startsWith(name)) ?? ''
  const rest = words.slice(former.length)
  return start + greeting(to) + (former ? rest.replace(/^(?:\s|&nbsp;)/, '') : rest)
}

/**
 * What is being written: a new comment or a change to an older one. Both outlive the window until they
 * are sent. An answer is a new comment that begins with a name.
 */
export function useComposer(thread: ReturnType<typeof useThread>) {
  const replied = shallowRef<Comment>()
  const edited = shallowRef<Comment>()

  // What is kept for the next time is no answer any more.
  onScopeDispose(cancelReply)

  const draft = computed(() => (edited.value ? draftOf(edited.value.id) : thread.draft))
  const { draft: content, discard } = useDraft<CommentContent>(draft, () => {
    const { text = '', files = [] } = comments.get(edited.value?.id) ?? edited.value ?? {}
    return { text: profileLinksToMentions(text), files }
  })
  const text = computed({
    get: () => content.value.text,
    set: (text) => (content.value.text = text),
  })
  const files = computed({
    get: () => content.value.files,
    set: (files) => (content.value.files = files),
  })
  const uploads = useUploads({
    files,
    draft,
    limit: 5,
    size: 20 * 1024 * 1024,
    upload: (file, options) => useCommentsStore().uploadFile({ file, ...options }),
  })

  function cancelEdit() {
    uploads.discard()
    discard()
    edited.value = undefined
  }

  function cancelReply() {
    if (isGreeting(text.value, replied.value)) text.value = ''
    replied.value = undefined
  }

  /** What was refused is there again to be mended, unless it was given up for newer words. */
  async function change(comment: Comment, ready: CommentContent) {
    if (await thread.edit(comment, ready)) dropDraft(draftOf(comment.id))
    else if (draftNow(draftOf(comment.id))) edited.value ??= comment
  }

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
    cancel: () => (edited.value ? cancelEdit() : cancelReply()),

    reply(comment: Comment) {
      edited.value = undefined
      const before = replied.value
      cancelReply()
      text.value = greet(text.value, comment, before)
      replied.value = comment
    },

    edit(comment: Comment) {
      cancelReply()
      edited.value = comment
    },

    async send(): Promise<void> {
      const ready = { text: text.value, files: [...files.value] }
      const comment = edited.value
      // A change is kept until the portal has it.
      if (!comment) discard()
      replied.value = undefined
      edited.value = undefined
      await (comment ? change(comment, ready) : thread.write(ready))
    },
  }
}
