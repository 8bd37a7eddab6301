import { portalHttpClient } from '@/core/portal/http'
import { useUsersStore } from '@/core/session/users'

/**
 * Changes the password. Where the answer got lost the portal may have taken it, and nobody can ask for a
 * password: the same goes out once more. Refused then, it may be the one that holds by now.
 */
export function usePasswordChange(isFromSettings: boolean) {
  const users = useUsersStore()
  const send = isFromSettings ? users.sendPasswordVerification : users.sendPasswordUpdate
  /** What got no answer, kept by this page alone. */
  let lost: string | undefined

  return async (newPassword: string, confirmPassword: string, typed: string) => {
    const sendWith = (currentPassword: string) =>
      send({
        changePasswordFromProfile: isFromSettings,
        currentPassword,
        newPassword,
        confirmPassword,
      })
    const wasWanted = users.checkPassworMassage
    let answer = await sendWith(typed)
    if (!answer) {
      lost = newPassword
      answer = await sendWith(typed)
    }
    if (!answer || answer.result || !lost) return answer

    const isOld = answer.ofCurrent.length > 0
    if (isOld) answer = await sendWith(lost)
    if (!answer || answer.result || lost !== newPassword) return answer
    // With itself as the current one it is refused for being no new one, if at all. Whoever has tried
    // too often, or meets a portal that fails, hears that instead.
    const holds = isOld
      ? answer.ofPassword.length > 0 && answer.ofCurrent.length + answer.ofChange.length === 0
      : wasWanted && !(await isWanted().catch(() => true))
    if (holds) users.setNeedChangePassword(false)
    return { ...answer, result: holds }
  }
}

/** The portal asks for a new password. */
async function isWanted(): Promise<boolean> {
  const { data } = await portalHttpClient.post<{ showPasswordModal?: boolean; text?: string }>(
    '/api/v1/user/password_update_modal',
    undefined,
    { result: 'unchecked' },
  )
  return Boolean(data.showPasswordModal || data.text)
}
