import { defineStore } from 'pinia'

/** A sign-in that waits for the code sent by e-mail. */
interface PendingVerification {
  uuid: string | null
  email: string | null
  /** From when on another e-mail may be asked for, in milliseconds. */
  nextEmailAt: number
  emailResendAttempts: number
}

/** The session. Whoever holds the token is signed in; it is never logged and goes to the portal only. */
export const useAuthStore = defineStore('auth', {
  persist: true,
  scope: 'session',
  state: () => ({
    token: '',
    userId: '' as string | number,
    verification: {
      uuid: null,
      email: null,
      nextEmailAt: 0,
      emailResendAttempts: 0,
    } as PendingVerification,
    /** When the portal's own sign-in page was opened, in milliseconds: only then a session may come back. */
    signOnBegan: 0,
    /** From when until when the portal takes no password, in milliseconds. A restart doesn't shorten it. */
    lockedAt: 0,
    lockedUntil: 0,
  }),
  getters: {
    isSignedIn: (state) => state.token !== '',
  },
  actions: {
    setToken(token: string) {
      this.token = token
    },
    setUserId(id: string | number) {
      this.userId = id
    },
    lockFor(seconds = 0) {
      this.lockedAt = Date.now()
      this.lockedUntil = this.lockedAt + seconds * 1000
    },
    setVerificationData(data: Partial<PendingVerification>) {
      this.verification = { ...this.verification, ...data }
    },
  },
})

declare global {
  interface Window {
    /** A page of the portal that embeds the app may name the person. */
    CURRENT_USER?: { id: string | number }
  }
}

/** For whom the app shows what is their own. */
export function currentUserId(): string | number {
  return window.CURRENT_USER?.id ?? useAuthStore().userId
}
