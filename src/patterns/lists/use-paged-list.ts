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
import { onReconnect } from '@/core/offline/on-reconnect'
import { latest } from '@/core/latest'
import { sinceLastWrite } from '@/core/portal/outdated-reads'
import { showLoadError } from '@/core/portal/show-error'
import { apiError, portalReason } from '@/core/portal/api-error'
import { isHttpError } from '@/core/portal/http'
import { showsOwnErrors } from '@/core/portal/shown-failures'
import { useNavigationState } from '@/core/router/navigation-state'
import { clock } from '@/core/texts'
import { useStalePages } from './stale-pages'
import {
  addPage,
  ageOf,
  deletions,
  emptyList,
  markLoaded,
  withKnownRest,
  type ListItem,
  type Page,
  type Paged,
} from './paged'

interface PagedListOptions<Item extends ListItem> {
  /** A store's field, so that a return to the page shows the list at once. */
  list: MaybeRefOrGetter<Paged<Item>>
  /** Requests a page: calls the store's action through `sendQuery`. */
  load: (page: number) => Promise<Page<Item>>
  /** For lists side by side: each loads when it is first shown. */
  isShown?: () => boolean
  /**
   * In a window, and on a page with other content, a failed first load shows in place of the list, not as an
   * error page.
   */
  isInWindow?: MaybeRefOrGetter<boolean>
  /** Keeps the list for a minute, or until the user changes something: a return within it sends no request. */
  keeps?: boolean
  /** Live events keep it up to date. */
  isLive?: boolean
}

/** The props of `QvPagedList`. */
export interface PagedListView<Item extends ListItem> {
  readonly items: readonly Item[]
  readonly isLoading: boolean
  readonly isLoaded: boolean
  readonly isEmpty: boolean
  readonly hasMore: boolean
  readonly hasFailed: boolean
  /** The user has no right to see it. */
  readonly isForbidden: boolean
  /** Why the portal refuses it, if it says so. */
  readonly refusal: string
  readonly isUnreachable: boolean
  /** The last measured height of each item, by its key. */
  readonly heights: Map<string, number>
  refresh(): Promise<void>
  loadMore(): Promise<void>
  /** Requests the next page again after it has failed. */
  retry(): Promise<void>
  /** An item is drawn near the visible part. */
  itemNear(index: number): void
}

/** A return to a long list reloads so many pages at once, the others when they are shown. */
const pagesToRenew = 3

/** Pages without a new item are skipped. After so many the portal's count of pages must be wrong. */
const maxEmptyPages = 10

/** A list isn't reloaded within this time, in milliseconds: it may just have come with another answer. */
const justLoaded = 300
/** The same for a list that `keeps`, and for an app that comes to the foreground. */
const keptFor = 60_000

/** A return to one of these lists reloads it, however soon: the page in between may have changed it. */
const shownBefore = new WeakSet<object>()

const allHeights = new WeakMap<object, Map<string, number>>()

function heightsOf(list: object): Map<string, number> {
  const heights = allHeights.get(toRaw(list)) ?? markRaw(new Map<string, number>())
  allHeights.set(toRaw(list), heights)
  return heights
}

