import { sameId, type Id } from '@/core/store/entities'
import type { SearchTag } from '@/ui/tags/tag'

interface Chosen {
  id: Id
  name: string
}

/** Posts with any of the tags by any of the authors. An empty list allows all. */
export interface PulseFilter {
  tags: SearchTag[]
  authors: Chosen[]
}

export const emptyFilter = (): PulseFilter => ({ tags: [], authors: [] })

export const isFiltering = ({ tags, authors }: PulseFilter) => tags.length + authors.length > 0

const isSame = (a: { id: Id }, b: { id: Id }) => sameId(a.id, b.id)

/** Adds an item to a list, or removes it. */
export function toggled<Item extends Chosen>(
  list: readonly Item[],
  choice: Item,
  isFirst = false,
): Item[] {
  const others = list.filter((item) => !isSame(item, choice))
  if (others.length < list.length) return others
  return isFirst ? [choice, ...others] : [...others, choice]
}

/** Ignores the order. */
export function isSameFilter(a: PulseFilter, b: PulseFilter): boolean {
  const areSame = (these: Chosen[], those: Chosen[]) =>
    these.length === those.length && these.every((one) => those.some((other) => isSame(one, other)))
  return areSame(a.tags, b.tags) && areSame(a.authors, b.authors)
}
