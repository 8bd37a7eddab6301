import { defineStore } from 'pinia'
import { latest } from '@/core/latest'
import type { MessengerRequest } from '@/core/modules/shared-components'
import { overPage, useBackButton } from '@/core/phone/back-button'
import { isCancel } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import type { PageOptions } from './chat'
import { useMessengerStatus } from './status'

export type MessengerScreen = 'chatsList' | 'userChat' | 'userInfo'

export interface ScreenRequest extends MessengerRequest {
  screen?: MessengerScreen
}

const openings = latest()

/** The state of the messenger's window. Everything that opens the messenger uses `open`. */
export const useMessengerWindow = defineStore('messengerWindow', {
  scope: 'session',
  state: () => ({
    isOpen: false,
    isRulesOpen: false,
    screen: 'chatsList' as MessengerScreen,
    /** The user or chat of the screen. */
    userId: undefined as Id | undefined,
    chatId: undefined as Id | undefined,
    /** The part of the chat to load first: its end, or the messages around one. */
    options: {} as PageOptions,
    /** The message to which a link leads. */
    linkedMessageId: undefined as Id | undefined,
    /** The scroll position of the list of chats, for returning from a chat. */
    listScrollTop: 0,
    /** The text in its search field, for the same. */
    searchText: '',
    /** The user of that chat: the keyboard goes on at its row. */
    leftUserId: undefined as Id | undefined,
    /** Counts up with each request: the screen is created again, even for the chat that is open. */
    screenKey: 0,
  }),
  actions: {
    /** Users who haven't accepted the rules see these instead. */
    async open(request?: ScreenRequest) {
      const messenger = useMessengerStatus()
      const isNewest = openings.start()
      const isAccepted =
        messenger.agreement ||
        (await messenger
          .getMessengerAgreement()
          // Cancelled: the session has ended, so the rules don't open.
          .catch((error: unknown) => (isCancel(error) ? undefined : false)))
      // Another chat was tapped meanwhile.
      if (!isNewest()) return
      if (isAccepted) {
        if (!this.isOpen)
          Object.assign(this, {
            screen: 'chatsList',
            listScrollTop: 0,
            searchText: '',
            leftUserId: undefined,
          })
        this.show(request)
        this.isOpen = true
      } else if (isAccepted === false) {
        this.isRulesOpen = true
      }
    },
    show(request?: ScreenRequest) {
      if (!request) return
      const { userId, chatId, chatData, screen } = request
      this.userId = userId || undefined
      this.chatId = chatId ?? undefined
      this.options = chatData?.new ? aroundMessage(chatData.lastMessageId) : {}
      // Links set `new` to true, the list of chats to a number.
      this.linkedMessageId = (chatData?.new === true && chatData.lastMessageId) || undefined
      if (this.userId !== undefined || this.chatId !== undefined) this.screen = 'userChat'
      if (screen) this.screen = screen
      this.screenKey += 1
    },
    /** From a user's profile to the chat, from a chat to the list. */
    back() {
      const { screen, userId, chatId } = this
      this.leftUserId = userId
      this.show(screen === 'userInfo' ? { userId, chatId } : { screen: 'chatsList' })
    },
  },
})

/**
 * Handles "back" within the messenger, unless another window lies over it. `first`: for a part of a
 * screen, which closes before the screen.
 */
export function useMessengerBack(back: () => unknown, { first = false } = {}): void {
  const isOnTop = () => document.querySelector('.qv-messenger-dialog:not([inert])') !== null
  useBackButton(() => !isOnTop() || back(), overPage - (first ? 0.75 : 0.5))
}

function aroundMessage(message?: Id | null): PageOptions {
  return message ? { message, pointer: 'both' } : { pointer: 'back' }
}
