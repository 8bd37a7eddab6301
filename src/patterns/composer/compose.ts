import { effectScope, type Component } from 'vue'
import { useDraft, type Draft } from '@/core/drafts/use-draft'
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
  placeholder?: string
  /** What the window begins with, read from its store: it may change meanwhile (`useDraft`). */
  message?: () => ComposedMessage
  /** Asks the portal for it once more before it is sent (`useSending`). */
  reread?: () => Promise<unknown>
  /** By this name the message is kept until it is sent, files on their way included (`useDraft`). */
  draft?: string
  /** Asked when the window is closed on changes, which aren't kept then; true gives them up. */
  askBeforeLoss?: () => Promise<boolean>
  /**
   * Posts the message while the window waits. When it rejects, the window stays with everything in it.
   * A `sendQuery` that is given `kept` brings the words back when the portal refuses them later.
   */
  send?: (message: ComposedMessage, kept: { draft: string }) => Promise<unknown>
}

export interface ComposedAnswer {
  message: ComposedMessage
  /** "save": the window was only closed. */
  status: 'send' | 'save'
}

function emptyMessage(): ComposedMessage {
  return { text: '', images: [], files: [], videos: [] }
}

/** Opens the window in which one writes a message, and waits for it. */
export async function composeMessage(
  { message = emptyMessage, draft: name = '', ...props }: ComposerProps = {},
  window: () => Promise<{ default: Component }> = () => import('./ModalMessage.vue'),
): Promise<ComposedAnswer> {
  const scope = effectScope(true)
  let form: Draft<ComposedMessage> | undefined
  /** Once the window's code is there: what the draft asks stands over the window. */
  const begin = () => {
    form ??= scope.run(() => useDraft(name, message))!
    return form
  }
  const status = await openWindow<'send' | 'save' | 'left'>(window, {
    ...props,
    draft: name,
    get message() {
      return begin().draft.value
    },
    isChanged: () => begin().isChanged.value,
  })
  const written = begin().draft.value
  // Sent, or given up when its writer was asked.
  if (status === 'send' || status === 'left') begin().discard()
  scope.stop()
  return { message: written, status: status === 'send' ? 'send' : 'save' }
}
