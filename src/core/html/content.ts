import { isAndroid, isNative } from '@/core/phone/app'
import { mediaAddress } from '@/core/portal/address'
import { language, t } from '@/core/texts'
import { cleanElements, htmlOf, isHarmless } from './clean'

/** "/x" is an address on the portal, "//host/x" on another host. */
function completeAddresses(content: DocumentFragment, baseUrl: string): void {
  for (const name of ['src', 'poster']) {
    for (const element of content.querySelectorAll(`[${name}^='/'], [${name}^='http:' i]`)) {
      const address = element.getAttribute(name)!
      const isOnPortal = /^\/(?!\/)/.test(address)
      element.setAttribute(name, isOnPortal ? baseUrl + address : mediaAddress(address))
    }
  }
}

/**
 * The sandbox of frames: players and forms work. A frame can't navigate the app's window, start downloads or
 * open browser dialogs, which would look like the app's own and could ask for a password.
 */
export const frameRights =
  'allow-scripts allow-same-origin allow-forms allow-presentation allow-orientation-lock ' +
  'allow-pointer-lock allow-storage-access-by-user-activation' +
  // Android's web view has no second window: a popup would replace the app or start another one.
  (isAndroid() ? '' : ' allow-popups allow-popups-to-escape-sandbox')

const youtubePlayer =
  /^(?:https?:)?\/\/(?:www\.)?youtube(?:-nocookie)?\.com\/embed\/(?!videoseries)([\w-]{11})/i

/**
 * The page and the preview picture of a YouTube video that has to open outside the app: on iPhones YouTube
 * refuses to play in the packed app.
 */
export function videoOutside(player: string): { page: string; still: string } | undefined {
  const id = isNative() && !isAndroid() && youtubePlayer.exec(player)?.[1]
  if (!id) return undefined
  return {
    page: `https://www.youtube.com/watch?v=${id}`,
    still: `https://img.youtube.com/vi/${id}/0.jpg`,
  }
}

function linkVideosOutside(content: DocumentFragment): void {
  for (const frame of content.querySelectorAll('iframe')) {
    const video = videoOutside(frame.getAttribute('src')!)
    if (!video) continue
    const page = frame.ownerDocument
    const link = Object.assign(page.createElement('a'), { href: video.page, className: 'qv-video' })
    const alt = frame.title || t('editor.video')
    link.append(
      Object.assign(page.createElement('img'), {
        className: 'qv-video-still',
        src: video.still,
        alt,
      }),
    )
    frame.replaceWith(link)
  }
}

/**
 * A page in a frame could navigate the whole app, even one of the portal: it may redirect or be a user's
 * file. Only the portal's PDFs get no sandbox, in which browsers don't show them.
 */
