import type { Editor } from 'hugerte'
import { usePlatformStore } from '@/core/portal/platform'
import { t } from '@/core/texts'

/** Adds the commands that the engine doesn't have. */
export function addCommands(editor: Editor): void {
  protectSpoilers(editor)
  fixSelectAll(editor)
  handleEnter(editor)
  editor.addCommand('InsertSpoiler', () => insertSpoiler(editor))
  editor.addCommand('ClearFormat', () => clearFormat(editor))
  editor.addCommand('InsertSmiley', (_ui, path: string) => {
    const src = usePlatformStore().baseUrl + path
    editor.insertContent(editor.dom.createHTML('img', { class: 'smiles_element', src, alt: '' }))
  })
}

const editable = 'contenteditable'

/** A spoiler always has exactly one title and one hidden text, both editable. */
function protectSpoilers(editor: Editor): void {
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
 * "Select all" fails in browsers if the text begins or ends with a spoiler. Adds an empty line there, which
 * isn't saved.
 */
function fixSelectAll(editor: Editor): void {
  const addLine = (part: Element | undefined, place: 'before' | 'after') => {
    if (!part?.matches('.accordion')) return
    const line = editor.dom.create('p', { [edge]: '1' }, '<br data-mce-bogus="1">')
    part[place](line)
    // Otherwise the selection includes the engine's own caret beside the spoiler.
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
    // Only "select all" starts the selection at the text itself.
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

/** Enter makes a line break in a spoiler's text, not a paragraph. */
function handleEnter(editor: Editor): void {
  editor.on('keydown', (event) => {
    if (event.key !== 'Enter' || event.isDefaultPrevented()) return
    if (!editor.dom.getParent(editor.selection.getNode(), '.accordion-content')) return
    event.preventDefault()
    editor.execCommand('InsertLineBreak')
  })
  // A plain paragraph follows a quote, as a heading.
  editor.on('NewBlock', ({ newBlock }) => {
    if (newBlock.nodeName !== 'BLOCKQUOTE' || !editor.dom.isEmpty(newBlock)) return
    editor.selection.setCursorLocation(editor.dom.rename(newBlock, 'p'), 0)
  })
}

/** Inserts a spoiler at the caret and selects its title. */
function insertSpoiler(editor: Editor): void {
  editor.insertContent(
    `<div class="accordion"><p class="accordion-title">${t('editor.heading')}{$caret}</p>` +
      `<p class="accordion-content">${t('editor.content')}</p></div><p></p>`,
  )
  editor.selection.select(editor.selection.getNode(), true)
}

const styledBlocks = 'h1, h2, h3, h4, h5, h6, blockquote, .important'

/** Turns all blocks that the selection touches into plain paragraphs. */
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
