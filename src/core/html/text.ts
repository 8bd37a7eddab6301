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
  return new DOMParser().parseFromString(html, 'text/html').body.textContent ?? ''
}
