import { cleanElements, htmlOf } from '@/core/html/clean'
import type { UserAvatar } from '@/core/session/user-record'

/** A colleague found by the search for mentions. */
export interface FoundUser {
  id: number | string
  name: string
  avatar?: UserAvatar
}

/** Text of a mention, which the portal turns into a link to the profile. */
export function mentionText({ id, name }: Pick<FoundUser, 'id' | 'name'>): string {
  return `@id${id} (${name})`
}

/** Letters of all alphabets. A part of an e-mail address isn't a mention. */
const wordBeforeCaret = /(?:^|\s)@([\p{L}\p{M}\d_-]{2,})$/u

/** The start of a name typed after "@", at the end of the text before the caret. */
export function mentionWord(textBeforeCaret: string): string {
  return wordBeforeCaret.exec(textBeforeCaret)?.[1] ?? ''
}

/** Turns profile links back into mentions for editing. */
export function profileLinksToMentions(html: string): string {
  const content = cleanElements(html)
  for (const link of content.querySelectorAll("a[href^='/profile/']")) {
    const id = link.getAttribute('href')!.slice('/profile/'.length)
    if (id) link.replaceWith(mentionText({ id, name: link.textContent ?? '' }))
  }
  return htmlOf(content)
}
