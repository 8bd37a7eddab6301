const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/** Words that are no markup, such as a person's name, for a place that takes HTML. */
export function escapeHtml(text: string): string {
  return text.replaceAll(/[&<>"]/g, (sign) => escapes[sign]!)
}

/** Words that show as they stand: nothing in them is markup or becomes a link. */
export const isPlain = (html: string) => !/[<&>]|:\/\/|www/i.test(html)

/** What a reader sees of some HTML. */
export function plainText(html: string): string {
  if (!/[<&]/.test(html)) return html
  // Where a line ends a word does, too.
  const spaced = html.replaceAll(/<br\b[^>]*>|<\/(p|div|li|h\d|t[dh])>/gi, '$& ')
  return new DOMParser().parseFromString(spaced, 'text/html').body.textContent?.trimEnd() ?? ''
}

/** Where paragraphs, lists and their entries begin and end; editors put blanks between them. */
const edges = /\n?(?:<\/?(?:p|div|[uo]l|li|h\d|tr)\b[^>]*>\s*)+/gi

/** The same for a field or the clipboard: lines, paragraphs and the entries of a list stay lines. */
export const plainLines = (html: string) =>
  plainText(html.replaceAll(edges, '\n').replaceAll(/<br\s*\/?>\n?/gi, '\n')).trim()

/** What begins no tag that people or editors mark words with. */
const noMarkup =
  /<(?!\/?(?:a|b|br|div|em|font|h\d|i|li|mark|ol|p|s|small|span|strong|sub|sup|ul?)\b[^<>]*>)/gi

/** The words of a title: some portals send them marked up. Other angle brackets were typed and stay. */
export const titleText = (title: string) => plainText(title.replaceAll(noMarkup, '&lt;'))
