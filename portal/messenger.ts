import { exampleFile, keepFile } from './files'
import {
  findById,
  notFound,
  paged,
  portalModule,
  readForm,
  refuse,
  seconds,
  signedIn,
  type Call,
} from './http'
import { exampleChats, type Chat, type ChatMessage } from './messenger-chats'
import { fullName, signIns, type Person } from './people'
import { emptyStreams, publish, streams, type StreamsWorld } from './streams'
import { personOf, personRecord, personSummary, statusRecords } from './users'
import type { World } from './world'
import { fileRecord } from './writing'

export interface MessengerWorld {
  /** Ids of the people who have accepted the rules. */
  agreements: Set<number>
  chats: Chat[]
  lastId: number
  streams: StreamsWorld
}

export function exampleMessenger(people: Person[]): MessengerWorld {
  const newcomers = [signIns.newcomer.login, signIns.storeReviewer.login]
  return {
    agreements: new Set(
      people.filter(({ login }) => !newcomers.includes(login)).map(({ id }) => id),
    ),
    ...exampleChats(people),
    streams: emptyStreams(),
  }
}

export const messenger = portalModule()
messenger.route('/', streams)

const base = '/api/v1/messenger'

function unread({ messages, read }: Chat, reader: number): number {
  const last = read.get(reader) ?? 0
  return messages.filter(({ id, author, deleted }) => author !== reader && id > last && !deleted)
    .length
}

const chatsOf = ({ messenger }: World, person: Person) =>
  messenger.chats.filter(({ members }) => members.includes(person.id))

messenger.get(base, (c) => {
  const me = signedIn(c)
  const { world } = c.var
  return c.json({
    data: {
      newMessagesCount: chatsOf(world, me).reduce((sum, chat) => sum + unread(chat, me.id), 0),
      available: true,
      // True as long as the rules of the messenger are not accepted.
      agreement: !world.messenger.agreements.has(me.id),
    },
  })
})

messenger.get(`${base}/agreement`, (c) =>
  c.json({ accepted: c.var.world.messenger.agreements.has(signedIn(c).id) }),
)
messenger.post(`${base}/agreement`, (c) => {
  c.var.world.messenger.agreements.add(signedIn(c).id)
  return c.json({ accepted: true })
})

function attachment(c: Call, file: number | string) {
  if (typeof file === 'string') return exampleFile(c, 0, file)
  const uploaded = c.var.world.files.find(({ id }) => id === file)
  return uploaded ? fileRecord(c, uploaded) : refuse(c, 404, notFound)
}

function messageRecord(c: Call, chat: Chat, message: ChatMessage, draft = false) {
  const { id, author, text, files, created, modified, deleted } = message
  const receiver = chat.members.find((member) => member !== author)!
  const person = personOf(c, author)
  return {
    id,
    text: deleted ? '' : text,
    files: deleted
      ? []
      : files.map((file, i) => {
          const record = attachment(c, file)
          return record.id === 0 ? { ...record, id: `${id}-${i}` } : record
        }),
    author: personSummary(c, person),
    created: seconds(created),
    read: (chat.read.get(receiver) ?? 0) >= id,
    modified,
    deleted,
    deletable: !deleted,
    editable: !deleted,
    draft,
  }
}

function otherOf(c: Call, chat: Chat, me: Person): Person {
  return personOf(
    c,
    chat.members.find((member) => member !== me.id)!,
  )
}

function chatRecord(c: Call, chat: Chat, me: Person) {
  const other = otherOf(c, chat, me)
  const status = statusRecords(c).find(({ id }) => id === other.statusId)
  const draft = chat.drafts.get(me.id)
  const last = chat.messages.at(-1)
  return {
    id: chat.id,
    user: {
      ...personSummary(c, other),
      available: !other.deleted,
      lastSeen: seconds(new Date(Date.now() - other.id * 47 * 60_000)),
      userStatus: status && { emoji: status.emoji },
    },
    writable: !other.deleted,
    new: unread(chat, me.id),
    lastMessageId: chat.read.get(me.id),
    message: draft ? messageRecord(c, chat, draft, true) : last && messageRecord(c, chat, last),
  }
}

const lastTime = (chat: Chat, me: number) =>
  Math.max(
    ...[chat.messages.at(-1), chat.drafts.get(me)].map((last) => last?.created.getTime() ?? 0),
  )

