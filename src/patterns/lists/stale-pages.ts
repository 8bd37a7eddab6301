import { addPage, itemKey, type ListItem, type Page, type Paged } from './paged'

/**
 * A return to a long list reloads its first pages only. The ones behind them are stale: each is reloaded
 * when it is shown.
 */
export function useStalePages<Item extends ListItem>(
  list: () => Paged<Item>,
  load: (page: number) => Promise<Page<Item>>,
) {
  const stale = new Set<number>()
  /** Pages that have been near the screen. */
  const shown = new Set<number>()

  async function renew(page: number): Promise<void> {
    if (!stale.delete(page)) return
    const current = list()
    const answer = await load(page).catch(() => undefined)
    if (!answer || current !== list()) return
    const fresh = new Map(answer.items.map((item) => [itemKey(item), item]))
    current.items = current.items.map((item) => fresh.get(itemKey(item)) ?? item)
    // A list that begins with the oldest item gets new ones at its end.
    if (page === current.page) addPage(current, page, answer)
  }

  return {
    markStaleAfter(page: number): void {
      for (let next = list().page; next > page; next--) stale.add(next)
      for (const shownPage of shown) void renew(shownPage)
    },
    /** An item is drawn near the screen. */
    itemNear(index: number): void {
      const { page, items } = list()
      const itemPage = Math.ceil(((index + 1) * page) / items.length)
      shown.add(itemPage)
      void renew(itemPage)
    },
    /** Another list is shown. */
    clear(): void {
      stale.clear()
      shown.clear()
    },
  }
}
