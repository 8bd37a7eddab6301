/** What readers get of a form, as text to compare: words and media. A word set in bold is no change. */
export function contentOf(form: unknown): string {
  // `?? null`: JSON knows no "nothing".
  return JSON.stringify(form ?? null, (name, value: unknown) => {
    // What was written here has got its id since.
    if (name === 'id') return undefined
    if (typeof value === 'string')
      return withNames(/[<&]/.test(value) ? words(value) : value.trim())
    // What is removed may keep its place in a form.
    if (Array.isArray(value)) return value.filter((part) => !part?.isRemoved)
    return isStored(value) ? String(value.id) : value
  })
}

/** The portal makes a link of "@id5 (Анна Соколова)". */
export const withNames = (text: string) => text.replaceAll(/@id\w+ \(([^)]*)\)/g, '$1')

function words(html: string): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  // Wherever the portal lives by now.
  const media = [...body.querySelectorAll('[src]')].map((element) =>
    element.getAttribute('src')!.replace(/^(https?:)?\/\/[^/]+/i, ''),
  )
  return [body.textContent?.replaceAll(/\s+/g, ' ').trim(), ...media].join('\n')
}

/** Of a file or a person the portal tells now more and now less: they are known by their id. */
const isStored = (value: unknown): value is { id: unknown } =>
  typeof value === 'object' &&
  value !== null &&
  'id' in value &&
  ['link', 'image', 'avatar'].some((name) => name in value)
