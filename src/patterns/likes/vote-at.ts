import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'

/** Creates the action `setVote` for articles whose likes have their own endpoint, below this address. */
export const voteAt =
  (address: string) =>
  async ({ itemId, itemVote }: { itemId: Id; itemVote: number }) => {
    await portalHttpClient.post(
      address + portalPath`/${itemId}/vote`,
      toFormData({ vote: itemVote }),
      { ifUnanswered: 'again' },
    )
  }
