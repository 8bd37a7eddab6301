import type { Component } from 'vue'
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
  /** What the window begins with, read from its store: it may change meanwhile (`useForm`). */
  message?: () => ComposedMessage
  /** Asks the portal for it once more before it is sent (`useForm`). */
  refetch?: () => Promise<unknown>
  /** By this name the message is kept until it is sent, files on their way included (`useForm`). */
  draft?: string
  /** Asked when the window is closed on changes, which aren't kept then; true gives them up. */
  askBeforeLoss?: () => Promise<boolean>
  /**
   * Posts the message while the window waits. When it rejects, the window stays with everything in it.
   * A `sendQuery` that is given `kept` brings the words back when the portal refuses them later.
   */
  send?: (message: ComposedMessage, kept: { draft: string }) => Promise<unknown>
}

export const emptyMessage = (): ComposedMessage => ({ text: '', images: [], files: [], videos: [] })

/** Opens the window in which one writes a message, and tells whether it was sent. */
export async function composeMessage(
  options: ComposerProps = {},
  window: () => Promise<{ default: Component }> = () => import('./ModalMessage.vue'),
): Promise<boolean> {
  return (await openWindow(window, { ...options })) === 'send'
}
