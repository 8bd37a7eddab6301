import { plural, t } from '@/core/texts'

/** The message that is being edited or answered. */
export interface Quoted {
  /** HTML. */
  text?: string | null
  files?: readonly unknown[] | null
}

/** A message on one line: its text and its number of files. */
export function quotedText({ text, files }: Quoted): string {
  const { body } = new DOMParser().parseFromString(text ?? '', 'text/html')
  for (const picture of body.querySelectorAll('img.stickers_element')) {
    picture.replaceWith(t('message.bar.sticker'))
  }
  for (const end of body.querySelectorAll('br, p, div, li')) end.after(' ')
  const words = (body.textContent ?? '').replaceAll(/\s+/g, ' ').trim()
  const count = files?.length ? plural('message.bar.files', files.length) : ''
  return [words, count].filter(Boolean).join(' • ')
}
