import hugerte, { type Editor, type RawEditorOptions } from 'hugerte'
import 'hugerte/plugins/autolink'
import 'hugerte/plugins/lists'
import { frameRights } from '@/core/html/content'
import { followPictures } from './pictures'

// The app takes what edits and draws the rest itself: no theme, no icons, no selecting of table cells.
hugerte.ModelManager.add('plugin', () => ({
  table: { getSelectedCells: () => [], clearSelectedCells() {} },
}))
hugerte.IconManager.add('default', { icons: {} })

/** A player is one piece of the text, chosen by a tap and not started; it is written down untouched. */
function holdPlayers(editor: Editor): void {
  editor.on('PreInit', () => {
    editor.parser.addNodeFilter('iframe,video,audio', (players) => {
      for (const player of players) {
        if (player.name === 'iframe') player.attr('sandbox', frameRights)
        if (player.parent?.attr('class') === 'player') continue
        const holder = new hugerte.html.Node('span', 1)
        holder.attr({ class: 'player', contenteditable: 'false' })
        player.wrap(holder)
      }
    })
    editor.serializer.addAttributeFilter('sandbox', (frames) => {
      for (const frame of frames) frame.attr('sandbox', null)
    })
    editor.serializer.addAttributeFilter('contenteditable', (holders) => {
      for (const holder of holders) if (holder.attr('class') === 'player') holder.unwrap()
    })
  })
}

/**
 * Safari counts a text under an open window as one that can't be edited, and the engine would leave out
 * what is chosen there: a link, a picture, a smiley, a heading.
 */
function writeUnderWindows({ dom }: Editor): void {
  const isEditable = dom.isEditable.bind(dom)
  dom.isEditable = (node) => {
    if (isEditable(node)) return true
    const element = node instanceof Element ? node : node?.parentElement
    return Boolean(
      element?.closest('[contenteditable]')?.matches('[inert] [contenteditable="true"]'),
    )
  }
}

/** Who gets the focus back from a window goes on where the caret was: Safari puts it before the text. */
function keepCaret(editor: Editor, target: HTMLElement): void {
  target.focus = (options) => {
    const place = editor.selection.getRng()
    HTMLElement.prototype.focus.call(target, options)
    const isThere = document.activeElement === target && target.contains(place.startContainer)
    if (isThere) editor.selection.setRng(place)
  }
  editor.on('remove', () => Reflect.deleteProperty(target, 'focus'))
}

/** Makes an element editable. Resolves when one can write in it and `text` can be put into it. */
export async function startEngine(
  target: HTMLElement,
  options: RawEditorOptions,
  text: string,
): Promise<Editor> {
  let restorePictures: ((html: string) => Promise<void>) | undefined
  const [editor] = await hugerte.init({
    target,
    inline: true,
    theme: false,
    skin: false,
    content_css: false,
    model: 'plugin',
    ...options,
    setup(editor) {
      editor.on('PreInit', () => writeUnderWindows(editor))
      holdPlayers(editor)
      restorePictures = followPictures(editor)
      options.setup?.(editor)
    },
  })
  await restorePictures?.(text)
  keepCaret(editor!, target)
  return editor!
}
