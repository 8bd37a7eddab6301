import { titleText } from '@/core/html/text'
import { putText, type TextTree } from './tree'

/** The portal's own texts: single ones by the app's keys, titles of modules by the portal's names. */
export interface PortalTexts {
  mobile?: Record<string, string>
  modules?: Record<string, string>
}

const menu = (item: string) => `menu.views.MenuSlide.item${item}`
const miniWidget = (name: string, key: string) =>
  `dashboard.components.qv-mini-widgets.qv-mini-widget-${name}.${key}`

/** The keys of texts that hold a module's title, by the portal's name of the module. */
const moduleTitleKeys: Record<string, string[]> = {
  quiz: [menu('Quiz'), 'quiz.basic.polls'],
  lessons: [menu('Lessons'), 'lessons.views.Lessons.breadcrumbs_title'],
  tests: [menu('Tests'), 'tests.views.Tests.breadcrumbs_title'],
  dialog: [menu('Dialogs'), 'dialogs.views.Dialogs.breadcrumbs_title'],
  plan: [menu('Plan'), 'plan.views.Plan.breadcrumbs_title'],
  quest: [
    menu('Quests'),
    'quests.views.Quests.breadcrumbs_title',
    miniWidget('quest', 'quest_header'),
  ],
  rating: [
    menu('Rating'),
    'rating.views.Rating.breadcrumbs_title',
    miniWidget('rating', 'rating_header'),
  ],
  news: [menu('News'), 'news.views.News.breadcrumbs_title'],
  events: [menu('Events'), 'events.views.EventsFeed.breadcrumbs_title'],
  pulse: [menu('Pulse'), 'pulse.views.PulseFeed.breadcrumbs_title'],
  brainbattle: [menu('Brainbattle'), 'brainbattle.views.BrainBattle.breadcrumbs_title'],
  saved: [menu('Saved'), 'saved.views.Saved.breadcrumbs_title'],
  team: [menu('Team'), 'team.views.Team.title'],
  study: [menu('Study'), 'study.views.Study.breadcrumbs_title'],
  library: [menu('Library'), 'library.views.Library.breadcrumbs_title'],
  stars: [menu('Stars'), 'stars.views.Stars.title'],
  community: [menu('Community'), 'community.views.Community.breadcrumbs_title'],
  profile: [menu('Profile')],
  pvxloyalty: [menu('Pvxloyalty')],
  checklist: ['checklists.module.title'],
  documents: ['profile.menu_items.documents', 'documents.views.Documents.breadcrumbs_title'],
  efficiency: ['profile.menu_items.efficiency', 'efficiency.views.Efficiency.breadcrumbs_title'],
  dayQuestion: [
    'dayquestion.views.ModalDayQuestion.title',
    miniWidget('dayQuestion', 'dayquestion_header'),
  ],
  hotkey: ['hotkeys.views.ModalHotkeys.title', miniWidget('hotkeys', 'hotkeys_header')],
  poll: ['poll.views.ModalPoll.title', miniWidget('poll', 'poll_header')],
  development_plan: ['plans.module.title'],
  blogs: ['blogs.module.title'],
  catalog: ['catalog.module.title'],
  notification_manager: ['notificationmanager.module.title'],
  useful: ['helpful_resources.module.title'],
  photo_report: ['photoreports.module.title'],
}

/** Null means that the app's own text stays. `normalizeAnswer` turns it into an empty list for "news". */
const entriesOf = (texts: Record<string, string> | undefined) =>
  Object.entries(texts ?? {}).filter(([, text]) => typeof text !== 'object')

/** The portal's texts as a tree. A module's title overrides a single text with the same key. */
export function portalTextTree({ mobile, modules }: PortalTexts): TextTree {
  const tree: TextTree = {}
  for (const [key, text] of entriesOf(mobile)) putText(tree, key, String(text))
  for (const [module, title] of entriesOf(modules)) {
    const keys = Object.hasOwn(moduleTitleKeys, module) ? moduleTitleKeys[module]! : []
    for (const key of keys) putText(tree, key, titleText(String(title)))
  }
  return tree
}
