import { portalModule, signedIn } from './http'
import type { Language, Texts } from './texts'
import type { Person } from './world'

interface PortalModuleEntry {
  /** As the portal calls it. */
  name: string
  /** Points needed to open it. */
  score?: number
  isNew?: boolean
  /** Without a menu entry. */
  isHidden?: boolean
  isFor?: (person: Person, people: Person[]) => boolean
}

/** In the order of the menu. */
const entries: PortalModuleEntry[] = [
  { name: 'study' },
  { name: 'plan' },
  { name: 'lessons' },
  { name: 'tests' },
  { name: 'dialog', isNew: true },
  { name: 'quiz' },
  { name: 'quest' },
  { name: 'task' },
  { name: 'events' },
  { name: 'news' },
  { name: 'pulse' },
  { name: 'discuss' },
  { name: 'community' },
  { name: 'stars' },
  { name: 'birthday' },
  { name: 'rating' },
  { name: 'brainbattle', score: 500 },
  { name: 'library' },
  { name: 'documents' },
  { name: 'useful' },
  { name: 'development_plan' },
  { name: 'assessment360' },
  { name: 'checklist' },
  { name: 'photo_report', isNew: true },
  { name: 'team', isFor: isManager },
  { name: 'efficiency' },
  { name: 'catalog' },
  { name: 'pvxloyalty' },
  { name: 'saved' },
  { name: 'notification_manager', isHidden: true, isFor: ({ isAdministrator }) => isAdministrator },
  ...['connect', 'search', 'comments', 'hotkey', 'poll', 'dayQuestion', 'nps'].map(hidden),
  ...['indexHappiness', 'tilda'].map(hidden),
]

function isManager(me: Person, people: Person[]): boolean {
  return people.some(({ managerId }) => managerId === me.id)
}

function hidden(name: string): PortalModuleEntry {
  return { name, isHidden: true }
}

export const modules = portalModule()

modules.get('/api/v1/modules', (c) => {
  const me = signedIn(c)
  const { closedModules } = c.var.world.settings
  const items = entries.map(({ name, score = 0, isNew, isHidden, isFor }, index) => {
    const isAllowed = isFor?.(me, c.var.world.people) ?? true
    const missing = Math.max(0, score - me.score)
    return {
      name,
      disabled: !isAllowed || missing > 0 || closedModules.includes(name),
      new: Boolean(isNew),
      requiredScore: missing || null,
      showInMenu: isAllowed && !isHidden,
      order: index + 1,
    }
  })
  return c.json({ items })
})

/** Modules that the company has renamed. */
const titles: Record<string, Texts> = {
  useful: {
    ru: 'Полезные ссылки',
    en: 'Useful links',
    ky: 'Пайдалуу шилтемелер',
    uz: 'Foydali havolalar',
  },
  library: {
    ru: 'База знаний',
    en: 'Knowledge base',
    ky: 'Билим базасы',
    uz: 'Bilimlar bazasi',
  },
  // "Опросы" is already the name of the surveys.
  poll: { ru: 'Голосования', en: 'Polls', ky: 'Добуш берүү', uz: 'Ovoz berish' },
}

export function moduleTitles(language: Language): Record<string, string> {
  return Object.fromEntries(Object.entries(titles).map(([name, texts]) => [name, texts[language]]))
}
