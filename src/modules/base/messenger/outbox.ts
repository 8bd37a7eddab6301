import type { StoredRequest } from '@/core/offline/network'
import { hasFailed } from '@/core/offline/unsent-items'
import { waitingRequests } from '@/core/offline/waiting'
import { sameId, type Id } from '@/core/store/entities'
import { useMessengerStore, type SentMessage } from './store'

/** A message in the offline queue. */
export type OutgoingMessage = StoredRequest<SentMessage>

/** The messages that wait in the offline queue, also after a restart. */
export const outgoingTo = (chatId?: Id): OutgoingMessage[] =>
  waitingRequests(useMessengerStore().sendMessage).filter(({ query }) =>
    sameId(query.chatId, chatId),
  )

export const isSendingTo = (chatId: Id) => outgoingTo(chatId).some((message) => !hasFailed(message))
