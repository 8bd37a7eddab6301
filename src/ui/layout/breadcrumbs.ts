import { inject, provide, ref, type InjectionKey, type Ref } from 'vue'
import type { RouteLocationRaw } from 'vue-router'

export interface Crumb {
  /** HTML. */
  title: string
  url?: RouteLocationRaw
  /** Position; 0 by default. */
  order?: number
  key?: string
}

interface Trail {
  crumbs: Ref<Crumb[]>
  /** Replaces an earlier crumb with the same key. */
  add: (items: Crumb | readonly Crumb[]) => void
  /** Removes all crumbs but the first. */
  reset: (items?: Crumb | readonly Crumb[], options?: { keepFirst?: boolean }) => void
}

const pageTrail: InjectionKey<Trail> = Symbol('breadcrumbs')

/** For the page that shows the breadcrumbs. */
export function provideBreadcrumbs(): Trail {
  const trail = newTrail()
  provide(pageTrail, trail)
  return trail
}

/** For parts of such a page, which add their own crumbs. Elsewhere these aren't shown. */
export function useBreadcrumbs(): Trail {
  return inject(pageTrail, newTrail, true)
}

function newTrail(): Trail {
  const crumbs = ref<Crumb[]>([])

  function add(items: Crumb | readonly Crumb[]) {
    for (const crumb of [items].flat()) {
      const place = crumbs.value.findIndex(({ key }) => key && key === crumb.key)
      if (place >= 0) crumbs.value[place] = crumb
      else crumbs.value.push(crumb)
    }
  }

  function reset(items: Crumb | readonly Crumb[] = [], { keepFirst = true } = {}) {
    crumbs.value.splice(keepFirst ? 1 : 0)
    add(items)
  }

  return { crumbs, add, reset }
}
