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
  /** What goes over the limit stays in the editor. */
  restrictCharInput?: boolean
  /** Headings, highlighted paragraphs, quotes, spoilers and lines. */
  allowBlockStyling?: boolean
  allowVideos?: boolean
  allowImages?: boolean
  /** "@" and the beginning of a name offers colleagues. */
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
  /** Enter with Ctrl, Cmd or Shift only makes a line; there is no shortcut for sending. */
  isCtrlEnterActionHyphen?: boolean
  emojiButtonClass?: string
  preloaderIsEnabled?: boolean
  /** What the editor only tells, so that `v-model` takes it: its own length, pictures and errors. */
  count?: number
  includeImg?: boolean
  errors?: { limit: boolean }
}

/** The engine's settings. Each editor has its own: what one allows never reaches another. */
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
    // As the page itself writes HTML, so that a text that went through it is still the same.
    entity_encoding: 'named',
    entities: '160,nbsp',
    paste_data_images: isArticle && allowImages,
    // They tell what the pasted text means, and go afterwards.
    paste_remove_styles_if_webkit: false,
    paste_preprocess: (editor: Editor, pasted: { content: string }) => {
      const isSpoiler = isInSpoiler(editor)
      const content = pastedContent(pasted.content, !isArticle || isSpoiler)
      // What a spoiler holds is a single paragraph.
      pasted.content = isSpoiler ? content.replaceAll(/<\/p>\s*<p[^>]*>/g, '<br>') : content
    },
  }
}
