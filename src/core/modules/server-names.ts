/**
 * Names in the portal's module list that differ from the app's. Its texts use others: see `moduleTitleKeys`.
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

/** Always closed for the accounts that reviewers of the app stores use. */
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