messenger.get(`${base}/chat`, (c) => {
  const me = signedIn(c)
  const all = chatsOf(c.var.world, me)
    .filter((chat) => lastTime(chat, me.id) > 0)
    .sort((a, b) => lastTime(b, me.id) - lastTime(a, me.id))
  const after = all.findIndex(({ id }) => String(id) === c.req.query('chat')) + 1
  const end = after + (Number(c.req.query('pageSize')) || 20)
  return c.json({
    chats: {
      items: all.slice(after, end).map((chat) => chatRecord(c, chat, me)),
      start: after === 0,
      finish: end >= all.length,
    },
  })
})

messenger.get(`${base}/search`, (c) => {
  const me = signedIn(c)
  const words = (c.req.query('term') ?? '').toLowerCase().split(/\s+/)
  const found = c.var.world.people.filter(
    (person) =>
      person !== me &&
      !person.deleted &&
      words.every((word) => fullName(person).toLowerCase().includes(word)),
  )
  const { items, pagination } = paged(c, found)
  return c.json({
    users: {
      items: items.map((person) => ({
        ...personSummary(c, person),
        subtitle: `${person.position}<br>${person.department}`,
      })),
      pagination,
    },
  })
})

/** The requested messages of a chat. The last page ends with the user's draft. */
function chatPage(c: Call, chat: Chat) {
  const me = signedIn(c)
  const size = Number(c.req.query('pageSize')) || 20
  const pointer = c.req.query('pointer')
  const all = chat.messages
  const at = all.findIndex(({ id }) => String(id) === c.req.query('message'))

  let [from, to] = [all.length - size, all.length]
  if (at >= 0 && pointer === 'back') [from, to] = [at - size, at]
  if (at >= 0 && pointer === 'front') [from, to] = [at + 1, at + 1 + size]
  if (at >= 0 && pointer === 'both') [from, to] = [at - size / 2, at + size / 2]
  from = Math.max(0, from)

  const items = all.slice(from, to).map((message) => messageRecord(c, chat, message))
  const draft = chat.drafts.get(me.id)
  if (draft && to >= all.length) items.push(messageRecord(c, chat, draft, true))
  return c.json({
    chat: chatRecord(c, chat, me),
    messages: {
      items,
      pagination: {
        start: pointer === 'front' ? null : from === 0,
        finish: pointer === 'back' ? null : to >= all.length,
      },
    },
  })
}

/** Opens the chat with a person and creates it if there is none. */
messenger.get(`${base}/user/:id`, (c) => {
  const me = signedIn(c)
  const { people, messenger } = c.var.world
  const other = people.find(({ id }) => String(id) === c.req.param('id'))
  if (!other || other === me) return refuse(c, 404, notFound)
  let chat = chatsOf(c.var.world, me).find(({ members }) => members.includes(other.id))
  if (!chat) {
    const id = 1 + Math.max(0, ...messenger.chats.map((chat) => chat.id))
    chat = { id, members: [me.id, other.id], messages: [], read: new Map(), drafts: new Map() }
    messenger.chats.push(chat)
  }
  return chatPage(c, chat)
})

messenger.get(`${base}/user/:id/profile`, (c) => {
  const me = signedIn(c)
  const person = findById(c, c.var.world.people)
  const fields = personRecord(c, person, me).fields.map((field) =>
    field.type === 'date' ? { ...field, value: { date: field.value } } : field,
  )
  return c.json({
    profile: { fields: [...fields, { name: 'socials', type: 'socials', value: {} }] },
  })
})

const findChat = (c: Call) => findById(c, chatsOf(c.var.world, signedIn(c)))

messenger.get(`${base}/chat/:id`, (c) => chatPage(c, findChat(c)))

messenger.get(`${base}/chat/:id/messages/search`, (c) => {
  const term = (c.req.query('term') ?? '').toLowerCase()
  const found = findChat(c).messages.filter(
    ({ text, deleted }) =>
      !deleted &&
      text
        .replace(/<[^>]*>/g, '')
        .toLowerCase()
        .includes(term),
  )
  return c.json({ messages: found.map(({ id }) => id) })
})

