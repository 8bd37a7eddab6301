import hugerte, { type Editor, type RawEditorOptions } from 'hugerte'
import 'hugerte/plugins/autolink'
import 'hugerte/plugins/lists'
import { frameRights } from '@/core/html/content'
import { uploadPastedPictures } from './pictures'

// The app uses the engine without its theme, icons and table selection.
hugerte.ModelManager.add('plugin', () => ({
  table: { getSelectedCells: () => [], clearSelectedCells() {} },
}))
hugerte.IconManager.add('default', { icons: {} })

/** A player can only be selected as a whole in the editor, and its HTML is saved unchanged. */
function protectPlayers(editor: Editor): void {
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
 * Safari reports a text under an open window as not editable. The engine would then ignore what is inserted by that
 * window.
 */
function stayEditableUnderWindows({ dom }: Editor): void {
  const isEditable = dom.isEditable.bind(dom)
  dom.isEditable = (node) => {
    if (isEditable(node)) return true
    const element = node instanceof Element ? node : node?.parentElement
    return Boolean(
      element?.closest('[contenteditable]')?.matches('[inert] [contenteditable="true"]'),
    )
  }
}

/** Safari moves the caret to the start when the text gets the focus back from a window. */
function keepCaret(editor: Editor, target: HTMLElement): void {
  target.focus = (options) => {
    const place = editor.selection.getRng()
    HTMLElement.prototype.focus.call(target, options)
    const hasFocus = document.activeElement === target && target.contains(place.startContainer)
    if (hasFocus) editor.selection.setRng(place)
  }
  editor.on('remove', () => Reflect.deleteProperty(target, 'focus'))
}

/** Keeps the caret in view, as after Enter. The engine would scroll the window instead of the text or page. */
function scrollToCaret(editor: Editor): void {
  editor.on('ScrollIntoView', (event) => {
    event.preventDefault()
    event.elm.scrollIntoView({ block: 'nearest' })
  })
}

/** Makes an element editable. Resolves when the editor is ready. */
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
      editor.on('PreInit', () => stayEditableUnderWindows(editor))
      protectPlayers(editor)
      scrollToCaret(editor)
      restorePictures = uploadPastedPictures(editor)
      options.setup?.(editor)
    },
  })
  await restorePictures?.(text)
  keepCaret(editor!, target)
  return editor!
}
