import { addPage, itemKey, type ListItem, type Page, type Paged } from './paged'

/**
 * Whoever comes back to a list of many pages gets the first ones anew. Those behind them stay as they were
 * read, and each is loaded again once somebody looks at it.
 */
export function useStalePages<Item extends ListItem>(
  list: () => Paged<Item>,
  load: (page: number) => Promise<Page<Item>>,
) {
  const old = new Set<number>()
  /** Near the reader. */
  const seen = new Set<number>()

  async function renew(page: number): Promise<void> {
    if (!old.delete(page)) return
    const current = list()
    const answer = await load(page).catch(() => undefined)
    if (!answer || current !== list()) return
    const fresh = new Map(answer.items.map((item) => [itemKey(item), item]))
    current.items = current.items.map((item) => fresh.get(itemKey(item)) ?? item)
    // What is new stands at the end of a list that begins with the oldest.
    if (page === current.page) addPage(current, page, answer)
  }

  return {
    startBehind(page: number): void {
      for (let last = list().page; last > page; last--) old.add(last)
      for (const one of seen) void renew(one)
    },
    /** An item is drawn near the reader. */
    itemNear(index: number): void {
      const { page, items } = list()
      const its = Math.ceil(((index + 1) * page) / items.length)
      seen.add(its)
      void renew(its)
    },
    /** Another list takes its place. */
    clear(): void {
      old.clear()
      seen.clear()
    },
  }
}
