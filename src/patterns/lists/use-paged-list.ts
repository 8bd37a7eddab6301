import {
  computed,
  markRaw,
  onScopeDispose,
  reactive,
  ref,
  toRaw,
  toValue,
  watch,
  type MaybeRefOrGetter,
} from 'vue'
import { useNetworkStore } from '@/core/offline/network'
import { latest } from '@/core/latest'
import { showLoadError } from '@/core/portal/show-error'
import { portalReason } from '@/core/portal/api-error'
import { isHttpError } from '@/core/portal/http'
import { showsOwnErrors } from '@/core/portal/shown-failures'
import { clock } from '@/core/texts'
import { useStalePages } from './stale-pages'
import {
  addPage,
  ageOf,
  emptyList,
  markRead,
  withKnownRest,
  type ListItem,
  type Page,
  type Paged,
} from './paged'

interface PagedListOptions<Item extends ListItem> {
  /** Where the list is kept: a store's field, so that coming back shows it without a request. */
  list: MaybeRefOrGetter<Paged<Item>>
  /** Asks for a page; call the store's action through `sendQuery`. */
  load: (page: number) => Promise<Page<Item>>
  /** For one of several lists side by side: it loads when it is looked at. */
  isShown?: () => boolean
  /** In a window: a failed first load shows in the list's own place, the page behind stays. */
  isInWindow?: boolean
  /** Coming back soon asks for nothing. */
  keeps?: boolean
  /** Live events bring it up to date. */
  isLive?: boolean
}

/** What `QvPagedList` shows. */
export interface PagedListView<Item extends ListItem> {
  readonly items: readonly Item[]
  readonly isLoading: boolean
  readonly isLoaded: boolean
  readonly isEmpty: boolean
  readonly hasMore: boolean
  readonly hasFailed: boolean
  /** The person has no right to it; the portal may say why. */
  readonly refusal: { reason: string } | undefined
  readonly isUnreachable: boolean
  /** How high its items were when they were last drawn, by their keys. */
  readonly heights: Map<string, number>
  refresh(): Promise<void>
  loadMore(): Promise<void>
  forgive(): void
  /** An item is drawn near the reader. */
  itemNear(index: number): void
}

/** Who has read on for long doesn't wait for all of it again. */
const renewedPages = 3

/** A page may hold nothing new that is shown here; the next ones do, unless the portal has lost count. */
const mostEmptyPages = 10

/** For so long, in milliseconds, a list counts as the portal has it now; one that `keeps` for longer. */
const freshFor = { usually: 500, kept: 60_000 }

/** Whoever meets one of these comes back; any other known list has come with another answer just now. */
const shownBefore = new WeakSet<object>()

const allHeights = new WeakMap<object, Map<string, number>>()

function heightsOf(list: object): Map<string, number> {
  const heights = allHeights.get(toRaw(list)) ?? markRaw(new Map<string, number>())
  allHeights.set(toRaw(list), heights)
  return heights
}

/**
 * Everything that a list that comes page by page has to get right: it loads when the store doesn't
 * know it yet, and again when another order or filter has emptied it; one load at a time, late answers
 * dropped, no second try of a failed next page before the user scrolls, loading that always ends.
 * `QvPagedList` shows it.
 */
