import { toRaw } from 'vue'
import { storedDraft } from '@/core/drafts/drafts'
import { accountKey } from '@/core/session/account-key'
import { canBeFound, nameOfAction, type StoreAction } from '@/core/store/actions'
import { useNetworkStore, type SentDraft } from './network'

interface QueueOptions {
  id?: string
  draft?: string
  refetch?: StoreAction<never, object>
  ifGone?: string
  queue?: string
}

/**
 * Puts a write into the offline queue and returns its id; nothing when the phone has no room to keep it.
 * Without room only the writes of a queue wait all the same, as long as the app is open (`isStored`).
 */
export function enqueue(
  action: StoreAction,
  query: unknown,
  { id = randomId(), draft, refetch, ifGone, queue }: QueueOptions = {},
): string | undefined {
  const name = nameOfAction(action)
  const owner = accountKey()
  if (!name || !canBeFound(name) || !isPlain(query) || !owner) return undefined
  const network = useNetworkStore()
  const isStored = network.pushRequest({
    action: name,
    query: query === undefined ? undefined : JSON.parse(JSON.stringify(query)),
    time: Math.max(Date.now(), (network.storedRequests.at(-1)?.time ?? 0) + 1),
    id,
    owner,
    draft: draft ? { ...sentDraft(draft), ifGone } : undefined,
    refetch: refetch && nameOfAction(refetch),
    queue,
    state: 'waiting',
  })
  return isStored ? id : undefined
}

export const sentDraft = (name: string): SentDraft => ({
  name,
  value: undefined,
  ...storedDraft(name),
})

/** Only plain data outlives a restart: a form or a file would come back empty. */
function isPlain(value: unknown): boolean {
  const raw = toRaw(value)
  if (typeof raw !== 'object' || raw === null) return typeof raw !== 'function'
  if (Array.isArray(raw)) return raw.every(isPlain)
  return Object.getPrototypeOf(raw) === Object.prototype && Object.values(raw).every(isPlain)
}

export function randomId(): string {
  const letters = crypto.getRandomValues(new Uint8Array(5))
  return Array.from(letters, (byte) => String.fromCharCode(97 + (byte % 26))).join('')
}
