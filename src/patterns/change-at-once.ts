import { isQueued } from '@/core/offline/offline-error'

interface Change {
  /** Shows the new state … */
  apply: () => void
  /** … and the former one again, when the portal refuses. */
  undo: () => void
  /** Through `sendQuery('set', …)`: a write that waits for the network keeps its change. */
  send: () => Promise<unknown>
}

/** A like, a bookmark, a vote: the screen changes with the tap. Tells whether the change stands. */
export async function changeAtOnce({ apply, undo, send }: Change): Promise<boolean> {
  apply()
  try {
    await send()
    return true
  } catch (error) {
    if (isQueued(error)) return true
    undo()
    return false
  }
}

interface Like<Votes> {
  votes: Votes
  /** Puts them where the screen reads them. */
  show: (votes: Votes) => void
  send: (vote: number) => Promise<unknown>
}

/** A like given or taken back. */
export function toggleLike<Votes extends { count: number; vote: number }>({
  votes,
  show,
  send,
}: Like<Votes>): Promise<boolean> {
  const vote = votes.vote ? 0 : 1
  return changeAtOnce({
    apply: () => show({ ...votes, vote, count: votes.count + (vote ? 1 : -1) }),
    undo: () => show(votes),
    send: () => send(vote),
  })
}
