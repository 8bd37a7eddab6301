import { contentOf } from '@/core/drafts/content'
import { draftNow, dropDraft } from '@/core/drafts/drafts'
import { askWhose } from '@/core/drafts/newer'
import { isGone } from '@/core/portal/http'
import type { SentDraft } from './network'
import { isForLater, Outdated } from './offline-error'
import { wordsOf } from './refused'

/**
 * No change goes over what was saved elsewhere since it was begun: its record is read anew, and where the
 * words differ their writer is asked whose hold, as in an open form. Gives the draft as it may be sent.
 */
export async function assertCurrent(
  draft: SentDraft,
  reread: () => Promise<object>,
): Promise<SentDraft> {
  if (draft.from === undefined) return draft
  const newest = await reread().catch((error: unknown) => {
    if (isForLater(error) || isGone(error)) throw error
  })
  // Where nobody may look, it is sent all the same.
  if (!newest) return draft
  const fields = new Map(Object.entries(newest))
  const before: object = JSON.parse(draft.from)
  const now = Object.fromEntries(Object.keys(before).map((name) => [name, fields.get(name)]))
  if ([before, draft.value].some((one) => contentOf(one) === contentOf(now))) return draft
  const takesNewer = await askWhose(wordsOf(draft.value))
  const isStillKept = JSON.stringify(draftNow(draft.name)) === JSON.stringify(draft.value)
  if (takesNewer && isStillKept) dropDraft(draft.name)
  if (takesNewer !== false) throw new Outdated(newest, takesNewer === true)
  return { ...draft, from: JSON.stringify(now) }
}
