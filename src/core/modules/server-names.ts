/**
 * The portal's module list calls some modules by names of its own. (Its texts use yet others, see
 * `moduleTitleKeys`.)
 */
export const serverModuleNames: Record<string, string> = {
  development_plan: 'plans',
  checklist: 'checklists',
  assessment360: 'feedback360',
  discuss: 'blogs',
  notification_manager: 'notificationmanager',
  useful: 'helpful_resources',
  birthday: 'birthdays',
  photo_report: 'photoreports',
  connect: 'messenger',
}

/** What the reviewers of app stores don't get to see, whatever the portal opens. */
export const trustedHiddenModules = [
  'pulse',
  'lessons',
  'news',
  'rating',
  'community',
  'brainbattle',
  'team',
  'stars',
  'comments',
  'search',
  'study',
  'plans',
  'library',
  'catalog',
  'feedback360',
  'blogs',
  'notificationmanager',
  'photoreports',
  'birthdays',
  'messenger',
]
