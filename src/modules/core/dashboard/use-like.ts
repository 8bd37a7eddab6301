import { sendQuery } from '@/core/offline/send-query'
import { changeAtOnce } from '@/patterns/change-at-once'
import type { VoteCounter } from './api'
import { useDashboardStore } from './store'

/** A like on a card of the home page: shown at once, taken back when the portal doesn't take it. */
export function useLike(widget: 'post' | 'comments') {
  const dashboard = useDashboardStore()
  return (votes: VoteCounter) => {
    const vote = votes.vote ? 0 : 1
    const changed = { ...votes, vote, count: votes.count + (vote ? 1 : -1) }
    return changeAtOnce({
      apply: () => dashboard.setVotes(widget, changed),
      undo: () => dashboard.setVotes(widget, votes),
      async send() {
        const { model, id } = votes
        dashboard.setVotes(widget, await sendQuery('post', dashboard.setVote, { model, id, vote }))
      },
    })
  }
}
