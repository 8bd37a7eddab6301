import { cleanElements, htmlOf } from '@/core/html/clean'

/** Elements for the styles that word processors use. */
const meanings: [pattern: RegExp, name: string][] = [
  [/font-weight:\s*(bold|[6-9]00)/i, 'strong'],
  [/font-style:\s*italic/i, 'em'],
  [/text-decoration[\w-]*:[^;]*underline/i, 'u'],
  [/text-decoration[\w-]*:[^;]*line-through/i, 's'],
]

/** The engine's HTML for a copied picture. In other HTML a blob address doesn't work. */
const ownPicture = /^<img src="blob:[^"]+">$/

/**
 * Of a plain text the engine makes paragraphs where it has blank lines. Without space between paragraphs these
 * would be lost.
 */
const withBlankLines = (html: string) =>
  /<(?!\/?p>|br \/>)/.test(html) ? html : html.replaceAll('</p><p>', '</p><p></p><p>')

/** Cleans pasted HTML for the editor. `isBare` allows paragraphs only. */
export function pastedContent(html: string, isBare: boolean): string {
  if (ownPicture.test(html)) return html
  const content = cleanElements(isBare ? withBlankLines(html) : html)
  const { ownerDocument: page } = content

  // One word processor wraps everything into a <b> element with normal weight.
  for (const bold of content.querySelectorAll("b[style*='normal']"))
    bold.replaceWith(...bold.childNodes)
  for (const styled of content.querySelectorAll<HTMLElement>('span[style]')) {
    const style = styled.getAttribute('style') ?? ''
    for (const [pattern, name] of meanings) {
      if (!pattern.test(style)) continue
      const element = page.createElement(name)
      element.append(...styled.childNodes)
      styled.append(element)
    }
  }
  makeLists(content)
  if (isBare) makeParagraphs(content)

  return htmlOf(content)
}

/** One word processor writes lists as paragraphs with a bullet or number as text. */
function makeLists(content: DocumentFragment): void {
  for (const item of content.querySelectorAll("p[class*='MsoList']")) {
    const marker = item.querySelector("[style*='mso-list']")
    if (!marker) continue
    const name = /^\s*\w+[.)]/.test(marker.textContent ?? '') ? 'ol' : 'ul'
    marker.remove()
    const before = item.previousElementSibling
    const list = before?.matches(`${name}.pasted`) ? before : item.ownerDocument.createElement(name)
    list.className = 'pasted'
    const entry = item.ownerDocument.createElement('li')
    entry.append(...item.childNodes)
    item.replaceWith(list)
    list.append(entry)
  }
}

const blocks = 'h1, h2, h3, h4, h5, h6, li, dt, dd, div, blockquote, pre, tr, figcaption'

/** Turns HTML into plain paragraphs. */
export function inParagraphs(html: string): string {
  const content = cleanElements(html)
  makeParagraphs(content)
  return htmlOf(content)
}

/** Turns headings, list items and table rows into paragraphs. */
function makeParagraphs(content: DocumentFragment): void {
  for (const cell of content.querySelectorAll('td + td, th + td, th + th')) cell.prepend(' ')
  for (const block of content.querySelectorAll(blocks)) {
    if (block.querySelector(`p, ${blocks}`)) continue
    const paragraph = block.ownerDocument.createElement('p')
    paragraph.append(...block.childNodes)
    block.replaceWith(paragraph)
  }
}
