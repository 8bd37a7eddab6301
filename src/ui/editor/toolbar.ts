import type { IconName } from '@/icons/icons'
import type { TextEditorProps } from './options'

interface Tool {
  icon: IconName
  /** Key of its name. */
  text: string
  /** The engine's command. Tools without one open a menu or window. */
  command?: string
}

export const tools = {
  undo: { icon: 'undo', text: 'editor.undo', command: 'Undo' },
  redo: { icon: 'redo', text: 'editor.redo', command: 'Redo' },
  removeformat: { icon: 'format-clear', text: 'editor.clear', command: 'ClearFormat' },
  styles: { icon: 'drop-down', text: 'editor.paragraphs' },
  bold: { icon: 'format-bold', text: 'editor.bold', command: 'Bold' },
  italic: { icon: 'format-italic', text: 'editor.italic', command: 'Italic' },
  underline: { icon: 'format-underline', text: 'editor.underline', command: 'Underline' },
  strikethrough: {
    icon: 'format-strikethrough',
    text: 'editor.strikethrough',
    command: 'Strikethrough',
  },
  bullist: {
    icon: 'format-list-bulleted',
    text: 'editor.bullets',
    command: 'InsertUnorderedList',
  },
  numlist: {
    icon: 'format-list-numbered',
    text: 'editor.numbers',
    command: 'InsertOrderedList',
  },
  hr: { icon: 'minus', text: 'editor.line', command: 'InsertHorizontalRule' },
  spoiler: { icon: 'spoiler', text: 'editor.add_spoil_elem', command: 'InsertSpoiler' },
  alignleft: { icon: 'format-align-left', text: 'editor.left', command: 'JustifyLeft' },
  aligncenter: { icon: 'format-align-center', text: 'editor.center', command: 'JustifyCenter' },
  alignright: { icon: 'format-align-right', text: 'editor.right', command: 'JustifyRight' },
  image: { icon: 'file-image', text: 'editor.image' },
  media: { icon: 'file-video', text: 'editor.video' },
  link: { icon: 'link', text: 'editor.link' },
  emoticons: { icon: 'emoticon', text: 'editor.emoji' },
} satisfies Record<string, Tool>

export type ToolName = keyof typeof tools

/** The tools for everything that the text may contain. */
export function toolGroups(allowed: Omit<TextEditorProps, 'content'>): ToolName[][] {
  const when = (isAllowed: boolean | undefined, ...names: ToolName[]) => (isAllowed ? names : [])
  return [
    [
      'undo',
      'redo',
      'removeformat',
      ...when(allowed.allowBlockStyling, 'styles'),
      'bold',
      'italic',
      'underline',
    ],
    [
      'bullist',
      'numlist',
      ...when(allowed.allowBlockStyling, 'hr', 'spoiler'),
      ...when(allowed.allowAlign, 'alignleft', 'aligncenter', 'alignright'),
    ],
    [
      ...when(allowed.allowImages, 'image'),
      ...when(allowed.allowVideos, 'media'),
      ...when(allowed.allowLinks, 'link'),
      ...when(allowed.allowEmoji, 'emoticons'),
    ],
  ]
}
