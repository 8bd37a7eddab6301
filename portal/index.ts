/*
 * Joins the modules into one Hono app over a fresh world and puts a simulated network in front of
 * it. `Portal.fetch` records a request, applies the faults that match it and passes it to the app.
 * There, one middleware sets the variables that modules read, lets the module answer, and then
 * reshapes JSON answers to the chosen manners. Tests steer all this through the returned object,
 * which shares its world, request list and faults with `fetch`.
 */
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
import {
  asRealPortal,
  withDeletedPeople,
  withMarkup,
  withoutEmpty,
  type ListManner,
} from './manners'
import { messenger } from './messenger'
import { modules } from './modules'
import { news } from './news'
import { notices } from './notices'
import { notificationManager } from './notification-manager'
import { nps } from './nps'
import { onboarding } from './onboarding'
import { pages } from './pages'
import { passwords } from './passwords'
import { fullName } from './people'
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
 * Each module has its calls and example data in a file of its own; world.ts joins the data. `pages` answers
 * all other addresses and stays last.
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
  /**
   * Null for an empty body, and also until the body has been read.
   */
  body: FormData | string | null
}

export interface Portal {
  fetch(request: Request): Promise<Response>
  /** The portal's data; tests read and change it. */
  world: World
  /** Every request that came, oldest first. */
  requests: PortalRequest[]
  /**
   * Faults for the calls that match a method and a path with `*`, as 'GET /api/v1/user/*'. Each lasts until the
   * returned function is called, or with `times: 1` for one call. `fail` and `loseAnswer` affect at least one call,
   * even if they are ended before it.
   */
  delay(call: string, ms: number, options?: FaultOptions): Fault
  /** The portal handles the call at once, but its answer takes as long. */
  delayAnswer(call: string, ms: number, options?: FaultOptions): Fault
  fail(call: string, status: number, body?: unknown, options?: FaultOptions): Fault
  /** The portal can't be reached. */
  disconnect(call: string, options?: FaultOptions): Fault
  /** The portal handles the call, but its answer is lost. */
  loseAnswer(call: string, options?: FaultOptions): Fault
}

interface FaultOptions {
  times?: 1
}

/** Ends the fault; delayed calls are answered at once. */
type Fault = (() => void) & {
  /** Resolves with the first matching call. */ received: Promise<void>
}

interface FaultState {
  /**
   * Tested against the method and path, as `GET /files/a.pdf`, without the query.
   */
  call: RegExp
  /**
   * Resolved by ending the fault; a call that is waiting out a delay goes on then.
   */
  ended: Promise<void>
  delay?: number
  answerDelay?: number
  failure?: { status: number; body: unknown }
  isDisconnected?: boolean
  losesAnswer?: boolean
  receive: () => void
  wasReceived?: boolean
  /**
   * The fault is to be removed by the next call that matches it. It can be set while `ended` is
   * still pending, as for `times: 1`.
   */
  isEnded?: boolean
}

/** A mock portal with example data of its own. */
export function createPortal({
  origin,
  lists = [],
}: { origin?: string; lists?: readonly ListManner[] } = {}): Portal {
  const world = createWorld()
  const app = createApp(world, lists, origin)
  const requests: PortalRequest[] = []
  // Keeps the order in which faults were added, which decides between several failures.
  const faults = new Set<FaultState>()

  function addFault(
    call: string,
    kind: Pick<FaultState, 'delay' | 'answerDelay' | 'failure' | 'isDisconnected' | 'losesAnswer'>,
    { times }: FaultOptions = {},
  ): Fault {
    const pattern = call.split('*').map((text) => text.replace(/[.+?^${}()|[\]\\]/g, '\\$&'))
    let answerNow = () => {}
    // A promise runs its function at once, so `answerNow` is the real resolver before anybody can
    // call `end`.
    const ended = new Promise<void>((resolve) => (answerNow = resolve))
    let receive = () => {}
    const received = new Promise<void>((resolve) => (receive = resolve))
    // A fault for one call counts as ended from the start, so the first matching call removes it.
    // Its `ended` promise stays open, so that call still waits the full delay.
    const isEnded = times === 1
    const fault: FaultState = {
      call: new RegExp(`^${pattern.join('.*')}$`),
      ended,
      receive,
      isEnded,
      ...kind,
    }
    faults.add(fault)
    const end = () => {
      fault.isEnded = true
      // A failure or lost answer that no call has met yet stays in the set, marked as ended, and
      // hits the next matching call. Other faults go at once.
      if (fault.wasReceived || !(fault.failure || fault.losesAnswer)) faults.delete(fault)
      answerNow()
    }
    return Object.assign(end, { received })
  }

  return {
    world,
    requests,
    delay: (call, ms, options) => addFault(call, { delay: ms }, options),
    delayAnswer: (call, ms, options) => addFault(call, { answerDelay: ms }, options),
    fail: (call, status, body = {}, options) =>
      addFault(call, { failure: { status, body } }, options),
    disconnect: (call, options) => addFault(call, { isDisconnected: true }, options),
    loseAnswer: (call, options) => addFault(call, { losesAnswer: true }, options),
    async fetch(request) {
      // Preflight requests of a browser are neither recorded nor matched, so they can't use up a
      // fault meant for the real call.
      if (request.method === 'OPTIONS') return app.fetch(request)
      const { pathname: path, searchParams: query, origin: address } = new URL(request.url)
      const { movedTo } = world.settings
      // After a move, the old address fails as an unreachable host does in a browser, except for
      // the info call. Such requests aren't recorded.
      if (movedTo && address !== movedTo && path !== '/api/v1/quorvane/info')
        throw new TypeError('Failed to fetch')
      const { method, headers } = request
      const record: PortalRequest = { method, path, query, headers, body: null }
      // Added before the body is read, so the list keeps the order of arrival even if a large body
      // takes longer.
      requests.push(record)
      record.body = await readBody(request)

      // A copy, so the call keeps its faults after they leave the set, and faults added while it
      // waits don't touch it. Nothing is awaited until the loop ends, so two calls can't both take
      // a fault with `times: 1`.
      const current = [...faults].filter(({ call }) => call.test(`${method} ${path}`))
      for (const fault of current) {
        fault.wasReceived = true
        fault.receive()
        if (fault.isEnded) faults.delete(fault)
      }
      // Delays run side by side: 100 and 300 ms take 300, not 400. Ending a fault cuts short its
      // own delay only.
      const wait = (kind: 'delay' | 'answerDelay') =>
        Promise.all(
          current.map(
            ({ [kind]: ms, ended }) =>
              ms && Promise.race([ended, new Promise((resolve) => setTimeout(resolve, ms))]),
          ),
        )
      await wait('delay')
      // Thrown before the app runs, so the world stays unchanged, unlike with a lost answer below.
      if (current.some(({ isDisconnected }) => isDisconnected))
        throw new TypeError('Failed to fetch')
      // The failure added last wins. It goes to the app as a binding, so the answer still gets the
      // CORS headers that a browser needs to read it.
      const failure = current.filter((fault) => fault.failure).at(-1)?.failure
      const answer = await app.fetch(request, { failure })
      await wait('answerDelay')
      // The app has finished by now, so whatever the call changed in the world remains.
      if (current.some(({ losesAnswer }) => losesAnswer)) throw new TypeError('Failed to fetch')
      return answer
    },
  }
}

