import { draftNow, dropDraft, keepDraft } from '@/core/drafts/drafts'
import { Failure } from '@/core/failure'
import { recordIn } from '@/core/portal/answer'
import { elapsedSince } from '@/core/elapsed'
import { isHttpError } from '@/core/portal/http'
import { isRetryable } from './offline-error'

/** Within this time the same content is the same write, later a new one: phones sleep for a weekend. */
const repeatPeriod = 3 * 24 * 60 * 60_000
/**
 * A slow portal may need so long to store a write that reached it before the connection or the app ended: the
 * same isn't sent again before. Nobody waits longer, as mostly it has never arrived.
 */
const taking = 5000

/** What is on its way, or was when the app ended, as a later try looks for it. */
interface Note {
  words: string
  before: unknown
  /** When it was tried last, and first (`since`). */
  time: number
  since: number
  /** The portal has answered the last try with a failure, so it won't store it any more. */
  isAnswered?: boolean
}

/** Writes on their way by name and content: whoever sends the same once more joins the first call. */
const underWay = new Map<string, Promise<unknown>>()

/**
 * Sends what mustn't arrive twice: the mechanism of `checkSaved`, for what is more than one call. When an
 * answer gets lost, only the portal knows whether it has taken the write: it is looked for at once, and
 * before anybody sends the same again, also after a restart.
 */
export function sendOnce<Result, Before>(
  /** The kind of write and its record, as in `useDraft`. */
  name: string,
  sending: Sending<Result, Before>,
): Promise<Result> {
  const key = JSON.stringify([name, sending.content])
  const run = underWay.get(key) ?? sendNow(name, sending).finally(() => underWay.delete(key))
  underWay.set(key, run)
  return run as Promise<Result>
}

interface Sending<Result, Before> {
  /** All that is sent. */
  content: unknown
  /** What the portal had without it, as plain data, where one can't tell otherwise. */
  before?: () => Before | Promise<Before>
  /** Nothing when the portal has taken it without telling what became of it. */
  write: () => Promise<Result | null | undefined>
  /** What the portal would have answered; nothing when it hasn't taken the write, first tried at `since`. */
  find: (before: Before, since: number) => Promise<Result | undefined>
  /** It goes out again by itself, and is looked for then. */
  isRepeated?: boolean
  /** Once is enough, whoever has done it: refused as "already done" it is done. */
  isStep?: boolean
}

async function sendNow<Result, Before>(
  name: string,
  {
    content,
    before = () => null as Before,
    write,
    find,
    isRepeated = false,
    isStep = false,
  }: Sending<Result, Before>,
): Promise<Result> {
  const draft = `sent/${name}`
  const last = draftNow(draft) as Note | undefined
  const words = JSON.stringify(content)
  const isAgain = last?.words === words && Date.now() - last.time < repeatPeriod
  const state = isAgain ? (last.before as Before) : await before()
  const since = isAgain ? last.since : Date.now()
  const check = () => find(state, since)
  // Where nobody may look, it is sent all the same.
  const skipRefused = (error: unknown): undefined => {
    if (isRetryable(error)) throw error
  }
  let result = isAgain ? await check().catch(skipRefused) : undefined
  const age = isAgain && !last.isAnswered ? elapsedSince(last.time) : taking
  if (result === undefined && age < taking) {
    await new Promise((go) => setTimeout(go, taking - age))
    result = await check().catch(skipRefused)
  }
  // The app may end before there is an answer.
  const note: Note = { words, before: state, since, time: Date.now() }
  keepDraft(draft, note)
  if (result === undefined) {
    let failure: unknown = new Failure('An answer without its record')
    try {
      result = recordIn(await write())
    } catch (error) {
      if (!isRetryable(error)) dropDraft(draft)
      else if (isHttpError(error) && error.response) keepDraft(draft, { ...note, isAnswered: true })
      if (isRepeated || !(isStep || isRetryable(error))) throw error
      failure = error
    }
    result ??= await check().catch(() => undefined)
    if (result === undefined) throw failure
  }
  dropDraft(draft)
  return result
}
