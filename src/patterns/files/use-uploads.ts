import {
  computed,
  markRaw,
  onScopeDispose,
  reactive,
  ref,
  toValue,
  watch,
  type MaybeRefOrGetter,
  type Ref,
} from 'vue'
import { keptFiles, fileRefusal } from '@/core/drafts/files'
import { Failure } from '@/core/failure'
import { serialQueue } from '@/core/serial-queue'
import { showError } from '@/core/portal/show-error'
import { backoff } from '@/core/offline/backoff'
import { isJustOnline, useNetworkStore } from '@/core/offline/network'
import { onReconnect } from '@/core/offline/on-reconnect'
import { isRetryable } from '@/core/offline/offline-error'
import { portalReason } from '@/core/portal/api-error'
import { isCancel, isHttpError, isUnanswered } from '@/core/portal/http'
import { usePlatformStore } from '@/core/portal/platform'
import type { UploadOptions } from '@/core/portal/upload'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import {
  validateFiles,
  validFileFormats,
  type FileValidationOptions,
} from '@/ui/files/validate-files'
import { pickFiles } from '@/ui/files/pick-files'
import { keptUploads } from './kept-uploads'

export interface UploadsOptions<Stored> extends Pick<
  FileValidationOptions,
  'size' | 'sizeMessage' | 'typeMessage' | 'blocked' | 'maxCountProcess' | 'declineOnAnyError'
> {
  /** Uploads a file (`uploadForm`) and resolves with the portal's record of it. */
  upload: (file: File, options: UploadOptions) => Promise<Stored>
  /** Receives the records, in the order in which the files were picked. */
  files?: Ref<Stored[]>
  /**
   * Name of the form's draft (`useDraft`). Unfinished uploads are kept with it and go on when the form is
   * opened again.
   */
  draft?: MaybeRefOrGetter<string>
  /** The most records that `files` may hold; without `files` the most files of one choice. */
  limit?: number
  types?: readonly string[]
  /** The types that the file chooser offers, if fewer than `types`. */
  offered?: readonly string[]
  /** Several files can be picked at once; by default if `limit` allows it. */
  isMultiple?: boolean
  /** Offers the camera, too; by default if only pictures are allowed. */
  withCamera?: boolean
  /** Title of what the files belong to: a failure may be shown on another page. */
  about?: () => Promise<string>
  /** New files come before the older ones. */
  isNewestFirst?: boolean
  /** Uploads one file at a time. */
  oneByOne?: boolean
}

/** A file whose upload is running or has failed. */
export interface Upload {
  readonly id: string
  readonly file: File
  /** Percent. */
  progress: number
  /** It can be repeated, unless there is a `refusal`. */
  hasFailed: boolean
  /** Why the portal refuses the file. */
  refusal?: string
}

/** The part of `useUploads` that `UploadZone` and `UploadList` need. */
export interface UploadsView {
  readonly running: readonly Upload[]
  readonly isUploading: boolean
  /** No upload is running or has failed. */
  readonly allUploaded: boolean
  readonly isFull: boolean
  readonly isNewestFirst: boolean
  pick(): Promise<unknown>
  add(files: FileList | readonly File[] | null | undefined): Promise<unknown>
  retry(id: Id): Promise<unknown>
  remove(id: Id): void
  finish(): Promise<boolean>
}

let count = 0

/**
 * Picks, checks, uploads and removes the files of a form. It tells the user about wrong files and failed
 * uploads and repeats these when the network is back. Running uploads are cancelled with the component.
 *
 *     const files = ref<FileItem[]>([])
 *     const uploads = useUploads({ files, limit: 5, upload: store.uploadFile })
 *
 *     <UploadList :uploads :files />
 *     <UploadZone :uploads />, or any button: @click="uploads.pick"
 */
