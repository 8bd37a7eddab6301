import { isOlderThan, keptFor } from '@/core/elapsed'
import { accountKey } from '@/core/session/account-key'
import { localTable } from '@/core/store/local-table'

/** A write that got no answer yet: a later try checks whether the portal has it. */
interface UnansweredWrite {
  /** As JSON. */
  content: string
  /** The portal's state before the write. */
  before: unknown
  /** When it was first sent, and last. */
  since: number
  time: number
  /** The last try was answered with a failure or not sent at all, so the portal won't store it any more. */
  hasFailed?: boolean
  /** The offline queue sends it again, also after weeks in a drawer. */
  isQueued?: boolean
}

const table = localTable<UnansweredWrite>('unanswered')
const idOf = (name: string) => `${accountKey()} ${name}`

/** Within this time the same content is the same write, later a new one: phones sleep for a weekend. */
const repeatPeriod = 3 * 24 * 60 * 60_000

export function unansweredWrite(name: string): UnansweredWrite | undefined {
  for (const [id, { time, isQueued }] of table.all()) {
    if (isOlderThan(isQueued ? keptFor : repeatPeriod, time)) table.remove(id)
  }
  return table.get(idOf(name))
}

export function keepUnanswered(name: string, write: Partial<UnansweredWrite> = {}): void {
  const now = Date.now()
  table.put(idOf(name), { content: '', before: null, since: now, time: now, ...write })
}

export const dropUnanswered = (name: string): void => table.remove(idOf(name))
