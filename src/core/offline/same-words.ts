import { withNames } from '@/core/drafts/content'
import { plainText } from '@/core/html/text'
import type { Id } from '@/core/store/entities'

/** Whether two texts, plain or HTML, have the same words: the portal changes their markup. */
export function hasSameWords(one?: string | null, other?: string | null): boolean {
  const wordsOf = (text: string) => withNames(plainText(text)).replaceAll(/\s+/g, ' ').trim()
  return wordsOf(one ?? '') === wordsOf(other ?? '')
}

interface Content {
  text?: string | null
  files?: readonly { id: Id }[] | null
}

/** The same for a message or comment with its files, in any order. */
export function hasSameContent(one: Content, other: Content): boolean {
  const filesOf = ({ files }: Content) =>
    (files ?? [])
      .map(({ id }) => String(id))
      .sort()
      .join()
  return hasSameWords(one.text, other.text) && filesOf(one) === filesOf(other)
}
