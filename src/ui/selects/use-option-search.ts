import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { debounce } from '@/core/debounce'
import { latest } from '@/core/latest'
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
  const found = shallowRef<readonly Option[]>()
  /** The caller's answer to an empty text. */
  const offered = shallowRef<readonly Option[]>([])

  const known = computed(() => joinOptions(source().options, offered.value))
  const listed = computed(() => {
    const all = joinOptions(known.value, kept())
    if (!text.value) return all
    return source().searchMethod ? (found.value ?? all) : findByTitle(text.value, all)
  })

  const newest = latest()
  const askSoon = debounce(ask, 300)

  function cancel() {
    askSoon.cancel()
    newest.drop()
    isSearching.value = false
  }
  onScopeDispose(cancel)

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
    isSearching.value = typed !== '' || known.value.length === 0
    const answer = await answerTo(typed)
    if (answer && typed === '') offered.value = answer
    if (!isNewest()) return
    isSearching.value = false
    if (answer && typed !== '') found.value = answer
  }

  /** Nothing when the search fails or has no answer: the list then stays as it is. */
  async function answerTo(typed: string) {
    const { searchMethod, options } = source()
    try {
      return await searchMethod?.(typed, options)
    } catch {
      return undefined
    }
  }

  function reset() {
    cancel()
    text.value = ''
    found.value = undefined
  }

  return { text, isSearching, known, listed, search, reset, preload: () => ask('') }
}
