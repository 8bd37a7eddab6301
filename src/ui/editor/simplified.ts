/** Elements that must not get lost. */
const protectedElements = [
  'a[href]',
  'img, iframe, video, audio',
  "[style*='color'], [style*='background'], [color], [bgcolor]",
  'table',
]

/** Whether the editor, which knows fewer elements than the portal's, has removed any of them. */
export function isSimplified(before: string, after: string): boolean {
  const [from, to] = [before, after].map((html) =>
    new DOMParser().parseFromString(html, 'text/html'),
  )
  return protectedElements.some((selector) => {
    return to!.querySelectorAll(selector).length < from!.querySelectorAll(selector).length
  })
}
