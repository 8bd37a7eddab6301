import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { hasFailed, sendInQueue } from '@/core/offline/unsent-items'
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
  parseMessage,
  parseMessages,
  parseMessageUpdate,
} from './chat'
import type { MessageAnswer, MessagePage, MessengerMessage, PageOptions } from './chat'
import QvMessengerMessage from './components/QvMessengerMessage.vue'
import { messengerDayLabel } from './day-label'
import { chatKey } from './message-actions'
import { outgoingTo } from './outbox'
import { useMessengerStore } from './store'

vi.mock('@/core/router/current', () => ({ currentPage: () => ({ meta: {} }) }))

const message = (id: number, more: Partial<MessengerMessage> = {}): MessengerMessage => ({
  ...parseMessage({ id, created: String(1_750_000_000 + id) }),
  ...more,
})
const range = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, i) => message(from + i))
/** '5-9' are the messages 5 to 9. ^ stands for `hasFirst`, $ for `hasLast`. */
function page(text: string): MessagePage {
  const [from, to] = text.replace(/[\^$]/g, '').split('-').map(Number)
  return { items: range(from!, to!), hasFirst: text[0] === '^', hasLast: text.endsWith('$') }
}
const asText = ({ items, hasFirst, hasLast }: MessagePage) =>
  `${hasFirst ? '^' : ''}${items.map(({ id }) => id).join()}${hasLast ? '$' : ''}`

const back: PageOptions = { message: 4, pointer: 'back' }
const front: PageOptions = { message: 6, pointer: 'front' }
test.each([
  // Older and newer pages, also with messages that are loaded already.
  ['4-6$', '^1-3', back, '^1,2,3,4,5,6$'],
  ['4-6$', '2-4', back, '2,3,4,5,6$'],
  ['^4-6', '7-8$', front, '^4,5,6,7,8$'],
  // A page without new messages ends the chat, even if the portal doesn't report the end.
  ['4-6$', '4-5', back, '^4,5,6$'],
  ['^4-6', '5-6', front, '^4,5,6$'],
  // Another part of the chat has been opened meanwhile.
  ['50-52', '^1-3', back, '50,51,52'],
  // The latest messages, or those around one: joined if they overlap, otherwise replaced.
  ['^1-5$', '4-8$', {}, '^1,2,3,4,5,6,7,8$'],
  ['^1-8$', '5-7', {}, '^1,2,3,4,5,6,7,8$'],
  ['1-3$', '6-8$', {}, '6,7,8$'],
  ['^1-9$', '^1-9$', {}, '^1,2,3,4,5,6,7,8,9$'],
  ['7-9$', '3-8', { message: 5, pointer: 'both' }, '3,4,5,6,7,8,9$'],
] as const)('joins the loaded messages %s with the page %s', (loaded, answer, options, joined) => {
  expect(asText(joinPage(page(loaded), page(answer), options))).toBe(joined)
})

test('a live message after a gap doesn’t hide the gap', () => {
  const live = putMessage(page('^1-3$'), message(9))
  expect(asText(joinPage(live, page('6-9$')))).toBe('6,7,8,9$')
})

test('the loaded messages stay for a reader who has scrolled up', () => {
  const loaded = page('1-3$')
  expect(asText(joinPage(loaded, page('6-8$'), {}, true))).toBe('1,2,3')
  expect(asText(joinPage(loaded, page('2-5$'), {}, true))).toBe('1,2,3,4,5$')
})

test('messages written at the same time have the portal’s order', () => {
  const [mine, theirs] = [message(4, { created: 5000 }), message(5, { created: 5000 })]
  const items = range(1, 3).map((item) => ({ ...item, created: 1000 }))
  const before = { ...page('1-3$'), items }
  expect(asText(putMessage(putMessage(before, theirs), mine))).toBe('1,2,3,4,5$')
})

test('a message is added once, and not after a gap', () => {
  const twice = putMessage(page('1-3$'), message(3, { text: 'b' }))
  expect([asText(twice), twice.items[2]!.text]).toEqual(['1,2,3$', 'b'])
  expect(asText(putMessage(page('1-3'), message(9)))).toBe('1,2,3')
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
])('finds the first unread message of %j', (items, first) => {
  expect(
    firstUnread(
      items.map((more, i) => message(i + 1, more)),
      '1',
    ),
  ).toBe(first)
})

