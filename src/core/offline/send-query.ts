import { toRaw } from 'vue'
import { storedDraft } from '@/core/drafts/drafts'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { currentOwner } from '@/core/session/owner'
import { canBeFound, nameOfAction, type StoreAction } from '@/core/store/actions'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { useNetworkStore, type SentDraft } from './network'
import { OfflineError } from './offline-error'
import { replayDone, replayStoredRequests } from './replay'
import { waitingWrites } from './waiting'

interface QueryOptions<Payload> {
  /** Offline the action runs too, since it can serve what it has kept; the call still rejects. */
  tryCache?: boolean
  /** The name of the draft that is sent (`useDraft`): its words are there again if a queued write is refused. */
  draft?: string
  /**
   * For a change of a record: the action that reads it anew, given the same payload. What was saved
   * elsewhere since the draft was begun isn't written over before its writer has said so.
   */
  reread?: StoreAction<Payload, object>
  /** The draft that takes the words when their record is gone. */
  ifGone?: string
}

/**
 * Runs a store action the way a screen needs it: `sendQuery('set', useCommentsStore().sendVote, vote)`.
 * Online it settles as the action does. Offline a read is refused and a write is queued; both reject
 * with an `OfflineError` that tells which. 'post' is for writes that make no sense later: offline they
 * are refused like a read. Actions themselves call the portal, never this: it waits for them.
 */
export async function sendQuery<Payload, Result>(
  kind: 'get' | 'set' | 'post',
  action: StoreAction<Payload, Result>,
  ...[payload, { tryCache = false, ...options } = {}]: undefined extends Payload
    ? [payload?: Payload, options?: QueryOptions<Payload>]
    : [payload: Payload, options?: QueryOptions<Payload>]
): Promise<Result> {
  const network = useNetworkStore()
  // What was written offline goes first, or it would look undone. The network may go meanwhile.
  if (network.status) await replayDone()
  // An older write of the same kind still waits: this one follows it, or the older would win.
  const follows = kind === 'set' && waitingWrites(action).length > 0
  if (network.status && !follows) {
    const { draft, reread } = options
    if (draft && reread) {
      const { assertCurrent } = await import('@/core/drafts/newer')
      await assertCurrent(sentDraft(draft), () => reread(payload as Payload))
    }
    return action(payload as Payload)
  }
  if (tryCache) await action(payload as Payload).catch(() => {})
  const id = kind === 'set' && queue(action as StoreAction, payload, options)
  if (id) {
    if (network.status) void replayStoredRequests()
    const message = t('services.sendQuery.error_message_set')
    void showToast({ message, duration: 2000 })
    throw new OfflineError(message, true, id)
  }
  throw new OfflineError(t('services.sendQuery.error_message_get'), false)
}

const sentDraft = (name: string): SentDraft => ({ name, value: undefined, ...storedDraft(name) })

/** Only plain data outlives a restart: a form or a file would come back empty. */
function isPlain(value: unknown): boolean {
  const raw = toRaw(value)
  if (typeof raw !== 'object' || raw === null) return typeof raw !== 'function'
  if (Array.isArray(raw)) return raw.every(isPlain)
  return Object.getPrototypeOf(raw) === Object.prototype && Object.values(raw).every(isPlain)
}

/** Gives its id once the phone has kept it. */
export function queue(
  action: StoreAction,
  query: unknown,
  {
    id = randomId(),
    draft,
    reread,
    ifGone,
    lane,
  }: QueryOptions<never> & { id?: string; lane?: string } = {},
): string | undefined {
  const name = nameOfAction(action)
  if (!name || !canBeFound(name) || !isPlain(query) || currentOwner() === '') return undefined
  const network = useNetworkStore()
  const isKept = network.pushRequest({
    action: name,
    query: query === undefined ? undefined : JSON.parse(JSON.stringify(query)),
    time: Math.max(Date.now(), (network.storedRequests.at(-1)?.time ?? 0) + 1),
    id,
    user: String(useAuthStore().userId),
    portal: usePlatformStore().baseUrl,
    draft: draft ? { ...sentDraft(draft), ifGone } : undefined,
    reread: reread && nameOfAction(reread),
    lane,
  })
  return isKept ? id : undefined
}

export function randomId(): string {
  const letters = crypto.getRandomValues(new Uint8Array(5))
  return Array.from(letters, (byte) => String.fromCharCode(97 + (byte % 26))).join('')
}
