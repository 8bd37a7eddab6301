import { exampleBirthdays, type BirthdaysWorld } from './birthdays'
import { exampleBlogs, type BlogsWorld } from './blogs'
import { exampleBrainbattle, type BrainbattleWorld } from './brainbattle'
import { exampleCatalog, type CatalogWorld } from './catalog'
import { exampleChecklists, type ChecklistsWorld } from './checklists'
import { exampleComments, type CommentsWorld } from './comments'
import { exampleCommunities, type CommunitiesWorld } from './communities'
import { exampleHomeComments, examplePosts, type HomeItem } from './dashboard'
import { exampleDayQuestion, type DayQuestionWorld } from './day-question'
import { exampleDialogs, type DialogsWorld } from './dialogs'
import { exampleDocuments, type DocumentsWorld } from './documents'
import { exampleEfficiency, type EfficiencyWorld } from './efficiency'
import { exampleEvents, type EventsWorld } from './events'
import { exampleFeedback360, type Feedback360World } from './feedback360'
import type { StoredFile } from './files'
import { exampleHelpfulResources, type HelpfulResourcesWorld } from './helpful-resources'
import { exampleHotkeys, type Hotkey } from './hotkeys'
import { exampleIndexHappiness, type IndexHappinessWorld } from './index-happiness'
import { exampleLessons, type Lesson } from './lessons'
import { exampleLibrary, type LibraryWorld } from './library'
import { exampleLoyalty, type LoyaltyWorld } from './loyalty'
import { exampleMessenger, type MessengerWorld } from './messenger'
import { exampleNews, type NewsWorld } from './news'
import { exampleNotices, type Notice } from './notices'
import { exampleNotificationManager, type NotificationManagerWorld } from './notification-manager'
import { exampleNps, type NpsWorld } from './nps'
import { examplePresentations, type Presentation } from './onboarding'
import { examplePeople, signIns, type Person } from './people'
import { examplePhotoReports, type PhotoReportsWorld } from './photo-reports'
import { exampleStudyPlans, type StudyPlansWorld } from './plan'
import { exampleDevelopmentPlans, type DevelopmentPlansWorld } from './plans'
import { examplePolls, type PollsWorld } from './poll'
import { exampleProfiles, type ProfilesWorld } from './profile'
import { examplePulse, type PulseWorld } from './pulse'
import type { Push } from './push'
import { exampleQuests, type QuestsWorld } from './quest'
import { exampleQuizzes, type QuizzesWorld } from './quiz'
import { exampleRating, type RatingWorld } from './rating'
import type { SavedRecord } from './saved'
import { exampleSearch, type SearchWorld } from './search'
import { exampleSettings, type PortalSettings } from './settings'
import { exampleStars, type StarsWorld } from './stars'
import { exampleTasks, type TasksWorld } from './task'
import { exampleTeam, type TeamWorld } from './team'
import { exampleTests, type TestsWorld } from './tests'
import { exampleTilda, type TildaWorld } from './tilda'

export { exampleSignIn, signIns } from './people'
export type { Person } from './people'

export interface Mail {
  to: string
  subject: string
  text: string
}

interface Tries {
  failed: number
  lockedUntil: number
}

/** A sign-in that waits for the code from an e-mail. */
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

/** All data of the portal. A new module gets one field, below the blank line. */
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
  homePosts: HomeItem[]
  homeComments: HomeItem[]
  /** By the person's id. */
  saved: Map<number, SavedRecord[]>
  /** The person's id by the phone's push token. */
  phones: Map<string, number>
  pushes: Push[]
  /** Oldest first. */
  mails: Mail[]
  onMail?: (mail: Mail) => void

  birthdays: BirthdaysWorld
  blogs: BlogsWorld
  brainbattle: BrainbattleWorld
  catalog: CatalogWorld
  checklists: ChecklistsWorld
  comments: CommentsWorld
  communities: CommunitiesWorld
  dayQuestion: DayQuestionWorld
  developmentPlans: DevelopmentPlansWorld
  dialogs: DialogsWorld
  documents: DocumentsWorld
  efficiency: EfficiencyWorld
  events: EventsWorld
  feedback360: Feedback360World
  helpfulResources: HelpfulResourcesWorld
  indexHappiness: IndexHappinessWorld
  library: LibraryWorld
  loyalty: LoyaltyWorld
  messenger: MessengerWorld
  news: NewsWorld
  notificationManager: NotificationManagerWorld
  nps: NpsWorld
  photoReports: PhotoReportsWorld
  polls: PollsWorld
  profiles: ProfilesWorld
  pulse: PulseWorld
  quests: QuestsWorld
  quizzes: QuizzesWorld
  rating: RatingWorld
  search: SearchWorld
  stars: StarsWorld
  studyPlans: StudyPlansWorld
  tasks: TasksWorld
  team: TeamWorld
  tests: TestsWorld
  tilda: TildaWorld
}

export function createWorld(): World {
  const people = examplePeople()
  const locked = people.find(({ login }) => login === signIns.locked.login)!
  const world: World = {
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
    homePosts: examplePosts(),
    homeComments: exampleHomeComments(),
    saved: new Map(),
    phones: new Map(),
    pushes: [],
    mails: [],

    birthdays: exampleBirthdays(people),
    blogs: exampleBlogs(people),
    brainbattle: exampleBrainbattle(people),
    catalog: exampleCatalog(people),
    checklists: exampleChecklists(),
    comments: exampleComments(),
    communities: exampleCommunities(),
    dayQuestion: exampleDayQuestion(),
    developmentPlans: exampleDevelopmentPlans(),
    dialogs: exampleDialogs(people),
    documents: exampleDocuments(),
    efficiency: exampleEfficiency(people),
    events: exampleEvents(people),
    feedback360: exampleFeedback360(people),
    helpfulResources: exampleHelpfulResources(people),
    indexHappiness: exampleIndexHappiness(),
    library: exampleLibrary(people),
    loyalty: exampleLoyalty(),
    messenger: exampleMessenger(people),
    news: exampleNews(people),
    notificationManager: exampleNotificationManager(),
    nps: exampleNps(),
    photoReports: examplePhotoReports(people),
    polls: examplePolls(people),
    profiles: exampleProfiles(people),
    pulse: examplePulse(),
    quests: exampleQuests(),
    quizzes: exampleQuizzes(people),
    rating: exampleRating(people),
    search: exampleSearch(people),
    stars: exampleStars(people),
    studyPlans: exampleStudyPlans(),
    tasks: exampleTasks(),
    team: exampleTeam(),
    tests: exampleTests(),
    tilda: exampleTilda(),
  }
  // Posts on home share their likes with the posts in their own modules.
  for (const post of world.homePosts) {
    const own = [...world.pulse.posts, ...world.communities.posts].find(
      ({ id }) => id === post.target,
    )
    if (own) post.likes = own.likes
  }
  return world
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
