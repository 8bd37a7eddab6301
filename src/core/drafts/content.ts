/** The words and media of a form, as text to compare. Formatting, as a word in bold, is no change. */
export function contentOf(form: unknown): string {
  return JSON.stringify(form ?? null, (name, value: unknown) => {
    // New items get their ids from the portal.
    if (name === 'id') return undefined
    if (typeof value === 'string')
      return withNames(/[<&]/.test(value) ? words(value) : value.trim())
    // Removed items may stay in a form, marked.
    if (Array.isArray(value)) return value.filter((part) => !part?.isRemoved)
    return isPortalRecord(value) ? String(value.id) : value
  })
}

/** Leaves the names of mentions: the portal makes links of "@id5 (Анна Соколова)". */
export const withNames = (text: string) => text.replaceAll(/@id\w+ \(([^)]*)\)/g, '$1')

function words(html: string): string {
  // Editors begin a line after each paragraph, portals may not.
  const lines = html.replaceAll(/<\/(p|div|li)>/gi, '$& ')
  const { body } = new DOMParser().parseFromString(lines, 'text/html')
  // Without the host: the portal may have moved.
  const media = [...body.querySelectorAll('[src]')].map((element) =>
    element.getAttribute('src')!.replace(/^(https?:)?\/\/[^/]+/i, ''),
  )
  return [body.textContent?.replaceAll(/\s+/g, ' ').trim(), ...media].join('\n')
}

/** Files and persons are compared by id, as their other fields vary between answers. */
const isPortalRecord = (value: unknown): value is { id: unknown } =>
  typeof value === 'object' &&
  value !== null &&
  'id' in value &&
  ['link', 'image', 'avatar'].some((name) => name in value)
