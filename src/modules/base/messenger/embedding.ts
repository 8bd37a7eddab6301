import type { MessengerRequest } from '@/core/modules/shared-components'
import type { Id } from '@/core/store/entities'
import type { MessengerGlobalData } from './status'

/** What a page that embeds the app may say of the messenger. */
interface MessengerParams extends MessengerGlobalData {
  messengerAvailability?: boolean
  /** Somebody is being shown around: the buttons only stand there. */
  onboarding?: boolean
  /** Opened as soon as the messenger is there. */
  openModuleData?: { chatId?: Id; messageId?: Id }
}

declare global {
  interface Window {
    QX_MESSENGER_PARAMS?: MessengerParams
    /** For scripts of the portal. */
    OPEN_MESSENGER_MODULE?: (request?: MessengerRequest) => Promise<void>
    CLOSE_MESSENGER_MODULE?: () => void
  }
}