test('unchanged blocks and sections stay the same objects', () => {
  const known = intoBlocks(range(10, 20))
  const grown = intoBlocks(
    [...range(1, 9), ...known.flatMap(({ messages }) => messages), message(21)],
    known,
  )
  expect(grown.flatMap(({ messages }) => messages).map(({ id }) => id)).toEqual(
    range(1, 21).map(({ id }) => id),
  )
  // The first no longer begins a day, the last has a new message.
  expect(grown.filter((block) => known.includes(block))).toEqual(known.slice(1, -1))
  expect(Math.max(...grown.map(({ messages }) => messages.length))).toBe(3)

  const long = intoBlocks(range(100, 400))
  const sections = intoSections(long)
  const longer = intoSections(
    intoBlocks([...range(1, 99), ...long.flatMap((block) => block.messages)], long),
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

test('a message is sent without outer spaces, and with its blank lines', () => {
  const html = ' <p>a&nbsp;b</p>\n\n\n<p>&nbsp;</p>\n<p>c</p>\n'
  expect(cleanHtmlString(html)).toBe('<p>a b</p>\n<p> </p>\n<p>c</p>')
})

test.each([
  ['<p>a</p>\n<p></p><p>b > c</p>', undefined],
  ['<p>a</p>\n<p></p><p>b</p>', ['a', '', 'b']],
  ['<p>a&lt;b</p>', undefined],
  ['<p>a</p><img src="x">', undefined],
  ['<p style="color:red">a</p>', undefined],
  ['<p>www.bereg.ru</p>', undefined],
  ['a', undefined],
])('the plain lines of %s are %j', (html, lines) => {
  expect(plainLines(html)).toEqual(lines)
})

type Messenger = ReturnType<typeof useMessengerStore>

const noMessage = { text: '', files: [], author: { id: '' }, deleted: false, draft: false }
test.each<[what: string, answer: unknown, parsed: unknown[]]>([
  ['null', null, []],
  ['items without an id', [null, [], { text: 'a' }], []],
  ['a numbered list', { 0: { id: 1 }, 3: { id: 2 } }, [{ id: 1 }, { id: 2 }]],
  ['empty fields', [{ id: 1, text: null, files: null, author: null }], [noMessage]],
  ['booleans as numbers or text', [{ id: 1, draft: '0', read: 1 }], [{ draft: false, read: true }]],
  ['a file without a name', [{ id: 1, files: [{ id: 5 }] }], [{ files: [{ id: 5, name: '' }] }]],
])('parses messages with %s', (_what, answer, parsed) => {
  const messages = parseMessages(answer as MessageAnswer[])
  expect(messages).toMatchObject(parsed)
  expect(messages).toHaveLength(parsed.length)
})

test('an update contains only the fields that were sent', () => {
  expect(parseMessageUpdate({ id: 5, text: 'b' })).toEqual({ id: 5, text: 'b' })
})

test.each<
  [
    call: string,
    load: (messenger: Messenger) => Promise<unknown>,
    answers: unknown[],
    empty: unknown,
  ]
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
])('an answer of %s without its list counts as empty', async (call, load, answers, empty) => {
  for (const data of answers) {
    answerWith({ [`GET /api/v1/messenger/${call}`]: { data } })
    expect(await load(useMessengerStore())).toEqual(empty)
  }
})

test('messages of a chat wait for an unanswered one, those of other chats don’t', async () => {
  vi.useFakeTimers()
  useAuthStore().$patch({ token: 'secret', userId: 1 })
  useNetworkStore().setStatus(true)
  const arrived: string[] = []
  const isDown = { 5: true, 6: false }
  const chat = (id: 5 | 6) => ({
    [`GET /api/v1/messenger/chat/${id}`]: { data: { chat: { id } } },
    [`POST /api/v1/messenger/chat/${id}/messages`]: async ({ data }: { data?: FormData }) => {
      if (isDown[id]) return { status: 503 }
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
  isDown[5] = false
  await vi.advanceTimersByTimeAsync(60_000)
  expect([arrived, outgoing()]).toEqual([['c', 'a', 'b'], []])
  vi.useRealTimers()
})

test('a live message moves its chat to the top of the list', () => {
  const messenger = useMessengerStore()
  messenger.chats.items = [5, 6, 7]
  messenger.handleEvent(6, 'messenger.chat.message.create', { message: { id: 9, text: 'a' } })
  expect(messenger.chats.items).toEqual([6, 5, 7])
})

test('refreshing the list skips no chats, however many have changed', async () => {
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
  // More chats have changed than fit on a page: the others follow on the next one.
  answerWith({ [path]: newest([7, 3, 8], 3) })
  await messenger.refreshChats()
  expect([messenger.chats.items, messenger.chats.hasMore]).toEqual([[7, 3, 8], true])
})

test('a message that disappears while its menu is open no longer dims the others', async () => {
  const onDropdownBackdrop = vi.fn()
  const bubble = mount(QvMessengerMessage, {
    props: { messageData: message(5, { deletable: true }), isOwn: true, onDropdownBackdrop },
    global: { provide: { [chatKey as symbol]: () => ({ id: 1, user: { id: 2 } }) } },
  })
  await bubble.get('.bubble').trigger('contextmenu')
  bubble.unmount()
  expect(onDropdownBackdrop.mock.calls).toEqual([[true], [false]])
})
