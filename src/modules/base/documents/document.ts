import type { UserAvatar } from '@/core/session/user-record'
import { entityTable, type Id } from '@/core/store/entities'

/** The person responsible for a kind of document. */
interface DocumentResponsible {
  /** Id in the messenger … */
  id: Id
  /** … and of the profile. */
  userId: Id
  name: string
  post?: string
  email: string
  /** Has the app's messenger. */
  messenger: boolean
  avatar?: UserAvatar & { deleted?: boolean }
}

/** A kind of document that employees can request. */
export interface DocumentRecord {
  id: Id
  title: string
  /** Red, green and blue, as "12,34,56". */
  color: string
  /** Address of the template on the portal. */
  url: string
  /** The template must be filled in and sent. */
  hasTemplate: boolean
  /** HTML; missing in some lists. */
  instruction: string
  responsible: DocumentResponsible | null
}

export const documents = entityTable<DocumentRecord>('documents', () => ({
  title: '',
  color: '',
  url: '',
  hasTemplate: false,
  instruction: '',
  responsible: null,
}))

export const isRemoved = ({ avatar }: DocumentResponsible) => Boolean(avatar?.deleted)
