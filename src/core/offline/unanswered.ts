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
  /** The portal has answered the last try with a failure, so it won't store it any more. */
  hasFailed?: boolean
}

const table = localTable<UnansweredWrite>('unanswered')
const idOf = (name: string) => `${accountKey()} ${name}`

/** Within this time the same content is the same write, later a new one: phones sleep for a weekend. */
const repeatPeriod = 3 * 24 * 60 * 60_000

export function unansweredWrite(name: string): UnansweredWrite | undefined {
  for (const [id, { time }] of table.all()) {
    if (Date.now() - time > repeatPeriod) table.remove(id)
  }
  return table.get(idOf(name))
}

export function keepUnanswered(name: string, write: Partial<UnansweredWrite> = {}): void {
  const now = Date.now()
  table.put(idOf(name), { content: '', before: null, since: now, time: now, ...write })
}

export const dropUnanswered = (name: string): void => table.remove(idOf(name))