export function usePagedList<Item extends ListItem>({
  list,
  load,
  isShown = () => true,
  isInWindow = false,
  keeps = false,
  isLive = false,
}: PagedListOptions<Item>) {
  const network = useNetworkStore()
  const newest = latest()
  const isLoading = ref(false)
  /** The last load failed; a next page is asked for again only after the user has scrolled. */
  const hasFailed = ref(false)
  const refusal = ref<{ reason: string }>()

  const current = computed(() => toValue(list))
  const items = computed(() => current.value.items)
  const isLoaded = computed(() => current.value.page > 0)
  const isEmpty = computed(
    () => isLoaded.value && items.value.length === 0 && !(isLoading.value && current.value.hasMore),
  )
  const hasMore = computed(() => isLoaded.value && current.value.hasMore)
  const old = useStalePages(() => current.value, load)

  if (isInWindow) showsOwnErrors(() => hasFailed.value && items.value.length === 0)

  async function during(run: (isNewest: () => boolean) => Promise<void>): Promise<void> {
    const isNewest = newest.start()
    isLoading.value = true
    hasFailed.value = false
    refusal.value = undefined
    try {
      await run(isNewest)
    } catch (error) {
      if (!isNewest()) return
      hasFailed.value = true
      // Whoever has turned to another tab reads on there; this one is asked for again when it is looked at.
      if (!isShown()) return
      const response = isHttpError(error) ? error.response : undefined
      if (response?.status === 403) refusal.value = { reason: portalReason(response) }
      showLoadError(error, { errorPage: !isInWindow && items.value.length === 0 })
    } finally {
      if (isNewest()) isLoading.value = false
    }
  }

  const loadPage = (page: number) =>
    during(async (isNewest) => {
      for (let next = page; next < page + mostEmptyPages; next += 1) {
        const answer = await load(next)
        const known = next > 1 ? items.value.length : 0
        if (isNewest()) addPage(current.value, next, answer)
        if (!isNewest() || items.value.length > known || !answer.hasMore) return
      }
      current.value.hasMore = false
    })

  const renew = () =>
    during(async (isNewest) => {
      const fresh = emptyList<Item>()
      const last = Math.min(current.value.page, renewedPages)
      do {
        const page = fresh.page + 1
        addPage(fresh, page, await load(page))
      } while (isNewest() && fresh.hasMore && fresh.page < last)
      if (!isNewest()) return
      Object.assign(current.value, withKnownRest(fresh, current.value))
      markRead(current.value)
      old.startBehind(fresh.page)
    })

  /** Another tab, order or filter shows another list: what was asked for the last one is void. */
  watch(
    current,
    () => {
      newest.drop()
      old.clear()
      isLoading.value = false
      hasFailed.value = false
    },
    { flush: 'sync' },
  )
  watch(
    [current, () => isShown() && !isLoaded.value && !isLoading.value && !hasFailed.value],
    ([, isWanted]) => {
      if (isWanted) void loadPage(1)
    },
    { immediate: true },
  )
  /** Whoever comes back reads on in what is known, while it is brought up to date. */
  function bringUpToDate(lasts: number) {
    // Nobody knows what has changed without a network.
    if (!isShown() || isLoading.value || network.isOffline) return
    if (!isLoaded.value) {
      if (hasFailed.value) void loadPage(1)
    } else if (isLive || ageOf(current.value) < lasts) hasFailed.value = false
    else void renew()
  }
  const lasts = keeps ? freshFor.kept : freshFor.usually
  // However fast somebody went on and back: what they did there may have changed the list.
  bringUpToDate(!keeps && shownBefore.has(toRaw(current.value)) ? 0 : lasts)
  watch(current, (shown) => shownBefore.add(toRaw(shown)), { immediate: true })
  watch([current, isShown, () => network.isOffline], () => bringUpToDate(lasts))
  /** The app may have been put away for a night. */
  watch(clock, () => bringUpToDate(freshFor.kept))
  onScopeDispose(newest.drop)

  return reactive({
    items,
    isLoading,
    isLoaded,
    isEmpty,
    hasMore,
    hasFailed,
    refusal,
    /** Nothing is known and nothing can be asked for. */
    isUnreachable: computed(() => network.isOffline && !isLoaded.value && !isLoading.value),
    heights: computed(() => heightsOf(current.value)),

    refresh: () => loadPage(1),
    /** For whoever comes back: its first pages anew, the others as they were read. */
    renew,
    async loadMore(): Promise<void> {
      if (hasMore.value && !isLoading.value && !hasFailed.value)
        await loadPage(current.value.page + 1)
    },
    itemNear: old.itemNear,
    /** The user has moved on: a failed next page may be tried again. */
    forgive(): void {
      if (isLoaded.value) hasFailed.value = false
    },
  })
}
