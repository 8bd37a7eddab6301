/** The caret's range, if it is in this element. */
function caretIn(root: HTMLElement): Range | undefined {
  const selection = getSelection()
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined
  return range?.collapsed && root.contains(range.startContainer) ? range : undefined
}

/** The visible text before the caret. */
export function textBeforeCaret(root: HTMLElement): string {
  const caret = caretIn(root)
  if (!caret) return ''
  const before = caret.cloneRange()
  before.setStart(root, 0)
  const content = before.cloneContents()
  for (const line of content.querySelectorAll('br, div, p, li')) line.before('\n')
  return (content.textContent ?? '').replaceAll(/[\u200B\uFEFF]/g, '')
}

/** Replaces so many characters before the caret, as typing would. */
export function replaceBeforeCaret(length: number, text: string): void {
  const selection = getSelection()
  // One step may select several characters, as of an emoji.
  for (let step = 0; step < length && String(selection).length < length; step++) {
    selection?.modify('extend', 'backward', 'character')
  }
  insertText(text)
}

/** Inserts a text at the caret. "Undo" removes it. */
export function insertText(text: string): void {
  // Deprecated, but the only way that keeps the browser's undo history.
  if (document.execCommand('insertText', false, text)) return
  const range = getSelection()?.getRangeAt(0)
  range?.deleteContents()
  range?.insertNode(document.createTextNode(text))
  range?.collapse()
}

export function caretToEnd(root: HTMLElement): void {
  getSelection()?.selectAllChildren(root)
  getSelection()?.collapseToEnd()
}

/** The caret's place on the screen. */
export function caretPlace(root: HTMLElement): DOMRect {
  const caret = caretIn(root)
  const place = caret?.getClientRects()[0]
  if (place) return place
  const { startContainer: node } = caret ?? { startContainer: root }
  return (node instanceof Element ? node : (node.parentElement ?? root)).getBoundingClientRect()
}
