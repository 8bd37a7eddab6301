import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { debounce } from '@/core/debounce'
import { latest } from '@/core/latest'
import { onReconnect } from '@/core/offline/on-reconnect'
import { showError } from '@/core/portal/show-error'
import { findByTitle, joinOptions, type SearchMethod, type SelectOption } from './option'

interface Source<Option> {
  options: readonly Option[]
  searchMethod?: SearchMethod<Option>
}

/** The options that a select lists: its own, search results, and `kept` ones from an earlier search. */
export function useOptionSearch<Option extends SelectOption>(
  source: () => Source<Option>,
  kept: () => readonly Option[],
) {
  const text = ref('')
  const isSearching = ref(false)
  /** The search for the current text has failed. It is repeated by itself, and the user knows that it fails. */
  const hasFailed = ref(false)
  const found = shallowRef<readonly Option[]>()
  /** Results for an empty text. */
  const initialOptions = shallowRef<readonly Option[]>([])

  const loadedOptions = computed(() => joinOptions(source().options, initialOptions.value))
  const listed = computed(() => {
    const all = joinOptions(loadedOptions.value, kept())
    if (!text.value) return all
    return source().searchMethod ? (found.value ?? all) : findByTitle(text.value, all)
  })

  const newest = latest()
  const runSearchSoon = debounce(runSearch, 300)

  function cancel() {
    runSearchSoon.cancel()
    newest.drop()
    isSearching.value = false
    hasFailed.value = false
  }
  onScopeDispose(cancel)
  onReconnect(() => hasFailed.value && !isSearching.value && runSearchSoon(text.value.trim()))

  function search(typed: string) {
    cancel()
    text.value = typed
    // Keyboards add a space after a suggested word.
    const words = typed.trim()
    if (!words) found.value = undefined
    if (!source().searchMethod) return
    isSearching.value = words !== ''
    runSearchSoon(words)
  }

  async function runSearch(typed: string) {
    const isNewest = newest.start()
    // For an empty text there are mostly options to show meanwhile.
    isSearching.value = typed !== '' || loadedOptions.value.length === 0
    const { searchMethod, options } = source()
    try {
      const answer = await searchMethod?.(typed, options)
      if (answer && typed === '') initialOptions.value = answer
      if (!isNewest()) return
      hasFailed.value = false
      if (answer && typed !== '') found.value = answer
    } catch (error) {
      // Ignored: the list stays as it is.
      if (!isNewest() || typed === '') return
      if (!hasFailed.value) showError(error)
      hasFailed.value = true
    } finally {
      if (isNewest()) isSearching.value = false
    }
  }

  function reset() {
    cancel()
    text.value = ''
    found.value = undefined
  }

  return {
    text,
    isSearching,
    hasFailed,
    loadedOptions,
    listed,
    search,
    reset,
    preload: () => runSearch(''),
  }
}
