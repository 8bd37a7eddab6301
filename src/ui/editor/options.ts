import type { Editor, RawEditorOptions } from 'hugerte'
import { isInSpoiler } from './commands'
import { pastedContent } from './paste'
import { allowedContent, formats, type EditorType } from './rules'

export interface TextEditorProps {
  /** HTML. */
  content: string
  /** The most characters; 0 sets no limit. */
  charLimit?: number
  /** The counter shows from this length on. */
  charLimitShowAt?: number
  hideCharCount?: boolean
  /** Doesn't emit a text over the limit. */
  restrictCharInput?: boolean
  /** Headings, highlighted paragraphs, quotes, spoilers and lines. */
  allowBlockStyling?: boolean
  allowVideos?: boolean
  allowImages?: boolean
  /** Suggests colleagues after "@". */
  allowMentions?: boolean
  allowLinks?: boolean
  /** A link may look like a button. */
  allowLinkStyling?: boolean
  allowEmoji?: boolean
  allowAlign?: boolean
  /** Pixels. */
  minHeight?: number
  maxHeight?: number | 'auto'
  placeholder?: string
  /** 'clean' has no frame. */
  theme?: '' | 'default' | 'clean'
  type?: EditorType
  charCountPosition?: '' | 'inside' | 'outside'
  isEnterActionActive?: boolean
  /** Enter with Ctrl, Cmd or Shift makes a new line instead of sending. */
  isCtrlEnterActionHyphen?: boolean
  emojiButtonClass?: string
  preloaderIsEnabled?: boolean
  /** Only emitted by the editor, declared for `v-model`. */
  count?: number
  includeImg?: boolean
  errors?: { limit: boolean }
}

/** The engine's settings, a new object for each editor. */
export function engineOptions(
  { type = 'default', placeholder = '', allowLinks, allowImages }: Omit<TextEditorProps, 'content'>,
  setup: (editor: Editor) => void,
): RawEditorOptions {
  const isArticle = type === 'default'
  return {
    ...allowedContent[type],
    formats,
    setup,
    placeholder,
    plugins: [...(isArticle ? ['lists'] : []), ...(allowLinks ? ['autolink'] : [])],
    link_default_target: '_blank',
    sandbox_iframes: false,
    keep_styles: false,
    convert_urls: false,
    object_resizing: false,
    browser_spellcheck: true,
    // Typed signs stay as they are: otherwise "- " would begin a list, and "5*6*7" become "567".
    text_patterns: false,
    // As browsers write HTML, so that an unchanged text stays the same.
    entity_encoding: 'named',
    entities: '160,nbsp',
    paste_data_images: isArticle && allowImages,
    // `pastedContent` reads the styles and removes them.
    paste_remove_styles_if_webkit: false,
    paste_preprocess: (editor: Editor, pasted: { content: string }) => {
      const isSpoiler = isInSpoiler(editor)
      const content = pastedContent(pasted.content, !isArticle || isSpoiler)
      // A spoiler's text is a single paragraph.
      pasted.content = isSpoiler ? content.replaceAll(/<\/p>\s*<p[^>]*>/g, '<br>') : content
    },
  }
}
