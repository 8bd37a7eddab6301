import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import type { UserProfileField } from '@/core/session/user-record'
import QvUserFields from './QvUserFields.vue'

test('each type of field has its format; empty and unknown ones are hidden', () => {
  // West of Greenwich a birthday in UTC would be the day before.
  vi.stubEnv('TZ', 'America/New_York')
  const field = (type: string, value: unknown) =>
    ({ name: `${type} ${JSON.stringify(value)}`, label: type, type, value }) as UserProfileField
  const fields = [
    field('text', 'Флорист'),
    field('string', ''),
    field('date', '2021-03-05 00:00:00'),
    field('city', { title: 'Казань' }),
    field('department', []),
    field('department', [{ title: 'Склад' }, { title: 'Офис' }]),
    field('user', { firstName: 'Виктор', lastName: 'Лавров' }),
    field('user', null),
    field('hologram', { rays: 5 }),
  ]
  const shown = mount(QvUserFields, { props: { fields } }).findAll('dd')
  expect(shown.map((value) => value.text())).toEqual([
    'Флорист',
    '5 марта 2021',
    'Казань',
    'Склад, Офис',
    'Лавров Виктор',
  ])
})
