const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/** Escapes plain text, as a person's name, for use in HTML. */
export function escapeHtml(text: string): string {
  return text.replaceAll(/[&<>"]/g, (sign) => escapes[sign]!)
}

/** Whether a text has neither markup nor an address that would become a link. */
export const isPlain = (html: string) => !/[<&>]|:\/\/|www/i.test(html)

/** The text of some HTML. */
export function plainText(html: string): string {
  if (!/[<&]/.test(html)) return html
  // Separate the words of two lines.
  const spaced = html.replaceAll(/<br\b[^>]*>|<\/(p|div|li|h\d|t[dh])>/gi, '$& ')
  return new DOMParser().parseFromString(spaced, 'text/html').body.textContent?.trimEnd() ?? ''
}

/** Tags of paragraphs, lists and list items, with the blanks that editors put between them. */
const edges = /\n?(?:<\/?(?:p|div|[uo]l|li|h\d|tr)\b[^>]*>\s*)+/gi

/** `plainText` with line breaks, for a text field or the clipboard. */
export const plainLines = (html: string) =>
  plainText(html.replaceAll(edges, '\n').replaceAll(/<br\s*\/?>\n?/gi, '\n')).trim()

/** The text of a field to save. If the user hasn't changed it, the HTML that it was read from stays. */
export const withMarkup = (text: string, html = '') =>
  [plainText(html), plainLines(html)].includes(text) ? html : text

/**
 * Every "<" that doesn't begin a tag for formatting text, and every "&" that doesn't begin a code. A tag without its end
 * is text, too, as in "The tag <b>".
 */
const noMarkup =
  /&(?!#?\w+;)|<(?!br\s*\/?>|\/\w+>|(a|b|div|em|font|h\d|i|li|mark|ol|p|s|small|span|strong|sub|sup|ul?)\b[^<>]*>.*<\/\1>)/gis

/** The signs of codes, as "&laquo;". Long lists have the same few codes in many titles, and parsing each title is slow. */
const signs: Record<string, string> = {}
const signOf = (code: string) => (signs[code] ??= plainText(`.${code}.`).slice(1, -1))

/** The text of a title, which may hold codes and tags for formatting. Other signs are text. */
export function titleText(title?: string | null): string {
  const html = (title ?? '').replaceAll(noMarkup, (sign) => escapeHtml(sign))
  return html.includes('<') ? plainText(html) : html.replaceAll(/&#?\w+;/g, signOf)
}
