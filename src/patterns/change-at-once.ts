import { tellFailure } from '@/core/messages/tell-failure'
import { isQueued } from '@/core/offline/offline-error'
import { isCancel } from '@/core/portal/http'
import { t } from '@/core/texts'

interface Change<Answer> {
  /** What is changed, as "lesson/5/vote": taps on the same thing go out one after the other. */
  of: string
  /** Shows the new state … */
  apply: () => void
  /** … and the former one again, when the portal refuses. */
  undo: () => void
  /** Through `sendQuery('set', …)`: a write that waits for the network keeps its change. */
  send: () => Promise<Answer>
  /** Shows what the portal answers, unless a later tap has changed it again. */
  answered?: (answer: Answer) => void
}

/** Things with changes on their way: how to show what the portal holds, and the last change. */
const underWay = new Map<string, { restore: () => void; last: Promise<unknown> }>()
const changedAt = new Map<string, number>()

/** Whether an answer that was asked for at a time of `performance.now()` may lack the last change. */
export function isChangedSince(of: string, asked: number): boolean {
  return underWay.has(of) || (changedAt.get(of) ?? -1) >= asked
}

/**
 * A like, a bookmark, a vote: the screen changes with the tap and goes back when the portal refuses.
 * Tells whether the change stands.
 */
export async function changeAtOnce<Answer>(change: Change<Answer>): Promise<boolean> {
  const { of, apply, undo, send, answered } = change
  const thing = underWay.get(of) ?? { restore: undo, last: Promise.resolve() }
  underWay.set(of, thing)
  apply()
  // A session that is over takes the later taps with it: they are nobody else's.
  const own = thing.last.then(send, (error) => (isCancel(error) ? Promise.reject(error) : send()))
  thing.last = own
  const isLast = () => thing.last === own
  try {
    const answer = await own
    thing.restore = answered ? () => answered(answer) : apply
    if (answered && isLast()) answered(answer)
  } catch (error) {
    if (!isQueued(error)) {
      if (!isLast() || isCancel(error)) return false
      thing.restore()
      tellFailure(error, t('auth.oauth.undefinedError'))
      return false
    }
    thing.restore = apply
  } finally {
    if (isLast()) {
      underWay.delete(of)
      changedAt.set(of, performance.now())
    }
  }
  return true
}

interface Like<Votes, Answer> {
  of: string
  votes: Votes
  /** Puts them where the screen reads them. */
  show: (votes: Votes) => void
  send: (vote: number) => Promise<Answer>
  answered?: (answer: Answer) => void
}

/** A like given or taken back. */
export function toggleLike<Votes extends { count: number; vote: number }, Answer>({
  of,
  votes,
  show,
  send,
  answered,
}: Like<Votes, Answer>): Promise<boolean> {
  const vote = votes.vote ? 0 : 1
  return changeAtOnce({
    of,
    apply: () => show({ ...votes, vote, count: votes.count + (vote ? 1 : -1) }),
    undo: () => show(votes),
    send: () => send(vote),
    answered,
  })
}
