import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { debounce } from '@/core/debounce'
import { latest } from '@/core/latest'
import { onReconnect } from '@/core/offline/on-reconnect'
import { portalReason } from '@/core/portal/api-error'
import { isHttpError } from '@/core/portal/http'
import { showError } from '@/core/portal/show-error'
import {
  findByTitle,
  joinOptions,
  type ListState,
  type SearchMethod,
  type SelectOption,
} from './option'

interface Source<Option> {
  options: readonly Option[]
  load?: () => Promise<unknown>
  searchMethod?: SearchMethod<Option>
}

/** The options that a select lists: its own, search results, and `kept` ones from an earlier search. */
export function useOptionSearch<Option extends SelectOption>(
  source: () => Source<Option>,
  kept: () => readonly Option[],
) {
  const text = ref('')
  const isLoading = ref(false)
  /** The options, or the search for the current text, have failed to load. That is repeated by itself. */
  const hasFailed = ref(false)
  /** Why the portal refuses it, if it says so. */
  const refusal = ref('')
  const found = shallowRef<readonly Option[]>()
  /** Results for an empty text. */
  const initialOptions = shallowRef<readonly Option[]>([])

  const loadedOptions = computed(() => joinOptions(source().options, initialOptions.value))
  const listed = computed(() => {
    const all = joinOptions(loadedOptions.value, kept())
    if (!text.value) return all
    return source().searchMethod ? (found.value ?? all) : findByTitle(text.value, all)
  })
  /** What the list shows in place of options. Before a search known ones stay while others load. */
  const state = computed((): ListState | undefined => {
    const isSearch = text.value.trim() !== ''
    if (listed.value.length > 0 && !(isLoading.value && isSearch)) return undefined
    if (isLoading.value) return 'loading'
    return hasFailed.value ? 'failed' : 'empty'
  })

  const newest = latest()
  const runSearchSoon = debounce(runSearch, 300)

  function cancel() {
    runSearchSoon.cancel()
    newest.drop()
    isLoading.value = hasFailed.value = false
  }
  onScopeDispose(cancel)
  onReconnect(() => hasFailed.value && !isLoading.value && refresh())

  function search(typed: string) {
    text.value = typed
    if (!source().searchMethod) return
    cancel()
    // Keyboards add a space after a suggested word.
    const words = typed.trim()
    if (!words) found.value = undefined
    isLoading.value = true
    runSearchSoon(words)
  }

  async function runSearch(typed: string) {
    const isNewest = newest.start()
    isLoading.value = true
    const { options, load, searchMethod } = source()
    try {
      await load?.()
      const answer = await searchMethod?.(typed, options)
      if (answer && typed === '') initialOptions.value = answer
      if (!isNewest()) return
      hasFailed.value = false
      if (answer && typed !== '') found.value = answer
    } catch (error) {
      if (!isNewest()) return
      // An empty list says so itself, and the user knows already that a repeated search fails.
      if (typed !== '' && listed.value.length > 0 && !hasFailed.value) showError(error)
      hasFailed.value = true
      refusal.value = isHttpError(error) ? portalReason(error.response) : ''
    } finally {
      if (isNewest()) isLoading.value = false
    }
  }
  /** Loads the options for the current text; without one those to list before a search. */
  const refresh = () => runSearch(text.value.trim())

  function reset() {
    cancel()
    text.value = ''
    found.value = undefined
  }

  return { text, state, refusal, loadedOptions, listed, search, reset, refresh }
}
