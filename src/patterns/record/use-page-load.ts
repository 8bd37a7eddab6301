import { onScopeDispose, ref, watch, type Ref } from 'vue'
import { elapsedSince } from '@/core/elapsed'
import { reportFault } from '@/core/failure'
import { latest } from '@/core/latest'
import { apiError, portalReason } from '@/core/portal/api-error'
import { isHttpError } from '@/core/portal/http'
import { showsOwnErrors } from '@/core/portal/shown-failures'
import { showLoadError } from '@/core/portal/show-error'
import { onReconnect } from '@/core/offline/on-reconnect'
import { clock } from '@/core/texts'
import { ageOf } from '../lists/paged'

/** Loads again when the app comes to the foreground, if the last load was ten minutes ago or more. */
export function reloadWhenOutdated(load: () => unknown): void {
  let loadedAt = Date.now()
  watch(clock, () => {
    if (elapsedSince(loadedAt) < 600_000) return
    loadedAt = Date.now()
    void load()
  })
}

/**
 * Loads something that the page can do without: a failure isn't shown, and the load is repeated when the
 * network or the portal is back. Returns the load, for refreshing the page. Skipped if `cached` was
 * loaded just now (`markLoaded`), by the page that led here.
 */
export function useOptionalLoad(
  load: () => Promise<unknown>,
  cached?: () => object | null | undefined,
): () => Promise<void> {
  let hasFailed = false
  async function run(): Promise<void> {
    try {
      await load()
      hasFailed = false
    } catch (error) {
      reportFault(error)
      hasFailed = true
    }
  }
  if (ageOf(cached?.() ?? {}) > 500) void run()
  onReconnect(() => hasFailed && run())
  reloadWhenOutdated(run)
  return run
}

/** Waits for all requests, also if one fails: the others may still bring the page's content. */
async function settled(requests: readonly unknown[]): Promise<void> {
  const failed = (await Promise.allSettled(requests)).find(({ status }) => status === 'rejected')
  if (failed?.status === 'rejected') throw failed.reason
}

/**
 * Loads the data of a page that is neither a list (`usePagedList`) nor a record (`useRecord`). Call the
 * store's action through `sendQuery`; for several requests return a list, so that one that fails doesn't
 * hide what the others have loaded. A failure is shown, and the load is repeated when the network or the
 * portal is back.
 */
export function usePageLoad(
  load: () => Promise<unknown> | readonly Promise<unknown>[],
  {
    hasContent,
    hasFailed = ref(false),
    isInWindow = false,
  }: {
    /** Whether the page can show something without the answer. */
    hasContent?: (error?: unknown) => boolean
    /** For a caller whose content depends on it. */
    hasFailed?: Ref<boolean>
    /** The caller shows a failure itself, as windows and tabs do, instead of the error page. */
    isInWindow?: boolean
  } = {},
) {
  const newest = latest()
  const isLoading = ref(false)
  /** Why the portal refuses it, if it says so: for a caller that shows a failure itself. */
  const refusal = ref('')
  const isFilled = (error?: unknown) => hasContent?.(error) ?? false

  if (isInWindow) showsOwnErrors(() => hasFailed.value && !isFilled())

  async function run(isQuiet: boolean): Promise<void> {
    const isNewest = newest.start()
    if (!isQuiet) {
      isLoading.value = true
      hasFailed.value = false
    }
    try {
      const loaded = await load()
      if (Array.isArray(loaded)) await settled(loaded)
      if (!isNewest()) return
      hasFailed.value = false
    } catch (error) {
      if (!isNewest()) return
      hasFailed.value = true
      refusal.value = isHttpError(error) ? portalReason(error.response) : ''
      const isReadable = isFilled(error)
      if (!isQuiet || !isReadable) showLoadError(error, { errorPage: !isInWindow && !isReadable })
    } finally {
      if (isNewest()) isLoading.value = false
    }
  }
  const refresh = () => run(false)
  /** Without a loading state or another error message: the page shows its content meanwhile. */
  const refreshQuietly = () => run(true)

  void refresh()
  // An error page loads the whole page again.
  const isReplaced = () => apiError.showErrorPage && !isInWindow
  // A running load may have lost its requests, and some loads do nothing offline.
  const isBlank = () => (isLoading.value ? !isFilled() : hasContent?.() === false)
  onReconnect(() => !isReplaced() && isBlank() && refresh(), 'reconnects')
  onReconnect(() => {
    if (hasFailed.value && !isReplaced()) void (isFilled() ? refreshQuietly() : refresh())
  })
  onScopeDispose(newest.end)

  return { isLoading, hasFailed, refusal, refresh, refreshQuietly }
}
