import DOMPurify, { type Config } from 'dompurify'
import { build } from '@/core/build'

/** The app opens nothing else, so no other scheme has to get in. */
const schemes = ['https?', 'mailto', 'tel', build.urlScheme.replace(/[.+]/g, '\\$&')].join('|')

const rules = {
  RETURN_DOM_FRAGMENT: true,
  USE_PROFILES: { html: true },
  ADD_TAGS: ['iframe'],
  ADD_ATTR: ['target', 'allow', 'allowfullscreen', 'frameborder', 'js-universal-link'],
  // A form would take the whole app to its address, and a style sheet would dress all of it.
  FORBID_TAGS: ['form', 'style'],
  // What these open lies over the whole app, and they press its own buttons, too.
  FORBID_ATTR: [
    'popover',
    'popovertarget',
    'popovertargetaction',
    'command',
    'commandfor',
    'for',
    // The app's own mark for a picture that didn't come hides it.
    'data-lost',
  ],
  // The schemes, or an address without any.
  ALLOWED_URI_REGEXP: new RegExp(`^(?:(?:${schemes}):|[^a-z]|[a-z+.-]+(?:[^a-z+.:-]|$))`, 'i'),
}

/**
 * A caption stands among the app's own parts, with nothing around it that would hold it in its place:
 * it keeps words, links and smileys, and nothing that could lay it over the page.
 */
const captionRules = {
  RETURN_DOM_FRAGMENT: true,
  ALLOWED_TAGS:
    'a b br code del div em h1 h2 h3 h4 h5 h6 i img ins li mark ol p q s small span strong sub sup u ul wbr'.split(
      ' ',
    ),
  ALLOWED_ATTR: ['alt', 'class', 'href', 'src', 'title'],
  ALLOW_ARIA_ATTR: false,
  ALLOW_DATA_ATTR: false,
  ALLOWED_URI_REGEXP: rules.ALLOWED_URI_REGEXP,
}
const captionClasses = /^(smiles_element|stickers_element|gc-tooltip-title|g-text-black|goals)$/

/** A player may have these. Camera, microphone and place are given to the app, not to texts in it. */
const playerFeatures =
  /^\s*(autoplay|encrypted-media|fullscreen|picture-in-picture|accelerometer|gyroscope)\b/

DOMPurify.addHook('afterSanitizeAttributes', (node) => {
  const address = node.getAttribute('src') ?? ''
  if (node.nodeName === 'IFRAME') {
    if (!/^(https?:)?\//i.test(address)) node.remove()
    const features = (node.getAttribute('allow') ?? '').split(';')
    const allow = features.filter((feature) => playerFeatures.test(feature)).join(';')
    if (allow) node.setAttribute('allow', allow)
    else node.removeAttribute('allow')
  }
  // Made for a whole page of its own, it would lie over the app's.
  if (node instanceof HTMLElement && node.style.position === 'fixed') node.style.position = ''
})

/** What most texts are written with. Without attributes there is nothing in them to clean. */
const bareTags = /<\/?(?:p|br|b|strong|i|em|u|ul|ol|li) ?\/?>/g
export const isHarmless = (html: string) => !/[<>]/.test(html.replace(bareTags, ''))

/** Foreign HTML for a caption, a title, a notice. A lone "&" comes out as "&amp;": some look for words in it. */
export function cleanHtml(html: string): string {
  if (isHarmless(html) && !html.includes('&')) return html
  const content = sanitize(html, captionRules)
  // As large as it comes, a picture could be a page of its own.
  for (const smiley of content.querySelectorAll('img')) smiley.width = smiley.height = 20
  for (const element of content.querySelectorAll('[class]')) {
    const classes = [...element.classList].filter((name) => captionClasses.test(name))
    if (classes.length > 0) element.className = classes.join(' ')
    else element.removeAttribute('class')
  }
  return htmlOf(content)
}

export function htmlOf(content: DocumentFragment): string {
  const holder = content.ownerDocument.createElement('div')
  holder.append(content)
  return holder.innerHTML
}

/**
 * Foreign HTML without anything that runs, and with everything that an article is made of. It belongs
 * into a place that holds it together: `QvPortalHtml`, an editor.
 */
export function cleanElements(html: string): DocumentFragment {
  return sanitize(html, rules)
}

/** The rules go on as they are: the purifier would read those of every new object once more. */
function sanitize(html: string, allowed: Config): DocumentFragment {
  const content = DOMPurify.sanitize(html, allowed as Config & { RETURN_DOM_FRAGMENT: true })
  return content ?? document.createDocumentFragment()
}