async function readBody(request: Request): Promise<PortalRequest['body']> {
  // A body can be read once, and the app needs the original.
  const copy = request.clone()
  const isForm = /form/.test(request.headers.get('Content-Type') ?? '')
  return isForm ? copy.formData() : (await copy.text()) || null
}

/** Calls for goals, plans and posts of communities, whose titles users typed. */
const typedTitles =
  /\/v1\/(goals|development_plan|community\/\d+\/record|user\/\d+\/posts\/communityContent)/

function createApp(world: World, lists: readonly ListManner[], origin?: string) {
  // Some likes are sent with a trailing slash.
  const app = new Hono<PortalEnv>({ strict: false })
  app.use(
    cors({
      // Repeats the caller's origin, because browsers refuse `*` for calls with credentials.
      origin: (asking) => asking,
      allowHeaders: ['Authorization', 'Locale', 'Content-Type'],
      allowMethods: ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'],
      credentials: true,
    }),
  )
  // Must be registered before the modules, as Hono runs handlers in that order and they rely on
  // these variables. The part after `next` works on the finished answer.
  app.use(async (c, next) => {
    const { langs, locale, movedTo } = world.settings
    const requested = c.req.header('Locale') as Language
    c.set('world', world)
    c.set('lists', lists)
    // A move comes first, then the origin given to `createPortal`, then the address of the request
    // itself.
    c.set('origin', movedTo || (origin ?? new URL(c.req.url).origin))
    // A missing or unsupported language falls back to the portal's own.
    c.set('language', langs.includes(requested) ? requested : locale)
    const failure = c.env?.failure
    // Skips the modules and the reshaping below, so a test gets the exact body it asked for.
    if (failure) return c.json(failure.body, failure.status as ContentfulStatusCode)
    await next()
    // Pictures and documents pass through untouched.
    if (!c.res.headers.get('Content-Type')?.includes('json')) return
    let data: unknown = await c.res.json()
    if (lists.includes('deleted-people')) {
      const me = world.sessions.get(c.req.header('Authorization') ?? '')
      // People with odd ids count as deleted, except the one who asks: of ids 1 to 4, person 3
      // sees just 1 as deleted. They are passed on by full name, so a namesake is affected too.
      const deleted = world.people.filter(({ id }) => id !== me && id % 2 === 1)
      data = withDeletedPeople(data, new Set(deleted.map(fullName)))
    }
    if (lists.includes('lean')) data = withoutEmpty(data)
    if (lists.includes('marked')) data = withMarkup(data, typedTitles.test(c.req.path))
    // Applied to each JSON answer that gets here, whatever manners are chosen, and after them.
    const answer = JSON.stringify(asRealPortal(data))
    // Texts of the example data contain links to the portal.
    c.res = new Response(answer.replaceAll('https://bereg.example/', `${c.var.origin}/`), c.res)
  })
  // The first module that answers an address wins, so the order of `parts` matters wherever
  // addresses overlap.
  for (const part of parts) app.route('/', part)
  app.notFound((c) => c.json({ message: say(c, notFound) }, 404))
  app.onError((error, c) => {
    // Errors raised by `refuse` keep their status and translated message. Other errors become a
    // 500 with the stack as message, which shows a failing test where the handler broke.
    const status = error instanceof HTTPException ? error.status : 500
    return c.json({ message: status === 500 ? String(error.stack) : error.message }, status)
  })
  return app
}
