import { recordIn } from '@/core/portal/answer'
import type { IfUnanswered, PortalRequest } from '@/core/portal/http'
import { sendOnce } from './send-once'

export interface SavedCheck<Answer, Before> {
  /** The field that holds the record: a portal that leaves it out may have taken the write all the same. */
  record?: keyof Answer & string
  /** Once is enough, whoever has done it: refused as "already done" it is done. */
  isStep?: boolean
  /** What the portal has without the write, as plain data, where one can't tell otherwise. */
  before?: () => Before | Promise<Before>
  /**
   * It is noted under this name, by itself under its address, until the next one of that name: to be given
   * where several go to one address at a time, or where its draft is known by it (`dropArrived`).
   */
  name?: string
  /** By this it is known again as the same; by itself by all that is sent, which may differ at each try. */
  content?: unknown
}

/**
 * For writes that mustn't arrive twice: `find` looks whether the portal has taken it, and gives what its
 * answer would have been, or nothing. It is asked when the answer got lost, and before the same is sent
 * again, also after a restart.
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
        const isThere = !record || recordIn(Object(data)[record]) !== undefined
        return isThere ? (data as Answer) : undefined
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
