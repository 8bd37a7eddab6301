import { computed, onScopeDispose, ref } from 'vue'
import { debounce } from '@/core/debounce'
import { mentionText, mentionWord, type FoundUser } from './mentions'
import { useTermStore } from './term'
import { sendQuery } from '@/core/offline/send-query'
import { replaceBeforeCaret, textBeforeCaret } from './caret'

/** Finds colleagues while somebody types "@" and the beginning of a name into a field. */
export function useMention(field: () => HTMLElement | null | undefined, { delay = 150 } = {}) {
  const term = useTermStore()
  const word = ref('')

  /** Typing moves the caret, too. */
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
    // A blank would end the word, so people write "Анна_Со". A failed search offers nobody.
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
