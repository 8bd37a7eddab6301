import { isAndroid, isNative } from '@/core/phone/app'
import { mediaAddress } from '@/core/portal/address'
import { language, t } from '@/core/texts'
import { cleanElements, htmlOf, isHarmless } from './clean'

/** "/x" stands on the portal, "//host/x" on another host. */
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
 * All that players and forms need. Out of reach are the app's own window and whatever needs no tap and
 * would pass for the app's: its dialogs, in which somebody might type a password, and downloads.
 */
export const frameRights =
  'allow-scripts allow-same-origin allow-forms allow-presentation allow-orientation-lock ' +
  'allow-pointer-lock allow-storage-access-by-user-activation' +
  // Android's web view has no second window: what a frame opens would take the app's place, or start
  // another app, without a tap.
  (isAndroid() ? '' : ' allow-popups allow-popups-to-escape-sandbox')

const youtubePlayer =
  /^(?:https?:)?\/\/(?:www\.)?youtube(?:-nocookie)?\.com\/embed\/(?!videoseries)([\w-]{11})/i

/**
 * YouTube plays within pages of the web only, and on iPhones the packed app is none: such a player's
 * video has to be opened outside. Gives its page and its still.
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
 * A page in a frame could lead the whole app elsewhere, also one of the portal: some send on, some are
 * files of people's own. Only the portal's PDFs stay free, as browsers show none otherwise.
 */
function holdFrames(content: DocumentFragment, baseUrl: string): void {
  for (const frame of content.querySelectorAll('iframe')) {
    const [address = ''] = frame.getAttribute('src')!.split(/[?#]/)
    if (!address.startsWith(`${baseUrl}/`) || !/\.pdf$/i.test(address))
      frame.setAttribute('sandbox', frameRights)
  }
}

/** A wide table scrolls by itself, not the page; those inside it scroll along. */
function wrapTables(content: DocumentFragment): void {
  for (const table of content.querySelectorAll('table')) {
    if (table.parentElement?.closest('table, .qv-material_content__table-wrapper')) continue
    const wrapper = table.ownerDocument.createElement('div')
    wrapper.className = 'qv-material_content__table-wrapper'
    table.replaceWith(wrapper)
    wrapper.append(table)
  }
}

/** What the portal's editor calls an accordion opens without a script here. */
function openableSpoilers(content: DocumentFragment): void {
  for (const spoiler of content.querySelectorAll('.accordion')) {
    const title = spoiler.querySelector('.accordion-title')
    if (!title) continue
    const { ownerDocument: page } = spoiler
    const details = page.createElement('details')
    const summary = page.createElement('summary')
    details.className = 'accordion'
    summary.append(...title.childNodes)
    title.remove()
    details.append(summary, ...spoiler.childNodes)
    spoiler.replaceWith(details)
  }
}

/** In place of a video that the portal is still preparing. */
function explainMissingVideos(content: DocumentFragment): void {
  for (const place of content.querySelectorAll('.video-unavailable-message')) {
    if (!place.textContent?.trim() && !place.querySelector('img')) {
      place.textContent = t('components.qv-html-material-content.video_unavailable')
    }
  }
}

/** Puts what matches into an element of its own; only texts are searched, never the markup. */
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

/** Up to a blank or a quote, without the punctuation that ends it; brackets only in pairs. */
const webAddress =
  /\b(?:https?:\/\/|www\.)(?:[^\s()<>"«»“”]*(?:\([^\s()<>]*\)|[^\s()<>"«»“”.,;:!?'’…\]]))+/gi

/** Clean HTML whose pictures, players and frames are found from anywhere. */
export function prefixContentUrls(html: string, baseUrl: string): string {
  const content = cleanElements(html)
  completeAddresses(content, baseUrl)
  return htmlOf(content)
}

/** Nothing to clean, and no address that could become a link. */
const isReadable = (html: string) => isHarmless(html) && !/:\/\/|www/i.test(html)

/**
 * Cached texts: cards come back with every tab and list that is shown again, and a long article takes
 * a slow phone a second.
 */
const cleaned = new Map<string, string>()
/** So many characters are cached at most. */
const room = 3_000_000
let taken = 0

/** Portal HTML as the app shows it. `searchTerm` is marked wherever the text holds it. */
export function readableContent(html: string, baseUrl: string, searchTerm = ''): string {
  if (searchTerm) return makeReadable(html, baseUrl, searchTerm)
  if (isReadable(html)) return html
  const key = `${language.value} ${baseUrl} ${html}`
  const cached = cleaned.get(key)
  if (cached !== undefined) return cached
  const ready = makeReadable(html, baseUrl)
  const size = key.length + ready.length
  if (taken + size > room) {
    cleaned.clear()
    taken = 0
  }
  taken += size
  cleaned.set(key, ready)
  return ready
}

function makeReadable(html: string, baseUrl: string, searchTerm = ''): string {
  const content = cleanElements(html)
  completeAddresses(content, baseUrl)
  linkVideosOutside(content)
  holdFrames(content, baseUrl)
  wrapTables(content)
  openableSpoilers(content)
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
