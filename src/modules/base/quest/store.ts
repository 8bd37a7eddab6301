import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { toArray, recordIn, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import {
  emptyList,
  hasMoreAfter,
  markStale,
  putPage,
  type Page,
  type SentPage,
} from '@/patterns/lists/paged'
import { currentContext } from '@/patterns/materials/material'
import { usePlanNavigationStore } from '@/patterns/materials/plan-navigation'
import type { ChosenEvent, EventChoice, EventSlot, OfferedEvent } from './event-choice'
import { chooseEvent } from './event-choice'
import { mentorQuests, type MentorQuest } from './mentor'
import {
  putStage,
  stageSteps,
  studentQuests,
  studentStages,
  type StudentQuest,
  type StudentStage,
} from './student'

/** The sides from which one sees quests; the portal says which of them somebody has. */
const sides = ['student', 'mentor'] as const

/** The lists of quests, and quests as their students see them. */
export const useQuestStore = defineStore('quest', {
  state: () => ({
    categories: sides.map((id) => ({
      id,
      /** The portal's own; empty: ours. */
      title: '',
      isAppointed: false,
      list: emptyList<Id>(),
    })),
    /** The side that was looked at last. */
    activeCategory: '',
  }),
  actions: {
    async getQuestsTabs() {
      const { data } = await portalHttpClient.get<{ items: { key: string; title: string }[] }>(
        '/api/v1/quest_tabs',
      )
      for (const { key, title } of toArray(data.items)) {
        const category = this.categories.find(({ id }) => id === key)
        if (category) Object.assign(category, { title, isAppointed: true })
      }
    },

    async getStudentQuests(page: number): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<SentPage<StudentQuest>>('/api/v1/quest', {
        params: { page },
      })
      return putPage(studentQuests.put, data)
    },

    async getMentorQuests(page: number): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<SentPage<MentorQuest>>('/api/v1/quest/mentor', {
        params: { page },
      })
      return putPage(mentorQuests.put, data)
    },

    async getStudentQuestById(id: Id): Promise<StudentQuest> {
      const { data } = await portalHttpClient.get<{
        quest: StudentQuest
        isQuizAvailable?: boolean
        quiz?: StudentQuest['quiz']
        withSurvey?: boolean
      }>(portalPath`/api/v1/quest/${id}`)
      const { isQuizAvailable = false, quiz = null, withSurvey = false } = data
      const quest = withId(data.quest, id)
      // Other quests may have waited for it.
      if (quest.status?.status !== studentQuests.get(quest.id)?.status.status) {
        markStale(this.categories[0]!.list)
      }
      studentQuests.put({
        ...quest,
        childrens: toArray(quest.childrens, { status: {} }),
        isQuizAvailable,
        quiz,
        withSurvey,
        isFullRecord: true,
      })
      return quest
    },

    /** While it is followed, its materials are what lessons, tests and tasks lead on to. */
    async getStudentQuestStageById({ questId, stageId }: StageAddress): Promise<StudentStage> {
      const { data } = await portalHttpClient.get<{ stage: StudentStage }>(
        portalPath`/api/v1/quest/${questId}/stage/${stageId}`,
      )
      const stage = putStage(withId(data.stage, stageId), questId)
      if (stage.childrens.length > 0 && isFollowed(stageId, stage.id)) {
        usePlanNavigationStore().setPlanNavigation(stageSteps(stage))
      }
      return stage
    },

    async getAvailableEventsList({ page, ...slot }: EventSlot & { page: number }) {
      const { data } = await portalHttpClient.get<SentPage<OfferedEvent> & { timezone?: string }>(
        addressOf(slot),
        { params: { page } },
      )
      const { items, pagination, timezone } = data
      return { items: toArray(items), hasMore: hasMoreAfter(pagination), timezone: timezone ?? '' }
    },

    async subscribeOnEvent({ subscribeEventId, timezone, ...slot }: EventChoice) {
      const find = async () => {
        // The list of events may have many pages; the stage names the chosen one.
        const { childrens } = await this.getStudentQuestStageById(slot)
        const place = childrens.find(({ id }) => sameId(id, slot.eventId))
        return sameId(place?.data.id, subscribeEventId) ? {} : undefined
      }
      const { data } = await portalHttpClient.post<{ event?: ChosenEvent }>(
        addressOf(slot),
        toFormData({ eventId: subscribeEventId }),
        { ifUnanswered: checkSaved(find, { isStep: true }) },
      )
      // Sent after a restart, it finds no stage: the next one that is opened tells the choice.
      const stage = studentStages.get(slot.stageId)
      const event = recordIn(data.event)
      if (stage && event)
        studentStages.put(chooseEvent(stage, slot.eventId, { ...event, timezone }))
      else if (stage) await this.getStudentQuestStageById(slot).catch(() => {})
    },
  },
})

interface StageAddress {
  questId: Id
  stageId: Id
}

/** The open page belongs to the stage, or what leads on still does; `ids`: all that it goes by. */
function isFollowed(...ids: Id[]): boolean {
  const steps = usePlanNavigationStore().navigation
  const followed = [currentContext().stageId, ...steps.map((step) => step.stageId)]
  return ids.some((id) => followed.some((one) => sameId(one, id)))
}

const addressOf = ({ questId, stageId, eventId }: EventSlot) =>
  portalPath`/api/v1/quest/${questId}/stage/${stageId}/event/${eventId}`
