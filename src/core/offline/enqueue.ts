import { toRaw } from 'vue'
import { storedDraft } from '@/core/drafts/drafts'
import { accountKey } from '@/core/session/account-key'
import { canBeFound, nameOfAction, type StoreAction } from '@/core/store/actions'
import { isStored, useNetworkStore, type SentDraft, type StoredRequest } from './network'

interface QueueOptions {
  id?: string
  draft?: string
  refetch?: StoreAction<never, object>
  ifGone?: string
  queue?: string
  isShown?: boolean
  isDurable?: boolean
}

/**
 * Puts a write into the offline queue. It returns nothing without a user, for payloads that can't be stored, and on
 * a full phone, which only takes durable and shown writes: they wait as long as the app is open.
 */
export function enqueue(
  action: StoreAction,
  query: unknown,
  { id = randomId(), draft, refetch, ifGone, queue, isShown, isDurable }: QueueOptions = {},
): StoredRequest | undefined {
  const name = nameOfAction(action)
  const owner = accountKey()
  if (!name || !canBeFound(name) || !isPlain(query) || !owner) return undefined
  const network = useNetworkStore()
  const request: StoredRequest = {
    action: name,
    query: query === undefined ? undefined : JSON.parse(JSON.stringify(query)),
    time: Math.max(Date.now(), (network.storedRequests.at(-1)?.time ?? 0) + 1),
    id,
    owner,
    draft: draft ? { ...sentDraft(draft), ifGone } : undefined,
    refetch: refetch && nameOfAction(refetch),
    queue: queue ?? storeOf(name),
    isShown,
    state: 'waiting',
  }
  network.pushRequest(request)
  if (isShown || isDurable || isStored(request)) return request
  network.removeRequest(id)
  return undefined
}

/** Of an action's name, as "comments/sendVote". */
export const storeOf = (name = ''): string => name.split('/')[0]!

export const sentDraft = (name: string): SentDraft => ({
  name,
  value: undefined,
  ...storedDraft(name),
})

/** Forms and files can't be stored as JSON: they would come back empty. */
function isPlain(value: unknown): boolean {
  const raw = toRaw(value)
  if (typeof raw !== 'object' || raw === null) return typeof raw !== 'function'
  if (Array.isArray(raw)) return raw.every(isPlain)
  return Object.getPrototypeOf(raw) === Object.prototype && Object.values(raw).every(isPlain)
}

function randomId(): string {
  const letters = crypto.getRandomValues(new Uint8Array(5))
  return Array.from(letters, (byte) => String.fromCharCode(97 + (byte % 26))).join('')
}
