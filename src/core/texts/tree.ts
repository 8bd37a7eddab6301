import { isRecord } from '@/core/is-record'

/** Texts in nested groups, by dotted keys. A list holds the forms of a word. */
export interface TextTree {
  [key: string]: TextTree | string | string[]
}

/**
 * Merges trees; later ones override. A text never replaces a group: a wrong key of the portal, as "menu",
 * would remove all texts of the menu.
 */
export function mergeTexts(...trees: (TextTree | undefined)[]): TextTree {
  const result: TextTree = {}
  for (const tree of trees) {
    for (const [key, value] of Object.entries(tree ?? {})) {
      const present = Object.hasOwn(result, key) ? result[key] : undefined
      if (isRecord(value)) {
        // No copy: most groups are in one tree only, and copying them all would delay the start.
        if (present === undefined) result[key] = value
        else if (isRecord(present)) result[key] = mergeTexts(present, value)
        else if (Array.isArray(present)) result[key] = overrideForms(present, value)
      } else if (!isRecord(present) || Array.isArray(value)) {
        result[key] = value
      }
    }
  }
  return result
}

/** The portal numbers the forms of a word: "points_text.0", "points_text.1". */
const overrideForms = (forms: string[], numbered: TextTree): string[] =>
  forms.map((form, i) => {
    const override = numbered[i]
    return typeof override === 'string' ? override : form
  })

export function findText(tree: TextTree, key: string): string | string[] | undefined {
  let place: TextTree | string | string[] | undefined = tree
  for (const step of key.split('.')) {
    if (!isRecord(place) || !Object.hasOwn(place, step)) return undefined
    place = place[step]
  }
  return isRecord(place) ? undefined : place
}

/** Adds a text by its dotted key, unless a part of the key is a text already. */
export function putText(tree: TextTree, key: string, text: string): void {
  const steps = key.split('.')
  const last = steps.pop()!
  let place = tree
  for (const step of steps) {
    if (!Object.hasOwn(place, step)) {
      // Assigning "__proto__" would change the object's prototype.
      Object.defineProperty(place, step, {
        value: {},
        writable: true,
        enumerable: true,
        configurable: true,
      })
    }
    const next = place[step]
    if (!isRecord(next)) return
    place = next
  }
  if (isRecord(place[last])) return
  Object.defineProperty(place, last, {
    value: text,
    writable: true,
    enumerable: true,
    configurable: true,
  })
}
