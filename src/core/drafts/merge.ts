import { escapeHtml } from '@/core/html/text'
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
  /** What the fields would hold untouched: as JSON, since `value` is changed in place. */
  base: string
  /** Both have changed the same words: only their writer can tell which ones hold. */
  hasConflict: boolean
}

type Fields = Record<string, unknown>
export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Brings a draft, begun from `base`, onto its record as it is `now`: fields that weren't touched follow
 * the record, which may have been changed elsewhere, or have more fields in a newer version of the app.
 */
export function threeWayMerge<T>(
  now: T,
  { value, base }: { value: unknown; base?: string },
): Merged<T> {
  const isRecord = isFields(now)
  const fieldsOf = (part: unknown): Fields => (isRecord ? { ...Object(part) } : { words: part })
  const [present, draft] = [fieldsOf(now), fieldsOf(value)]
  const before = base === undefined ? present : { ...present, ...fieldsOf(JSON.parse(base)) }

  const merged = { ...present }
  const newBase = { ...present }
  let hasConflict = false
  for (const [name, written] of Object.entries(draft)) {
    if (JSON.stringify(written) === JSON.stringify(before[name])) continue
    const [is, was, wanted] = [present[name], before[name], written].map(contentOf)
    // Where an editor has only written the same words in another way, the newer ones hold.
    if (is !== was && wanted === was) continue
    hasConflict ||= is !== was && is !== wanted
    merged[name] = written
    newBase[name] = before[name]
  }
  const unwrap = (fields: Fields) => (isRecord ? fields : fields.words)
  return { value: unwrap(merged) as T, base: JSON.stringify(unwrap(newBase)), hasConflict }
}

/**
 * Whose words hold: true for the newer ones, false for one's own, nothing when it was left open. Where
 * their form isn't seen any more, `own` tells which words it is about.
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
      },
      // The phone may end the app while the question is still fading.
      listeners: { beforeClosed: settle, closed: settle },
      content: { html: (own && `«${escapeHtml(own)}»<br><br>`) + t('base.modals.newer.text') },
    })
  })
}

/**
 * No change goes over what was saved elsewhere since it was begun: its record is read anew, and where the
 * words differ their writer is asked whose hold, as in an open form. Gives the draft as it may be sent.
 */
export async function assertCurrent(
  draft: SentDraft,
  refetch: () => Promise<object>,
): Promise<SentDraft> {
  if (draft.base === undefined) return draft
  const newest = await refetch().catch((error: unknown) => {
    if (isRetryable(error) || isNotFound(error)) throw error
  })
  // Where nobody may look, it is sent all the same.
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
