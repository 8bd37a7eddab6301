import DOMPurify, { type Config } from 'dompurify'
import { build } from '@/core/build'

/** The schemes that the app can open. */
const schemes = ['https?', 'mailto', 'tel', build.urlScheme.replace(/[.+]/g, '\\$&')].join('|')

const rules = {
  RETURN_DOM_FRAGMENT: true,
  USE_PROFILES: { html: true },
  ADD_TAGS: ['iframe'],
  ADD_ATTR: ['target', 'allow', 'allowfullscreen', 'frameborder', 'js-universal-link'],
  // A form would replace the app by its target, a style sheet would change the whole app.
  FORBID_TAGS: ['form', 'style'],
  FORBID_ATTR: [
    // These open elements over the whole app, and can press the app's own buttons.
    'popover',
    'popovertarget',
    'popovertargetaction',
    'command',
    'commandfor',
    'for',
    // The app itself hides missing pictures by this attribute.
    'data-lost',
    // Its addresses may be on the portal, too. Without it the browser shows `src`, which gets completed.
    'srcset',
  ],
  // One of the schemes, or an address without a scheme.
  ALLOWED_URI_REGEXP: new RegExp(`^(?:(?:${schemes}):|[^a-z]|[a-z+.-]+(?:[^a-z+.:-]|$))`, 'i'),
}

/** Captions may hold text, links and smileys only: nothing keeps other elements from covering the page. */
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

/** Permissions of frames. Camera, microphone and location are for the app only. */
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
  // It would cover the app.
  if (node instanceof HTMLElement && node.style.position === 'fixed') node.style.position = ''
})

/** Without attributes these tags need no cleaning. Most texts have no others. */
const bareTags = /<\/?(?:p|br|b|strong|i|em|u|ul|ol|li) ?\/?>/g
export const isHarmless = (html: string) => !/[<>]/.test(html.replace(bareTags, ''))

/** Cleans HTML for a caption, a title or a notice. It also turns a single "&" into "&amp;". */
export function cleanHtml(html: string): string {
  if (isHarmless(html) && !html.includes('&')) return html
  const content = sanitize(html, captionRules)
  // A large picture could cover the page.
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
 * Cleans HTML for an article. Its styles may position elements, so put it only into a container that clips
 * them, as `QvPortalHtml` or an editor.
 */
export function cleanElements(html: string): DocumentFragment {
  return sanitize(html, rules)
}

/** Always pass the same rule objects: DOMPurify parses every new one. */
function sanitize(html: string, allowed: Config): DocumentFragment {
  const content = DOMPurify.sanitize(html, allowed as Config & { RETURN_DOM_FRAGMENT: true })
  return content ?? document.createDocumentFragment()
}
