import DOMPurify, { type DOMPurify as Purifier } from 'dompurify'
import { build } from '@/core/build'

/** The app opens nothing else, so no other scheme has to get in. */
const schemes = ['https?', 'mailto', 'tel', build.urlScheme.replace(/[.+]/g, '\\$&')].join('|')

const rules = {
  USE_PROFILES: { html: true },
  ADD_TAGS: ['iframe'],
  ADD_ATTR: ['target', 'allow', 'allowfullscreen', 'frameborder', 'js-universal-link'],
  // A form would take the whole app to its address, and a style sheet would dress all of it.
  FORBID_TAGS: ['form', 'style'],
  // What these open lies over the whole app, and they press its own buttons, too.
  FORBID_ATTR: ['popover', 'popovertarget', 'popovertargetaction', 'command', 'commandfor'],
  // The schemes, or an address without any.
  ALLOWED_URI_REGEXP: new RegExp(`^(?:(?:${schemes}):|[^a-z]|[a-z+.-]+(?:[^a-z+.:-]|$))`, 'i'),
}

let purifier: Purifier | undefined

/** An instance of its own, so that its rules for elements hold here only; most first pages need none. */
function getPurifier(): Purifier {
  if (purifier) return purifier
  purifier = DOMPurify(window)
  purifier.addHook('afterSanitizeAttributes', (node) => {
    const address = node.getAttribute('src') ?? ''
    if (node.nodeName === 'IFRAME' && !/^(https?:)?\//i.test(address)) node.remove()
    // Made for a whole page of its own, it would lie over the app's.
    if (node instanceof HTMLElement && node.style.position === 'fixed') node.style.position = ''
  })
  return purifier
}

/** Foreign HTML without anything that runs, and with everything that an article is made of. */
export function cleanHtml(html: string): string {
  return getPurifier().sanitize(html, rules)
}

/** The same as elements, for whoever has more to do with them. */
export function cleanElements(html: string): DocumentFragment {
  return (
    getPurifier().sanitize(html, { ...rules, RETURN_DOM_FRAGMENT: true }) ??
    document.createDocumentFragment()
  )
}
