import { build } from '@/core/build'
import { useNetworkStore } from '@/core/offline/network'
import { untilConfirmed } from '@/core/offline/unconfirmed'
import { appBuild } from '@/core/phone/app'
import { useDeviceStore } from '@/core/phone/device'
import { usePlatformStore } from '@/core/portal/platform'
import { useThemingStore } from '@/core/portal/theming'
import { useUsersStore } from '@/core/session/users'

/** Without a mail service in the build the page shows the support's address instead. */
export const canSendMail = Boolean(build.mail.service && build.mail.key)

/**
 * Sends a message to the portal's support by a mail service. It isn't the portal, so it must not get the
 * session. Never log its key. Throws without an answer: then the message may have been sent or not.
 */
export async function sendSupportMail(email: string, message: string): Promise<boolean> {
  const { service, key, sender } = build.mail
  const appNumber = await appBuild().catch(() => '')
  const query = Object.entries({
    apikey: key,
    from: sender,
    to: useThemingStore().supportEmail,
    subject: `[App] ${email}`,
    bodyText: mailText(email, message, appNumber),
  })
    .map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
    .join('&')
  if (useNetworkStore().isOffline) return false
  const request: RequestInit = {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    credentials: 'omit',
    signal: AbortSignal.timeout(60_000),
  }
  // oxlint-disable-next-line no-restricted-globals -- a service that is no portal
  const post = () => fetch(`${service}/v2/email/send?${query}`, request)
  return (await untilConfirmed('support-letter', post)).ok
}

/** Always in Russian, for the support staff. */
function mailText(email: string, message: string, appNumber: string): string {
  const { firstName = '', lastName = '' } = useUsersStore().me
  const { device } = useDeviceStore()
  return `
 Платформа: ${usePlatformStore().name}
 Пользователь: ${firstName} ${lastName}
 Почта: ${email}

 Сообщение: 
${message}
 App version: ${build.version}

 Model: ${device.model ?? ''}
 Operating system: ${device.operatingSystem ?? ''}
 OS version: ${device.osVersion ?? ''}
 App build: ${appNumber}

!!!ВНИМАНИЕ!!!. 
 Для ответа пользователям необходимо создавать новое письмо и отправлять на их почтовый адрес, который указан в теме письма и в тексте сообщения.  
 Кнопкой 'Ответить' пользоваться нельзя.`
}
