import type { MessengerRequest } from '@/core/modules/shared-components'
import type { Id } from '@/core/store/entities'
import type { MessengerGlobalData } from './status'

/** Set by a page that embeds the app. */
interface MessengerParams extends MessengerGlobalData {
  messengerAvailability?: boolean
  /** During an introductory tour the buttons do nothing. */
  onboarding?: boolean
  /** The chat to open once the messenger is connected. */
  openModuleData?: { chatId?: Id; messageId?: Id }
}

declare global {
  interface Window {
    QX_MESSENGER_PARAMS?: MessengerParams
    /** Called by scripts of the portal. */
    OPEN_MESSENGER_MODULE?: (request?: MessengerRequest) => Promise<void>
    CLOSE_MESSENGER_MODULE?: () => void
  }
}
