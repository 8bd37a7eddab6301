import { portalHttpClient } from '@/core/portal/http'
import { useUsersStore } from '@/core/session/users'

/**
 * Changes the password. If there is no answer, the portal may have saved it or not, which can't be asked. So
 * the request is repeated; a refusal may then mean that the new password is valid already.
 */
export function usePasswordChange(isFromSettings: boolean) {
  const users = useUsersStore()
  const send = isFromSettings ? users.sendPasswordVerification : users.sendPasswordUpdate
  /** The last new password without an answer. */
  let unanswered: string | undefined

  return async (newPassword: string, confirmPassword: string, current: string) => {
    const sendWith = (currentPassword: string) =>
      send({
        changePasswordFromProfile: isFromSettings,
        currentPassword,
        newPassword,
        confirmPassword,
      })
    const wasDemanded = users.checkPassworMassage
    let answer = await sendWith(current)
    if (!answer) {
      unanswered = newPassword
      answer = await sendWith(current)
    }
    if (!answer || answer.result || !unanswered) return answer

    // If the current password is refused, try the new one in its place: it may be valid already.
    const isCurrentRefused = answer.ofCurrent.length > 0
    if (isCurrentRefused) answer = await sendWith(unanswered)
    if (!answer || answer.result || unanswered !== newPassword) return answer
    // Then the portal refuses only the new password, as it is the same. Other errors prove nothing.
    const isSaved = isCurrentRefused
      ? answer.ofPassword.length > 0 && answer.ofCurrent.length + answer.ofChange.length === 0
      : wasDemanded && !(await isDemanded().catch(() => true))
    if (isSaved) users.setNeedChangePassword(false)
    return { ...answer, result: isSaved }
  }
}

/** Whether the portal demands a new password. */
async function isDemanded(): Promise<boolean> {
  const { data } = await portalHttpClient.post<{ showPasswordModal?: boolean; text?: string }>(
    '/api/v1/user/password_update_modal',
    undefined,
    { result: 'unchecked' },
  )
  return Boolean(data.showPasswordModal || data.text)
}
