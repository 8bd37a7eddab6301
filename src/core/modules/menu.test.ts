import { expect, test } from 'vitest'
import { orderMenu } from './menu'
import type { ModuleAccess } from './modules'

const entries = Object.entries({ lessons: 1, tests: 4, dialog: 4, stars: 3, plans: 3 }).map(
  ([name, order]) => ({ name, order, icon: '', i18n: `menu.${name}` as const, url: '' }),
)

test.each<[string, Record<string, Partial<ModuleAccess>>, string]>([
  ['entries with equal numbers keep their order', {}, 'lessons stars plans tests dialog'],
  ['null counts as no number', { lessons: { order: null } }, 'lessons stars plans tests dialog'],
  [
    'tests and dialogues follow lessons, whatever their own number',
    { lessons: { order: 5 }, tests: { order: 1 }, plans: { order: 5.1 } },
    'stars lessons tests plans dialog',
  ],
  [
    'tests and dialogues keep their own number if lessons have none',
    { lessons: { order: 0 }, dialog: { order: 2 } },
    'lessons dialog stars plans tests',
  ],
])('in the menu %s', (_, portal, expected) => {
  const menu = orderMenu(entries, (name) => ({ name, access: true, ...portal[name] }))
  expect(menu.map(({ name }) => name).join(' ')).toBe(expected)
})
