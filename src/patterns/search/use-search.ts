import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { debounce } from '@/core/debounce'
import { latest } from '@/core/latest'
import { onReconnect } from '@/core/offline/on-reconnect'
import { showError } from '@/core/portal/show-error'
import { useKeptValue } from '@/core/router/kept-value'
import { announceFound } from '@/ui/states/announce'

interface SearchOptions<Item> {
  /** Searches: calls the store's action through `sendQuery`. */
  search?: (term: string) => Promise<readonly Item[] | void>
  /** Shorter texts aren't searched. With 0 the empty text is searched, too. */
  minLength?: number
  /** Delay after the last letter, in milliseconds. */
  pause?: number
  /** "Back" to the page restores the text, for a list whose rows open other pages. */
  isKept?: boolean
}

/**
 * Search as you type: waits for a pause in typing and drops answers to an earlier text. `text` belongs to
 * the field, `items` are the results:
 *
 *     const { text, items, isSearching, isEmpty } = useSearch({
 *       search: (term) => sendQuery('get', store.findPeople, term),
 *       minLength: 2,
 *     })
 *
 * A paged list uses only `term`, the text to search for. Each term has a list of its own; without one the
 * store's list is shown:
 *
 *     const { text, term } = useSearch({ isKept: true })
 *     const list = usePagedList({
 *       list: computed(() => (term.value ? reactive(emptyList<Note>()) : store.notes)),
 *       load: (page) => sendQuery('get', store.getNotes, { page, term: term.value }),
 *     })
 */
export function useSearch<Item = never>({
  search,
  minLength = 1,
  pause = 300,
  isKept = false,
}: SearchOptions<Item> = {}) {
  const text = isKept ? useKeptValue('search', '') : ref('')
  const isLongEnough = (typed: string) => typed.length >= minLength
  const term = ref(isLongEnough(text.value.trim()) ? text.value.trim() : '')
  const items = shallowRef<readonly Item[]>([])
  const isSearching = ref(false)
  /** The text that `items` were found for; undefined before the first answer and after a failure. */
  const answeredText = ref<string>()
  /** Until the next text or success: the search is repeated by itself, and the user knows that it fails. */
  let hasFailed = false
  const newest = latest()

  const runSearch = debounce(async (typed: string) => {
    const isNewest = newest.start()
    term.value = typed
    try {
      const found = await search?.(typed)
      if (!isNewest()) return
      hasFailed = false
      items.value = found ?? []
      answeredText.value = typed
      if (found) announceFound(found.length)
    } catch (error) {
      if (!isNewest()) return
      if (!hasFailed) showError(error)
      hasFailed = true
    } finally {
      if (isNewest()) isSearching.value = false
    }
  }, pause)

  function reset() {
    runSearch.cancel()
    newest.drop()
    isSearching.value = false
    hasFailed = false
  }
  function startSearch(typed: string) {
    isSearching.value = true
    runSearch(typed)
  }

  watch(
    () => text.value.trim(),
    (typed) => {
      reset()
      answeredText.value = undefined
      if (isLongEnough(typed)) {
        startSearch(typed)
      } else {
        term.value = ''
        items.value = []
      }
    },
    { flush: 'sync' },
  )
  onReconnect(() => hasFailed && !isSearching.value && startSearch(text.value.trim()))
  onScopeDispose(reset)

  return {
    text,
    term,
    /** The former results stay while the next text is searched. */
    items,
    /** True from the first letter on, during the delay, too. */
    isSearching,
    /** Nothing was found for the text in the field. */
    isEmpty: computed(() => answeredText.value !== undefined && items.value.length === 0),
  }
}
