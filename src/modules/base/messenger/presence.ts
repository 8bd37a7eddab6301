import { humanizationTime, t } from '@/core/texts'
import type { ChatUser } from './chat'

/** Whether the person is there, or when they were. */
export function presence({ avatar, lastSeen }: ChatUser): string {
  if (typeof avatar === 'object' && avatar?.online) return t('base.online')
  const text = (key: string) => t(`messenger.components.screens.qv-messenger-user-info.${key}`)
  return lastSeen ? `${text('last_seen')} ${humanizationTime(lastSeen).text}` : text('not_online')
}
