/** The length that counts for the limit. Each picture counts as one character. */
export function countCharacters(text: string, pictures: number): number {
  return text.replaceAll('\uFEFF', '').trim().length + pictures
}

const lines = ['insertParagraph', 'insertLineBreak']

/**
 * Whether an input must be ignored: text in a full field, or a line break in an empty one. Only typing is,
 * not shortcuts, deleting or pasting. Checked before the text changes, as on-screen keyboards send no key
 * names.
 */
export function isTypingRefused(
  inputType: string,
  { isEmpty, isFull }: { isEmpty?: boolean; isFull?: boolean },
): boolean {
  if (lines.includes(inputType)) return Boolean(isEmpty || isFull)
  return inputType === 'insertText' && Boolean(isFull)
}
