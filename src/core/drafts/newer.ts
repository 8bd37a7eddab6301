import { escapeHtml } from '@/core/html/text'
import { t } from '@/core/texts'
import { pushModal } from '@/core/windows/stack'
import { contentOf } from './content'

interface Merged<T> {
  value: T
  /** What the fields would hold untouched: as JSON, since `value` is changed in place. */
  from: string
  /** Both have changed the same words: only their writer can tell which ones hold. */
  hasConflict: boolean
}

type Fields = Record<string, unknown>
export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Brings a draft, begun from `from`, onto its record as it is `now`: fields that weren't touched follow
 * the record, which may have been changed elsewhere, or have more fields in a newer version of the app.
 */
export function mergeNewer<T>(
  now: T,
  { value, from }: { value: unknown; from?: string },
): Merged<T> {
  const isRecord = isFields(now)
  const fieldsOf = (part: unknown): Fields => (isRecord ? { ...Object(part) } : { words: part })
  const [present, draft] = [fieldsOf(now), fieldsOf(value)]
  const before = from === undefined ? present : { ...present, ...fieldsOf(JSON.parse(from)) }

  const merged = { ...present }
  const base = { ...present }
  let hasConflict = false
  for (const [name, written] of Object.entries(draft)) {
    if (JSON.stringify(written) === JSON.stringify(before[name])) continue
    const [is, was, wanted] = [present[name], before[name], written].map(contentOf)
    // Where an editor has only written the same words in another way, the newer ones hold.
    if (is !== was && wanted === was) continue
    hasConflict ||= is !== was && is !== wanted
    merged[name] = written
    base[name] = before[name]
  }
  const unwrap = (fields: Fields) => (isRecord ? fields : fields.words)
  return { value: unwrap(merged) as T, from: JSON.stringify(unwrap(base)), hasConflict }
}

/**
 * Whose words hold: true for the newer ones, false for one's own, nothing when it was left open. Where
 * their form isn't seen any more, `own` tells which words it is about.
 */
export function askWhose(own = ''): Promise<boolean | undefined> {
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
