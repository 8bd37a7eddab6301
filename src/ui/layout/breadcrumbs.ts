import { inject, provide, ref, type InjectionKey, type Ref } from 'vue'
import type { RouteLocationRaw } from 'vue-router'

export interface Crumb {
  /** HTML. */
  title: string
  url?: RouteLocationRaw
  /** Place in the trail. */
  order?: number
  key?: string
}

interface Trail {
  crumbs: Ref<Crumb[]>
  /** A crumb with the key of an earlier one takes its place. */
  add: (items: Crumb | readonly Crumb[]) => void
  /** Starts anew behind the first crumb. */
  reset: (items?: Crumb | readonly Crumb[], options?: { keepFirst?: boolean }) => void
}

const pageTrail: InjectionKey<Trail> = Symbol('breadcrumbs')

/** The page's side: what it shows, and what its parts add once they know their names. */
export function provideBreadcrumbs(): Trail {
  const trail = newTrail()
  provide(pageTrail, trail)
  return trail
}

/** A part's side. Outside such a page the crumbs are shown by nobody. */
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
