import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { HTTPException } from 'hono/http-exception'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { avatars } from './avatars'
import { birthdays } from './birthdays'
import { blogs } from './blogs'
import { brainbattle } from './brainbattle'
import { catalog } from './catalog'
import { checklists } from './checklists'
import { comments } from './comments'
import { communities } from './communities'
import { core } from './core'
import { dashboard } from './dashboard'
import { dayQuestion } from './day-question'
import { dialogs } from './dialogs'
import { documents } from './documents'
import { efficiency } from './efficiency'
import { events } from './events'
import { feedback360 } from './feedback360'
import { files } from './files'
import { helpfulResources } from './helpful-resources'
import { hotkeys } from './hotkeys'
import { notFound, say, type PortalEnv } from './http'
import { indexHappiness } from './index-happiness'
import { lessons } from './lessons'
import { library } from './library'
import { loyalty } from './loyalty'
import { mailService } from './mail-service'
import { inOwnManner, withoutEmpty, type ListManner } from './manners'
import { messenger } from './messenger'
import { modules } from './modules'
import { news } from './news'
import { notices } from './notices'
import { notificationManager } from './notification-manager'
import { nps } from './nps'
import { onboarding } from './onboarding'
import { pages } from './pages'
import { passwords } from './passwords'
import { photoReports } from './photo-reports'
import { pictures } from './pictures'
import { studyPlans } from './plan'
import { planPeople } from './plan-people'
import { developmentPlans } from './plans'
import { polls } from './poll'
import { profiles } from './profile'
import { pulse } from './pulse'
import { push } from './push'
import { quests } from './quest'
import { quizzes } from './quiz'
import { rating } from './rating'
import { saved } from './saved'
import { search } from './search'
import { session } from './session'
import { stars } from './stars'
import { statistics } from './statistics'
import { study } from './study'
import { tasks } from './task'
import { team } from './team'
import { tests } from './tests'
import type { Language } from './texts'
import { tilda } from './tilda'
import { users } from './users'
import { createWorld, type World } from './world'
import { writing } from './writing'

/**
 * Each module answers its calls from a file of its own, which also holds its example data (joined in
 * world.ts). `pages` takes what is left and stays last.
 */
const parts = [
  core,
  session,
  passwords,
  modules,
  users,
  avatars,
  files,
  pictures,
  onboarding,
  notices,
  statistics,
  hotkeys,
  push,
  messenger,
  mailService,
  saved,
  lessons,
  writing,
  communities,
  dashboard,
  birthdays,
  blogs,
  brainbattle,
  catalog,
  checklists,
  comments,
  dayQuestion,
  developmentPlans,
  planPeople,
  dialogs,
  documents,
  efficiency,
  events,
  feedback360,
  helpfulResources,
  indexHappiness,
  library,
  loyalty,
  news,
  notificationManager,
  nps,
  photoReports,
  polls,
  profiles,
  pulse,
  quests,
  quizzes,
  rating,
  search,
  stars,
  study,
  studyPlans,
  tasks,
  team,
  tests,
  tilda,
  pages,
]

export interface PortalRequest {
  method: string
  path: string
  query: URLSearchParams
  headers: Headers
  body: FormData | string | null
}

export interface Portal {
  fetch(request: Request): Promise<Response>
  /** The world that the answers come from; a test reads and changes it. */
  world: World
  /** Every request that came, oldest first. */
  requests: PortalRequest[]
  /**
   * Makes the calls that match (a method and a path with `*`, as in 'GET /api/v1/user/*') late,
   * refused, or cut off without an answer. Returns a function that mends it; what is late by then
   * is answered at once. A refusal or a lost answer meets one call at least, also one that is still on
   * its way when it is mended.
   */
  slow(call: string, ms: number): (() => void) & { /** The first has come. */ met: Promise<void> }
  refuse(call: string, status: number, body?: unknown): () => void
  cut(call: string): () => void
  /** The portal does what it is asked, and the answer gets lost. */
  lose(call: string): () => void
}

interface Trouble {
  call: RegExp
  mended: Promise<void>
  late?: number
  refusal?: { status: number; body: unknown }
  isCut?: boolean
  isLost?: boolean
  meet: () => void
  hasMet?: boolean
  isMended?: boolean
}

