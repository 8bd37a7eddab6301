import { isHttpError, type IfUnanswered } from '@/core/portal/http'
import { accountKey } from '@/core/session/account-key'
import { localTable } from '@/core/store/local-table'
import { showNotice } from '@/core/windows/alert'

/** When it was sent, until there is an answer. */
const sent = localTable<number>('unconfirmed')
const idOf = (name: string) => `${accountKey()} ${name}`

/** Whoever has heard nothing after this time means a new one. */
const repeatPeriod = 3 * 24 * 60 * 60_000

/**
 * For writes that mustn't arrive twice and can't be looked up afterwards (`checkSaved` does where it can).
 * When the answer gets lost, or the app ends before it comes, only the writer can decide whether to send
 * it again: the form calls `showUnconfirmed` with the same name as it opens.
 */
export const askUser =
  <Answer>(name: string): IfUnanswered<Answer> =>
  async (send) =>
    (await untilConfirmed(name, send)).data as Answer

/** The same for what isn't sent to the portal. */
export async function untilConfirmed<Result>(
  name: string,
  write: () => Promise<Result>,
): Promise<Result> {
  const id = idOf(name)
  sent.put(id, Date.now())
  try {
    const result = await write()
    sent.remove(id)
    return result
  } catch (error) {
    if (isHttpError(error) && error.response && error.response.status < 500) sent.remove(id)
    throw error
  }
}

/** Says once more that nobody knows whether it has arrived, until its writer has read it. */
export function showUnconfirmed(name: string, notice: { header: string; message: string }): void {
  const id = idOf(name)
  const time = sent.get(id)
  if (time === undefined) return
  if (Date.now() - time > repeatPeriod) sent.remove(id)
  else void showNotice({ ...notice, onOk: () => sent.remove(id) })
}
