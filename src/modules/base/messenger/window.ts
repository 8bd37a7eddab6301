import { defineStore } from 'pinia'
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

/** The messenger's one window: what it shows, for whoever wants it to show something. */
export const useMessengerWindow = defineStore('messengerWindow', {
  scope: 'session',
  state: () => ({
    isOpen: false,
    isRulesOpen: false,
    screen: 'chatsList' as MessengerScreen,
    /** Whom the screen is about. */
    userId: undefined as Id | undefined,
    chatId: undefined as Id | undefined,
    /** Where the chat opens: at its end, or around a message. */
    options: {} as PageOptions,
    /** The message that a link names; the list of chats only knows which was read last. */
    linked: undefined as Id | undefined,
    /** Where the list of chats was left, for whoever comes back from one of them. */
    listPlace: 0,
    /** Each request builds its screen anew, also for the chat that is open. */
    visit: 0,
  }),
  actions: {
    /** Whoever hasn't accepted the rules sees them first; what was wanted is forgotten then. */
    async open(request?: ScreenRequest) {
      const messenger = useMessengerStatus()
      const isAccepted =
        messenger.agreement ||
        (await messenger
          .getMessengerAgreement()
          // The session is over: nobody is asked any more.
          .catch((error: unknown) => (isCancel(error) ? undefined : false)))
      if (isAccepted) {
        if (!this.isOpen) Object.assign(this, { screen: 'chatsList', listPlace: 0 })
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
      this.linked = (chatData?.new === true && chatData.lastMessageId) || undefined
      if (this.userId !== undefined || this.chatId !== undefined) this.screen = 'userChat'
      if (screen) this.screen = screen
      this.visit += 1
    },
    /** From a person to the chat with them, from a chat to the others. */
    back() {
      const { screen, userId, chatId } = this
      this.show(screen === 'userInfo' ? { userId, chatId } : { screen: 'chatsList' })
    },
  },
})

/** "Back" within the window, unless something lies over it. What belongs to a screen comes before it. */
export function useMessengerBack(back: () => unknown, { first = false } = {}): void {
  const isOnTop = () => document.querySelector('.qv-messenger-dialog:not([inert])') !== null
  useBackButton(() => !isOnTop() || back(), overPage - (first ? 0.75 : 0.5))
}

function aroundMessage(message?: Id | null): PageOptions {
  return message ? { message, pointer: 'both' } : { pointer: 'back' }
}
