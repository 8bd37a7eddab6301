import { exampleCommunities, type Community } from './communities'
import { exampleComments, examplePosts, type HomeItem } from './dashboard'
import type { StoredFile } from './files'
import { exampleHotkeys, type Hotkey } from './hotkeys'
import { exampleLessons, type Lesson } from './lessons'
import { exampleNotices, type Notice } from './notices'
import { examplePresentations, type Presentation } from './onboarding'
import { examplePeople, signIns, type Person } from './people'
import type { Push } from './push'
import type { SavedRecord } from './saved'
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
  presentations: Presentation[]
  notices: Notice[]
  hotkeys: Hotkey[]
  lessons: Lesson[]
  communities: Community[]
  homePosts: HomeItem[]
  homeComments: HomeItem[]
  /** By the person's id. */
  saved: Map<number, SavedRecord[]>
  /** Who has accepted the rules of the messenger. */
  messengerAgreements: Set<number>
  /** The person's id by the phone's push token. */
  phones: Map<string, number>
  pushes: Push[]
  /** Oldest first. */
  mails: Mail[]
  onMail?: (mail: Mail) => void
}

export function createWorld(): World {
  const people = examplePeople()
  const locked = people.find(({ login }) => login === signIns.locked.login)!
  return {
    settings: exampleSettings(),
    people,
    sessions: new Map(),
    tries: new Map([[String(locked.id), { failed: 0, lockedUntil: Date.now() + 900_000 }]]),
    pendingSignIns: new Map(),
    passwordLinks: new Map(),
    files: [],
    presentations: examplePresentations(people),
    notices: exampleNotices(people),
    hotkeys: exampleHotkeys(),
    lessons: exampleLessons(),
    communities: exampleCommunities(),
    homePosts: examplePosts(),
    homeComments: exampleComments(),
    saved: new Map(),
    messengerAgreements: new Set(),
    phones: new Map(),
    pushes: [],
    mails: [],
  }
}

export function sendMail(world: World, mail: Mail): void {
  const arrive = () => {
    world.mails.push(mail)
    world.onMail?.(mail)
  }
  const delay = world.people.find(({ email }) => email === mail.to)?.mailDelay
  if (delay) setTimeout(arrive, delay * 1000).unref()
  else arrive()
}
