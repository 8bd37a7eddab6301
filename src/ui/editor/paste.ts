import { cleanElements, htmlOf } from '@/core/html/clean'

/** What word processors say by styles, as the elements that mean the same. */
const meanings: [pattern: RegExp, name: string][] = [
  [/font-weight:\s*(bold|[6-9]00)/i, 'strong'],
  [/font-style:\s*italic/i, 'em'],
  [/text-decoration[\w-]*:[^;]*underline/i, 'u'],
  [/text-decoration[\w-]*:[^;]*line-through/i, 's'],
]

/** How the editor hands over a picture that was copied as such; elsewhere such addresses lead nowhere. */
const ownPicture = /^<img src="blob:[^"]+">$/

/** Foreign HTML as the editor takes it; `isBare` where a text has nothing but paragraphs. */
export function pastedContent(html: string, isBare: boolean): string {
  if (ownPicture.test(html)) return html
  const content = cleanElements(html)
  const { ownerDocument: page } = content

  // One processor wraps everything it copies into a bold element that isn't bold.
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

/** Another writes lists as paragraphs that begin with a drawn bullet or number. */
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

/** A text from elsewhere, for an editor that knows nothing but paragraphs. */
export function inParagraphs(html: string): string {
  const content = cleanElements(html)
  makeParagraphs(content)
  return htmlOf(content)
}

/** Lines stay lines where headings, lists and tables aren't allowed. */
function makeParagraphs(content: DocumentFragment): void {
  for (const cell of content.querySelectorAll('td + td, th + td, th + th')) cell.prepend(' ')
  for (const block of content.querySelectorAll(blocks)) {
    if (block.querySelector(`p, ${blocks}`)) continue
    const paragraph = block.ownerDocument.createElement('p')
    paragraph.append(...block.childNodes)
    block.replaceWith(paragraph)
  }
}
