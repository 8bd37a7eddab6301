import { tellFailure } from '@/core/messages/tell-failure'
import { isQueued } from '@/core/offline/offline-error'
import { isCancel } from '@/core/portal/http'
import { t } from '@/core/texts'

interface Change {
  /** What is changed, as "lesson/5/vote": taps on the same thing go out one after the other. */
  of: string
  /** Shows the new state … */
  apply: () => void
  /** … and the former one again, when the portal refuses. */
  undo: () => void
  /** Through `sendQuery('set', …)`: a write that waits for the network keeps its change. */
  send: () => Promise<unknown>
}

/** Things with changes on their way: how to show what the portal holds, and the last change. */
const underWay = new Map<string, { restore: () => void; last: Promise<unknown> }>()

/**
 * A like, a bookmark, a vote: the screen changes with the tap and goes back when the portal refuses.
 * Tells whether the change stands.
 */
export async function changeAtOnce({ of, apply, undo, send }: Change): Promise<boolean> {
  const thing = underWay.get(of) ?? { restore: undo, last: Promise.resolve() }
  underWay.set(of, thing)
  apply()
  // A session that is over takes the later taps with it: they are nobody else's.
  const own = thing.last.then(send, (error) => (isCancel(error) ? Promise.reject(error) : send()))
  thing.last = own
  try {
    await own
  } catch (error) {
    if (!isQueued(error)) {
      if (thing.last !== own || isCancel(error)) return false
      thing.restore()
      tellFailure(error, t('auth.oauth.undefinedError'))
      return false
    }
  } finally {
    if (thing.last === own) underWay.delete(of)
  }
  thing.restore = apply
  return true
}

interface Like<Votes> {
  of: string
  votes: Votes
  /** Puts them where the screen reads them. */
  show: (votes: Votes) => void
  send: (vote: number) => Promise<unknown>
}

/** A like given or taken back. */
export function toggleLike<Votes extends { count: number; vote: number }>({
  of,
  votes,
  show,
  send,
}: Like<Votes>): Promise<boolean> {
  const vote = votes.vote ? 0 : 1
  return changeAtOnce({
    of,
    apply: () => show({ ...votes, vote, count: votes.count + (vote ? 1 : -1) }),
    undo: () => show(votes),
    send: () => send(vote),
  })
}
