import type { UserAvatar } from '@/core/session/user-record'
import { entityTable, type Id } from '@/core/store/entities'

/** Who answers for a kind of document. */
interface DocumentResponsible {
  /** As the messenger knows the person … */
  id: Id
  /** … and as the profile does. */
  userId: Id
  name: string
  post?: string
  email: string
  /** Can be written to in the messenger. */
  messenger: boolean
  avatar?: UserAvatar & { deleted?: boolean }
}

/** A kind of document that people ask the company for. */
export interface DocumentRecord {
  id: Id
  title: string
  /** Red, green and blue: "12,34,56". */
  color: string
  /** The template on the portal. */
  url: string
  /** Has to be filled in and sent along. */
  hasTemplate: boolean
  /** HTML; lists may leave it out. */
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
