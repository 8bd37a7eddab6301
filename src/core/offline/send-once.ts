import { Failure } from '@/core/failure'
import { recordIn } from '@/core/portal/answer'
import { elapsedSince } from '@/core/elapsed'
import { isUnanswered } from '@/core/portal/http'
import { isRetryable } from './offline-error'
import { dropUnanswered, keepUnanswered, unansweredWrite } from './unanswered'

/**
 * For this time an unanswered write isn't sent again: a slow portal may still save it. It is short, as most such
 * writes have never arrived.
 */
const savingTime = 5000

/** Running writes by name and content: the same write joins the running one. */
const running = new Map<string, Promise<unknown>>()

/**
 * Sends a write that mustn't arrive twice: `checkSaved` for writes of several calls. Without an answer it checks at
 * once whether the portal has saved the write, and again before the same is sent again, also after a restart.
 */
export function sendOnce<Result, Before>(
  /** The kind of write and its record, as in `useDraft`. */
  name: string,
  sending: Sending<Result, Before>,
): Promise<Result> {
  const key = JSON.stringify([name, sending.content])
  const run = running.get(key) ?? checkAndSend(name, sending).finally(() => running.delete(key))
  running.set(key, run)
  return run as Promise<Result>
}

interface Sending<Result, Before> {
  /** All that is sent. */
  content: unknown
  /** Reads what the portal has before the write, as plain data, if `find` needs it to recognise a new record. */
  before?: () => Before | Promise<Before>
  /** Gives nothing if the portal has saved it but answers without the record. */
  write: () => Promise<Result | null | undefined>
  /** Gives the answer that got lost; nothing if the portal hasn't saved the write, first sent at `since`. */
  find: (before: Before, since: number) => Promise<Result | undefined>
  /** The caller sends it again by itself: that try checks first. */
  isRepeated?: boolean
  /** For a step that can be done once: refused as "already done" it counts as done. */
  isStep?: boolean
}

async function checkAndSend<Result, Before>(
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
  // Without the right to read the record the write is sent unchecked.
  const skipRefused = (error: unknown): undefined => {
    if (isRetryable(error)) throw error
  }
  let result = isAgain ? await check().catch(skipRefused) : undefined
  const age = isAgain && !last.hasFailed ? elapsedSince(last.time) : savingTime
  if (result === undefined && age < savingTime) {
    await new Promise((go) => setTimeout(go, savingTime - age))
    result = await check().catch(skipRefused)
  }
  if (result === undefined) {
    const attempt = { content, before: state, since, isQueued: isRepeated }
    // The app may end before there is an answer.
    keepUnanswered(name, attempt)
    let failure: unknown = new Failure('An answer without its record')
    try {
      result = recordIn(await write())
    } catch (error) {
      if (!isRetryable(error)) dropUnanswered(name)
      else if (!isUnanswered(error)) keepUnanswered(name, { ...attempt, hasFailed: true })
      if (isRepeated || !(isStep || isRetryable(error))) throw error
      failure = error
    }
    result ??= await check().catch(() => undefined)
    if (result === undefined) throw failure
  }
  dropUnanswered(name)
  return result
}
