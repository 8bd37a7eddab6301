import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { debounce } from '@/core/debounce'
import { latest } from '@/core/latest'
import { onReconnect } from '@/core/offline/on-reconnect'
import { showError } from '@/core/portal/show-error'
import { announceFound } from '@/ui/states/announce'

interface SearchOptions<Item> {
  /** Asks the portal; call the store's action through `sendQuery`. */
  search?: (term: string) => Promise<readonly Item[] | void>
  /** Shorter texts search nothing; with 0 the empty text is searched, too. */
  minLength?: number
  /** How long the typing must rest, in milliseconds. */
  pause?: number
}

/**
 * Search while somebody types: it waits for a pause in typing, answers to an older text are dropped,
 * and its loading ends whatever happens. `text` belongs to the field, `items` are what was found:
 *
 *     const { text, items, isSearching, isEmpty } = useSearch({
 *       search: (term) => sendQuery('get', store.findPeople, term),
 *       minLength: 2,
 *     })
 *
 * A list that comes page by page takes only `term`, the text to search by, and has a list of its own
 * for each; without a text the store's list is back at once:
 *
 *     const { text, term } = useSearch()
 *     const list = usePagedList({
 *       list: computed(() => (term.value ? reactive(emptyList<Note>()) : store.notes)),
 *       load: (page) => sendQuery('get', store.getNotes, { page, term: term.value }),
 *     })
 */
export function useSearch<Item = never>({
  search,
  minLength = 1,
  pause = 300,
}: SearchOptions<Item> = {}) {
  const text = ref('')
  const term = ref('')
  const items = shallowRef<readonly Item[]>([])
  const isSearching = ref(false)
  /** What `items` answer; undefined before the first answer and after a failure. */
  const answered = ref<string>()
  const hasFailed = ref(false)
  const newest = latest()

  const ask = debounce(async (typed: string) => {
    const isNewest = newest.start()
    term.value = typed
    try {
      const found = await search?.(typed)
      if (!isNewest()) return
      items.value = found ?? []
      answered.value = typed
      if (found) announceFound(found.length)
    } catch (error) {
      if (!isNewest()) return
      hasFailed.value = true
      showError(error)
    } finally {
      if (isNewest()) isSearching.value = false
    }
  }, pause)

  function reset() {
    ask.cancel()
    newest.drop()
    isSearching.value = false
    hasFailed.value = false
  }
  function begin(typed: string) {
    isSearching.value = true
    ask(typed)
  }

  watch(
    () => text.value.trim(),
    (typed) => {
      reset()
      answered.value = undefined
      if (typed.length >= minLength) {
        begin(typed)
      } else {
        term.value = ''
        items.value = []
      }
    },
    { flush: 'sync' },
  )
  onReconnect(() => {
    if (!hasFailed.value) return
    reset()
    begin(text.value.trim())
  })
  onScopeDispose(reset)

  return {
    text,
    term,
    /** They stay while the next text is searched. */
    items,
    /** From the first letter on, the pause included. */
    isSearching,
    /** Nothing was found for the text in the field. */
    isEmpty: computed(() => answered.value !== undefined && items.value.length === 0),
  }
}
