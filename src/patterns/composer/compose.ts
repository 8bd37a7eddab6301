import type { FileItem } from '@/ui/files/file'
import { openWindow } from '@/ui/windows/open-window'

/** Whose uploads a message's files belong to. */
type MessageModule = 'pulse' | 'task'

export interface MessagePicture {
  id: FileItem['id']
  image: string
  preview: string
}

/** A message as somebody writes it. */
export interface ComposedMessage {
  /** HTML. */
  text: string
  /** Newest first, as are the files. */
  images: MessagePicture[]
  files: FileItem[]
  /** Addresses of players. */
  videos: string[]
}

export interface ComposerProps {
  title?: string
  /** Where the files go. */
  module?: MessageModule
  accessText?: boolean
  accessImages?: boolean
  accessFiles?: boolean
  accessVideos?: boolean
  /** It is changed in place and handed back. */
  message?: ComposedMessage
  /** Asked when the window is closed on changes that nobody keeps; true gives them up. */
  askBeforeLoss?: () => Promise<boolean>
  /**
   * Posts the message while the window waits. When it rejects, the window stays with everything in it.
   */
  send?: (message: ComposedMessage) => Promise<unknown>
}

export interface ComposedAnswer {
  message: ComposedMessage
  /** "save": the window was only closed. */
  status: 'send' | 'save'
}

export function emptyMessage(): ComposedMessage {
  return { text: '', images: [], files: [], videos: [] }
}

/** Opens the window in which one writes a message, and waits for it. */
export async function composeMessage({
  message = emptyMessage(),
  ...props
}: ComposerProps = {}): Promise<ComposedAnswer> {
  const status = await openWindow<ComposedAnswer['status']>(() => import('./ModalMessage.vue'), {
    ...props,
    message,
  })
  return { message, status: status ?? 'save' }
}

/** The same for a page on which a window closed by mistake opens again with all that was written. */
export function composerWithDraft() {
  let draft = emptyMessage()
  return async (props: Omit<ComposerProps, 'message'>): Promise<ComposedAnswer> => {
    const answer = await composeMessage({ ...props, message: draft })
    if (answer.status === 'send') draft = emptyMessage()
    return answer
  }
}
