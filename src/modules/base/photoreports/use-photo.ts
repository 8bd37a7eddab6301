import { computed, ref, watch } from 'vue'
import { sendQuery } from '@/core/offline/send-query'
import { isNotFound } from '@/core/portal/http'
import { showLoadError } from '@/core/portal/show-error'
import { useIsStaying } from '@/core/router/is-mounted'
import type { Id } from '@/core/store/entities'
import { useForm } from '@/patterns/forms/use-form'
import { usePageLoad } from '@/patterns/record/use-page-load'
import { photos } from './photo'
import { usePhotoStore } from './photo-store'

/** Loads, evaluates and deletes the open photo. `gone` is called if it is deleted already. */
export function usePhoto(photoId: () => string | undefined, changed: () => void, gone: () => void) {
  const store = usePhotoStore()
  const photo = computed(() => {
    const cached = photos.get(photoId())
    return cached?.isFullRecord ? cached : undefined
  })
  const isStaying = useIsStaying()
  const { hasFailed, refusal, refresh } = usePageLoad(
    async () => {
      const id = photoId()
      if (!id) return
      try {
        await sendQuery('get', store.getPhoto, id)
      } catch (error) {
        if (!isNotFound(error)) throw error
        // The user may have deleted it and be at the next photo, or on another page.
        if (photoId() !== id || !(await isStaying())) return
        showLoadError(error)
        // The report still shows it.
        changed()
        gone()
      }
    },
    { isInWindow: true, hasContent: () => photo.value !== undefined },
  )

  /** The chosen criteria; null until the user changes those of the last evaluation. */
  const form = useForm(
    () => (photoId() ? `photo-marks/${photoId()}` : ''),
    () => null as Id[] | null,
    { reload: refresh },
  )
  const marks = computed<Id[]>({
    get: () =>
      form.fields ??
      (photo.value?.criteria.items ?? []).filter(({ selected }) => selected).map(({ id }) => id),
    set: (ids) => (form.fields = ids),
  })
  /** The user is changing an evaluation. The next visit shows the result first, then the changes as they were. */
  const isJudging = ref(false)

  watch(photoId, () => {
    isJudging.value = false
    void refresh()
  })

  async function judge(verdict: 'accept' | 'decline') {
    if (!photo.value) return
    const { id } = photo.value
    const isDone = await form.send(() =>
      sendQuery('post', store.judge, { id, verdict, criteria: marks.value }),
    )
    if (!isDone) return
    changed()
    if (photo.value?.id !== id) return
    form.reset()
    isJudging.value = false
  }

  /** Resolves to the next photo to show, null after the last one, or undefined when refused. */
  async function remove(): Promise<Id | null | undefined> {
    if (!photo.value) return undefined
    const { id, nextPhotoId, prevPhotoId } = photo.value
    if (!(await form.send(() => sendQuery('post', store.deletePhoto, id)))) return undefined
    changed()
    return nextPhotoId ?? prevPhotoId
  }

  const isSending = computed(() => form.isSending)
  return { photo, hasFailed, refusal, refresh, marks, isJudging, isSending, judge, remove }
}
