import { shallowRef, watch } from 'vue'
import { sendQuery } from '@/core/offline/send-query'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { useForm } from '@/patterns/forms/use-form'
import type { FileItem } from '@/ui/files/file'
import { showAdded } from '@/ui/layout/in-view'
import { announce } from '@/ui/states/announce'
import type { HistoryEntry } from './history'
import { usePhotoStore } from './photo-store'

/** A new comment, or an edited one. The drafts of both stay with their photo. */
export function useComment(photoId: () => Id | undefined) {
  const store = usePhotoStore()
  const edited = shallowRef<HistoryEntry>()
  watch(photoId, () => (edited.value = undefined))
  const name = () => {
    if (photoId() === undefined) return ''
    return `photo-comment/${edited.value ? `old/${edited.value.id}` : photoId()}`
  }
  const stored = () => ({
    text: edited.value?.text ?? '',
    files: [...(edited.value?.files ?? [])] as FileItem[],
  })
  const form = useForm(name, stored, { refetch })
  const uploads = form.uploads('files', {
    limit: 5,
    maxCountProcess: 'decline',
    declineOnAnyError: true,
    upload: (file, options) => store.uploadFile({ id: photoId()!, file, ...options }),
  })

  /** Drops the draft. After an edited comment the draft of a new one is shown again. */
  function drop() {
    form.reset()
    edited.value = undefined
  }

  /** Reads the first page again, which usually contains the edited comment. */
  async function refetch() {
    const id = photoId()
    if (!edited.value || id === undefined) return
    const { items } = await sendQuery('get', store.getHistory, { id, page: 1 })
    edited.value = items.find(({ id }) => id === edited.value?.id) ?? edited.value
  }

  async function sendComment() {
    const photo = photoId()
    if (photo === undefined) return
    const entry = edited.value
    let sentId: Id | undefined
    await form.send(async () => {
      const content = { text: form.fields.text, files: form.fields.files.map(({ id }) => id) }
      if (entry) await sendQuery('post', store.changeComment, { id: entry.id, ...content })
      sentId =
        entry?.id ?? (await sendQuery('post', store.addComment, { id: photo, ...content })).id
    })
    if (sentId === undefined) return
    announce(t('message.bar.sent'))
    // The user may have turned to another photo, which has its own draft.
    if (photoId() !== photo) return
    drop()
    await showAdded(() => document.getElementById(`photoreports-photo-comment-${sentId}`))
  }

  return {
    form,
    uploads,
    edited,
    edit: (entry: HistoryEntry) => (edited.value = entry),
    drop,
    send: sendComment,
  }
}
