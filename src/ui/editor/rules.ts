import type { RawEditorOptions } from 'hugerte'

/** An article with a toolbar, a comment, a greeting or a message. */
export type EditorType = 'default' | 'inline' | 'textarea' | 'messenger'

const smiley = 'img[!class<smiles_element?stickers_element|src]'
const bare = { valid_classes: 'smiles_element stickers_element' }
/** `#` keeps a blank line between paragraphs: without it the paragraph would be empty, and browsers don't show it. */
const comment = { ...bare, valid_elements: `br,#p,a[href|target],${smiley}` }

/** Allowed elements. Of others only the text is kept. */
export const allowedContent: Record<EditorType, RawEditorOptions> = {
  default: {
    invalid_elements: 'header,footer,input,textarea,button,select,span,nav',
    valid_styles: Object.fromEntries(
      ['h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'p', 'blockquote'].map((name) => [name, 'text-align']),
    ),
    valid_classes: {
      p: 'important accordion-title accordion-content',
      a: 'btn btn-xs default',
      img: 'l_float r_float smiles_element',
      div: 'accordion',
    },
  },
  inline: comment,
  textarea: comment,
  messenger: { ...bare, valid_elements: `br,#p,em,i,u,span,strong,a[href],s,${smiley}` },
}

const textBlocks = 'p,h1,h2,h3,h4,h5,h6,blockquote'
const inline = { exact: true, split: true, deep: true } as const

export const formats: RawEditorOptions['formats'] = {
  removeformat: [
    { selector: 'a,strong,em,u,i,b,s', remove: 'all', split: true, expand: false, deep: true },
    {
      selector: 'span',
      attributes: ['style', 'class'],
      remove: 'empty',
      split: true,
      expand: false,
      deep: true,
    },
    {
      // Emoji and spoilers need their classes.
      selector: '*:not(img, .accordion, .accordion > p)',
      attributes: ['style', 'class'],
      split: false,
      expand: false,
      deep: true,
    },
  ],
  strikethrough: { inline: 's', ...inline },
  underline: { inline: 'u', ...inline },
  alignleft: [
    { selector: textBlocks, styles: { 'text-align': 'left' } },
    { selector: 'img', classes: 'l_float' },
  ],
  alignright: [
    { selector: textBlocks, styles: { 'text-align': 'right' } },
    { selector: 'img', classes: 'r_float' },
  ],
  aligncenter: { selector: textBlocks, styles: { 'text-align': 'center' } },
  p: { block: 'p', attributes: { class: '' }, exact: true, split: true },
  'paragraph.important': { block: 'p', classes: 'important', remove: 'all' },
  'paragraph.quote': {
    block: 'blockquote',
    attributes: { class: '' },
    remove: 'all',
    split: false,
  },
}
