import { defineStore } from 'pinia'
import { serialQueue } from '@/core/serial-queue'
import { checkSaved } from '@/core/offline/if-unanswered'
import { isRetryable } from '@/core/offline/offline-error'
import { toArray, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import { newFeed, withCategories } from '@/patterns/feed/feed'
import { voteAt } from '@/patterns/likes/vote-at'
import { putPage, type Page, type SentPage } from '@/patterns/lists/paged'
import {
  dialogs,
  readAttempt,
  type DialogAttempt,
  type DialogElement,
  type DialogRecord,
} from './dialog'

/** The state of the open dialogue. */
interface ActiveDialog {
  id: Id
  avatar: string
  element: DialogElement | null
  /** The end of the time limit as Unix time in milliseconds; undefined without a limit. */
  until?: number
  isTimeOver: boolean
  canFinish: boolean
}

interface StepReply {
  dialog?: Partial<DialogRecord> | null
  dialogElement: DialogElement | null
  dialogHistory: DialogAttempt | null
  timer?: { remains?: number | null } | null
  completionIsAvailable: boolean
}

async function fetchDialog(id: Id) {
  const { data } = await portalHttpClient.get<{
    dialog: DialogRecord
    history: DialogAttempt | null
  }>(portalPath`/api/v1/dialog/${id}`)
  return { dialog: withId(data.dialog, id), openAttempt: readAttempt(data.history) ?? null }
}

async function postProgress(id: Id, answer?: Id) {
  const { data } = await portalHttpClient.post<StepReply>(
    portalPath`/api/v1/dialog/${id}/progress`,
    answer === undefined ? undefined : toFormData({ answer }),
  )
  return data
}

/** Leaves out empty choices. */
const choicesOf = (answers: DialogElement['answers']) =>
  toArray(answers).filter(({ dataChooseElement }) => dataChooseElement?.id)

/**
 * Sends the requests about a dialogue one after the other. If the user leaves during a step and returns, the
 * attempt continues after that step, instead of a new one being started.
 */
const inOrder = <Result>(id: Id, run: () => Promise<Result>) =>
  (steps[String(id)] ??= serialQueue())(run)
const steps: Record<string, ReturnType<typeof serialQueue>> = {}

export const useDialogStore = defineStore('dialog', {
  persist: ['ownAttempts'],
  state: () => ({
    categories: newFeed<Id>(),
    active: null as ActiveDialog | null,
    /** Dialogues whose start was sent but not answered: load them to find out whether an attempt has begun. */
    unansweredStarts: [] as Id[],
    /**
     * The last attempt on this phone, by dialogue id. `isEnding`: its end was sent but not answered. If it is
     * still open, the portal's last result belongs to an earlier attempt. `slides`: those that the user hasn't seen
     * yet. The portal sends them once. Persisted for reloads.
     */
    ownAttempts: {} as Record<
      string,
      { number?: number; isEnding?: boolean; slides?: readonly string[] }
    >,
    /** The results of the last attempts, by dialogue id. */
    results: {} as Record<string, DialogAttempt>,
  }),
  actions: {
    async getData({ category, page }: { category: Id; page: number }): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<SentPage<DialogRecord>>('/api/v1/dialogs', {
        params: { page, category },
      })
      this.categories = withCategories(this.categories, data.categories)
      return putPage(dialogs.put, data)
    },

    async getDataById(id: Id): Promise<DialogRecord> {
      const { dialog, openAttempt } = await inOrder(id, () => fetchDialog(id))
      dialogs.put({ ...dialog, isFullRecord: true, openAttempt })
      this.clearUnanswered(id)
      return dialog
    },

    clearUnanswered(id: Id) {
      this.unansweredStarts = this.unansweredStarts.filter((item) => !sameId(item, id))
    },

    setVote: voteAt('/api/v1/dialog'),

    async dialogStart(id: Id): Promise<DialogElement | null> {
      this.unansweredStarts.push(id)
      delete this.ownAttempts[String(id)]
      const find = async () =>
        (await fetchDialog(id)).openAttempt ? postProgress(id, 'next') : undefined
      const { data } = await inOrder(id, () =>
        portalHttpClient.post<StepReply>(portalPath`/api/v1/dialog/${id}/start`, undefined, {
          ifUnanswered: checkSaved(find),
        }),
      )
      this.clearUnanswered(id)
      const element = data.dialogElement
      const choices = element?.type === 'choose' ? element.answers : []
      this.applyStep(id, data, choices)
      return element
    },

    /** `answerId`: "next" if the step needs no answer; undefined to load the current step again. */
    async dialogProgress({ id, answerId }: { id: Id; answerId?: Id }) {
      this.applyStep(id, await inOrder(id, () => postProgress(id, answerId)), [])
    },

    /** `choices`: further answers of a choice at the start of a dialogue. */
    applyStep(id: Id, reply: StepReply, choices: DialogElement['answers'] = []) {
      const openAttempt = readAttempt(reply.dialogHistory) ?? null
      dialogs.put({ id, openAttempt })
      const before = this.ownAttempts[String(id)]
      const number = openAttempt?.attempt
      const slides = reply.dialogElement?.slides
      this.ownAttempts[String(id)] = {
        number,
        slides: slides?.length ? slides : before?.number === number ? before?.slides : undefined,
      }
      // Another dialogue has been opened meanwhile.
      if (!sameId(this.active?.id, id)) return
      const { dialogElement: element, timer } = reply
      const left = timer?.remains ?? undefined
      const isChoice = element?.type === 'choose'
      this.active = {
        id,
        avatar: reply.dialog?.defaultAvatarImage ?? this.active?.avatar ?? '',
        element: isChoice
          ? {
              ...element,
              answers: choicesOf([
                { dataChooseElement: element.dataElement as never },
                ...toArray(choices),
              ]),
            }
          : element && { ...element, answers: element.answers && choicesOf(element.answers) },
        until: left && !openAttempt?.isCompleted ? Date.now() + left * 1000 : undefined,
        isTimeOver: left === 0 && Boolean(dialogs.get(id)?.timer),
        canFinish: reply.completionIsAvailable,
      }
    },

    /** The user has seen the slides. */
    slidesSeen(id: Id) {
      delete this.ownAttempts[String(id)]?.slides
    },

    /** Call it before `finishDialog`, whose answer may get lost. */
    endAttempt(id: Id) {
      this.ownAttempts[String(id)] = {
        number: this.ownAttempts[String(id)]?.number,
        isEnding: true,
      }
      delete this.results[String(id)]
    },

    /** Ends the attempt, although the request is a GET. */
    async finishDialog(id: Id) {
      if (sameId(this.active?.id, id)) this.active!.element = null
      const { data } = await portalHttpClient.get<{ dialogHistory: DialogAttempt }>(
        portalPath`/api/v1/dialog/${id}/finish`,
        { isWrite: true },
      )
      dialogs.put({ id, openAttempt: null })
      delete this.ownAttempts[String(id)]?.isEnding
      const result = readAttempt(data.dialogHistory)
      if (result) this.results[String(id)] = result
    },

    async getDialogResult(id: Id) {
      const { number, isEnding } = this.ownAttempts[String(id)] ?? {}
      if (isEnding) {
        const { openAttempt } = await fetchDialog(id)
        // The open attempt may be a newer one from another device.
        const isOpen = openAttempt && String(openAttempt.attempt) === String(number)
        try {
          if (isOpen) return await this.finishDialog(id)
        } catch (error) {
          if (isRetryable(error)) throw error
          // The portal refuses to end it again: it has ended.
        }
        dialogs.put({ id, openAttempt: isOpen ? null : openAttempt })
        delete this.ownAttempts[String(id)]?.isEnding
      }
      const { data } = await portalHttpClient.get<{ history: DialogAttempt | null }>(
        portalPath`/api/v1/dialog/result/${id}`,
      )
      const last = readAttempt(data.history)
      if (last) this.results[String(id)] = last
      else delete this.results[String(id)]
    },
  },
})
