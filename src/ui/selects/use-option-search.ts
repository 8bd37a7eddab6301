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

/**
 * The options that a select lists: its own, those that its caller finds, and `kept` ones that were
 * found by an earlier search.
 */
export function useOptionSearch<Option extends SelectOption>(
  source: () => Source<Option>,
  kept: () => readonly Option[],
) {
  const text = ref('')
  const isSearching = ref(false)
  /** Nobody knows whether there is something for the text. */
  const hasFailed = ref(false)
  const found = shallowRef<readonly Option[]>()
  /** The caller's answer to an empty text. */
  const offered = shallowRef<readonly Option[]>([])

  const loadedOptions = computed(() => joinOptions(source().options, offered.value))
  const listed = computed(() => {
    const all = joinOptions(loadedOptions.value, kept())
    if (!text.value) return all
    return source().searchMethod ? (found.value ?? all) : findByTitle(text.value, all)
  })

  const newest = latest()
  const askSoon = debounce(ask, 300)

  function cancel() {
    askSoon.cancel()
    newest.drop()
    isSearching.value = false
    hasFailed.value = false
  }
  onScopeDispose(cancel)
  onReconnect(() => hasFailed.value && search(text.value))

  function search(typed: string) {
    cancel()
    text.value = typed
    if (!typed) found.value = undefined
    if (!source().searchMethod) return
    isSearching.value = typed !== ''
    askSoon(typed)
  }

  async function ask(typed: string) {
    const isNewest = newest.start()
    // Without a text there mostly is something to show meanwhile.
    isSearching.value = typed !== '' || loadedOptions.value.length === 0
    const { searchMethod, options } = source()
    try {
      const answer = await searchMethod?.(typed, options)
      if (answer && typed === '') offered.value = answer
      if (isNewest() && answer && typed !== '') found.value = answer
    } catch (error) {
      // The list stays as it is.
      if (!isNewest() || typed === '') return
      hasFailed.value = true
      showError(error)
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
    preload: () => ask(''),
  }
}
