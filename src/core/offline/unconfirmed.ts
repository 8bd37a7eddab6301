import { isHttpError, type IfUnanswered } from '@/core/portal/http'
import { showNotice } from '@/core/windows/alert'
import { dropUnanswered, keepUnanswered, unansweredWrite } from './unanswered'

/**
 * For writes that mustn't arrive twice and can't be looked up afterwards (`checkSaved` is for those that can).
 * When the answer gets lost, or the app ends before it comes, only the user can decide whether to send it
 * again: the form calls `showUnconfirmed` with the same name as it opens.
 */
export const askUser =
  <Answer>(name: string): IfUnanswered<Answer> =>
  async (send) =>
    (await untilConfirmed(name, send)).data as Answer

/** The same for a write that doesn't go to the portal. */
export async function untilConfirmed<Result>(
  name: string,
  write: () => Promise<Result>,
): Promise<Result> {
  keepUnanswered(name)
  try {
    const result = await write()
    dropUnanswered(name)
    return result
  } catch (error) {
    if (isHttpError(error) && error.response && error.response.status < 500) dropUnanswered(name)
    throw error
  }
}

/** Says that the last write may not have arrived, each time until the user has read it. */
export function showUnconfirmed(name: string, notice: { header: string; message: string }): void {
  if (unansweredWrite(name)) void showNotice({ ...notice, onOk: () => dropUnanswered(name) })
}
