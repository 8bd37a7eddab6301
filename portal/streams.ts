import { streamSSE } from 'hono/streaming'
import { portalModule, readForm, refuse, signedIn } from './http'
import type { World } from './world'

/** An event that the portal sends by itself. */
interface LiveEvent {
  name: string
  data: Record<string, unknown>
}

type Listener = (topic: string, event: LiveEvent) => unknown

export interface StreamsWorld {
  /** Topic by the ticket in the stream's address. */
  tickets: Map<string, string>
  /** Open streams, and journeys that pass events on to their page. */
  listeners: Set<Listener>
}

export function emptyStreams(): StreamsWorld {
  return { tickets: new Map(), listeners: new Set() }
}

/** Topics are paths: "/user/5", "/messenger/chat/12". */
export function publish(world: World, topic: string, event: LiveEvent): void {
  for (const listen of world.messenger.streams.listeners) void listen(topic, event)
}

export const streams = portalModule()

/** Address of a stream of one topic. */
streams.post('/api/v1/mercure', async (c) => {
  const me = signedIn(c)
  const { messenger } = c.var.world
  const form = await readForm(c)
  const topic = form.text('topics[0]').replace(c.var.origin, '')
  const chat = messenger.chats.find(({ id }) => topic === `/messenger/chat/${id}`)
  if (topic !== `/user/${me.id}` && !chat?.members.includes(me.id)) {
    return refuse(c, 403, {
      ru: 'Эти события видят только участники',
      en: 'Only participants see these events',
      ky: 'Бул окуяларды катышуучулар гана көрөт',
      uz: 'Bu voqealarni faqat ishtirokchilar ko‘radi',
    })
  }
  const ticket = crypto.randomUUID()
  messenger.streams.tickets.set(ticket, topic)
  const url = new URL('/.well-known/mercure', c.var.origin)
  url.searchParams.set('topic', topic)
  url.searchParams.set('authorization', ticket)
  return c.json({ url: url.href })
})

streams.get('/.well-known/mercure', (c) => {
  const { tickets, listeners } = c.var.world.messenger.streams
  const topic = tickets.get(c.req.query('authorization') ?? '')
  if (topic === undefined) return c.body(null, 401)
  return streamSSE(c, async (stream) => {
    const listen: Listener = (about, event) => {
      if (about === topic) return stream.writeSSE({ data: JSON.stringify(event) })
    }
    listeners.add(listen)
    stream.onAbort(() => void listeners.delete(listen))
    // Regular comments keep the connection open and show when it has closed.
    while (!stream.aborted) {
      await stream.write(':\n\n')
      await stream.sleep(15_000)
    }
  })
})
