import { dropGuestDrafts } from '@/core/drafts/drafts'
import { Failure } from '@/core/failure'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath, toTuple } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { useAuthStore } from './auth'
import type { User } from './user-record'
import { useUsersStore } from './users'

export interface SignInAnswer {
  result?: boolean
  token?: string
  user?: Partial<User> & { id: Id }
  /** Attempts left, and seconds until the next one is allowed. */
  attempts?: number
  newAttemptTime?: number
  /** A code was sent by e-mail; the sign-in goes on with it. */
  uuid?: string
  email?: string
  secondsToEmail?: number
}

interface CodeAnswer {
  result?: boolean
  token?: string
  user?: Partial<User> & { id: Id }
  errors?: { message: string }[]
  /** The code is void: back to the sign-in page, with the errors and the time of the lock. */
  backToLogin?: boolean
  lockTime?: number
}

/**
 * An answer signs in only when it says so and carries a token. Any other changes nothing: it may be a
 * late one, and a later try has let the person in.
 */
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

/** Keyboards put a blank behind a word that they complete. */
export async function login({ email, password }: { email: string; password: string }) {
  const auth = useAuthStore()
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

/** The second step of a sign-in: the code from the e-mail. */
export async function loginWithVerification({ uuid, code }: { uuid: string; code: string }) {
  const { data } = await portalHttpClient.get<CodeAnswer>(
    portalPath`/api/v1/login/verification/${uuid}/code/${code}`,
    // Each try counts, and a code works once.
    { isWrite: true },
  )
  // The token answers the right code; not every portal says so besides.
  const answer = { result: true, ...data }
  signIn(answer)
  if (answer.lockTime) useAuthStore().lockFor(answer.lockTime)
  return answer
}

export async function resendVerificationEmail(uuid: string) {
  const [data] = await toTuple(
    portalHttpClient.post<{ secondsForNewSend?: number }>(
      portalPath`/api/v1/login/resendVerificationEmail/${uuid}`,
      toFormData({ uuid }),
    ),
  )
  // A try that failed counts as well.
  const auth = useAuthStore()
  auth.setVerificationData({
    emailResendAttempts: auth.verification.emailResendAttempts + 1,
    ...(data && { nextEmailAt: Date.now() + (data.secondsForNewSend ?? 0) * 1000 }),
  })
}

/**
 * Signs in with the token that the portal's single sign-on handed back. It is kept only with its
 * person: an app that is closed meanwhile would start signed in as nobody.
 */
export async function loginWithOauth(token: string) {
  const { data } = await portalHttpClient.get<{ data?: Partial<User> & { id: Id } }>(
    '/api/v1/user/me',
    { headers: { Authorization: token } },
  )
  if (!data.data) throw new Failure('The portal knows nobody by this token')
  useAuthStore().setToken(token)
  updateUser(data.data)
}

/** Asks for an e-mail with a link to a new password. */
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

/** Whether such a link still holds; 422 says that it doesn't. */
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
