import { dropGuestDrafts } from '@/core/drafts/drafts'
import { Failure } from '@/core/failure'
import { toArray } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { useAuthStore } from './auth'
import type { User } from './user-record'
import { useUsersStore } from './users'

export interface SignInAnswer {
  result?: boolean
  token?: string
  user?: Partial<User> & { id: Id }
  /** Attempts left. */
  attempts?: number
  /** Seconds until the next attempt is allowed. */
  newAttemptTime?: number
  /** The portal has sent a code by e-mail, which the sign-in needs. */
  uuid?: string
  email?: string
  secondsToEmail?: number
}

interface CodeAnswer {
  result?: boolean
  token?: string
  user?: Partial<User> & { id: Id }
  errors?: { message: string }[]
  /** The code is no longer valid: back to the sign-in page. */
  backToLogin?: boolean
  lockTime?: number
}

/** Changes nothing without a token: a late answer may follow a successful second try. */
function signIn({ result, token, user }: SignInAnswer | CodeAnswer): void {
  if (result !== true || !token || !user) return
  useAuthStore().setToken(token)
  updateUser(user)
}

function updateUser(user: Partial<User> & { id: Id }): void {
  dropGuestDrafts()
  useAuthStore().setUserId(user.id)
  useUsersStore().setMe(user)
}

export async function login({ email, password }: { email: string; password: string }) {
  const auth = useAuthStore()
  // `trim`: keyboards add a blank after a word that they complete.
  const { data: answer } = await portalHttpClient.post<SignInAnswer>(
    '/api/v1/login?allowTwofactor=true',
    toFormData(
      { username: email.trim(), password, allowTwofactor: 'true' },
      { removeFalsyData: true },
    ),
    { result: 'unchecked' },
  )
  signIn(answer)
  auth.lockFor(answer.newAttemptTime)
  if (answer.uuid) {
    auth.setVerificationData({
      uuid: answer.uuid,
      email: answer.email ?? null,
      nextEmailAt: Date.now() + (answer.secondsToEmail ?? 0) * 1000,
    })
  }
  return answer
}

/** Signs in with the code from the e-mail. */
export async function loginWithVerification({ uuid, code }: { uuid: string; code: string }) {
  const { data } = await portalHttpClient.get<CodeAnswer>(
    portalPath`/api/v1/login/verification/${uuid}/code/${code}`,
    // Each try counts, and a code works once.
    { isWrite: true, result: 'unchecked' },
  )
  // Some portals send the token without `result`.
  const answer = { result: true, ...data, errors: toArray(data.errors) }
  signIn(answer)
  if (answer.lockTime) useAuthStore().lockFor(answer.lockTime)
  return answer
}

export async function resendVerificationEmail(uuid: string) {
  const auth = useAuthStore()
  try {
    const { data } = await portalHttpClient.post<{ secondsForNewSend?: number }>(
      portalPath`/api/v1/login/resendVerificationEmail/${uuid}`,
      toFormData({ uuid }),
    )
    auth.setVerificationData({ nextEmailAt: Date.now() + (data.secondsForNewSend ?? 0) * 1000 })
  } finally {
    // Failed requests count, too.
    const { emailResendAttempts } = auth.verification
    auth.setVerificationData({ emailResendAttempts: emailResendAttempts + 1 })
  }
}

/**
 * Signs in with the token from the OAuth page. Stores it only with its user, in case the app ends meanwhile.
 */
export async function loginWithOauth(token: string) {
  const { data } = await portalHttpClient.get<{ data?: Partial<User> & { id: Id } }>(
    '/api/v1/user/me',
    { headers: { Authorization: token } },
  )
  if (!data.data) throw new Failure('The portal knows no user with this token')
  useAuthStore().setToken(token)
  updateUser(data.data)
}

/** Requests an e-mail with a link for a new password. */
export async function passwordRecovery(username: string) {
  const { data } = await portalHttpClient.post<{
    result?: boolean
    timeout?: number
    message?: string
  }>('/api/v1/login/password_restore', toFormData({ username: username.trim() }), {
    result: 'unchecked',
  })
  return data
}

/** Throws with status 422 if the link has expired. */
export async function passwordRestoreRelevance(id: string) {
  await portalHttpClient.get(portalPath`/api/v1/login/password_update/${id}`, { isWrite: true })
}

export async function passwordRestore(
  id: string,
  passwords: { password: string; password_confirm: string },
) {
  await portalHttpClient.post(
    portalPath`/api/v1/login/password_update/${id}`,
    toFormData(passwords),
  )
}
