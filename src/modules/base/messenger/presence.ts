import { lowerFirst, notInFuture, humanizationTime, t } from '@/core/texts'
import type { ChatUser } from './chat'

/** "Online", or when the user was last online. */
export function presence({ avatar, lastSeen }: ChatUser): string {
  if (typeof avatar === 'object' && avatar?.online) return t('base.online')
  const text = 'messenger.components.screens.qv-messenger-user-info'
  return lastSeen
    ? `${t(`${text}.last_seen`)} ${lowerFirst(humanizationTime(notInFuture(lastSeen)).text)}`
    : t(`${text}.not_online`)
}
