import { escapeHtml } from '@/core/html/text'
import { isRecord } from '@/core/is-record'
import type { SentDraft } from '@/core/offline/network'
import { isRetryable, EditConflict } from '@/core/offline/offline-error'
import { wordsOf } from '@/core/offline/refused'
import { isNotFound } from '@/core/portal/http'
import { t } from '@/core/texts'
import { pushModal } from '@/core/windows/stack'
import { contentOf } from './content'
import { draftNow, dropDraft } from './drafts'

interface Merged<T> {
  value: T
  /** The record without the user's changes: as JSON, since `value` is changed in place. */
  base: string
  /** Both have changed the same field: the user decides. */
  hasConflict: boolean
}

type Fields = Record<string, unknown>

/**
 * Merges a draft that was begun from `base` with the record as it is `now`. Untouched fields follow the record,
 * which may have been changed elsewhere, or have more fields in a newer version of the app.
 */
export function threeWayMerge<T>(
  now: T,
  { value, base }: { value: unknown; base?: string },
): Merged<T> {
  const hasFields = isRecord(now)
  const fieldsOf = (part: unknown): Fields => (hasFields ? { ...Object(part) } : { words: part })
  const present = fieldsOf(now)
  const begun = base === undefined ? {} : fieldsOf(JSON.parse(base))
  const before = { ...present, ...begun }
  // JSON has left out cleared fields.
  const cleared = Object.fromEntries(Object.keys(begun).map((name) => [name, undefined]))
  const draft = { ...cleared, ...fieldsOf(value) }

  const merged = { ...present }
  const newBase = { ...present }
  let hasConflict = false
  for (const [name, written] of Object.entries(draft)) {
    if (JSON.stringify(written) === JSON.stringify(before[name])) continue
    const [is, was, wanted] = [present[name], before[name], written].map(contentOf)
    // Editors write the same words with other markup: that is no change.
    if (is !== was && wanted === was) continue
    hasConflict ||= is !== was && is !== wanted
    merged[name] = written
    newBase[name] = before[name]
  }
  const unwrap = (fields: Fields) => (hasFields ? fields : fields.words)
  return { value: unwrap(merged) as T, base: JSON.stringify(unwrap(newBase)), hasConflict }
}

/**
 * Asks which version to keep: true for the newer one, false for the user's own, nothing if the question was
 * closed. `own` quotes the user's words, if their form isn't open.
 */
export function askMineOrTheirs(own = ''): Promise<boolean | undefined> {
  return new Promise((resolve) => {
    const settle = (answer: unknown) => resolve(typeof answer === 'boolean' ? answer : undefined)
    pushModal('alert', {
      props: {
        open: true,
        title: t('base.modals.newer.title'),
        ok: { title: t('base.modals.newer.theirs') },
        cancel: { title: t('base.modals.newer.own') },
        disableBackdropClose: true,
      },
      // Both, as the phone may end the app while the question fades out.
      listeners: { beforeClosed: settle, closed: settle },
      content: { html: (own && `«${escapeHtml(own)}»<br><br>`) + t('base.modals.newer.text') },
    })
  })
}

/**
 * Checks before a change is sent that its record wasn't changed elsewhere since it was begun; if it was, asks the
 * user. Returns the draft as it may be sent.
 */
export async function assertCurrent(
  draft: SentDraft,
  refetch: () => Promise<object>,
): Promise<SentDraft> {
  if (draft.base === undefined) return draft
  const newest = await refetch().catch((error: unknown) => {
    if (isRetryable(error) || isNotFound(error)) throw error
  })
  // Without the right to read the record the change is sent unchecked.
  if (!newest) return draft
  const fields = new Map(Object.entries(newest))
  const before: object = JSON.parse(draft.base)
  const now = Object.fromEntries(Object.keys(before).map((name) => [name, fields.get(name)]))
  if ([before, draft.value].some((one) => contentOf(one) === contentOf(now))) return draft
  const takesNewer = await askMineOrTheirs(wordsOf(draft.value))
  const isStillKept = JSON.stringify(draftNow(draft.name)) === JSON.stringify(draft.value)
  if (takesNewer && isStillKept) dropDraft(draft.name)
  if (takesNewer !== false) throw new EditConflict(newest, takesNewer === true)
  return { ...draft, base: JSON.stringify(now) }
}
