import { sendQuery } from '@/core/offline/send-query'
import { toggleLike } from '@/patterns/change-at-once'
import { likeOf, type VoteCounter } from './api'
import { useDashboardStore } from './store'

/** A like on a card of the home page; the portal answers with the new count. */
export function useLike(widget: 'post' | 'comments') {
  const dashboard = useDashboardStore()
  const show = (votes: VoteCounter) => dashboard.setVotes(widget, votes)
  return (votes: VoteCounter) =>
    toggleLike({
      of: likeOf(votes),
      votes,
      show,
      send: (vote) =>
        sendQuery('post', dashboard.setVote, { model: votes.model, id: votes.id, vote }),
      answered: show,
    })
}
