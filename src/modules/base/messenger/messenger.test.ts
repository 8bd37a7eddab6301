import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { hasFailed, sendInQueue } from '@/core/offline/own-queue'
import { useNetworkStore } from '@/core/offline/network'
import { useAuthStore } from '@/core/session/auth'
import { provideStores } from '@/core/store/actions'
import { dayjs } from '@/core/texts/dayjs'
import { answerWith } from '@/test-portal'
import { intoBlocks, intoSections } from './blocks'
import {
  cleanHtmlString,
  firstUnread,
  joinPage,
  plainLines,
  putMessage,
  readMessage,
  readMessages,
  readNews,
} from './chat'
import type { MessageAnswer, MessagePage, MessengerMessage, PageOptions } from './chat'
import QvMessengerMessage from './components/QvMessengerMessage.vue'
import { messengerDayLabel } from './day-label'
import { chatKey } from './message-actions'
import { outgoingTo } from './outbox'
import { useMessengerStore } from './store'

const message = (id: number, more: Partial<MessengerMessage> = {}): MessengerMessage => ({
  ...readMessage({ id, created: String(1_750_000_000 + id) }),
  ...more,
})
const run = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, i) => message(from + i))
/** "5-9" are neighbouring messages; ^ the chat's first is among them, $ its last. */
function page(text: string): MessagePage {
  const [from, to] = text.replace(/[\^$]/g, '').split('-').map(Number)
  return { items: run(from!, to!), hasFirst: text[0] === '^', hasLast: text.endsWith('$') }
}
const told = ({ items, hasFirst, hasLast }: MessagePage) =>
  `${hasFirst ? '^' : ''}${items.map(({ id }) => id).join()}${hasLast ? '$' : ''}`

const back: PageOptions = { message: 4, pointer: 'back' }
const front: PageOptions = { message: 6, pointer: 'front' }
test.each([
  // Older and newer pages, also those that bring a message a second time.
  ['4-6$', '^1-3', back, '^1,2,3,4,5,6$'],
  ['4-6$', '2-4', back, '2,3,4,5,6$'],
  ['^4-6', '7-8$', front, '^4,5,6,7,8$'],
  // A portal that never says where the chat ends isn't asked for ever.
  ['4-6$', '4-5', back, '^4,5,6$'],
  ['^4-6', '5-6', front, '^4,5,6$'],
  // Meanwhile another part of the chat was opened.
  ['50-52', '^1-3', back, '50,51,52'],
  // The latest messages and those around one: joined where they meet, alone where some are missing.
  ['^1-5$', '4-8$', {}, '^1,2,3,4,5,6,7,8$'],
  ['^1-8$', '5-7', {}, '^1,2,3,4,5,6,7,8$'],
  ['1-3$', '6-8$', {}, '6,7,8$'],
  ['^1-9$', '^1-9$', {}, '^1,2,3,4,5,6,7,8,9$'],
  ['7-9$', '3-8', { message: 5, pointer: 'both' }, '3,4,5,6,7,8,9$'],
] as const)('%s and then %s', (known, coming, options, joined) => {
  expect(told(joinPage(page(known), page(coming), options))).toBe(joined)
})

test('what came live after a gap doesn’t hide the gap', () => {
  const live = putMessage(page('^1-3$'), message(9))
  expect(told(joinPage(live, page('6-9$')))).toBe('6,7,8,9$')
})

test('who reads on isn’t thrown to the end by all that came while the line was down', () => {
  const known = page('1-3$')
  expect(told(joinPage(known, page('6-8$'), {}, true))).toBe('1,2,3')
  expect(told(joinPage(known, page('2-5$'), {}, true))).toBe('1,2,3,4,5$')
})

test('when two write at once the order is the portal’s, whichever answer comes first', () => {
  const [mine, theirs] = [message(4, { created: 5000 }), message(5, { created: 5000 })]
  const before = { ...page('1-3$'), items: run(1, 3).map((one) => ({ ...one, created: 1000 })) }
  expect(told(putMessage(putMessage(before, theirs), mine))).toBe('1,2,3,4,5$')
})

