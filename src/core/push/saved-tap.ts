import { defineStore } from 'pinia'
import { watch } from 'vue'
import { currentRouter } from '@/core/router/current'
import { useAuthStore } from '@/core/session/auth'
import { accountKey } from '@/core/session/account-key'

type Push = Record<string, unknown>

/** If the session ends within this time after a tap, it had expired before. In milliseconds. */
const expiryDelay = 60_000

/**
 * The last tapped notification or app link, and who was signed in. If the session turns out to have expired,
 * the page opens after the same user has signed in again.
 */
const useTapStore = defineStore('savedTap', {
  persist: true,
  scope: 'device',
  state: () => ({ person: '', push: null as Push | null, at: 0 }),
})

/** Stores a tap. Returns whether the user is signed in, so that it can open now. */
export function saveTap(push: Push): boolean {
  Object.assign(useTapStore(), { push, at: Date.now() })
  return useAuthStore().isSignedIn
}

/** Call it when the user signs out. */
export function clearTap(): void {
  useTapStore().push = null
}

/** Opens the saved tap when its user has signed in again. */
export function openSavedTap(open: (push: Push) => void): void {
  const auth = useAuthStore()
  const tap = useTapStore()
  watch(
    () => (auth.isSignedIn ? accountKey() : ''),
    (person, before) => {
      const { push } = tap
      if (person) {
        // `before` is undefined at the start of the app.
        if (before === '' && push && tap.person === person) atFirstPage(() => open(push))
        Object.assign(tap, { person, push: null })
      } else if (before && Date.now() - tap.at > expiryDelay) {
        tap.push = null
      }
    },
    { immediate: true },
  )
}

/** Opens the push after the first page, so that "back" leads there. */
function atFirstPage(open: () => void): void {
  const stop = currentRouter().afterEach(({ meta }, _from, failure) => {
    if (failure || meta.forAnon) return
    stop()
    open()
  })
}
