import { onScopeDispose, ref, watch, type Ref } from 'vue'
import { elapsedSince } from '@/core/elapsed'
import { reportFault } from '@/core/failure'
import { latest } from '@/core/latest'
import { showsOwnErrors } from '@/core/portal/shown-failures'
import { showLoadError } from '@/core/portal/show-error'
import { backoff } from '@/core/offline/backoff'
import { onReconnect } from '@/core/offline/on-reconnect'
import { isPortalDown } from '@/core/offline/offline-error'
import { isHttpError } from '@/core/portal/http'
import { clock } from '@/core/texts'
import { ageOf } from '../lists/paged'

/** Put away since the morning, a page would tell what was new then: whoever comes back gets it anew. */
export function whenOutdated(load: () => unknown): void {
  let askedAt = Date.now()
  watch(clock, () => {
    if (elapsedSince(askedAt) < 600_000) return
    askedAt = Date.now()
    void load()
  })
}

/** Whatever failed while the portal was away for a moment is asked for again, until its page is left. */
function useNextTry(run: () => unknown) {
  const retry = backoff({ first: 5000, longest: 60_000 })
  let isOver = false
  onScopeDispose(() => {
    isOver = true
    retry.stop()
  })
  return {
    ...retry,
    after(error: unknown): void {
      const isPortalAway = isHttpError(error) && isPortalDown(error)
      if (isPortalAway && !isOver) retry.again(run)
    },
  }
}

/**
 * What a page or a part of it can do without: nobody hears of a failure, and it is asked for again when
 * the network is back, or the portal. Gives the load, for whoever refreshes the page. What is `cached` and
 * was marked as read just now, by the page that led here, isn't asked for again.
 */
export function useOptionalLoad(
  load: () => Promise<unknown>,
  cached?: () => object | null | undefined,
): () => Promise<void> {
  let hasFailed = false
  async function run(): Promise<void> {
    nextTry.stop()
    try {
      await load()
      hasFailed = false
      nextTry.reset()
    } catch (error) {
      reportFault(error)
      hasFailed = true
      nextTry.after(error)
    }
  }
  const nextTry = useNextTry(run)
  if (ageOf(cached?.() ?? {}) > 500) void run()
  onReconnect(() => hasFailed && run())
  whenOutdated(run)
  return run
}

/**
 * A page's own load that is neither a list (`usePagedList`) nor a record (`useRecord`): it starts with
 * the page and again when the network is back, its loading ends with its call, its failure is told,
 * and what comes after the page was left is dropped. A page that can be read meanwhile gets the rest by
 * itself once a portal that was away answers again. Call the store's action through `sendQuery`.
 */
export function usePageLoad(
  load: () => Promise<unknown>,
  {
    hasContent = () => false,
    hasFailed = ref(false),
    isInWindow = false,
  }: {
    /** Whether the page has something to show without the answer. */
    hasContent?: (error?: unknown) => boolean
    /** For callers that show their content by it. */
    hasFailed?: Ref<boolean>
    /** In a window: a failure shows in its own place, the page behind stays. */
    isInWindow?: boolean
  } = {},
) {
  const newest = latest()
  const isLoading = ref(false)

  if (isInWindow) showsOwnErrors(() => hasFailed.value && !hasContent())

  async function run(isQuiet: boolean): Promise<void> {
    const isNewest = newest.start()
    nextTry.stop()
    if (!isQuiet) {
      isLoading.value = true
      hasFailed.value = false
    }
    try {
      await load()
      if (!isNewest()) return
      hasFailed.value = false
      nextTry.reset()
    } catch (error) {
      if (!isNewest()) return
      hasFailed.value = true
      const isReadable = hasContent(error)
      if (!isQuiet || !isReadable) showLoadError(error, { errorPage: !isInWindow && !isReadable })
      if (isReadable) nextTry.after(error)
    } finally {
      if (isNewest()) isLoading.value = false
    }
  }
  const refresh = () => run(false)
  /** What came with the rest of the page stays as it is, and a failure was told already. */
  const nextTry = useNextTry(() => run(true))

  void refresh()
  onReconnect(() => (hasFailed.value || !hasContent()) && refresh())
  onScopeDispose(newest.drop)

  return { isLoading, hasFailed, refresh }
}
