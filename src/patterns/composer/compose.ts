import type { Component } from 'vue'
import type { FileItem } from '@/ui/files/file'
import { openWindow } from '@/ui/windows/open-window'

/** The module whose endpoints take the uploaded files. */
type MessageModule = 'pulse' | 'task'

export interface MessagePicture {
  id: FileItem['id']
  image: string
  preview: string
}

/** A message that is being written. */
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
  module?: MessageModule
  accessText?: boolean
  accessImages?: boolean
  accessFiles?: boolean
  accessVideos?: boolean
  placeholder?: string
  /** The initial message. A getter, as the record may change in its store meanwhile (see `useForm`). */
  message?: () => ComposedMessage
  /** Reloads the record before the message is sent (see `useForm`). */
  refetch?: () => Promise<unknown>
  /** Name of the draft, which holds message and files until they are sent (see `useForm`). */
  draft?: string
  /** Asks the user before unsent changes are lost; true discards them. */
  askBeforeLoss?: () => Promise<boolean>
  /**
   * Sends the message. When it rejects, the window stays open. Pass `kept` on to `sendQuery`: a message
   * that is refused after it was queued returns to its draft.
   */
  send?: (message: ComposedMessage, kept: { draft: string }) => Promise<unknown>
}

export const emptyMessage = (): ComposedMessage => ({ text: '', images: [], files: [], videos: [] })

/** Opens the window for writing a message. Resolves with whether the message was sent. */
export async function composeMessage(
  options: ComposerProps = {},
  window: () => Promise<{ default: Component }> = () => import('./ModalMessage.vue'),
): Promise<boolean> {
  return (await openWindow(window, { ...options })) === 'send'
}
