import { Hono, type Context } from 'hono'
import { HTTPException } from 'hono/http-exception'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { ListManner } from './manners'
import type { Language, Texts } from './texts'
import type { Person, World } from './world'

/** `c.var` of every call. */
export interface PortalEnv {
  Variables: {
    world: World
    /** The portal's own address, for full links in answers. */
    origin: string
    language: Language
    lists: readonly ListManner[]
  }
  Bindings: { failure?: { status: number; body: unknown } }
}

export type Call = Context<PortalEnv>

/** Holds the token while the portal's own pages are open in a browser. */
export const sessionCookie = 'portal_session'

/** The calls of one module; index.ts joins them. */
export function portalModule() {
  return new Hono<PortalEnv>()
}

/** The text in the requested language. */
export function say(c: Call, texts: Texts): string {
  return texts[c.var.language]
}

type Spoken<T> = T extends Texts
  ? string
  : T extends object
    ? { [Key in keyof T]: Spoken<T[Key]> }
    : T

/** Replaces all texts in an answer by those of the requested language. */
export function speak<T>(c: Call, answer: T): Spoken<T> {
  const spoken = (value: unknown): unknown => {
    if (typeof value !== 'object' || value === null) return value
    if (Array.isArray(value)) return value.map(spoken)
    if ('ru' in value && 'uz' in value) return say(c, value as Texts)
    return Object.fromEntries(Object.entries(value).map(([key, part]) => [key, spoken(part)]))
  }
  return spoken(answer) as Spoken<T>
}

/** Ends a call with an error and the message that the app shows. */
export function refuse(c: Call, status: number, texts: Texts): never {
  throw new HTTPException(status as ContentfulStatusCode, { message: say(c, texts) })
}

export const notFound: Texts = {
  ru: 'Не найдено',
  en: 'Not found',
  ky: 'Табылган жок',
  uz: 'Topilmadi',
}

export const othersPost: Texts = {
  ru: 'Это пост другого человека',
  en: 'This post is somebody else’s',
  ky: 'Бул башка адамдын жазуусу',
  uz: 'Bu boshqa odamning yozuvi',
}

/** The record with the id in the address. */
export function findById<T extends { id: number | string }>(
  c: Call,
  records: readonly T[],
  param = 'id',
): T {
  return records.find(({ id }) => String(id) === c.req.param(param)) ?? refuse(c, 404, notFound)
}

/** The signed-in person. Ends the call with 401 without a valid token. */
export function signedIn(c: Call): Person {
  const { world } = c.var
  const id = world.sessions.get(c.req.header('Authorization') ?? '')
  const person = world.people.find((person) => person.id === id)
  if (person) return person
  return refuse(c, 401, {
    ru: 'Войдите заново',
    en: 'Sign in again',
    ky: 'Кайрадан кириңиз',
    uz: 'Qaytadan kiring',
  })
}

/** The posted fields by name. */
export async function readForm(c: Call): Promise<{
  text(name: string): string
  texts(name: string): string[]
  file(name: string): File | undefined
}> {
  const isForm = /form/.test(c.req.header('Content-Type') ?? '')
  const form = isForm ? await c.req.formData() : new FormData()
  return {
    text: (name) => {
      const value = form.get(name)
      return typeof value === 'string' ? value : ''
    },
    texts: (name) => form.getAll(name).filter((value) => typeof value === 'string'),
    file: (name) => {
      const value = form.get(name)
      return value instanceof File ? value : undefined
    },
  }
}

interface Likeable {
  likes: Set<number>
}

/** Adds or removes the person's like. */
export async function takeLike(c: Call, { likes }: Likeable): Promise<void> {
  const { id } = signedIn(c)
  if ((await readForm(c)).text('vote') === '1') likes.add(id)
  else likes.delete(id)
}

/** Handler of a call that likes a record. */
export const vote = (find: (c: Call) => Likeable) => async (c: Call) => {
  signedIn(c)
  await takeLike(c, find(c))
  return c.json({ result: true })
}

/** Portals may order a list as they like, unless the call names an order. */
export function inOwnOrder<T>(c: Call, all: readonly T[]): T[] {
  const isOrdered = Boolean(c.req.query('sort') || c.req.query('sorting'))
  return c.var.lists.includes('reversed') && !isOrdered ? [...all].reverse() : [...all]
}

/** One page of a list. */
export const paged = <T>(c: Call, all: readonly T[], usualSize?: number) =>
  pagedInOrder(c, inOwnOrder(c, all), usualSize)

/** One page of a list that every portal orders, as a ranking or posts by date. */
export function pagedInOrder<T>(c: Call, all: readonly T[], usualSize = 20) {
  const recordsPerPage = c.var.lists.includes('short') ? 3 : usualSize
  const currentPage = Math.max(1, Number(c.req.query('page') ?? c.req.param('page')) || 1)
  const start = (currentPage - 1) * recordsPerPage
  return {
    items: all.slice(start, start + recordsPerPage),
    pagination: {
      currentPage,
      recordsPerPage,
      totalRecords: all.length,
      totalPages: Math.max(1, Math.ceil(all.length / recordsPerPage)),
      baseUrl: c.req.path,
    },
  }
}

/** The portal writes times as seconds since 1970, as text. */
export function seconds(date: Date): string {
  return String(Math.floor(date.getTime() / 1000))
}
