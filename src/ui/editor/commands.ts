import type { Editor } from 'hugerte'
import { usePlatformStore } from '@/core/portal/platform'
import { t } from '@/core/texts'

/** What the toolbar offers beyond the engine's own commands. */
export function addCommands(editor: Editor): void {
  keepSpoilers(editor)
  markWhole(editor)
  writeLines(editor)
  editor.addCommand('InsertSpoiler', () => insertSpoiler(editor))
  editor.addCommand('ClearFormat', () => clearFormat(editor))
  editor.addCommand('InsertSmiley', (_ui, path: string) => {
    const src = usePlatformStore().baseUrl + path
    editor.insertContent(editor.dom.createHTML('img', { class: 'smiles_element', src, alt: '' }))
  })
}

const editable = 'contenteditable'

/** A spoiler is a title and what it hides: one writes in both, and neither gets lost or doubled. */
function keepSpoilers(editor: Editor): void {
  editor.on('PreInit', () => {
    editor.parser.addAttributeFilter('class', (nodes) => {
      for (const node of nodes) {
        const name = node.attr('class')
        if (name === 'accordion') node.attr(editable, 'false')
        else if (name?.startsWith('accordion-')) node.attr(editable, 'true')
      }
    })
    editor.serializer.addAttributeFilter(editable, (nodes) => {
      for (const node of nodes) {
        if (node.attr('class')?.startsWith('accordion')) node.attr(editable, null)
      }
    })
  })
}

const edge = 'data-edge'

/**
 * "Select all", by keys or in the phone's menu: a text that begins or ends with a spoiler gets a line there,
 * or else browsers mark nothing and letters replace nothing. Without words of its own that line isn't kept.
 */
function markWhole(editor: Editor): void {
  const addLine = (part: Element | undefined, place: 'before' | 'after') => {
    if (!part?.matches('.accordion')) return
    const line = editor.dom.create('p', { [edge]: '1' }, '<br data-mce-bogus="1">')
    part[place](line)
    // The engine's own caret beside a spoiler would be marked along.
    editor.selection.setCursorLocation(line, 0)
  }
  const addEdges = () => {
    const parts = [...editor.getBody().querySelectorAll(':scope > :not([data-mce-bogus])')]
    addLine(parts.at(-1), 'after')
    addLine(parts[0], 'before')
  }
  editor.on('BeforeExecCommand', ({ command }) => {
    if (command === 'SelectAll') addEdges()
  })
  editor.on('PreInit', () => {
    // Only what is marked as a whole begins with the text itself.
    editor.dom.bind(editor.getBody(), 'selectstart', ({ target }) => {
      if (target === editor.getBody()) addEdges()
    })
    editor.serializer.addAttributeFilter(edge, (lines) => {
      for (const line of lines) {
        line.attr(edge, null)
        const { firstChild: words } = line
        if (words === line.lastChild && (!words || words.value === '\u00A0')) line.remove()
      }
    })
  })
}

export function isInSpoiler({ dom, selection }: Editor): boolean {
  return !!dom.getParent(selection.getNode(), '.accordion')
}

/** What Enter does: what a spoiler hides may have several lines; its title has one. */
function writeLines(editor: Editor): void {
  editor.on('keydown', (event) => {
    if (event.key !== 'Enter' || event.isDefaultPrevented()) return
    if (!editor.dom.getParent(editor.selection.getNode(), '.accordion-content')) return
    event.preventDefault()
    editor.execCommand('InsertLineBreak')
  })
  // After a quote the text goes on, as after a heading.
  editor.on('NewBlock', ({ newBlock }) => {
    if (newBlock.nodeName !== 'BLOCKQUOTE' || !editor.dom.isEmpty(newBlock)) return
    editor.selection.setCursorLocation(editor.dom.rename(newBlock, 'p'), 0)
  })
}

/** Puts one at the caret, its title ready to be written over. */
function insertSpoiler(editor: Editor): void {
  editor.insertContent(
    `<div class="accordion"><p class="accordion-title">${t('editor.heading')}{$caret}</p>` +
      `<p class="accordion-content">${t('editor.content')}</p></div><p></p>`,
  )
  editor.selection.select(editor.selection.getNode(), true)
}

const styledBlocks = 'h1, h2, h3, h4, h5, h6, blockquote, .important'

/** Makes plain paragraphs of whole blocks, however little of them is marked. */
function clearFormat(editor: Editor): void {
  const { dom, selection } = editor
  const marked = selection.getBookmark()
  for (const block of selection.getSelectedBlocks()) {
    dom.setAttrib(block, 'style', null)
    const styled = dom.getParent(block, styledBlocks)
    if (!styled) continue
    if (styled.querySelector('p, ul, ol')) dom.remove(styled, true)
    else dom.rename(styled, 'p').removeAttribute('class')
  }
  selection.moveToBookmark(marked)
  editor.execCommand('RemoveFormat')
}
