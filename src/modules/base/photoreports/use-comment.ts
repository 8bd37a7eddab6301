import { shallowRef, watch } from 'vue'
import { draftNow } from '@/core/drafts/drafts'
import { sendQuery } from '@/core/offline/send-query'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { useForm } from '@/patterns/forms/use-form'
import { showAdded } from '@/ui/layout/in-view'
import { announce } from '@/ui/states/announce'
import { commentFields, type HistoryEntry } from './history'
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
  /** An edit that was still being sent from an earlier visit has arrived: the field would show the former text. */
  async function reload() {
    // Otherwise the user has begun another comment meanwhile.
    if (form.isSending) edited.value = undefined
  }
  const form = useForm(name, () => commentFields(edited.value), { reload })
  const uploads = form.uploads('files', {
    limit: 5,
    maxCountProcess: 'decline',
    declineOnAnyError: true,
    upload: (file, options) => store.uploadFile({ id: photoId()!, file, ...options }),
  })

  /** Drops the draft, unless it is being sent. After an edited comment the draft of a new one is shown again. */
  function drop() {
    if (!form.isSending) form.reset()
    edited.value = undefined
  }

  async function sendComment() {
    const photo = photoId()
    if (photo === undefined) return
    const sent = name()
    let id = edited.value?.id
    const isSent = await form.send(async (kept) => {
      const { text, files } = form.fields
      const content = { text, files: files.map((file) => file.id) }
      if (id === undefined) {
        id = (await sendQuery('post', store.addComment, { id: photo, ...content })).id
      } else {
        const options = { ...kept, refetch: store.getComment }
        await sendQuery('post', store.changeComment, { id, photoId: photo, ...content }, options)
      }
    }, t('message.views.ModalMessage.not_sent'))
    if (isSent) announce(t('message.bar.sent'))
    // It was refused. Without its draft the user has taken a newer version of the comment.
    else if (draftNow(sent)) return
    // The user may have turned to another photo or comment, which has its own draft.
    if (name() !== sent) return
    drop()
    await showAdded(() => document.getElementById(`photoreports-photo-comment-${id}`))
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
