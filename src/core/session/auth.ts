import { defineStore } from 'pinia'

/** A sign-in that needs the code sent by e-mail. */
interface PendingVerification {
  uuid: string | null
  email: string | null
  /** When another e-mail may be requested, in milliseconds. */
  nextEmailAt: number
  emailResendAttempts: number
}

/** The session. Never log the token or send it to another host than the portal's. */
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
    /** When the OAuth page was opened, in milliseconds. Only after that may a link with a token sign in. */
    signOnBegan: 0,
    /** The time during which the portal refuses passwords, in milliseconds. */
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
    /** Set by a page of the portal that embeds the app. */
    CURRENT_USER?: { id: string | number }
  }
}

export function currentUserId(): string | number {
  return window.CURRENT_USER?.id ?? useAuthStore().userId
}