/** The stand-in for a company's portal: a fresh world each time. */
export function createPortal({
  origin,
  lists = [],
}: { origin?: string; lists?: readonly ListManner[] } = {}): Portal {
  const world = createWorld()
  const app = createApp(world, lists, origin)
  const requests: PortalRequest[] = []
  const troubles = new Set<Trouble>()

  function trouble(call: string, kind: Omit<Trouble, 'call' | 'mended' | 'meet'>) {
    const pattern = call.split('*').map((text) => text.replace(/[.+?^${}()|[\]\\]/g, '\\$&'))
    let answerNow = () => {}
    const mended = new Promise<void>((resolve) => (answerNow = resolve))
    let meet = () => {}
    const met = new Promise<void>((resolve) => (meet = resolve))
    const made: Trouble = { call: new RegExp(`^${pattern.join('.*')}$`), mended, meet, ...kind }
    troubles.add(made)
    const mend = () => {
      made.isMended = true
      if (made.hasMet || !(made.refusal || made.isLost)) troubles.delete(made)
      answerNow()
    }
    return Object.assign(mend, { met })
  }

  return {
    world,
    requests,
    slow: (call, ms) => trouble(call, { late: ms }),
    refuse: (call, status, body = {}) => trouble(call, { refusal: { status, body } }),
    cut: (call) => trouble(call, { isCut: true }),
    lose: (call) => trouble(call, { isLost: true }),
    async fetch(request) {
      if (request.method === 'OPTIONS') return app.fetch(request)
      const { pathname: path, searchParams: query, origin: address } = new URL(request.url)
      const { movedTo } = world.settings
      if (movedTo && address !== movedTo && path !== '/api/v1/quorvane/info')
        throw new TypeError('Failed to fetch')
      const { method, headers } = request
      const record: PortalRequest = { method, path, query, headers, body: null }
      requests.push(record)
      record.body = await readBody(request)

      const met = [...troubles].filter(({ call }) => call.test(`${method} ${path}`))
      for (const one of met) {
        one.hasMet = true
        one.meet()
        if (one.isMended) troubles.delete(one)
      }
      await Promise.all(
        met.map(({ late, mended }) =>
          late ? Promise.race([mended, new Promise((resolve) => setTimeout(resolve, late))]) : null,
        ),
      )
      if (met.some(({ isCut }) => isCut)) throw new TypeError('Failed to fetch')
      const refusal = met.filter(({ refusal }) => refusal).at(-1)?.refusal
      const answer = await app.fetch(request, { refusal })
      if (met.some(({ isLost }) => isLost)) throw new TypeError('Failed to fetch')
      return answer
    },
  }
}

async function readBody(request: Request): Promise<PortalRequest['body']> {
  const copy = request.clone()
  const isForm = /form/.test(request.headers.get('Content-Type') ?? '')
  return isForm ? copy.formData() : (await copy.text()) || null
}

function createApp(world: World, lists: readonly ListManner[], origin?: string) {
  // Likes are sent with a slash at the end, too.
  const app = new Hono<PortalEnv>({ strict: false })
  app.use(
    cors({
      origin: (asking) => asking,
      allowHeaders: ['Authorization', 'Locale', 'Content-Type'],
      allowMethods: ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'],
      credentials: true,
    }),
  )
  app.use(async (c, next) => {
    const { langs, locale, movedTo } = world.settings
    const asked = c.req.header('Locale') as Language
    c.set('world', world)
    c.set('lists', lists)
    c.set('origin', movedTo || (origin ?? new URL(c.req.url).origin))
    c.set('language', langs.includes(asked) ? asked : locale)
    const refusal = c.env?.refusal
    if (refusal) return c.json(refusal.body, refusal.status as ContentfulStatusCode)
    await next()
    if (!c.res.headers.get('Content-Type')?.includes('json')) return
    const told = await c.res.json()
    const answer = JSON.stringify(inOwnManner(lists.includes('lean') ? withoutEmpty(told) : told))
    // What people write to each other names the portal by its address.
    c.res = new Response(answer.replaceAll('https://bereg.example/', `${c.var.origin}/`), c.res)
  })
  for (const part of parts) app.route('/', part)
  app.notFound((c) => c.json({ message: say(c, notFound) }, 404))
  app.onError((error, c) => {
    const status = error instanceof HTTPException ? error.status : 500
    return c.json({ message: status === 500 ? String(error.stack) : error.message }, status)
  })
  return app
}
