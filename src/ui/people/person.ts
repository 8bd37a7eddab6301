import { hasSharedComponent } from '@/core/modules/shared-components'
import { useAuthStore } from '@/core/session/auth'
import type { UserAvatar } from '@/core/session/user-record'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'

/** A person's fields in lists and headers. */
export interface UserSummary {
  id: Id
  avatar?: UserAvatar
  deleted?: boolean
  fullName?: string
  name?: string
  firstName?: string
  lastName?: string
  /** HTML: post and department, for example. */
  subtitle?: string
  online?: boolean
  email?: string
  phone?: string
  socials?: { telegram?: string; whatsapp?: string }
  /** Has the app's messenger. */
  messenger?: boolean
}

export type PersonSize = 'small' | 'medium' | 'medium-large'

type Named = Pick<UserSummary, 'deleted' | 'fullName' | 'name' | 'firstName' | 'lastName'>

export function nameOf({ deleted, fullName, name, firstName, lastName }: Named): string {
  if (deleted) return t('base.deleted_username')
  return fullName || name || [firstName, lastName].filter(Boolean).join(' ')
}

/** The portal has left out the name of a deleted person, so that `name` says this instead. */
export const isNameless = ({ name }: { name?: string }) => name === t('base.deleted_username')

/** Whether there is a button to write to a person. It loads late, so pages keep its room. */
export const canWriteTo = ({ id, messenger }: Partial<Pick<UserSummary, 'id' | 'messenger'>>) =>
  Boolean(messenger) && hasSharedComponent('messenger-button') && !sameId(id, useAuthStore().userId)
