import DOMPurify from 'dompurify'
import { build } from '@/core/build'

/** An instance of its own: the frame rule below holds here only. */
const purifier = DOMPurify(window)

/** The app opens nothing else, so no other scheme has to get in. */
const schemes = ['https?', 'mailto', 'tel', build.urlScheme.replace(/[.+]/g, '\\$&')].join('|')

const rules = {
  USE_PROFILES: { html: true },
  ADD_TAGS: ['iframe'],
  ADD_ATTR: ['target', 'allow', 'allowfullscreen', 'frameborder', 'js-universal-link'],
  // A form would take the whole app to its address, and a style sheet would dress all of it.
  FORBID_TAGS: ['form', 'style'],
  // The schemes, or an address without any.
  ALLOWED_URI_REGEXP: new RegExp(`^(?:(?:${schemes}):|[^a-z]|[a-z+.-]+(?:[^a-z+.:-]|$))`, 'i'),
}

purifier.addHook('afterSanitizeAttributes', (node) => {
  if (node.nodeName !== 'IFRAME') return
  if (!/^(https?:)?\//i.test(node.getAttribute('src') ?? '')) node.remove()
})

/** Foreign HTML without anything that runs, and with everything that an article is made of. */
export function cleanHtml(html: string): string {
  return purifier.sanitize(html, rules)
}