function sandboxFrames(content: DocumentFragment, baseUrl: string): void {
  for (const frame of content.querySelectorAll('iframe')) {
    const [address = ''] = frame.getAttribute('src')!.split(/[?#]/)
    if (!address.startsWith(`${baseUrl}/`) || !/\.pdf$/i.test(address))
      frame.setAttribute('sandbox', frameRights)
  }
}

/** Wraps tables, so that a wide one scrolls, also by key, and not the page. Nested tables need no wrapper. */
function wrapTables(content: DocumentFragment): void {
  for (const table of content.querySelectorAll('table')) {
    if (table.parentElement?.closest('table, .qv-material_content__table-wrapper')) continue
    const wrapper = table.ownerDocument.createElement('div')
    wrapper.className = 'qv-material_content__table-wrapper'
    wrapper.tabIndex = 0
    table.replaceWith(wrapper)
    wrapper.append(table)
  }
}

/**
 * Limits the indents and widths of pasted documents: on a phone they would cut the text off, or squeeze it into a
 * column of single letters. Tables scroll, so their content stays as it is.
 */
function fitToScreen(content: DocumentFragment): void {
  for (const { style } of content.querySelectorAll<HTMLElement>('[style]:not(table *)')) {
    style.marginLeft &&= `clamp(0px, ${style.marginLeft}, 25vw)`
    style.marginRight &&= `clamp(0px, ${style.marginRight}, 25vw)`
    style.paddingLeft &&= `min(${style.paddingLeft}, 25vw)`
    style.paddingRight &&= `min(${style.paddingRight}, 25vw)`
    // The first line of a list's item starts left of the others, but not outside of the text if their margin is lost.
    const room = `(${style.marginLeft || '0px'} + ${style.paddingLeft || '0px'})`
    style.textIndent &&= `clamp(-1 * ${room}, ${style.textIndent}, 25vw)`
    style.minWidth &&= `min(${style.minWidth}, 100%)`
    if (style.whiteSpace === 'pre') style.whiteSpace = 'pre-wrap'
  }
}

/** Turns accordions of the portal's editor into `<details>`, which open without a script. */
function convertAccordions(content: DocumentFragment): void {
  for (const accordion of content.querySelectorAll('.accordion')) {
    const title = accordion.querySelector('.accordion-title')
    if (!title) continue
    const { ownerDocument: page } = accordion
    const details = page.createElement('details')
    const summary = page.createElement('summary')
    details.className = 'accordion'
    summary.append(...title.childNodes)
    title.remove()
    details.append(summary, ...accordion.childNodes)
    accordion.replaceWith(details)
  }
}

/** Adds a text where the portal is still converting a video. */
function explainMissingVideos(content: DocumentFragment): void {
  for (const place of content.querySelectorAll('.video-unavailable-message')) {
    if (!place.textContent?.trim() && !place.querySelector('img')) {
      place.textContent = t('components.qv-html-material-content.video_unavailable')
    }
  }
}

/** Wraps all matches in the text, not in the markup, in a new element. */
function wrapMatches(
  content: DocumentFragment,
  pattern: RegExp,
  name: 'a' | 'mark',
  finish: (element: HTMLElement, text: string) => void = () => {},
): void {
  const { ownerDocument: page } = content
  const walker = page.createTreeWalker(content, NodeFilter.SHOW_TEXT)
  const texts: Text[] = []
  while (walker.nextNode()) texts.push(walker.currentNode as Text)
  for (const text of texts) {
    if (name === 'a' && text.parentElement?.closest('a')) continue
    const pieces: (string | Node)[] = []
    let end = 0
    for (const { 0: found, index } of text.data.matchAll(pattern)) {
      const element = page.createElement(name)
      element.textContent = found
      finish(element, found)
      pieces.push(text.data.slice(end, index), element)
      end = index + found.length
    }
    if (end > 0) text.replaceWith(...pieces, text.data.slice(end))
  }
}

/** A web address up to a blank or quote, without punctuation at its end; brackets only in pairs. */
const webAddress =
  /\b(?:https?:\/\/|www\.)(?:[^\s()<>"«»“”]*(?:\([^\s()<>]*\)|[^\s()<>"«»“”.,;:!?'’…\]]))+/gi

/** Cleans HTML and completes the addresses of pictures, players and frames. */
export function prefixContentUrls(html: string, baseUrl: string): string {
  const content = cleanElements(html)
  completeAddresses(content, baseUrl)
  return htmlOf(content)
}

/** Whether HTML needs no cleaning and has no address that should become a link. */
const isReadable = (html: string) => isHarmless(html) && !/:\/\/|www/i.test(html)

/** Cleaned HTML: a long article takes a slow phone a second, and lists show the same cards again and again. */
const cache = new Map<string, string>()
/** In characters. */
const maxCacheSize = 3_000_000
let cacheSize = 0

/** Prepares HTML of the portal for the app. Marks `searchTerm` in the text. */
export function readableContent(html: string, baseUrl: string, searchTerm = ''): string {
  if (searchTerm) return makeReadable(html, baseUrl, searchTerm)
  if (isReadable(html)) return html
  const key = `${language.value} ${baseUrl} ${html}`
  const cached = cache.get(key)
  if (cached !== undefined) return cached
  const ready = makeReadable(html, baseUrl)
  const size = key.length + ready.length
  if (cacheSize + size > maxCacheSize) {
    cache.clear()
    cacheSize = 0
  }
  cacheSize += size
  cache.set(key, ready)
  return ready
}

function makeReadable(html: string, baseUrl: string, searchTerm = ''): string {
  const content = cleanElements(html)
  completeAddresses(content, baseUrl)
  linkVideosOutside(content)
  sandboxFrames(content, baseUrl)
  fitToScreen(content)
  wrapTables(content)
  convertAccordions(content)
  explainMissingVideos(content)
  wrapMatches(content, webAddress, 'a', (link, text) => {
    link.setAttribute('href', /^www/i.test(text) ? `https://${text}` : text)
  })
  if (searchTerm) {
    wrapMatches(
      content,
      new RegExp(searchTerm.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'), 'gi'),
      'mark',
    )
  }
  return htmlOf(content)
}