test('a message stands once, and not behind messages that are missing', () => {
  const twice = putMessage(page('1-3$'), message(3, { text: 'b' }))
  expect([told(twice), twice.items[2]!.text]).toEqual(['1,2,3$', 'b'])
  expect(told(putMessage(page('1-3'), message(9)))).toBe('1,2,3')
})

const me = { author: { id: 1 } }
const other = { author: { id: 2 } }
test.each([
  [[other, other], undefined],
  [[{ ...other, read: true }, other, other], 2],
  [[{ ...me, read: true }, me, other], undefined],
  [
    [
      { ...other, read: true },
      { ...other, read: true },
    ],
    undefined,
  ],
])('where the unread messages begin: %j', (items, first) => {
  expect(
    firstUnread(
      items.map((more, i) => message(i + 1, more)),
      '1',
    ),
  ).toBe(first)
})

test('blocks in which nothing has changed stay the same ones, whatever comes around them', () => {
  const known = intoBlocks(run(10, 20))
  const grown = intoBlocks(
    [...run(1, 9), ...known.flatMap(({ messages }) => messages), message(21)],
    known,
  )
  expect(grown.flatMap(({ messages }) => messages).map(({ id }) => id)).toEqual(
    run(1, 21).map(({ id }) => id),
  )
  // The first had begun a day, the last has got a message.
  expect(grown.filter((block) => known.includes(block))).toEqual(known.slice(1, -1))
  expect(Math.max(...grown.map(({ messages }) => messages.length))).toBe(3)

  const long = intoBlocks(run(100, 400))
  const sections = intoSections(long)
  const longer = intoSections(
    intoBlocks([...run(1, 99), ...long.flatMap((block) => block.messages)], long),
    sections,
  )
  expect(longer.filter((section) => sections.includes(section))).toEqual(sections.slice(1))
})

test.each([
  [dayjs(), 'Сегодня'],
  [dayjs().subtract(1, 'day'), 'Вчера'],
  [dayjs('2019-06-03T12:00'), '3 июня 2019'],
])('the day of %s is %s', (date, label) => {
  expect(messengerDayLabel(date.valueOf())).toBe(label)
})

test('a message goes out without what stands around it', () => {
  expect(cleanHtmlString(' <p>a&nbsp;b</p>\n\n\n<p>c</p>\n')).toBe('<p>a b</p>\n<p>c</p>')
})

test.each([
  ['<p>a</p>\n<p></p><p>b > c</p>', undefined],
  ['<p>a</p>\n<p></p><p>b</p>', ['a', '', 'b']],
  ['<p>a&lt;b</p>', undefined],
  ['<p>a</p><img src="x">', undefined],
  ['<p style="color:red">a</p>', undefined],
  ['<p>www.bereg.ru</p>', undefined],
  ['a', undefined],
])('%s is shown as it stands: %j', (html, lines) => {
  expect(plainLines(html)).toEqual(lines)
})

type Messenger = ReturnType<typeof useMessengerStore>

const noMessage = { text: '', files: [], author: { id: '' }, deleted: false, draft: false }
test.each<[what: string, sent: unknown, read: unknown[]]>([
  ['nothing at all', null, []],
  ['rows that are none', [null, [], { text: 'a' }], []],
  ['a list with gaps', { 0: { id: 1 }, 3: { id: 2 } }, [{ id: 1 }, { id: 2 }]],
  ['only what isn’t empty', [{ id: 1, text: null, files: null, author: null }], [noMessage]],
  [
    'yes and no as numbers or text',
    [{ id: 1, draft: '0', read: 1 }],
    [{ draft: false, read: true }],
  ],
  ['a file without its name', [{ id: 1, files: [{ id: 5 }] }], [{ files: [{ id: 5, name: '' }] }]],
])('a chat is read whose portal sends %s', (_what, sent, read) => {
  const messages = readMessages(sent as MessageAnswer[])
  expect(messages).toMatchObject(read)
  expect(messages).toHaveLength(read.length)
})

test('news of a message leave alone what they don’t name', () => {
  expect(readNews({ id: 5, text: 'b' })).toEqual({ id: 5, text: 'b' })
})

test.each<
  [call: string, ask: (messenger: Messenger) => Promise<unknown>, odd: unknown[], none: unknown]
