import { computed, onScopeDispose, ref } from 'vue'
import { debounce } from '@/core/debounce'
import { mentionText, mentionWord, type FoundUser } from './mentions'
import { useTermStore } from './term'
import { sendQuery } from '@/core/offline/send-query'
import { replaceBeforeCaret, textBeforeCaret } from './caret'

/** Searches colleagues while the user types "@" and the start of a name. */
export function useMention(field: () => HTMLElement | null | undefined, { delay = 150 } = {}) {
  const term = useTermStore()
  const word = ref('')

  /** Runs whenever the caret moves, which includes typing. */
  function update() {
    const root = field()
    const typed = root ? mentionWord(textBeforeCaret(root)) : ''
    if (typed === word.value) return
    if (!typed) return close()
    word.value = typed
    term.dropSearches()
    search()
  }

  const search = debounce(() => {
    // "Анна_Со" searches for a full name, as a space would end the mention. A failed search shows no one.
    sendQuery('get', term.getUsersByTerm, word.value.replaceAll('_', ' ')).catch(() => {})
  }, delay)

  function close() {
    if (!word.value) return
    search.cancel()
    word.value = ''
    term.clear()
  }

  function choose(user: FoundUser) {
    const { length } = word.value
    close()
    field()?.focus()
    replaceBeforeCaret(length + 1, `${mentionText(user)} `)
  }

  document.addEventListener('selectionchange', update)
  onScopeDispose(() => {
    document.removeEventListener('selectionchange', update)
    close()
  })

  return { isOpen: computed(() => word.value !== '' && term.users.length > 0), choose, close }
}
