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
import { onReconnect } from '@/core/offline/on-reconnect'
import { isRetryable } from '@/core/offline/offline-error'
import { portalReason } from '@/core/portal/api-error'
import { isCancel, isHttpError } from '@/core/portal/http'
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
  /** Gives a file to the portal (`uploadForm`) and resolves with its record. */
  upload: (file: File, options: UploadOptions) => Promise<Stored>
  /** Where the records go, in the order in which the files were picked. */
  files?: Ref<Stored[]>
  /**
   * The name of the form's draft (`useDraft`): what isn't on the portal yet is kept with it, and goes on
   * its way again when the form is opened anew.
   */
  draft?: MaybeRefOrGetter<string>
  /** The most files that `files` may hold; without `files` the most that are picked at once. */
  limit?: number
  types?: readonly string[]
  /** What the chooser offers first, where `types` takes more than that. */
  offered?: readonly string[]
  /** Several can be picked at once; by default where the limit allows it. */
  isMultiple?: boolean
  /** The camera is offered, too; by default where only pictures are wanted. */
  withCamera?: boolean
  /** What the files belong to, for whoever is told on another page that one hasn't arrived. */
  about?: () => Promise<string>
  /** The newest choice comes before the older ones. */
  isNewestFirst?: boolean
  /** One after the other instead of side by side. */
  oneByOne?: boolean
}

/** A file on its way to the portal. */
export interface Upload {
  readonly id: string
  readonly file: File
  /** Percent. */
  progress: number
  /** It didn't arrive; it can be sent again or removed. */
  hasFailed: boolean
  /** Why the portal doesn't take it: to send it again is no help. */
  refusal?: string
}

/** What `UploadZone` and `UploadList` show. */
export interface UploadsView {
  readonly running: readonly Upload[]
  readonly isUploading: boolean
  /** Nothing is missing. */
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
 * Picking, checking, uploading and removing the files of a form. What is wrong with a choice and what
 * didn't arrive is told, and goes once more when the network is back. Whatever is still on its way when
 * the component goes is cancelled.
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
  const isUploading = computed(() => running.value.some(({ hasFailed }) => !hasFailed))
  /** The phone is asked what it keeps. */
  const isReading = ref(false)
  const isUnderWay = computed(() => isReading.value || isUploading.value)
  const allUploaded = computed(() => !isReading.value && running.value.length === 0)
  const taken = computed(() => {
    return files ? files.value.length + running.value.filter((one) => !one.hasFailed).length : 0
  })
  const start = oneByOne ? serialQueue() : <Result>(run: () => Promise<Result>) => run()
  const kept = keptUploads()

  function begin(file: File, key?: number): Upload {
    count += 1
    const id = `upload-${count}`
    const name = toValue(draft)
    if (name) kept.keep(id, name, file, key)
    const refusal = key ? fileRefusal(key) : undefined
    const one: Upload = reactive({
      id,
      file: markRaw(file),
      progress: 0,
      hasFailed: refusal !== undefined,
      refusal,
    })
    running.value = isNewestFirst ? [one, ...running.value] : [...running.value, one]
    return one
  }

  function stop(id: Id): void {
    requests.get(id)?.abort()
    requests.delete(id)
    running.value = running.value.filter((one) => one.id !== id)
  }

  function remove(id: Id): void {
    stop(id)
    void kept.forget(id)
    if (files?.value.some((file) => file.id === id))
      files.value = files.value.filter((file) => file.id !== id)
  }

  /** The portal's record; nothing when it was removed meanwhile or didn't arrive. */
  async function send(one: Upload): Promise<Stored | undefined> {
    if (kept.has(one.id) && !(await kept.acquireLock(one.id))) stop(one.id)
    if (!running.value.some(({ id }) => id === one.id)) {
      kept.endTurn(one.id)
      return undefined
    }
    const request = new AbortController()
    requests.set(one.id, request)
    const { signal } = request
    try {
      const stored = await upload(one.file, {
        signal,
        onProgress: (percent) => (one.progress = percent),
      })
      if (signal.aborted) return undefined
      // An answer without the file is none; by its id alone the file is sent along later.
      if (!stored?.id) throw new Failure('The portal has no such file')
      return stored
    } catch (error) {
      // The session may have ended: the phone still keeps the file.
      if (isCancel(error)) stop(one.id)
      else void fail(one, error)
      kept.endTurn(one.id)
      return undefined
    }
  }