>([
  [
    'search',
    (messenger) => messenger.searchUsers({ term: 'а', page: 1 }),
    [{}, { users: null }, { users: { items: null } }],
    { items: [], hasMore: false },
  ],
  ['user/5/profile', (messenger) => messenger.getFullUserData(5), [{}, { profile: [] }], []],
  [
    'chat/5/messages/search',
    async (messenger) => {
      await messenger.searchMessage({ chatId: 5, term: 'а' })
      return messenger.foundMessages?.ids
    },
    [{}, { messages: null }, { messages: {} }],
    [],
  ],
])('an answer of %s without its list tells of none', async (call, ask, odd, none) => {
  for (const data of odd) {
    answerWith({ [`GET /api/v1/messenger/${call}`]: { data } })
    expect(await ask(useMessengerStore())).toEqual(none)
  }
})

test('a message without an answer keeps its place: what follows it waits, other chats don’t', async () => {
  vi.useFakeTimers()
  useAuthStore().$patch({ token: 'secret', userId: 1 })
  useNetworkStore().setStatus(true)
  const arrived: string[] = []
  const isAway = { 5: true, 6: false }
  const chat = (id: 5 | 6) => ({
    [`GET /api/v1/messenger/chat/${id}`]: { data: { chat: { id } } },
    [`POST /api/v1/messenger/chat/${id}/messages`]: async ({ data }: { data?: FormData }) => {
      if (isAway[id]) return { status: 503 }
      arrived.push(String(data!.get('text')))
      return { data: { message: { id: arrived.length, author: { id: 1 }, text: arrived.at(-1) } } }
    },
  })
  answerWith({ ...chat(5), ...chat(6) })
  provideStores({ messenger: async () => useMessengerStore })
  const { sendMessage } = useMessengerStore()
  const outgoing = () => [...outgoingTo(5), ...outgoingTo(6)].map(hasFailed)
  for (const [chatId, text] of [
    [5, 'a'],
    [5, 'b'],
    [6, 'c'],
  ] as const) {
    await sendInQueue(`chat/${chatId}`, sendMessage, { chatId, text, files: [] })
  }
  expect([arrived, outgoing()]).toEqual([['c'], [true, false]])
  isAway[5] = false
  await vi.advanceTimersByTimeAsync(60_000)
  expect([arrived, outgoing()]).toEqual([['c', 'a', 'b'], []])
  vi.useRealTimers()
})

test('a chat with a new message is at the top before anybody is back at the list', () => {
  const messenger = useMessengerStore()
  messenger.chats.items = [5, 6, 7]
  messenger.takeEvent(6, 'messenger.chat.message.create', { message: { id: 9, text: 'a' } })
  expect(messenger.chats.items).toEqual([6, 5, 7])
})

test('chats between the news and what is known aren’t skipped, however many have changed', async () => {
  const messenger = useMessengerStore()
  const newest = (ids: number[], changed: number) => ({
    data: {
      chats: {
        items: ids.map((id, i) => ({ id, user: {}, message: { id: i < changed ? id + 900 : id } })),
        finish: false,
      },
    },
  })
  const path = 'GET /api/v1/messenger/chat'
  answerWith({ [path]: newest([1, 2, 3, 4], 0) })
  messenger.chats.items = (await messenger.getChats(1)).items
  messenger.chats.page = 1
  answerWith({ [path]: newest([9, 1, 2], 1) })
  await messenger.refreshChats()
  expect(messenger.chats.items).toEqual([9, 1, 2, 3, 4])
  // Others have changed, too, and follow on the next page.
  answerWith({ [path]: newest([7, 3, 8], 3) })
  await messenger.refreshChats()
  expect([messenger.chats.items, messenger.chats.hasMore]).toEqual([[7, 3, 8], true])
})

test('a message that gives its place to another while its menu is open leaves no other dimmed', async () => {
  const onDropdownBackdrop = vi.fn()
  const bubble = mount(QvMessengerMessage, {
    props: { messageData: message(5, { deletable: true }), isOwn: true, onDropdownBackdrop },
    global: { provide: { [chatKey as symbol]: () => ({ id: 1, user: { id: 2 } }) } },
  })
  await bubble.get('.bubble').trigger('contextmenu')
  bubble.unmount()
  expect(onDropdownBackdrop.mock.calls).toEqual([[true], [false]])
})
