import { cleanElements, htmlOf } from '@/core/html/clean'
import type { UserAvatar } from '@/core/session/user-record'

/** A colleague as the search for mentions finds them. */
export interface FoundUser {
  id: number | string
  name: string
  avatar?: UserAvatar
}

/** How a message names a colleague; the portal makes a link to their page of it. */
export function mentionText({ id, name }: Pick<FoundUser, 'id' | 'name'>): string {
  return `@id${id} (${name})`
}

/** In every alphabet that names are written in. A part of a mail address is no mention. */
const wordBeforeCaret = /(?:^|\s)@([\p{L}\p{M}\d_-]{2,})$/u

/** The beginning of a name that is being typed after "@", given the text before the caret. */
export function mentionWord(textBeforeCaret: string): string {
  return wordBeforeCaret.exec(textBeforeCaret)?.[1] ?? ''
}

/** Turns links to people's pages back into what a writer sees and the portal understands. */
export function profileLinksToMentions(html: string): string {
  const content = cleanElements(html)
  for (const link of content.querySelectorAll("a[href^='/profile/']")) {
    const id = link.getAttribute('href')!.slice('/profile/'.length)
    if (id) link.replaceWith(mentionText({ id, name: link.textContent ?? '' }))
  }
  return htmlOf(content)
}
