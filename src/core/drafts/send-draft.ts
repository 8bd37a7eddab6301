import { withLock } from '@/core/lock'
import { draftNow, dropDraft } from './drafts'

/** The writes of a draft's record go one by one. */
const inOrder = <Result>(name: string, write: () => Promise<Result>) =>
  withLock(`draft/${name}`, write)

/**
 * Sends the draft of a form that saves as it changes, and returns the answer. The draft is deleted, unless it was
 * changed meanwhile: each change queues a request of its own (`isAutosave`), whose action calls this.
 */
export const sendDraft = <Draft, Answer>(name: string, send: (draft: Draft) => Promise<Answer>) =>
  inOrder(name, async () => {
    const draft = draftNow(name)
    if (draft === undefined) return undefined
    const answer = await send(draft as Draft)
    if (JSON.stringify(draftNow(name)) === JSON.stringify(draft)) dropDraft(name)
    return answer
  })

/** Submits or clears the record of such a form. What was changed meanwhile isn't sent any more, unless this fails. */
export const finishDraft = (name: string, send: () => Promise<unknown>) =>
  inOrder(name, async () => {
    await send()
    dropDraft(name)
  })
