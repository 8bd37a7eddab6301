import { computed, onScopeDispose, shallowRef } from 'vue'
import { draftNow, dropDraft } from '@/core/drafts/drafts'
import { useDraft } from '@/core/drafts/use-draft'
import { escapeHtml } from '@/core/html/text'
import { profileLinksToMentions } from '@/ui/editor/mentions'
import { t } from '@/core/texts'
import { useUploads } from '@/patterns/files/use-uploads'
import { comments, type Comment, type CommentContent } from './comment'
import { useCommentsStore } from './store'
import { editDraftName, type useThread } from './use-thread'

// A reply is a comment that begins with a name, as in "Anna, …". The portal knows no other connection.
const nameOf = ({ author }: Comment) =>
  author.firstName && !author.deleted ? `${escapeHtml(author.firstName)},` : ''
const greeting = (to: Comment) => nameOf(to) && `${nameOf(to)}&nbsp;`

/** Nothing was written after the name. */
const isGreetingOnly = (text: string, to: Comment | undefined) =>
  to !== undefined && text.replaceAll('\u00A0', '&nbsp;') === greeting(to)

/** Puts the name at the beginning of the first paragraph and removes the previous one. */
function addGreeting(text: string, to: Comment, previous = to): string {
  const [tag = ''] = /^(?:<p\b[^>]*>)?/i.exec(text) ?? []
  const content = text.slice(tag.length)
  const oldName = [previous, to].map(nameOf).find((name) => name && content.startsWith(name)) ?? ''
  const rest = content.slice(oldName.length)
  return tag + greeting(to) + (oldName ? rest.replace(/^(?:\s|&nbsp;)/, '') : rest)
}

/**
 * The text and files in the field: a new comment, or an older one that is being edited. Each has its own
 * draft, which stays when the window closes.
 */
export function useComposer(thread: ReturnType<typeof useThread>) {
  const replied = shallowRef<Comment>()
  const edited = shallowRef<Comment>()

  // A draft that contains only a name isn't kept.
  onScopeDispose(cancelReply)

  const draft = computed(() => (edited.value ? editDraftName(edited.value.id) : thread.draft))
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
    if (isGreetingOnly(text.value, replied.value)) text.value = ''
    replied.value = undefined
  }

  /** If the portal refuses the edit, the field returns to it, unless the user is editing another comment. */
  async function sendEdit(comment: Comment, change: CommentContent) {
    const editDraft = editDraftName(comment.id)
    if (await thread.edit(comment, change)) dropDraft(editDraft)
    else if (draftNow(editDraft)) edited.value ??= comment
  }

  return {
    text,
    files,
    uploads,
    edited,
    /** The comment shown above the field during a reply. */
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
      const previous = replied.value
      cancelReply()
      text.value = addGreeting(text.value, comment, previous)
      replied.value = comment
    },

    edit(comment: Comment) {
      cancelReply()
      edited.value = comment
    },

    async send(): Promise<void> {
      const message = { text: text.value, files: [...files.value] }
      const comment = edited.value
      // The draft of an edit is kept until the portal has accepted it.
      if (!comment) discard()
      replied.value = undefined
      edited.value = undefined
      await (comment ? sendEdit(comment, message) : thread.write(message))
    },
  }
}
