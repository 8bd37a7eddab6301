import { defineStore } from 'pinia'
import { watch } from 'vue'
import { currentRouter } from '@/core/router/current'
import { useAuthStore } from '@/core/session/auth'
import { accountKey } from '@/core/session/account-key'

type Push = Record<string, unknown>

/** A session that ends so soon after a tap had been over before it. */
const soon = 60_000

/**
 * The last tapped notification and whose it was: somebody whose session turns out to be over still gets
 * there after signing in again, and nobody else does.
 */
const useLateTapStore = defineStore('lateTap', {
  persist: true,
  scope: 'device',
  state: () => ({ person: '', push: null as Push | null, at: 0 }),
})

/** Notes a tap. Tells whether there is a session to follow it in. */
export function noteTap(push: Push): boolean {
  Object.assign(useLateTapStore(), { push, at: Date.now() })
  return useAuthStore().isSignedIn
}

/** Whoever signs out by choice has been where it led. */
export function forgetTap(): void {
  useLateTapStore().push = null
}

export function openLateTaps(open: (push: Push) => void): void {
  const auth = useAuthStore()
  const tap = useLateTapStore()
  watch(
    () => (auth.isSignedIn ? accountKey() : ''),
    (person, before) => {
      const { push } = tap
      if (person) {
        // At the start of the app a session only goes on.
        if (before === '' && push && tap.person === person) atFirstPage(() => open(push))
        Object.assign(tap, { person, push: null })
      } else if (before && Date.now() - tap.at > soon) {
        tap.push = null
      }
    },
    { immediate: true },
  )
}

/** So that "back" leads home from there. */
function atFirstPage(open: () => void): void {
  const stop = currentRouter().afterEach(({ meta }, _from, failure) => {
    if (failure || meta.forAnon) return
    stop()
    open()
  })
}
