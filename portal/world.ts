import type { StoredFile } from './files'
import { examplePeople, type Person } from './people'
import { exampleSettings, type PortalSettings } from './settings'

export { exampleSignIn, signIns } from './people'
export type { Person } from './people'

export interface Mail {
  to: string
  subject: string
  text: string
}

export interface Tries {
  failed: number
  lockedUntil: number
}

/** A sign-in that waits for its code. */
export interface PendingSignIn {
  person: Person
  code: string
  wrongCodes: number
  nextMailAt: number
  validUntil: number
}

export interface PasswordLink {
  person: Person
  nextMailAt: number
  validUntil: number
}

/** Everything that the portal knows. Modules add their own part. */
export interface World {
  settings: PortalSettings
  people: Person[]
  /** The person's id by token. */
  sessions: Map<string, number>
  tries: Map<string, Tries>
  pendingSignIns: Map<string, PendingSignIn>
  passwordLinks: Map<string, PasswordLink>
  files: StoredFile[]
  /** Oldest first. */
  mails: Mail[]
  onMail?: (mail: Mail) => void
}

export function createWorld(): World {
  return {
    settings: exampleSettings(),
    people: examplePeople(),
    sessions: new Map(),
    tries: new Map([['8', { failed: 5, lockedUntil: Date.now() + 900_000 }]]),
    pendingSignIns: new Map(),
    passwordLinks: new Map(),
    files: [],
    mails: [],
  }
}

export function sendMail(world: World, mail: Mail): void {
  world.mails.push(mail)
  world.onMail?.(mail)
}