/**
 * Loads a list page by page: on the first visit, and again when another order or filter has emptied it.
 * A return shows the known items and reloads them. There is one load at a time, and answers to an earlier
 * one are dropped. `QvPagedList` shows the list.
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
  /** The last load failed. A next page is then requested by `retry` only. */
  const hasFailed = ref(false)
  const isForbidden = ref(false)
  const refusal = ref('')
  /** The list repeats a failed load by itself: the user knows already that it fails. */
  let isRepeated = false

  const current = computed(() => toValue(list))
  const items = computed(() => current.value.items)
  const isLoaded = computed(() => current.value.page > 0)
  const isEmpty = computed(
    () => isLoaded.value && items.value.length === 0 && !(isLoading.value && current.value.hasMore),
  )
  const hasMore = computed(() => isLoaded.value && current.value.hasMore)
  const stalePages = useStalePages(() => current.value, load)

  /** A search, filter or tab that fails leaves the page: the user can choose another one there. */
  const wasShown = ref(false)
  watch(isLoaded, () => (wasShown.value ||= isLoaded.value), { immediate: true, flush: 'sync' })
  const failsInPlace = () => toValue(isInWindow) || wasShown.value
  showsOwnErrors(() => failsInPlace() && hasFailed.value && !isLoaded.value)

  async function runLoad(run: (isNewest: () => boolean) => Promise<void>): Promise<void> {
    const isNewest = newest.start()
    isLoading.value = true
    hasFailed.value = false
    try {
      await run(isNewest)
      isRepeated = false
    } catch (error) {
      if (!isNewest()) return
      hasFailed.value = true
      const response = isHttpError(error) ? error.response : undefined
      isForbidden.value = response?.status === 403
      refusal.value = portalReason(response)
      // The user has changed to another tab: this list loads again when it is next shown.
      if (!isShown()) return
      if (isRepeated && isLoaded.value) return
      showLoadError(error, { errorPage: !failsInPlace() && items.value.length === 0 })
    } finally {
      if (isNewest()) isLoading.value = false
    }
  }

  const loadPage = (page: number) =>
    runLoad(async (isNewest) => {
      for (let next = page; next < page + maxEmptyPages; next += 1) {
        const answer = await load(next)
        if (!isNewest()) return
        const countBefore = next > 1 ? items.value.length : 0
        addPage(current.value, next, answer)
        if (items.value.length > countBefore || !answer.hasMore) return
      }
      current.value.hasMore = false
    })

  /** Reloads the first pages; the items behind them stay. */
  const renew = () =>
    runLoad(async (isNewest) => {
      const fresh = emptyList<Item>()
      const last = Math.min(current.value.page, pagesToRenew)
      do {
        const page = fresh.page + 1
        addPage(fresh, page, await load(page))
      } while (isNewest() && fresh.hasMore && fresh.page < last)
      if (!isNewest()) return
      Object.assign(current.value, withKnownRest(fresh, current.value))
      markLoaded(current.value)
      stalePages.markStaleAfter(fresh.page)
    })

  /** Another tab, order or filter shows another list: answers for the former one are dropped. */
  watch(
    current,
    () => {
      newest.drop()
      stalePages.clear()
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
  function bringUpToDate(maxAge: number) {
    if (!isShown() || isLoading.value || network.isOffline) return
    if (!isLoaded.value) {
      if (hasFailed.value) void loadPage(1)
    } else if (isLive || ageOf(current.value) < maxAge) hasFailed.value = false
    else void renew()
  }
  const maxAge = () => (keeps && ageOf(current.value) <= sinceLastWrite() ? keptFor : justLoaded)
  /** A push notification for this page may announce a new item. */
  const { hasChanged } = useNavigationState().value
  const isOld = hasChanged || (!keeps && shownBefore.has(toRaw(current.value)))
  bringUpToDate(isOld ? 0 : maxAge())
  watch(current, (shown) => shownBefore.add(toRaw(shown)), { immediate: true })
  watch([current, isShown, () => network.isOffline], () => bringUpToDate(maxAge()))
  onReconnect(() => {
    // An error page loads the whole page again.
    if (!hasFailed.value || apiError.showErrorPage) return
    isRepeated = true
    bringUpToDate(maxAge())
  })
  /** The app may come to the foreground after a night. */
  watch(clock, () => bringUpToDate(keptFor))
  /**
   * A deleted post leaves an empty row: it may have been the last one. And on the portal the next item has moved
   * to a page that is loaded already. The answer to a running load may still contain the deleted item: dropped. It may
   * also be from before a write that was sent late.
   */
  watch([deletions, () => network.lateWrites], () => {
    newest.drop()
    isLoading.value = false
    bringUpToDate(0)
  })
  onScopeDispose(newest.end)

  async function loadMore(): Promise<void> {
    if (hasMore.value && !isLoading.value && !hasFailed.value)
      await loadPage(current.value.page + 1)
  }

  return reactive({
    items,
    isLoading,
    isLoaded,
    isEmpty,
    hasMore,
    hasFailed,
    isForbidden,
    refusal,
    /** Nothing to show, and no network to load it. */
    isUnreachable: computed(() => network.isOffline && !isLoaded.value && !isLoading.value),
    heights: computed(() => heightsOf(current.value)),

    refresh(): Promise<void> {
      isRepeated = false
      return loadPage(1)
    },
    renew,
    loadMore,
    itemNear: stalePages.itemNear,
    async retry(): Promise<void> {
      isRepeated = hasFailed.value = false
      await loadMore()
    },
  })
}