function findMessage(c: Call): { me: Person; chat: Chat; message: ChatMessage } {
  const me = signedIn(c)
  for (const chat of chatsOf(c.var.world, me)) {
    const message = chat.messages.find(({ id }) => String(id) === c.req.param('id'))
    if (message) return { me, chat, message }
  }
  return refuse(c, 404, notFound)
}

/** Marks the chat as read up to the message. */
messenger.get(`${base}/message/:id`, (c) => {
  const { me, chat, message } = findMessage(c)
  if ((chat.read.get(me.id) ?? 0) < message.id) {
    chat.read.set(me.id, message.id)
    publishToChat(c.var.world, chat, 'messenger.chat.read', { user: me.id, current: message.id })
  }
  return c.json({ message: messageRecord(c, chat, message) })
})

/** An event for everybody who has the chat open. */
function publishToChat(world: World, chat: Chat, name: string, data: Record<string, unknown>) {
  publish(world, `/messenger/chat/${chat.id}`, { name, data })
}
/** An event for both members, wherever they are in the app. */
function publishToMembers(world: World, chat: Chat, name: string) {
  for (const member of chat.members) publish(world, `/user/${member}`, { name, data: {} })
}

function assertOwn(c: Call, isOwn: boolean) {
  if (isOwn) return
  refuse(c, 403, {
    ru: 'Это сообщение нельзя изменить',
    en: 'This message can’t be changed',
    ky: 'Бул билдирүүнү өзгөртүүгө болбойт',
    uz: 'Bu xabarni o‘zgartirib bo‘lmaydi',
  })
}

async function readMessage(c: Call) {
  const form = await readForm(c)
  const files: number[] = []
  for (let i = 0; form.text(`files[${i}]`); i++) files.push(Number(form.text(`files[${i}]`)))
  return { text: form.text('text'), files, isDraft: form.text('draft') === 'true' }
}

messenger.delete(`${base}/message/:id`, (c) => {
  const { me, chat, message } = findMessage(c)
  assertOwn(c, message.author === me.id)
  message.deleted = true
  publishToChat(c.var.world, chat, 'messenger.chat.message.delete', { message: { id: message.id } })
  publishToMembers(c.var.world, chat, 'messenger.chat.message.delete')
  return c.json({})
})

messenger.post(`${base}/message/:id`, async (c) => {
  const { me, chat, message } = findMessage(c)
  assertOwn(c, message.author === me.id && !message.deleted)
  const { text, files } = await readMessage(c)
  // Example files have no id and can't be removed.
  const exampleFiles = message.files.filter((file) => typeof file === 'string')
  Object.assign(message, {
    text,
    files: [...exampleFiles, ...files.filter((id) => id > 0)],
    modified: true,
  })
  const record = messageRecord(c, chat, message)
  publishToChat(c.var.world, chat, 'messenger.chat.message.modify', { message: record })
  return c.json({ message: record })
})

messenger.post(`${base}/chat/:id/messages`, async (c) => {
  const chat = findChat(c)
  const me = signedIn(c)
  const { messenger } = c.var.world
  const { text, files, isDraft } = await readMessage(c)
  if (otherOf(c, chat, me).deleted) {
    return refuse(c, 403, {
      ru: 'Этот сотрудник больше не работает в компании',
      en: 'This person no longer works here',
      ky: 'Бул кызматкер мындан ары компанияда иштебейт',
      uz: 'Bu xodim endi kompaniyada ishlamaydi',
    })
  }
  const message: ChatMessage = {
    id: ++messenger.lastId,
    author: me.id,
    text,
    files,
    created: new Date(),
    modified: false,
    deleted: false,
  }
  if (isDraft) {
    if (text || files.length > 0) chat.drafts.set(me.id, message)
    else chat.drafts.delete(me.id)
    return c.json({ message: messageRecord(c, chat, message, true) })
  }
  chat.messages.push(message)
  chat.read.set(me.id, message.id)
  const record = messageRecord(c, chat, message)
  publishToChat(c.var.world, chat, 'messenger.chat.message.create', { message: record })
  publishToMembers(c.var.world, chat, 'messenger.chat.message.create')
  return c.json({ message: record })
})

messenger.post('/api/v1/file/upload', async (c) => {
  signedIn(c)
  const file = (await readForm(c)).file('file')
  if (!file) return refuse(c, 400, notFound)
  return c.json({ file: fileRecord(c, await keepFile(c.var.world, file)) })
})