export function useUploads<Stored extends { id: Id }>({
  upload,
  files,
  draft,
  limit = 1,
  types = validFileFormats,
  offered = types,
  isMultiple = limit > 1,
  withCamera,
  about,
  isNewestFirst = false,
  oneByOne,
  ...checks
}: UploadsOptions<Stored>) {
  const running = ref<Upload[]>([])
  const requests = new Map<Id, AbortController>()
  /** By the id of a file that is sent again by itself: the user knows already that it fails. */
  const repeats = new Map<Id, ReturnType<typeof backoff>>()
  const isUploading = computed(() => running.value.some(({ hasFailed }) => !hasFailed))
  /** The files that are kept on the phone are being read. */
  const isReading = ref(false)
  const isUnderWay = computed(() => isReading.value || isUploading.value)
  const allUploaded = computed(() => !isReading.value && running.value.length === 0)
  const taken = computed(() => {
    return files ? files.value.length + running.value.filter((entry) => !entry.hasFailed).length : 0
  })
  const start = oneByOne ? serialQueue() : <Result>(run: () => Promise<Result>) => run()
  const kept = keptUploads()
  const network = useNetworkStore()
  const platform = usePlatformStore()

  function addUpload(file: File, key?: number): Upload {
    count += 1
    const id = `upload-${count}`
    const name = toValue(draft)
    if (name) kept.keep(id, name, file, key)
    const refusal = key ? fileRefusal(key) : undefined
    const entry: Upload = reactive({
      id,
      file: markRaw(file),
      progress: 0,
      hasFailed: refusal !== undefined,
      refusal,
    })
    running.value = isNewestFirst ? [entry, ...running.value] : [...running.value, entry]
    return entry
  }

  function stop(id: Id): void {
    requests.get(id)?.abort()
    requests.delete(id)
    running.value = running.value.filter((entry) => entry.id !== id)
  }

  function remove(id: Id): void {
    stop(id)
    void kept.forget(id)
    if (files?.value.some((file) => file.id === id))
      files.value = files.value.filter((file) => file.id !== id)
  }

  /** Resolves with the portal's record, or with nothing when the upload has failed or was removed. */
  async function send(entry: Upload, isFirstTry = true): Promise<Stored | undefined> {
    if (kept.has(entry.id) && !(await kept.acquireLock(entry.id))) stop(entry.id)
    if (!running.value.some(({ id }) => id === entry.id)) {
      kept.releaseLock(entry.id)
      return undefined
    }
    const request = new AbortController()
    requests.set(entry.id, request)
    const { signal } = request
    const { reconnects } = network
    const { baseUrl } = platform
    try {
      const stored = await upload(entry.file, {
        signal,
        onProgress: (percent) => (entry.progress = percent),
      })
      if (signal.aborted) return undefined
      // The form names the file by this id.
      if (!stored?.id) throw new Failure('The portal has no such file')
      return stored
    } catch (error) {
      // The network came back, or the portal moved, before this failure, so `onReconnect` has missed it.
      const hasReturned = network.reconnects !== reconnects || platform.baseUrl !== baseUrl
      if (isUnanswered(error) && hasReturned && isFirstTry) {
        kept.releaseLock(entry.id)
        // Phones report a network a moment before it works.
        await new Promise((go) => setTimeout(go, 2000))
        return send(entry, false)
      }
      // Not `remove`: the session may have ended, and the phone keeps the file for the next one.
      if (isCancel(error)) stop(entry.id)
      else void fail(entry, error)
      kept.releaseLock(entry.id)
      if (isUnanswered(error) && (hasReturned || isJustOnline())) repeat(entry.id)
      return undefined
    }
  }

  async function fail(entry: Upload, error: unknown): Promise<void> {
    entry.hasFailed = true
    if (isHttpError(error) && !isRetryable(error)) {
      entry.refusal = portalReason(error.response) || t('editor.upload_refused')
      await kept.refuse(entry.id, entry.refusal)
    }
    if (entry.refusal || !repeats.has(entry.id))
      showError(error, t('editor.upload_failed'), await about?.())
  }

  async function sendAll(all: Upload[]): Promise<Stored[]> {
    const arrivals = all.map((entry) => start(() => send(entry)))
    const arrived: Stored[] = []
    for (const [i, arrival] of arrivals.entries()) {
      // All uploads are running already. The records are added in the order of the choice.
      const stored = await arrival
      const { id } = all[i]!
      if (!stored || !running.value.some((entry) => entry.id === id)) continue
      remove(id)
      arrived.push(stored)
      if (files) files.value = isNewestFirst ? [stored, ...files.value] : [...files.value, stored]
    }
    return arrived
  }

  /** The files that can be uploaded. The user is told what is wrong with the others. */
  function check(chosen: FileList | readonly File[] | null | undefined): File[] {
    const options = { ...checks, types, maxCount: limit, taken: taken.value }
    const checked = validateFiles(chosen, options)
    return checked && !checked.withErrors ? checked.files : []
  }

  /** Uploads files and resolves with the records of those that succeeded. */
  async function add(chosen: FileList | readonly File[] | null | undefined): Promise<Stored[]> {
    const fitting = check(chosen)
    // In a field for one file the new one replaces a failed upload.
    if (files && limit === 1 && fitting.length > 0)
      for (const { id, hasFailed } of running.value) if (hasFailed) remove(id)
    // Each is put in front of the others, so the last one comes first.
    return sendAll((isNewestFirst ? fitting.reverse() : fitting).map((file) => addUpload(file)))
  }

  async function sendAgain(id: Id): Promise<void> {
    const failed = running.value.filter(
      (entry) => entry.id === id && entry.hasFailed && !entry.refusal,
    )
    if (check(failed.map(({ file }) => file)).length === 0) return
    for (const entry of failed) Object.assign(entry, { hasFailed: false, progress: 0 })
    await sendAll(failed)
  }

  /**
   * Sends a failed file again soon. If it goes on failing, the pauses grow to a minute, however often the network
   * returns.
   */
  function repeat(id: Id): void {
    const pauses = repeats.get(id) ?? backoff({ first: 1000, longest: 60_000 })
    repeats.set(id, pauses)
    pauses.again(() => network.isOffline || sendAgain(id))
  }

  /** The user has tapped "Retry". */
  function retry(id: Id): Promise<void> {
    repeats.get(id)?.stop()
    repeats.delete(id)
    return sendAgain(id)
  }

  let isUnmounted = false
  /** Counts calls of `discard`, so that `finish` notices one while it waits. */
  let discards = 0
  /**
   * Waits for running uploads before the form is sent. False if one has failed: the user is told that files
   * are missing.
   */
  async function finish(): Promise<boolean> {
    const discardsBefore = discards
    if (isUnderWay.value) await new Promise((resolve) => watch(isUnderWay, resolve, { once: true }))
    if (discards !== discardsBefore) return false
    // Leaving the page has cancelled the uploads: then none is left, but not all have arrived.
    if (allUploaded.value && !isUnmounted) return true
    void showToast({ message: t('editor.upload_open'), dismissWhen: () => allUploaded.value })
    return false
  }

  /** Removes all unfinished uploads, also from the phone. */
  function discard(): void {
    discards += 1
    for (const { id } of running.value) remove(id)
  }

  onReconnect(() => {
    for (const { id, hasFailed } of running.value) if (hasFailed) repeat(id)
  }, 'reconnects')

  const stopAll = () => {
    for (const { id } of running.value) {
      stop(id)
      kept.releaseLock(id)
    }
  }
  watch(
    () => toValue(draft),
    async (name) => {
      stopAll()
      isReading.value = Boolean(name)
      const keptBefore = name ? await keptFiles(name) : []
      if (toValue(draft) !== name) return
      isReading.value = false
      if (isUnmounted) return
      const all = keptBefore.map(({ file, key }) => addUpload(file, key))
      await sendAll(all.filter(({ hasFailed }) => !hasFailed))
    },
    { immediate: true },
  )
  onScopeDispose(() => {
    isUnmounted = true
    stopAll()
  }, true)

  return reactive({
    /** Running and failed uploads. */
    running,
    isUploading,
    allUploaded,
    isFull: computed(() => taken.value >= limit),
    isNewestFirst,
    add,
    /** Opens the phone's chooser, or a sheet with the camera first. */
    pick: async () => add(await pickFiles({ types: offered, isMultiple, withCamera })),
    retry,
    remove,
    finish,
    discard,
  })
}
