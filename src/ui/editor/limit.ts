/** How long a text is for its limit; a picture counts as one character where smileys are allowed. */
export function countCharacters(text: string, pictures: number): number {
  return text.replaceAll('\uFEFF', '').trim().length + pictures
}

const lines = ['insertParagraph', 'insertLineBreak']

/**
 * Whether what is being typed is to do nothing: it would add to a full text, or a line to an empty
 * one. Shortcuts, moving, deleting and pasting are no typing. On-screen keyboards tell no keys, so
 * this is asked before the text changes.
 */
export function isTypingRefused(
  inputType: string,
  { isEmpty, isFull }: { isEmpty?: boolean; isFull?: boolean },
): boolean {
  if (lines.includes(inputType)) return Boolean(isEmpty || isFull)
  return inputType === 'insertText' && Boolean(isFull)
}
