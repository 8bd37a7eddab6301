import { Capacitor } from '@capacitor/core'
import { PushNotifications } from '@capacitor/push-notifications'

/** Only the installed app gets push notifications. */
export const canReceivePushes = () => Capacitor.isPluginAvailable('PushNotifications')

export interface PushListeners {
  registered: (token: string) => void
  failed: (message: string) => void
  /** Also called for the notification that started the app. */
  tapped: (data: Record<string, unknown>) => void
}

export async function listenToPushes(listeners: PushListeners): Promise<void> {
  await PushNotifications.addListener('registration', ({ value }) => listeners.registered(value))
  await PushNotifications.addListener('registrationError', ({ error }) => listeners.failed(error))
  await PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) =>
    listeners.tapped((notification.data ?? {}) as Record<string, unknown>),
  )
}

export async function pushPermission(): Promise<string> {
  return (await PushNotifications.checkPermissions()).receive
}

export async function askPushPermission(): Promise<string> {
  return (await PushNotifications.requestPermissions()).receive
}

/** Ends push notifications for the last user and removes those that the phone shows. */
export async function forgetPushes(): Promise<void> {
  await Promise.all([
    PushNotifications.unregister(),
    PushNotifications.removeAllDeliveredNotifications(),
  ])
}

/** The token comes to the `registered` listener. */
export async function registerForPushes(): Promise<void> {
  await PushNotifications.register()
}
