import ModalInformation from './ModalInformation.vue'
import { openWindow } from './open-window'

export interface Information {
  visibleCloseButton?: boolean
  /** 'sandglass', 'document' …; empty: none. */
  image?: string
  title?: string
  /** HTML; its links are followed. */
  description?: string
  /** Empty: no button. */
  buttonText?: string
}

/** Shows a message. Resolves with the button that closed it, if any. */
export function showInformation(
  information: Information,
): Promise<'clickFooterButton' | 'closeModal' | undefined> {
  return openWindow(ModalInformation, { ...information })
}
