import { sendQuery } from '@/core/offline/send-query'
import { toggleLike } from '@/patterns/change-at-once'
import type { VoteCounter } from './api'
import { useDashboardStore } from './store'

/** A like on a card of the home page; the portal answers with the new count. */
export function useLike(widget: 'post' | 'comments') {
  const dashboard = useDashboardStore()
  const show = (votes: VoteCounter) => dashboard.setVotes(widget, votes)
  return (votes: VoteCounter) =>
    toggleLike({
      of: `${votes.model}/${votes.id}/vote`,
      votes,
      show,
      async send(vote) {
        const { model, id } = votes
        show(await sendQuery('post', dashboard.setVote, { model, id, vote }))
      },
    })
}
