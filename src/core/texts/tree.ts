/** Texts by dotted key: groups within groups, with a text or a list of word forms at each end. */
export interface TextTree {
  [key: string]: TextTree | string | string[]
}

function isGroup(value: unknown): value is TextTree {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/**
 * The trees laid over one another, later ones winning. A group and a text never replace each other:
 * a stray portal key such as "menu" would otherwise take all texts of the menu away.
 */
export function mergeTexts(...trees: (TextTree | undefined)[]): TextTree {
  const result: TextTree = {}
  for (const tree of trees) {
    for (const [key, value] of Object.entries(tree ?? {})) {
      const present = Object.hasOwn(result, key) ? result[key] : undefined
      if (isGroup(value)) {
        // Nearly every group stands in one tree only: copying them all would hold up the start.
        if (present === undefined) result[key] = value
        else if (isGroup(present)) result[key] = mergeTexts(present, value)
        else if (Array.isArray(present)) result[key] = layForms(present, value)
      } else if (!isGroup(present) || Array.isArray(value)) {
        result[key] = value
      }
    }
  }
  return result
}

/** The portal names the forms of a word by their numbers: "points_text.0", "points_text.1". */
const layForms = (forms: string[], named: TextTree): string[] =>
  forms.map((form, i) => {
    const own = named[i]
    return typeof own === 'string' ? own : form
  })

export function findText(tree: TextTree, key: string): string | string[] | undefined {
  let place: TextTree | string | string[] | undefined = tree
  for (const step of key.split('.')) {
    if (!isGroup(place) || !Object.hasOwn(place, step)) return undefined
    place = place[step]
  }
  return isGroup(place) ? undefined : place
}

/** Writes a text at its dotted key. A key that leads through a text is left out. */
export function putText(tree: TextTree, key: string, text: string): void {
  const steps = key.split('.')
  const last = steps.pop()!
  let place = tree
  for (const step of steps) {
    if (!Object.hasOwn(place, step)) {
      // A plain assignment of "__proto__" would change the object's nature instead of its keys.
      Object.defineProperty(place, step, {
        value: {},
        writable: true,
        enumerable: true,
        configurable: true,
      })
    }
    const next = place[step]
    if (!isGroup(next)) return
    place = next
  }
  if (isGroup(place[last])) return
  Object.defineProperty(place, last, {
    value: text,
    writable: true,
    enumerable: true,
    configurable: true,
  })
}
