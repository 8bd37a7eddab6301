import { watch } from 'vue'
import { useRoute } from 'vue-router'
import type { Id } from '@/core/store/entities'
import { currentPage } from './current'
import { openWithExtras, useExtras } from './extras'
import { useSettingsStore } from './settings'

/**
 * What the address names, as the page was opened; an empty text for what it leaves out. A page reads
 * it once: an address that names something else for the same page, from a link or a push, builds the
 * page anew.
 */
export function usePageParams<Name extends string>(...names: Name[]): Record<Name, string> {
  const route = useRoute()
  const shown = () => route.matched.at(-1)?.components?.default
  const page = shown()
  const read = (name: Name) => String(route.params[name] ?? '')
  watch(
    () => [route.name, ...names.map(read)].join('/'),
    () => {
      if (shown() === page) useSettingsStore().reloadRouterView()
    },
  )
  return Object.fromEntries(names.map((name) => [name, read(name)])) as Record<Name, string>
}

/**
 * Links may name a record by another id than its own. Called with that one, the address follows and
 * keeps all else that it holds, unless the user has gone on.
 */
export function useOwnIdInAddress(param: string): (own: Id) => void {
  const { name: page, params: opened } = currentPage()
  const extras = useExtras()
  return (own) => {
    const { name, params, query, hash } = currentPage()
    const id = String(own)
    if (name !== page || params[param] !== opened[param] || params[param] === id) return
    openWithExtras({ params: { [param]: id }, query, hash }, extras.value, { replace: true })
  }
}
