import { Failure } from '@/core/failure'
import { recordIn } from '@/core/portal/answer'
import { elapsedSince } from '@/core/elapsed'
import { isHttpError } from '@/core/portal/http'
import { isRetryable } from './offline-error'
import { dropUnanswered, keepUnanswered, unansweredWrite } from './unanswered'

/**
 * A slow portal may still store a write that reached it before the connection or the app ended: the same isn't
 * sent again for this time. It is short, as most such writes have never arrived.
 */
const storingTime = 5000

/** Writes on their way by name and content: the same, sent once more, joins the first call. */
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
    content: data,
    before = () => null as Before,
    write,
    find,
    isRepeated = false,
    isStep = false,
  }: Sending<Result, Before>,
): Promise<Result> {
  const content = JSON.stringify(data)
  const last = unansweredWrite(name)
  const isAgain = last?.content === content
  const state = isAgain ? (last.before as Before) : await before()
  const since = isAgain ? last.since : Date.now()
  const check = () => find(state, since)
  // Where the user may not look, it is sent all the same.
  const skipRefused = (error: unknown): undefined => {
    if (isRetryable(error)) throw error
  }
  let result = isAgain ? await check().catch(skipRefused) : undefined
  const age = isAgain && !last.hasFailed ? elapsedSince(last.time) : storingTime
  if (result === undefined && age < storingTime) {
    await new Promise((go) => setTimeout(go, storingTime - age))
    result = await check().catch(skipRefused)
  }
  if (result === undefined) {
    const attempt = { content, before: state, since }
    // The app may end before there is an answer.
    keepUnanswered(name, attempt)
    let failure: unknown = new Failure('An answer without its record')
    try {
      result = recordIn(await write())
    } catch (error) {
      if (!isRetryable(error)) dropUnanswered(name)
      else if (isHttpError(error) && error.response)
        keepUnanswered(name, { ...attempt, hasFailed: true })
      if (isRepeated || !(isStep || isRetryable(error))) throw error
      failure = error
    }
    result ??= await check().catch(() => undefined)
    if (result === undefined) throw failure
  }
  dropUnanswered(name)
  return result
}
