import { build } from '@/core/build'
import { useNetworkStore } from '@/core/offline/network'
import { untilConfirmed } from '@/core/offline/unconfirmed'
import { appBuild } from '@/core/phone/app'
import { useDeviceStore } from '@/core/phone/device'
import { usePlatformStore } from '@/core/portal/platform'
import { useThemingStore } from '@/core/portal/theming'
import { useUsersStore } from '@/core/session/users'

/** Without a mail service in the build there is only the address to write to. */
export const canSendMail = Boolean(build.mail.service && build.mail.key)

/**
 * Mails the message to the portal's support. The service is nobody's portal: it learns neither the
 * session nor the language, and its key stays out of every message and log. Fails when it doesn't answer:
 * then nobody knows whether the letter has gone.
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

/** The support staff reads it, in Russian whatever the language of the app. */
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
