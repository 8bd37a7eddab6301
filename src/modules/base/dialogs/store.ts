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

/** Where a running dialogue stands. It belongs to one dialogue: answers to another change nothing. */
interface ActiveDialog {
  id: Id
  avatar: string
  element: DialogElement | null
  /** When the time is over, in milliseconds; none without a limit. */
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

/** What there is to say; a choice that came without its words can't be made. */
const choicesOf = (answers: DialogElement['answers']) =>
  toArray(answers).filter(({ dataChooseElement }) => dataChooseElement?.id)

/** Whoever leaves in the middle of a step and comes back goes on from where it has led, and starts nothing anew. */
const afterLastStep = <Result>(id: Id, run: () => Promise<Result>) =>
  (steps[String(id)] ??= serialQueue())(run)
const steps: Record<string, ReturnType<typeof serialQueue>> = {}

export const useDialogStore = defineStore('dialog', {
  persist: ['ownAttempts'],
  state: () => ({
    categories: newFeed<Id>(),
    active: null as ActiveDialog | null,
    /** Starts whose answer didn't come: only the portal knows whether an attempt has begun. */
    unanswered: [] as Id[],
    /**
     * The last attempt of this phone at each dialogue. One that was to end may still be open: what the portal
     * calls the last result is a former one then. A page that is loaded anew has to know it, too.
     */
    ownAttempts: {} as Record<string, { number?: number; isEnding?: boolean }>,
    /** The last finished attempts, by the dialogue's id: their results need no request. */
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
      const { dialog, openAttempt } = await afterLastStep(id, () => fetchDialog(id))
      dialogs.put({ ...dialog, isFullRecord: true, openAttempt })
      this.answered(id)
      return dialog
    },

    answered(id: Id) {
      this.unanswered = this.unanswered.filter((one) => !sameId(one, id))
    },

    setVote: voteAt('/api/v1/dialog'),

    async dialogStart(id: Id): Promise<DialogElement | null> {
      this.unanswered.push(id)
      delete this.ownAttempts[String(id)]
      const find = async () =>
        (await fetchDialog(id)).openAttempt ? postProgress(id, 'next') : undefined
      const { data } = await afterLastStep(id, () =>
        portalHttpClient.post<StepReply>(portalPath`/api/v1/dialog/${id}/start`, undefined, {
          ifUnanswered: checkSaved(find),
        }),
      )
      this.answered(id)
      const element = data.dialogElement
      const choices = element?.type === 'choose' ? element.answers : []
      this.takeStep(id, data, choices)
      return element
    },

    /** An answer's id, "next" after what needs none, or nothing to hear the present element again. */
    async dialogProgress({ id, answerId }: { id: Id; answerId?: Id }) {
      this.takeStep(id, await afterLastStep(id, () => postProgress(id, answerId)), [])
    },

    /**
     * A choice of the person is offered as such; only one that opens the dialogue brings further
     * answers.
     */
    takeStep(id: Id, reply: StepReply, ownAnswers: DialogElement['answers'] = []) {
      const openAttempt = readAttempt(reply.dialogHistory) ?? null
      dialogs.put({ id, openAttempt })
      this.ownAttempts[String(id)] = { number: openAttempt?.attempt }
      // A late answer for a dialogue that was left touches no other one.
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
                ...toArray(ownAnswers),
              ]),
            }
          : element && { ...element, answers: element.answers && choicesOf(element.answers) },
        until: left ? Date.now() + left * 1000 : undefined,
        isTimeOver: left === 0 && Boolean(dialogs.get(id)?.timer),
        canFinish: reply.completionIsAvailable,
      }
    },

    /** Its result is still to come. */
    endAttempt(id: Id) {
      this.ownAttempts[String(id)] = { ...this.ownAttempts[String(id)], isEnding: true }
      delete this.results[String(id)]
    },

    /** A GET that ends the attempt. */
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
        // Another one may have begun on another device meanwhile.
        const isOpen = openAttempt && String(openAttempt.attempt) === String(number)
        try {
          if (isOpen) return await this.finishDialog(id)
        } catch (error) {
          if (isRetryable(error)) throw error
          // It had ended all the same.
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
