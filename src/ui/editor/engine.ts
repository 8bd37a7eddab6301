import hugerte, { type Editor, type RawEditorOptions } from 'hugerte'
import 'hugerte/plugins/autolink'
import 'hugerte/plugins/lists'
import 'hugerte/plugins/media'

// The app takes what edits and draws the rest itself: no theme, no icons, no selecting of table cells.
hugerte.ModelManager.add('plugin', () => ({
  table: { getSelectedCells: () => [], clearSelectedCells() {} },
}))
hugerte.IconManager.add('default', { icons: {} })

/** Makes an element editable. Resolves when one can write in it. */
export async function startEngine(target: HTMLElement, options: RawEditorOptions): Promise<Editor> {
  const [editor] = await hugerte.init({
    target,
    inline: true,
    theme: false,
    skin: false,
    content_css: false,
    model: 'plugin',
    ...options,
  })
  return editor!
}
