import { draftNow, dropDraft, isDraftOpen } from '@/core/drafts/drafts'
import { recordIn } from '@/core/portal/answer'
import type { IfLost, PortalRequest } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { sendOnce } from './send-once'

interface Lookup<Answer, Before> {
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
 *       ifLost: lookFor(async () => ((await this.getTask(id)).isDone ? {} : undefined)),
 *     })
 */
export function lookFor<Answer, Before = unknown>(
  find: (before: Before) => Promise<Answer | undefined>,
  { record, isStep, before, name, content }: Lookup<Answer, Before> = {},
): IfLost<Answer> {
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

/**
 * What a list holds that wasn't there `before`. Where something was deleted meanwhile, an older record has
 * moved up from the next page: only what stands above a known one is new then.
 */
function cameSince<Item extends { id: Id }>(items: readonly Item[], before: readonly string[]) {
  const ids = items.map(({ id }) => String(id))
  const lastKnown = ids.map((id) => before.includes(id)).lastIndexOf(true)
  const mayHaveMovedUp = lastKnown >= 0 && before.some((id) => !ids.includes(id))
  const end = mayHaveMovedUp ? lastKnown : items.length
  return items.filter((_, i) => i < end && !before.includes(ids[i]!))
}

/**
 * `lookFor` for whatever gets a place of its own in a list: a post, a comment, a report. It has arrived
 * when one is there that wasn't before and `isIt`.
 */
export function lookIn<Item extends { id: Id }, Answer>({
  cached,
  newest,
  isIt,
  answer,
  ...lookup
}: {
  /** The beginning of the list, where it is on the screen anyway. */
  cached?: readonly Item[]
  /** The same, as the portal has it now. */
  newest: () => Promise<readonly Item[]>
  isIt: (one: Item) => boolean
  /** What the portal would have answered. */
  answer: (one: Item) => Answer | Promise<Answer>
} & Pick<Lookup<Answer, never>, 'record' | 'name'>): IfLost<Answer> {
  return lookFor<Answer, string[] | null>(
    async (before) => {
      const found = before && cameSince(await newest(), before).find(isIt)
      return found ? answer(found) : undefined
    },
    {
      ...lookup,
      // A list that fails holds up nothing: then nobody can tell, and it may be sent again.
      before: async () => {
        const all = cached ?? (await newest().catch(() => undefined))
        return all?.map(({ id }) => String(id)) ?? null
      },
    },
  )
}

/**
 * The app may have ended before it heard that the portal has taken what was sent as `name`: once a list
 * brings it, its draft of the same name isn't offered any more.
 */
export function dropArrived<Item extends { id: Id }, Draft>(
  name: string,
  items: readonly Item[],
  isIt: (one: Item, draft: Draft) => boolean,
): void {
  // Its words may be sent once more from there: then they are looked for.
  if (isDraftOpen(name)) return
  const sent = draftNow(`sent/${name}`) as { before: string[] | null } | undefined
  const draft = draftNow(name) as Draft | undefined
  const wasListed = items.map(({ id }) => sent?.before?.includes(String(id)) === true)
  // The newest come first: only what stands above a known one has come since.
  const isNew = (_: Item, i: number) => !wasListed[i] && i < wasListed.lastIndexOf(true)
  if (!draft || !items.filter(isNew).some((one) => isIt(one, draft))) return
  dropDraft(`sent/${name}`)
  dropDraft(name)
}
