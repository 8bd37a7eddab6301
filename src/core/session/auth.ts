import { defineStore } from 'pinia'

/** A sign-in that waits for the code sent by e-mail. */
export interface PendingVerification {
  uuid: string | null
  email: string | null
  secondsToEmail: number | null
  emailResendAttempts: number
}

/** The session. Whoever holds the token is signed in; it is never logged and goes to the portal only. */
export const useAuthStore = defineStore('auth', {
  persist: true,
  outlives: 'language',
  state: () => ({
    token: '',
    userId: '' as string | number,
    verification: {
      uuid: null,
      email: null,
      secondsToEmail: null,
      emailResendAttempts: 0,
    } as PendingVerification,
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
    setVerificationData(data: Partial<PendingVerification>) {
      this.verification = { ...this.verification, ...data }
    },
    /** A refused or failed sign-in leaves nobody signed in. */
    forgetUser() {
      this.token = ''
      this.userId = ''
    },
  },
})
