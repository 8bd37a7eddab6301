import { expect, test } from 'vitest'
import { answerWith } from '@/test-portal'
import { channelValue, isAllOn, type NotificationConfigNode } from './config'
import { useNotificationManagerStore } from './store'

type Values = Partial<NotificationConfigNode>
const config = (name: string, values: Values): NotificationConfigNode => ({
  type: 'config',
  name,
  label: name,
  ...values,
})
const group = (type: 'block' | 'recipient', items: NotificationConfigNode[]) => ({
  type,
  name: 'same',
  label: 'Тесты',
  items,
})

/** Two blocks of the same name with the same setting. */
const tabs = () => [
  {
    name: 'study',
    label: 'Обучение',
    items: [
      group('block', [
        group('recipient', [config('assigned', { push: true, email: null })]),
        config('shared', { push: false, email: false }),
      ]),
      group('block', [config('shared', { push: false }), config('other', { push: false })]),
    ],
  },
]

async function loaded() {
  const requests = answerWith({
    'GET /api/v1/notification_manager/configs': { data: { model: { tabs: tabs() } } },
    'POST /api/v1/notification_manager/configs': async () => {
      store.toggleChannel(store.activeTab!.items[1]!.items![1]!, 'push')
      return { data: { model: { tabs: tabs() } } }
    },
  })
  const store = useNotificationManagerStore()
  await store.getConfig()
  const [first, second] = store.activeTab!.items
  return { store, requests, first: first!, second: second! }
}

test('a group is on if all its settings are, and has no channel that none of them has', async () => {
  const { first, second } = await loaded()
  expect(channelValue(first, 'push')).toBe(false)
  expect(channelValue(first.items![0]!, 'push')).toBe(true)
  expect(channelValue(first, 'email')).toBe(false)
  expect(channelValue(first.items![0]!, 'email')).toBeNull()
  expect(isAllOn(first.items![0]!)).toBe(true)
  expect(channelValue(second, 'notice')).toBeNull()
})

test('switching a block changes its settings, also where other blocks show the same ones', async () => {
  const { store, first, second } = await loaded()
  for (const isDifferent of [true, false]) {
    store.toggleChannel(second.items![0]!, 'push')
    expect(store.isDifferent).toBe(isDifferent)
  }
  store.toggleAll(first)
  expect(isAllOn(first)).toBe(true)
  expect(second.items!.map(({ push }) => push)).toEqual([true, false])
  expect(first.items![0]!.items![0]!.email).toBeNull()
  expect(store.changedValues).toEqual({
    'assigned.push': true,
    'shared.push': true,
    'shared.email': true,
  })
})

test('changes made during a save stay unsaved', async () => {
  const { store, requests, second } = await loaded()
  store.toggleChannel(second.items![0]!, 'push')
  await store.postConfig()
  expect(JSON.parse(requests.at(-1)!.data)).toEqual({ configs: { 'shared.push': true } })
  expect(store.changedValues).toEqual({ 'other.push': true })
  expect(store.activeTab!.items[1]!.items![1]!.push).toBe(true)
})
