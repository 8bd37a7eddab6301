import { computed, nextTick, ref, shallowRef } from 'vue'
import { sendQuery } from '@/core/offline/send-query'
import type { Id } from '@/core/store/entities'
import { useSending } from '@/patterns/forms/use-sending'
import { useUploads } from '@/patterns/files/use-uploads'
import type { FileItem } from '@/ui/files/file'
import type { HistoryEntry } from './history'
import { usePhotoStore } from './photo-store'

/**
 * The comment that is being written, or an older one that is being changed. It goes on to the next photo
 * until it is sent or the window closes.
 */
export function useComment(photoId: () => Id | undefined) {
  const store = usePhotoStore()
  const text = ref('')
  const files = ref<FileItem[]>([])
  const edited = shallowRef<HistoryEntry>()
  const uploads = useUploads({
    files,
    limit: 5,
    declineOnAnyError: true,
    upload: (file, options) => store.uploadFile({ id: photoId()!, file, ...options }),
  })

  function turnTo(entry?: HistoryEntry) {
    for (const { id } of uploads.running) uploads.remove(id)
    edited.value = entry
    text.value = entry?.text ?? ''
    files.value = [...(entry?.files ?? [])]
  }

  const { isSending, send } = useSending()

  async function sendComment() {
    const photo = photoId()
    if (photo === undefined) return
    const content = { text: text.value, files: files.value.map(({ id }) => id) }
    const entry = edited.value
    let sent: HistoryEntry | undefined
    await send(async () => {
      sent = entry
        ? await sendQuery('post', store.changeComment, { id: entry.id, ...content })
        : await sendQuery('post', store.addComment, { id: photo, ...content })
    })
    if (!sent) return
    turnTo()
    await nextTick()
    document
      .getElementById(`photoreports-photo-comment-${sent.id}`)
      ?.scrollIntoView({ behavior: 'smooth', block: 'center' })
  }

  return {
    text,
    files,
    uploads,
    edited: computed(() => edited.value),
    isSending,
    edit: turnTo,
    /** Nothing is left of it. */
    drop: () => turnTo(),
    send: sendComment,
  }
}