  async function fail(one: Upload, error: unknown): Promise<void> {
    one.hasFailed = true
    if (isHttpError(error) && !isRetryable(error)) {
      one.refusal = portalReason(error.response) || t('editor.upload_refused')
      await kept.refuse(one.id, one.refusal)
    }
    showError(error, t('editor.upload_failed'), await about?.())
  }

  async function sendAll(all: Upload[]): Promise<Stored[]> {
    const arrivals = all.map((one) => start(() => send(one)))
    const arrived: Stored[] = []
    for (const [i, arrival] of arrivals.entries()) {
      // All are on their way; the order is the user's.
      const stored = await arrival
      const { id } = all[i]!
      if (!stored || !running.value.some((one) => one.id === id)) continue
      remove(id)
      arrived.push(stored)
      if (files) files.value = isNewestFirst ? [stored, ...files.value] : [...files.value, stored]
    }
    return arrived
  }

  /** Those that may go out; what is wrong with the others is told. */
  function check(chosen: FileList | readonly File[] | null | undefined): File[] {
    const options = { ...checks, types, maxCount: limit, taken: taken.value }
    const checked = validateFiles(chosen, options)
    return checked && !checked.withErrors ? checked.files : []
  }

  /** Uploads files and resolves with the portal's records of those that arrived. */
  async function add(chosen: FileList | readonly File[] | null | undefined): Promise<Stored[]> {
    const fitting = check(chosen)
    // The only file of a field takes the place of the one that didn't arrive.
    if (files && limit === 1 && fitting.length > 0)
      for (const { id, hasFailed } of running.value) if (hasFailed) remove(id)
    // The last one first: in the end they stand as they were picked.
    return sendAll((isNewestFirst ? fitting.reverse() : fitting).map((file) => begin(file)))
  }

  async function retry(id: Id): Promise<void> {
    const failed = running.value.filter((one) => one.id === id && one.hasFailed && !one.refusal)
    if (check(failed.map(({ file }) => file)).length === 0) return
    for (const one of failed) Object.assign(one, { hasFailed: false, progress: 0 })
    await sendAll(failed)
  }

  let isGone = false
  /** How often the form was thrown away. */
  let discards = 0
  /**
   * For the button that sends the form: waits for what is on its way, and tells whether all of it has
   * arrived. What has failed must be repeated or removed first; the user is told so.
   */
  async function finish(): Promise<boolean> {
    const before = discards
    if (isUnderWay.value) await new Promise((resolve) => watch(isUnderWay, resolve, { once: true }))
    // Whoever gave it up meanwhile doesn't want it sent.
    if (discards !== before) return false
    // Nor has it when its page was left meanwhile.
    if (allUploaded.value && !isGone) return true
    void showToast({ message: t('editor.upload_open'), dismissWhen: () => allUploaded.value })
    return false
  }

  /** The form is thrown away, and with it whatever the phone keeps of it. */
  function discard(): void {
    discards += 1
    for (const { id } of running.value) remove(id)
  }

  onReconnect(() => {
    for (const { id, hasFailed } of running.value) if (hasFailed) void retry(id)
  })

  const stopAll = () => {
    for (const { id } of running.value) {
      stop(id)
      kept.endTurn(id)
    }
  }
  watch(
    () => toValue(draft),
    async (name) => {
      stopAll()
      isReading.value = Boolean(name)
      const former = name ? await keptFiles(name) : []
      if (toValue(draft) !== name) return
      isReading.value = false
      if (isGone) return
      const all = former.map(({ file, key }) => begin(file, key))
      await sendAll(all.filter(({ hasFailed }) => !hasFailed))
    },
    { immediate: true },
  )
  onScopeDispose(() => {
    isGone = true
    stopAll()
  }, true)

  return reactive({
    /** On their way or failed. */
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
