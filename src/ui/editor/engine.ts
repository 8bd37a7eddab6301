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
      holdPlayers(editor)
      restorePictures = followPictures(editor)
      options.setup?.(editor)
    },
  })
  await restorePictures?.(text)
  return editor!
}
