import { recordIn } from '@/core/portal/answer'
import type { IfUnanswered, PortalRequest } from '@/core/portal/http'
import { sendOnce } from './send-once'

export interface SavedCheck<Answer, Before> {
  /** The answer's field with the record. Without it the write is looked up: the portal may have saved it. */
  record?: keyof Answer & string
  /** For a step that can be done once: refused as "already done" it counts as done. */
  isStep?: boolean
  /** Reads what the portal has before the write, as plain data, if `find` needs it to recognise a new record. */
  before?: () => Before | Promise<Before>
  /**
   * The write is noted under this name, by default its address. Needed where several writes go to one address
   * at a time, and for `dropArrived`, where it is the draft's name.
   */
  name?: string
  /** Tells whether a write is the same as the last one. By default all that is sent. */
  content?: unknown
}

/**
 * For writes that mustn't arrive twice. `find` checks whether the portal has saved it, and gives the answer that
 * got lost, or nothing. It runs when there is no answer, and before the same is sent again, also after a restart.
 *
 *     await portalHttpClient.post<Answer>(path, form, {
 *       ifUnanswered: checkSaved(async () => ((await this.getTask(id)).isDone ? {} : undefined)),
 *     })
 */
export function checkSaved<Answer, Before = unknown>(
  find: (before: Before, since: number) => Promise<Answer | undefined>,
  { record, isStep, before, name, content }: SavedCheck<Answer, Before> = {},
): IfUnanswered<Answer> {
  return (send, request) =>
    sendOnce<Answer, Before>(name ?? JSON.stringify([request.url, request.params]), {
      content: content ?? contentOf(request),
      async write() {
        const { data } = await send()
        const hasRecord = !record || recordIn(Object(data)[record]) !== undefined
        return hasRecord ? (data as Answer) : undefined
      },
      find,
      isStep,
      before,
    })
}

const contentOf = ({ url, data }: PortalRequest) => [
  url,
  data instanceof FormData ? [...data].map(readField) : String(data),
]

const readField = ([name, value]: [string, FormDataEntryValue]) =>
  typeof value === 'string' ? [name, value] : [name, value.name, value.size, value.lastModified]
