/** How long a text is for its limit; a picture counts as one character where smileys are allowed. */
export function countCharacters(text: string, pictures: number): number {
  return text.replaceAll('\uFEFF', '').trim().length + pictures
}

interface TextState {
  isEmpty: boolean
  /** The limit is reached. */
  isFull?: boolean
}

type Key = Pick<KeyboardEvent, 'key' | 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey'>

/** Whether a key is to do nothing: it would add to a full text, or a line to an empty one. */
export function isKeyRefused(pressed: Key, { isEmpty, isFull }: TextState): boolean {
  const { key, altKey, ctrlKey, metaKey, shiftKey } = pressed
  if (key === 'Enter' && isEmpty) return true
  if (!isFull || altKey || ctrlKey || metaKey || shiftKey) return false
  return key.length === 1 || key === 'Enter'
}
