/** What readers would miss in a text. */
const precious = [
  'a[href]',
  'img, iframe, video, audio',
  "[style*='color'], [style*='background'], [color], [bgcolor]",
  'table',
]

/** Whether a text has lost something on its way into an editor, which knows less than the portal's own. */
export function isSimplified(before: string, after: string): boolean {
  const [from, to] = [before, after].map((html) =>
    new DOMParser().parseFromString(html, 'text/html'),
  )
  return precious.some((what) => {
    return to!.querySelectorAll(what).length < from!.querySelectorAll(what).length
  })
}
