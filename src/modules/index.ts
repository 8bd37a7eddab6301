import dashboard from './core/dashboard'
import notifications from './core/notifications'
import profile from './core/profile'
import lessons from './base/lessons'
import tests from './base/tests'
import dialog from './base/dialogs'
import plan from './base/plan'
import quest from './base/quest'
import study from './base/study'
import news from './base/news'
import rating from './base/rating'
import events from './base/events'
import pulse from './base/pulse'
import community from './base/community'
import brainbattle from './base/brainbattle'
import saved from './core/saved'
import team from './base/team'
import search from './base/search'
import stars from './base/stars'
import task from './base/task'
import tilda from './base/tilda'
import nps from './modal/nps'
import comments from './modal/comments'
import dayQuestion from './modal/dayQuestion'
import poll from './modal/poll'
import indexHappiness from './modal/indexHappiness'
import pvxloyalty from './base/pvxloyalty'
import efficiency from './base/efficiency'
import documents from './base/documents'
import hotkey from './modal/hotkey'
import library from './base/library'
import quiz from './base/quiz'
import errors from './core/errors'
import checklists from './base/checklists'
import plans from './base/plans'
import catalog from './base/catalog'
import feedback360 from './base/feedback360'
import blogs from './base/blogs'
import notificationmanager from './base/notificationmanager'
import helpful_resources from './base/helpful_resources'
import birthdays from './base/birthdays'
import photoreports from './base/photoreports'
import messenger from './base/messenger'
import type { AppModule } from '@/core/modules/module'

/**
 * Every module, in the order that decides between equal menu places, link rules and push events.
 */
export const modules: readonly AppModule[] = [
  dashboard,
  notifications,
  profile,
  lessons,
  tests,
  dialog,
  plan,
  quest,
  study,
  news,
  rating,
  events,
  pulse,
  community,
  brainbattle,
  saved,
  team,
  search,
  stars,
  task,
  tilda,
  nps,
  comments,
  dayQuestion,
  poll,
  indexHappiness,
  pvxloyalty,
  efficiency,
  documents,
  hotkey,
  library,
  quiz,
  errors,
  checklists,
  plans,
  catalog,
  feedback360,
  blogs,
  notificationmanager,
  helpful_resources,
  birthdays,
  photoreports,
  messenger,
]
