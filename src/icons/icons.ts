import { shallowRef } from 'vue'
import { defineIcon, type Drawing, type IconDefinition } from './drawing'
import { firstIcons } from './first'
import type { lateIcons } from './late'

export type IconName = keyof typeof firstIcons | keyof typeof lateIcons

const first: Partial<Record<string, Drawing>> = firstIcons
const late = shallowRef<Partial<Record<string, Drawing>>>()
const reported = new Set<string>()
let loading: Promise<void> | undefined

/** Finds an icon by name. One in `late.ts` is undefined until that file has loaded. Reactive. */
export function findIcon(name: string): IconDefinition | undefined {
  if (!name) return undefined
  const drawing = Object.hasOwn(firstIcons, name) ? first[name] : findLate(name)
  return drawing === undefined ? undefined : defineIcon(drawing)
}

function findLate(name: string): Drawing | undefined {
  if (!late.value) {
    void loadLate()
    return undefined
  }
  if (Object.hasOwn(late.value, name)) return late.value[name]
  if (import.meta.env.DEV && !reported.has(name)) {
    reported.add(name)
    // oxlint-disable-next-line no-console
    console.warn(`There is no icon "${name}"`)
  }
  return undefined
}

function loadLate(): Promise<void> {
  loading ??= import('./late').then(
    ({ lateIcons }) => {
      late.value = lateIcons
    },
    // The next icon tries again.
    () => {
      loading = undefined
    },
  )
  return loading
}
