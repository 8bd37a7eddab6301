import { plural, t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'
import { showToast, toasts } from '@/core/windows/toast'
import { fileSize } from './file-item'

export const validFileFormats: readonly string[] = [
  '.png',
  '.jpg',
  '.jpeg',
  '.svg',
  '.gif',
  '.heif',
  '.pdf',
  '.doc',
  '.docx',
  '.xls',
  '.xlsx',
]

export const imageMimeTypes: readonly string[] = [
  'image/jpeg',
  'image/png',
  'image/gif',
  'image/svg+xml',
  'image/heif',
]

const defaultSize = 10 * 1024 * 1024

export interface FileValidationOptions {
  /** The largest size in bytes; 0 allows any. */
  size?: number
  /** Shown in an alert for too large files, instead of the toast. */
  sizeMessage?: string
  /** Shown in an alert for files of a wrong type. */
  typeMessage?: string
  /**
   * Extensions (".pdf") and MIME types ("image/png", "image/*"), as a list or separated by commas. An
   * empty list allows any.
   */
  types?: readonly string[] | string
  /** Extensions that are always refused, without a dot: "exe". */
  blocked?: readonly string[]
  maxCount?: number
  /** Number of files that already count for `maxCount`. */
  taken?: number
  /** If there are too many files, keeps the first ones or none. */
  maxCountProcess?: 'slice' | 'decline'
  /** One wrong file refuses all. */
  declineOnAnyError?: boolean
}

interface AcceptedFiles {
  withErrors: false
  files: File[]
}

/** The reasons if no file was accepted. */
interface FileValidationResult {
  withErrors: true
  /** Number of files of a wrong type, if any. */
  types: number | false
  /** Number of too large files, if any. */
  size: number | false
  maxCount: boolean
}

/**
 * Returns the files that may be uploaded and shows what is wrong with the others. False if none were
 * chosen.
 */
export function validateFiles(
  chosen: File | FileList | readonly File[] | null | undefined,
  {
    size = defaultSize,
    sizeMessage,
    typeMessage,
    types = validFileFormats,
    blocked = [],
    maxCount = 1,
    taken = 0,
    maxCountProcess = 'slice',
    declineOnAnyError = false,
  }: FileValidationOptions = {},
): false | AcceptedFiles | FileValidationResult {
  const files = chosen instanceof File ? [chosen] : [...(chosen ?? [])]
  if (files.length === 0) return false

  const limit = Math.abs(maxCount) || 1
  const free = Math.max(0, limit - taken)
  const full = files.filter(({ size }) => size > 0)
  const ofType = full.filter(
    (file) => isOfType(file, typeList(types)) && !blocked.includes(extensionOf(file)),
  )
  const fitting = size ? ofType.filter((file) => file.size <= size) : ofType
  const wrongTypes = full.length - ofType.length
  const tooLarge = ofType.length - fitting.length
  const tooMany = files.length > free
  const isOverLimit = files.length > limit

  const alerts = [wrongTypes && typeMessage, tooLarge && sizeMessage].filter(Boolean)
  if (alerts.length > 0) {
    const header = t('services.catchServerErrors.alertPopUp_header')
    void showNotice({ header, message: alerts.join('<br>') })
  }
  const messages = [
    full.length < files.length && t('editor.upload_empty'),
    wrongTypes && !typeMessage && wrongFormat(wrongTypes, typeList(types)),
    tooLarge && !sizeMessage && message('max_size', tooLarge, { size: sizeText(size) }),
    tooMany && message('max_count', limit),
  ].filter((text) => typeof text === 'string')
  // With the attached files there are too many: those that still fit are taken, so the notice can be short.
  const isShort = messages.length === 1 && tooMany && !isOverLimit
  if (messages.length > 0) void showErrors(messages, isShort ? 5000 : 30_000)
  else toasts.find(({ id }) => id === notice)?.dismiss()

  const isDeclined =
    fitting.length === 0 ||
    free === 0 ||
    (tooMany && maxCountProcess === 'decline') ||
    (declineOnAnyError && (fitting.length < files.length || isOverLimit))
  return isDeclined
    ? { withErrors: true, types: wrongTypes || false, size: tooLarge || false, maxCount: tooMany }
    : { withErrors: false, files: fitting.slice(0, free) }
}

function typeList(types: readonly string[] | string): string[] {
  const list = typeof types === 'string' ? types.split(',') : types
  return list.map((type) => type.trim().toLowerCase().replace(/\*$/, '')).filter(Boolean)
}

function isOfType(file: File, types: string[]): boolean {
  if (types.length === 0) return true
  const name = file.name.toLowerCase()
  return types.some((type) =>
    type.startsWith('.') ? name.endsWith(type) : file.type.startsWith(type),
  )
}

/** A name without a dot counts as an extension. */
const extensionOf = ({ name }: File) => name.slice(name.lastIndexOf('.') + 1).toLowerCase()

function message(kind: string, count: number, values?: Record<string, string>): string {
  return t(`photoreports.upload_input.validations.${kind}`, {
    files: plural('photoreports.upload_input.file_2_num', count),
    ...values,
  })
}

/** Extensions by a part of the MIME type, which users don't know. */
const officeEndings: [name: string, ending: string][] = [
  ['msword', '.doc'],
  ['wordprocessingml', '.docx'],
  ['ms-excel', '.xls'],
  ['spreadsheetml', '.xlsx'],
  ['ms-powerpoint', '.ppt'],
  ['presentationml', '.pptx'],
]
/** The extension to show for a MIME type: ".svg" for "image/svg+xml". */
const endingOf = (type: string) =>
  officeEndings.find(([name]) => type.includes(name))?.[1] ?? type.replace(/^.*\/([^+]*).*$/, '.$1')

function wrongFormat(count: number, types: string[]): string {
  const endings = new Set(types.map(endingOf))
  const formats = endings.has('.') ? '' : [...endings].join(', ')
  const fitting = formats && t('photoreports.upload_input.validations.fitting_formats', { formats })
  return [message('invalid_format', count), fitting].filter(Boolean).join('. ')
}

/** Limits are binary megabytes, sizes of files are shown in decimal ones. */
function sizeText(size: number): string {
  return size === defaultSize
    ? t('photoreports.upload_input.size_10mb')
    : fileSize({ size: Math.round(size / 2 ** 20) * 1_000_000 })
}

const notice = 'files-validation-error'

/** Shows all errors in one toast, which replaces the last one. */
async function showErrors(messages: string[], duration: number): Promise<void> {
  await showToast({
    id: notice,
    message: messages.map((text) => `<p>${text}</p>`).join(''),
    duration,
    // The buttons are at the bottom.
    position: 'top',
    showCloseButton: true,
    closeButtonText: 'Ok',
  })
}
